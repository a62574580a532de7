/*
 * Puts the home screen together from the session record: header, greeting, banners, module cards
 * and the information panel. The record decides which modules appear and is the input of the badge
 * and announcement queries. Their results are shared out here, so the bell's number and the
 * information panel come from the same query. Launcher waits for the record before it mounts Home,
 * which may therefore rely on having one.
 */
import { useEffect, useMemo, useState } from 'react';
import { ChatPlace } from '@/assistant/shared/ChatPlace';
import { DigestPlace } from '@/assistant/shared/DigestPlace';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { useLiteModeStore } from '@/core/app/stores';
import { CURRENT_VERSION } from '@/core/app/version';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useLjkTour, useNilaiExcelTour } from '@/core/tours/useFeatureTour';
import { UnsentLessons } from '@/lessons/shared/UnsentLessons';
import { RetryLine } from '@/ui/RetryLine';
import { resyncLauncherSession } from './account';
import { InformationCenter } from './InformationCenter';
import { LauncherBannerCarousel } from './LauncherBannerCarousel';
import { LauncherHeader } from './LauncherHeader';
import { ModuleCard } from './ModuleCard';
import { filterLauncherModules } from './modules';
import { useAnnouncements, useModuleBadges } from './queries';
import { Welcome } from './Welcome';
import './launcher.css';
import { isUnread } from '@/ui/isUnread';

/** What is new inside a module, as long as the user has not been shown round there. */
function useModuleNews(record: SessionUser): Record<string, string | null> {
  // Both tours are read unconditionally, as hooks must run in the same order at every render; the
  // conditions follow below.
  const answerSheets = useLjkTour();
  const gradeSheets = useNilaiExcelTour();
  // The keys are module ids, and a module not named here has no news. The grade sheet hint also
  // needs the right to open '/nilai': a user with the tour still ahead but without that right gets
  // null, not a pointer to a closed page.
  return {
    ljk: answerSheets.isCompleted ? null : 'Fitur Baru',
    eoffice: gradeSheets.isCompleted || !mayOpenPath(record, '/nilai') ? null : 'Fitur Baru di Input Nilai',
  };
}

function Home({ record }: { record: SessionUser }) {
  // Kept here because the button that opens the panel sits in the header, while the panel itself
  // is drawn at the end of the page.
  const [isInformed, setInformed] = useState(false);
  // Filtered again only when the record changes, not at each opening of the panel or arrival of a
  // count.
  const modules = useMemo(() => filterLauncherModules(record), [record]);
  const { liteMode } = useLiteModeStore();
  // A module without an entry, or counts not yet loaded, shows as 0. If the counts cannot be read,
  // the cards stay usable and a line below them offers a retry.
  const badges = useModuleBadges(record);
  const news = useModuleNews(record);
  // One query serves two places: its length becomes the header's number, or 0 until data is there,
  // and the whole object goes to the information panel.
  const announcements = useAnnouncements(record);
  return (
    <div className="mx-auto flex min-h-dvh max-w-6xl flex-col gap-3 px-4 pt-[calc(var(--safe-top)+0.75rem)] pb-[calc(var(--safe-bottom)+1rem)] in-[:has(.prompt-card)]:max-sm:pb-52 sm:gap-5 sm:px-6 sm:pt-5">
      <LauncherHeader
        record={record}
        announcements={announcements.data?.length ?? 0}
        onOpenInformation={() => setInformed(true)}
      />
      <main className="flex flex-1 flex-col gap-3 in-data-demo:max-md:pt-14 sm:gap-5">
        <Welcome nama={record.nama} />
        <UnsentLessons />
        <DigestPlace user={record} />
        <LauncherBannerCarousel record={record} liteMode={liteMode} />
        <nav aria-label="Modul" className="grid grid-cols-3 gap-2.5 sm:grid-cols-2 sm:gap-4 xl:grid-cols-3">
          {modules.map((module, position) => (
            <ModuleCard
              key={module.id}
              module={module}
              position={position}
              count={badges.data?.[module.id] ?? 0}
              news={news[module.id]}
            />
          ))}
        </nav>
        {isUnread(badges) && (
          <RetryLine
            text="Jumlah yang menunggu di tiap modul belum bisa dimuat."
            busy={badges.isFetching}
            onRetry={badges.refetch}
          />
        )}
      </main>
      {/* Notices of a lost connection lie between the cards and this line. */}
      {/* The assistant's button stands at its end; wide screens have room for that beside the cards. */}
      <footer className="-mx-4 sm:-mx-6 -mb-4 flex h-19 items-center justify-center bg-page max-md:mt-[calc(var(--notices-room,0px)+min(1rem,var(--notices-room,0px)))] max-xl:in-[:has(.nelo-entry)]:sticky max-xl:in-[:has(.nelo-entry)]:bottom-(--safe-bottom)">
        <button
          type="button"
          title={`Lihat Catatan Pembaruan v${CURRENT_VERSION}`}
          onClick={() => window.dispatchEvent(new Event('open-tavinelo-changelog'))}
          className="min-h-11 rounded-control px-3 text-muted text-xs hover:text-ink"
        >
          v{CURRENT_VERSION} • Catatan Pembaruan
        </button>
      </footer>
      <ChatPlace user={record} />
      <InformationCenter query={announcements} open={isInformed} onClose={() => setInformed(false)} />
    </div>
  );
}

/** The home screen: everything a user may open, and what waits there. */
export function Launcher() {
  const record = useSession();
  // Runs on mount and not at later renders. The void keeps the promise from being returned, since
  // React would take a returned value for a cleanup function.
  useEffect(() => void resyncLauncherSession(), []);
  // Without a record nothing is drawn, and none of Home's queries start.
  return record && <Home record={record} />;
}
