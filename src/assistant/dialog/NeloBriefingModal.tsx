/*
 * Loads the digest for one user, role, date and class, and shows it in a panel under three tabs
 * that share one set of marks. Choosing a role or a date changes the query's wish, and the new
 * digest then flows into the views and the footer's report. A card in the first tab opens the
 * detail sheet beside the panel, and page buttons leave through go. The query may show earlier
 * data for a while, so the views take their lens from the digest they draw and not from the
 * current choice.
 */
import { useQuery } from '@tanstack/react-query';
import { Check, Copy, RefreshCw, Send, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { DateField } from '@/ui/DateField';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { Spinner } from '@/ui/Spinner';
import { Tabs } from '@/ui/Tabs';
import { useCopy } from '@/ui/useCopy';
import { useIsPhone } from '@/ui/useMediaQuery';
import { buildKpiDrilldown } from '../drilldown/buildKpiDrilldown';
import type { KpiDrilldown } from '../drilldown/drilldown';
import { LensStrip } from '../LensStrip';
import { type NeloRole, type RoleLens, resolveNeloRoleLens } from '../shared/neloRoleAccess';
import { ActionsView } from './ActionsView';
import { broadcastClassParents, runNeloAnalysis } from './actions';
import { DetailSheet } from './DetailSheet';
import { neloDigest } from './digest';
import { useMarks } from './marks';
import { PulseView } from './PulseView';
import { briefingReport } from './report';
import { StoryView } from './StoryView';
import { MOODS } from './tones';

interface NeloBriefingModalProps {
  /**
   * Also switches the query on, so a mounted but closed dialog doesn't fetch by itself.
   */
  isOpen: boolean;
  onClose: () => void;
  user: SessionUser;
  /** YYYY-MM-DD; today when left out. */
  defaultDate?: string;
  /** The lens to begin with, if the user holds it. */
  initialRole?: NeloRole;
}

/**
 * The values tie the tab strip to the three conditions in the panel body; a name added here needs
 * both a tab and a view.
 */
type TabName = 'pulse' | 'actions' | 'story';

/** The title, tag and scope of a lens; the treasurer's accountant has its own. */
const headOf = ({ role, badge, scopeDescription }: RoleLens) =>
  role === 'admin_keuangan'
    ? {
        title: 'Akuntan Pribadi Nelo AI',
        badge: 'Akuntan Pintar & Kas',
        scope: 'Audit Pembukuan BKU, Likuiditas Kas, Radar Piutang SPP & Belanja Sekolah',
      }
    : { title: 'Nelo AI Executive Briefing', badge, scope: scopeDescription };

/** What matters on a day, for each of the user's duties: at a glance, as a list of things to do, and to be read. */
export default function NeloBriefingModal({
  isOpen,
  onClose,
  user,
  defaultDate,
  initialRole,
}: NeloBriefingModalProps) {
  const navigate = useNavigate();
  const isPhone = useIsPhone();
  const { primaryRole, availableRoles, defaultTargetKelas } = resolveNeloRoleLens(user, initialRole);
  // Null until the user picks a lens. Until then the primary role counts, even if it changes with
  // the props; after a pick, initialRole no longer decides.
  const [chosenRole, setRole] = useState<NeloRole | null>(null);
  // The initialiser runs once per mount, so a later change of defaultDate doesn't move a dialog
  // that stays mounted.
  const [date, setDate] = useState(() => defaultDate ?? todayWib());
  // Kept apart from role and date, so that changing either leaves the reader on the same tab.
  const [tab, setTab] = useState<TabName>('pulse');
  const [detail, setDetail] = useState<KpiDrilldown | null>(null);
  const [isRunning, setRunning] = useState(false);
  const marks = useMarks();

  // Falls back to the first lens when the role isn't among those available, for instance a chosen
  // role that the user no longer holds. The list must therefore never be empty: the exclamation
  // mark silences the compiler but doesn't check.
  const lensOf = (role: NeloRole) => availableRoles.find(lens => lens.role === role) ?? availableRoles[0]!;
  const lens = lensOf(chosenRole ?? primaryRole);
  const { role } = lens;
  // Set for the homeroom lens alone. Besides narrowing the query it steers the footer: with a
  // class the parents' button appears and copying becomes the quiet button; with null, copying is
  // the primary one.
  const kelas = role === 'wali_kelas' ? defaultTargetKelas : null;
  // One object for both the query and the analysis, so the two work on the same user, day, role
  // and class.
  const wish = { user, date, role, kelas };
  // Without a school the query stays off, and the body shows the empty state in place of a loading
  // line that would never end.
  const query = useQuery({ ...neloDigest(wish), enabled: isOpen && Boolean(user.id_sekolah) });
  const digest = query.data;
  const head = headOf(lens);

  // The sheet is a sibling of the panel and has its own state, so onClose alone wouldn't clear it:
  // a dialog that stays mounted would show the old detail again.
  const go = (path: string) => {
    setDetail(null);
    onClose();
    navigate(path);
  };
  // The analysis has to finish before the refetch, or the query could read the state from before
  // it. The refetch runs even when the analysis reports no success, so the view is brought up to
  // date either way.
  const analyse = async () => {
    setRunning(true);
    const isDone = await runNeloAnalysis(wish);
    // By default refetch resolves with the failed result instead of throwing, so isSuccess has to
    // be looked at, and the busy state below is cleared after a failed load too.
    const { isSuccess } = await query.refetch();
    setRunning(false);
    // Praise needs both: an analysis that worked but couldn't be loaded again gets no toast here.
    if (isDone && isSuccess) {
      const text = `Data untuk ${lens.label} berhasil dirangkum secara cerdas.`;
      dialogService.toast('Nelo AI Selesai Menganalisis', 'success', text);
    }
  };

  return (
    <>
      <Panel
        open={isOpen}
        onClose={onClose}
        size="lg"
        toRead
        title={head.title}
        note={
          <span className="flex items-center gap-2">
            <Badge tone="accent">{head.badge}</Badge>
            <span className="min-w-0 truncate">{head.scope}</span>
          </span>
        }
        footer={
          <>
            <Button
              variant="ghost"
              icon={RefreshCw}
              busy={isRunning}
              title="Refresh / Analisis Ulang Hari Ini"
              aria-label="Analisis Ulang"
              onClick={() => void analyse()}
              className="mr-auto max-sm:flex-none!"
            >
              <span className="max-sm:hidden">Analisis Ulang</span>
            </Button>
            <Button onClick={onClose} className="max-sm:hidden">
              Tutup
            </Button>
            {digest && <CopyButton text={briefingReport(digest)} isPrimary={!kelas} />}
            {digest && kelas && <ParentsButton user={user} kelas={kelas} date={date} />}
          </>
        }
      >
        <div className="flex min-h-[76dvh] flex-col sm:min-h-[68dvh]">
          {availableRoles.length > 1 && (
            <LensStrip
              label="Pilih Peran:"
              lenses={availableRoles}
              chosen={role}
              onChoose={other => (other === role ? void query.refetch() : setRole(other))}
              className="mb-3 sm:flex-wrap"
            />
          )}
          <div className="mb-1 flex items-center gap-3">
            <DateField
              aria-label="Tanggal"
              value={date}
              onChange={next => next && setDate(next)}
              className="w-40"
            />
            {digest?.status_mood && (
              <span className="flex items-center gap-2 text-muted text-sm">
                Status: <Badge tone={MOODS[digest.status_mood][0]}>{MOODS[digest.status_mood][1]}</Badge>
              </span>
            )}
          </div>
          {user.id_sekolah ? (
            <AsyncView
              query={query}
              errorTitle="Briefing belum bisa dimuat"
              loading={
                <p role="status" className="m-auto flex items-center gap-3 text-muted text-sm">
                  <Spinner className="size-5 shrink-0" /> Memuat data & analisis Nelo AI untuk {lens.label}...
                </p>
              }
            >
              {shown => {
                // While the next digest loads, shown can still be that of the lens before. After a
                // switch from guru_mapel to wali_kelas the old teaching digest keeps its teaching
                // labels and cards until the homeroom one arrives.
                const its = lensOf(shown.tipe);
                return (
                  <Tabs
                    value={tab}
                    onChange={setTab}
                    tabs={[
                      { value: 'pulse', label: isPhone ? 'Ringkasan' : 'Ringkasan Cepat' },
                      {
                        value: 'actions',
                        label: 'Tindak Lanjut',
                        count: shown.action_items.length || undefined,
                      },
                      { value: 'story', label: isPhone ? 'Narasi' : 'Narasi Utuh' },
                    ]}
                    className="[&>[role=tablist]]:sticky [&>[role=tablist]]:top-0 [&>[role=tablist]]:z-2 [&>[role=tablist]]:bg-card"
                  >
                    <div
                      // The text of the lens or day before, until the next is there.
                      className={cx('transition-opacity', query.isPlaceholderData && 'opacity-50')}
                    >
                      {tab === 'pulse' && (
                        <PulseView
                          digest={shown}
                          lens={its}
                          marks={marks}
                          onCard={card =>
                            setDetail(
                              buildKpiDrilldown(card, shown.tipe, shown.target_kelas, shown.metrik, user),
                            )
                          }
                          onActions={() => setTab('actions')}
                          onGo={go}
                        />
                      )}
                      {tab === 'actions' && (
                        <ActionsView digest={shown} lens={its} user={user} marks={marks} onGo={go} />
                      )}
                      {tab === 'story' && <StoryView digest={shown} lens={its} />}
                    </div>
                  </Tabs>
                );
              }}
            </AsyncView>
          ) : (
            <EmptyState
              icon={Sparkles}
              title="Belum Ada Briefing untuk Tanggal Ini"
              text={`Nelo AI siap mengevaluasi KBM, presensi, dan operasional sesuai hak akses ${lens.label}.`}
            />
          )}
        </div>
      </Panel>
      <DetailSheet detail={detail} user={user} onClose={() => setDetail(null)} onGo={go} />
    </>
  );
}

/**
 * In milliseconds, thus two and a half seconds; handed to useCopy, which supplies isCopied for the
 * tick and the changed label.
 */
const COPIED_MS = 2500;

/**
 * Gets the finished report as text, so what is copied is the digest on screen, even a faded
 * earlier one. It is mounted only once there is a digest.
 */
function CopyButton({ text, isPrimary }: { text: string; isPrimary: boolean }) {
  const [isCopied, write] = useCopy(COPIED_MS);
  const copyBriefingReport = async () => {
    // The result of write decides the toast, as a browser can refuse the clipboard. Success
    // without waiting for it would send people off to paste something old.
    if (await write(text)) {
      dialogService.toast('Tersalin!', 'success', 'Format laporan rapi siap ditempel ke grup WhatsApp.');
    } else {
      dialogService.toast('Laporan belum tersalin', 'error', 'Izinkan akses papan klip, lalu coba lagi.');
    }
  };
  return (
    <Button
      variant={isPrimary ? 'primary' : 'quiet'}
      icon={isCopied ? Check : Copy}
      onClick={() => void copyBriefingReport()}
    >
      {isCopied ? 'Tersalin!' : 'Salin Laporan WA'}
    </Button>
  );
}

/**
 * Takes the class and date chosen in the dialog, not those of the digest, which may lag behind
 * while the next one loads.
 */
function ParentsButton({ user, kelas, date }: { user: SessionUser; kelas: string; date: string }) {
  const [isSending, setSending] = useState(false);
  const send = async () => {
    // The button turns busy when broadcastClassParents calls back, not at the click. Clearing it
    // afterwards does no harm if that call never came, since the state is then false already.
    await broadcastClassParents(user, kelas, date, () => setSending(true));
    setSending(false);
  };
  return (
    <Button
      variant="primary"
      icon={Send}
      busy={isSending}
      title={`Kirim Catatan Belajar Hari Ini ke HP Orang Tua Kelas ${kelas}`}
      onClick={() => void send()}
    >
      {isSending ? 'Mengirim...' : 'Kirim ke HP Ortu'}
    </Button>
  );
}
