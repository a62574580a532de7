/*
 * Draws the start page of the book: tiles and shortcuts that ask the parent for a dialog through
 * onOpen, and the figures and history of the day. HomeTab runs the feed query once and hands the
 * same result to the figures and to FeedCard, so both count from one source. It also owns the
 * filter, which a figure or a chip can set, so the two selections stay in step. FeedCard narrows
 * the items, turns them into timeline entries and tells an empty day from a feed that is only
 * partly loaded.
 */
import { useQuery } from '@tanstack/react-query';
import {
  ChartNoAxesColumn,
  ClipboardList,
  FileText,
  type LucideIcon,
  RotateCw,
  ScanLine,
  ScanSearch,
  SmilePlus,
  UserSearch,
} from 'lucide-react';
import { useState } from 'react';
import { ifRecorded } from '@/core/lib/coverage';
import { rollCoverage } from '@/core/lib/dayRoll';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { Timeline } from '@/ui/Timeline';
import { ToggleChip } from '@/ui/ToggleChip';
import { schoolRoll } from '../shared/roll';
import type { OpenDialog } from './BookDialogs';
import { clockOf, type FeedKind, type TodayFeedItem } from './feed';
import { useScanBuffer } from './gate/scanBuffer';
import { type Paradigm, WORDS } from './paradigm';
import { loadMasterTatib } from './rules/queries';
import { useEvidence } from './useEvidence';
import { useTodayFeed } from './useTodayFeed';

interface HomeTabProps {
  user: SessionUser;
  paradigm: Paradigm;
  today: string;
  onOpen: (dialog: OpenDialog) => void;
}

/** The day at a glance, and the ways to all else. */
export function HomeTab({ user, paradigm, today, onOpen }: HomeTabProps) {
  const words = WORDS[paradigm];
  // The number of scans waiting in the buffer for this school. Above zero it replaces the usual
  // note of the gate tile, so 3 gives "3 antrean lokal".
  const waiting = useScanBuffer(user.id_sekolah).length;
  const feed = useTodayFeed(user.id_sekolah, today);
  // Null means no filter, so the whole history shows.
  const [filter, setFilter] = useState<FeedKind | null>(null);
  // The gate may have no signal tomorrow morning.
  useQuery(schoolRoll(user.id_sekolah));
  // Neither this result nor that of the roll is read here; the queries run for what they leave in
  // the cache. The entry of the roll is the one that find in roll.ts reads when the line is dead,
  // so dropping the call above would leave the lookup by card dependent on some other screen
  // having loaded it.
  useQuery(loadMasterTatib(user.id_sekolah));

  // Each key is also the feed kind that a click on the figure sets as filter, so it has to match
  // the tipe of the items. The values are added on rendering: a count of 0 shows as 0, a count
  // that isn't known as a dash.
  const figures: { key: FeedKind; label: string; note: string }[] = [
    { key: 'Keterlambatan', label: 'Keterlambatan', note: 'kasus' },
    { key: 'pelanggaran', label: words.violations, note: 'kasus' },
  ];
  // Appreciation gets a figure only under sra, just as it gets a chip in FeedCard.
  if (paradigm === 'sra') figures.push({ key: 'penghargaan', label: 'Apresiasi', note: 'catatan' });

  // Below lg the right column is display: contents, so its children become items of the outer grid
  // and the figures can move above the scan tiles by order-first. The figures count as loading
  // only while a request can still bring data: after an error or while the query is paused without
  // a connection, they show dashes instead of waiting on.
  return (
    <div className="grid gap-4 lg:grid-cols-[20rem_minmax(0,1fr)] lg:items-start lg:gap-5">
      <div className="space-y-4 lg:order-first">
        <div className="max-lg:whole-words gap-3 lg:grid">
          <ScanTile
            isMain
            icon={ScanLine}
            title="Scan Gerbang"
            note={waiting > 0 ? `${waiting} antrean lokal` : words.gate}
            onClick={() => onOpen('gate')}
          />
          <ScanTile
            icon={ScanSearch}
            title="Scan Kasus"
            note="Identifikasi siswa"
            onClick={() => onOpen('card')}
          />
        </div>
        <Card className="grid grid-cols-4 gap-1 p-2! lg:grid-cols-2 lg:p-3!">
          <Shortcut icon={FileText} title="Laporan" note="Harian" onClick={() => onOpen('daily')} />
          <Shortcut icon={UserSearch} title="Rapor" note="Siswa" onClick={() => onOpen('student')} />
          <Shortcut icon={ChartNoAxesColumn} title="Rekap" note="Kelas" onClick={() => onOpen('class')} />
          <Shortcut icon={ClipboardList} title="Master" note={words.short} onClick={() => onOpen('rules')} />
        </Card>
      </div>
      <div className="min-w-0 max-lg:contents lg:space-y-4">
        <Figures
          label="Hari ini"
          loading={!feed.data && !feed.isError && !feed.isPaused}
          figures={figures.map(figure => ({ ...figure, value: feed.count(figure.key) ?? '–' }))}
          selected={filter}
          onSelect={key => setFilter(key as FeedKind | null)}
          className="max-lg:order-first"
        />
        <FeedCard
          idSekolah={user.id_sekolah}
          today={today}
          paradigm={paradigm}
          feed={feed}
          filter={filter}
          onFilter={setFilter}
        />
      </div>
    </div>
  );
}

/**
 * Shared by the large scan tiles and the small shortcuts.
 */
interface TileProps {
  icon: LucideIcon;
  title: string;
  note: string;
  onClick: () => void;
}

/**
 * The icon is renamed to IconPart because JSX takes a lowercase tag for an HTML element. isMain
 * swaps to white on accent, and the icon then inherits the white of the button.
 */
function ScanTile({ icon: IconPart, title, note, onClick, isMain }: TileProps & { isMain?: boolean }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className={cx(
        'flex min-h-20 items-center gap-2.5 rounded-card border px-3 py-4 text-left transition-colors sm:gap-3 sm:px-4',
        isMain
          ? 'border-accent bg-accent text-white hover:bg-accent-strong'
          : 'border-line bg-card hover:border-edge',
      )}
    >
      <IconPart className={cx('size-7 shrink-0', !isMain && 'text-accent')} aria-hidden />
      <span className="min-w-0">
        <span className="block font-semibold">{title}</span>
        <span className={cx('block text-xs', isMain ? 'text-white/90' : 'text-muted')}>{note}</span>
      </span>
    </button>
  );
}

function Shortcut({ icon: IconPart, title, note, onClick }: TileProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-16 flex-col items-center justify-center gap-1 rounded-control p-1 text-center text-sm transition-colors hover:bg-sunken lg:flex-row lg:justify-start lg:gap-3 lg:px-3 lg:text-left"
    >
      <IconPart className="size-5 shrink-0 text-accent" aria-hidden />
      <span className="leading-tight">
        <span className="block font-medium">{title}</span>
        <span className="block text-muted text-xs">{note}</span>
      </span>
    </button>
  );
}

/**
 * How each kind looks in the timeline. The # is replaced by the points of the item: a restitusi
 * with 5 points reads "-5 Restitusi". The sign is part of the text here, and the Record type makes
 * a new FeedKind fail to compile until it has an entry.
 */
const POINTS: Record<FeedKind, { tone: 'attention' | 'good' | 'care' | 'trouble'; text: string }> = {
  Keterlambatan: { tone: 'attention', text: '+# Poin' },
  penghargaan: { tone: 'good', text: '+# Apresiasi' },
  restitusi: { tone: 'care', text: '-# Restitusi' },
  pelanggaran: { tone: 'trouble', text: '+# Poin' },
};

interface FeedCardProps {
  idSekolah: string;
  today: string;
  paradigm: Paradigm;
  feed: ReturnType<typeof useTodayFeed>;
  filter: FeedKind | null;
  onFilter: (kind: FeedKind | null) => void;
}

/**
 * The history below the figures. It keeps no filter of its own and reports changes through
 * onFilter.
 */
function FeedCard({ idSekolah, today, paradigm, feed, filter, onFilter }: FeedCardProps) {
  const evidence = useEvidence(idSekolah);
  const items = feed.data ?? [];
  // Asked only once the feed has loaded and is empty. While it loads, the length is undefined,
  // which isn't 0, so the query stays off. The answer decides through ifRecorded whether the empty
  // day gets its praise.
  const { data: rolls } = useQuery({ ...rollCoverage(idSekolah, today), enabled: feed.data?.length === 0 });
  const shown = filter ? items.filter(({ tipe }) => tipe === filter) : items;
  const chips: [FeedKind, string][] = [
    ['Keterlambatan', 'Telat'],
    ['pelanggaran', WORDS[paradigm].violation],
  ];
  if (paradigm === 'sra') {
    chips.push(['penghargaan', 'Apresiasi']);
    // Restitusi has no figure above, so its chip comes only when there is something to show: a
    // count of 0 or an unknown one leaves it out.
    if (feed.count('restitusi')) chips.push(['restitusi', 'Restitusi']);
  }

  // Turns a feed item into a timeline entry. filter(Boolean) drops a missing class or detail, so
  // no separator is left dangling: "X-1" and "Terlambat" give "X-1 · Terlambat", without a class
  // just "Terlambat". The photo is asked for by the id of the item on a click, and evidence.viewer
  // at the end of the card shows it.
  const entry = (item: TodayFeedItem) => ({
    key: item.id,
    time: clockOf(item.wkt),
    title: item.nama,
    detail: (
      <>
        <span className="line-clamp-2">{[item.kelas, item.detail].filter(Boolean).join(' · ')}</span>
        {item.hasPhoto && (
          <Button size="sm" variant="ghost" onClick={() => void evidence.show(item.id)} className="-ml-2.5">
            Lihat Bukti Foto
          </Button>
        )}
      </>
    ),
    side: POINTS[item.tipe].text.replace('#', String(item.poin)),
    tone: POINTS[item.tipe].tone,
  });

  // An incomplete feed gets no empty state, since no items then doesn't prove a day without
  // activity; the notice tells of the gap instead. A filter whose count is 0 while other items
  // exist gets its own message with a way back to all. Pressing the active chip again reports null
  // and so clears the filter.
  return (
    <Card
      title="Riwayat Hari Ini"
      actions={
        <IconButton
          icon={RotateCw}
          label="Muat ulang"
          busy={feed.isFetching}
          onClick={() => feed.refetch()}
        />
      }
    >
      {items.length > 0 && (
        <div className="sticky -top-4 z-1 -mx-4 mb-3 bg-card px-4 py-2 md:-top-6">
          <ScrollStrip label="Saring riwayat" current={filter}>
            <ToggleChip pressed={!filter} onChange={() => onFilter(null)}>
              Semua ({items.length})
            </ToggleChip>
            {chips.map(([kind, label]) => (
              <ToggleChip
                key={kind}
                pressed={filter === kind}
                onChange={pressed => onFilter(pressed ? kind : null)}
              >
                {label} ({feed.count(kind) ?? '–'})
              </ToggleChip>
            ))}
          </ScrollStrip>
        </div>
      )}
      <AsyncView
        query={feed}
        errorTitle="Riwayat hari ini belum bisa dimuat"
        empty={
          feed.isComplete ? (
            <EmptyState
              icon={SmilePlus}
              title="Belum ada aktivitas hari ini."
              text={rolls && ifRecorded(rolls, 'Luar biasa!')}
            />
          ) : undefined
        }
      >
        {() => (
          <>
            {!feed.isComplete && (
              <Notice tone="attention" className="mb-3">
                Sebagian riwayat belum bisa dimuat.
              </Notice>
            )}
            {filter && feed.count(filter) === 0 && items.length > 0 ? (
              <EmptyState
                title="Tidak ada riwayat untuk filter ini."
                action={<Button onClick={() => onFilter(null)}>Tampilkan Semua Riwayat</Button>}
              />
            ) : (
              <Timeline label="Riwayat Hari Ini" entries={shown.map(entry)} />
            )}
          </>
        )}
      </AsyncView>
      {evidence.viewer}
    </Card>
  );
}
