/*
 * Shows a homeroom class's attendance in a panel and hands the same data to the prints and the
 * Excel export. The button reads the given student rows for the month in the field, and what it
 * finds is the pull, on which both tables and the month chips rest. A chip then narrows the pulled
 * sessions to one of their months without pulling again. The tables and the outputs are fed from
 * the same state, so a print follows the chip that is pressed on the screen.
 */
import { BookOpen, Download, FileSpreadsheet, ListChecks, Pointer, Printer } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { useNewest } from '@/core/backend/useNewest';
import { masterKop } from '@/core/documents/masterKop';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { MonthField } from '@/ui/MonthField';
import { Panel } from '@/ui/Panel';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { DailyView } from '../matriks/DailyView';
import { dailyMonth, fitsOneSheet, type MatrixStudent, monthsIn, pullSessions } from '../matriks/matriksData';
import { matriksOutputs } from '../matriks/matriksOutputs';
import { SessionView } from '../matriks/SessionView';

interface MatriksModalProps {
  isOpen: boolean;
  onClose: () => void;
  /** The homeroom teacher. */
  user: SessionUser & { nip?: string };
  /** The class in the order in which it is shown. Keep the same array from one drawing to the next. */
  siswaList: readonly MatrixStudent[];
}

/**
 * The literal types that `as const` keeps let the control hand its value straight to `setView`; as
 * plain strings they would not fit 'harian' | 'sesi'.
 */
const VIEWS = [
  { value: 'harian', label: 'Per Hari (1 Bulan)' },
  { value: 'sesi', label: 'Sesi Mapel' },
] as const;

/** A homeroom class's attendance by day and by lesson, to look at and to print. Reads nothing: it is given the rows. */
export function MatriksModal({ isOpen, onClose, user, siswaList }: MatriksModalProps) {
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="xl"
      title={
        <>
          Presensi & Matriks Kehadiran <Badge tone="accent">Kelas {user.waliKelas || '-'}</Badge>
        </>
      }
      note="Pantau kehadiran siswa per hari (1 bulan penuh) atau rincian per sesi mata pelajaran."
    >
      <ClassMatrix user={user} students={siswaList} />
    </Panel>
  );
}

/** Lives only while the panel is open: every opening starts afresh. */
function ClassMatrix({ user, students }: { user: SessionUser; students: readonly MatrixStudent[] }) {
  // What the month field holds now, empty for all months. It may differ from `pulled` until the
  // button is pressed.
  const [field, setField] = useState('');
  /** The month that was pulled; empty for all. */
  const [pulled, setPulled] = useState<string | null>(null);
  // Worked out from the rows instead of being kept in state, so that marks which arrive after the
  // button was pressed show up without a second press. Null means that nothing was pulled yet or
  // that the rows no longer give anything for that month; the panel then shows its invitation to
  // pull.
  const pull = useMemo(() => {
    const found = pulled === null ? null : pullSessions(students, pulled);
    return found && 'pull' in found ? found.pull : null;
  }, [students, pulled]);
  // The month picked among those of the pull, null for all of them. It belongs to one pull, so a
  // new pull clears it.
  const [chip, setChip] = useState<string | null>(null);
  const [view, setView] = useState<'harian' | 'sesi'>('harian');
  // Worked out once here, so that the daily table and the outputs get the same month.
  const month = dailyMonth(chip, field, pull);
  // A chip's key is the beginning of the dates in its month, which makes a prefix test enough.
  // Without a chip every pulled session stays, and without a pull the list is empty. The memo
  // keeps the same array until the pull or the chip changes.
  const sessions = useMemo(
    () => (pull?.sessions ?? []).filter(({ tanggal }) => !chip || tanggal.startsWith(chip)),
    [pull, chip],
  );

  // The signatures of the prints are at hand when somebody wants them.
  const { id_sekolah } = user;
  // `void` makes the effect return nothing: React would take a returned promise for a cleanup
  // function. The fetch starts again only when the school changes.
  useEffect(() => void queryClient.prefetchQuery(masterKop(id_sekolah)), [id_sekolah]);

  // Tries the pull before any state changes. A month without data therefore leaves the earlier
  // tables and chip as they were and only opens the message. Pulling the same month again keeps
  // `pulled` but still takes the chip back to all months.
  function handleTarikData() {
    const found = pullSessions(students, field);
    // The result has either a `pull` or, when nothing matched, `samples` of the dates that were
    // read; this test tells the two apart.
    if ('pull' in found) {
      setPulled(field);
      setChip(null);
      return;
    }
    // An empty field reads "untuk Semester Ini", a chosen month "untuk bulan" and its value. The
    // samples appear only if there are any.
    void dialogService.fire({
      title: 'Kosong',
      icon: 'info',
      html: (
        <>
          <p>
            Tidak ada data presensi untuk {field && 'bulan '}
            <b>{field || 'Semester Ini'}</b>.
          </p>
          {found.samples.length > 0 && (
            <div className="mt-3 rounded-control bg-sunken p-2 text-left text-xs">
              <b>Info Debug Format DB:</b>
              <br />
              Contoh tgl yang terbaca:
              {found.samples.map((sample, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the same date can come twice
                <span key={at} className="block">
                  {sample}
                </span>
              ))}
            </div>
          )}
        </>
      ),
    });
  }

  // Colleagues enter marks of the class at the same time.
  const restsOn = useNewest(
    students.map(({ nama, masa, rawAbsen, dailyAbsen }) => [nama, masa, rawAbsen, dailyAbsen]),
  );
  // Made anew at each drawing, so that a click prints with the chip, month and sessions that are
  // on the screen at that moment.
  const outputs = matriksOutputs({ user, students, pull, chip, sessions, month, restsOn });
  // Counted over the whole pull and not over `sessions`: otherwise picking one chip would leave a
  // single month, and the row of chips, which needs more than one, would vanish.
  const months = monthsIn(pull?.sessions ?? []);
  // Here it changes only the tooltips of two buttons, which promise a single sheet when the class
  // fits on one.
  const isOneSheet = fitsOneSheet(students);

  return (
    <>
      <div className="flex flex-wrap items-end justify-between gap-3">
        <div className="flex flex-wrap items-center gap-2 max-sm:w-full">
          <MonthField
            aria-label="Bulan"
            placeholder="Semua Bulan"
            value={field}
            onChange={setField}
            className="w-44 max-sm:flex-1"
          />
          <Button title="Reset ke Semua Bulan" disabled={!field} onClick={() => setField('')}>
            Reset
          </Button>
          <Button
            variant={pull ? 'quiet' : 'primary'}
            icon={Download}
            onClick={handleTarikData}
            className="max-sm:w-full"
          >
            Tarik Data
          </Button>
        </div>
        <ScrollStrip label="Cetak dan ekspor" className="max-w-full">
          <Button
            icon={Printer}
            title={`Cetak Presensi Harian 1 Bulan Penuh${isOneSheet ? ' (Pas 1 Lembar Landscape)' : ''}`}
            onClick={() => void outputs.handleCetakHarian()}
          >
            PDF 1 Bulan (Harian)
          </Button>
          <Button
            icon={BookOpen}
            title="Cetak Matriks Lengkap per Sesi Mapel (Paginasi Otomatis)"
            onClick={() => void outputs.handleCetakSesiMapel()}
          >
            PDF Sesi Mapel
          </Button>
          <Button
            icon={ListChecks}
            title={`Cetak Rekapitulasi Rangkuman Kehadiran per Mata Pelajaran${isOneSheet ? ' (Ringkas 1 Lembar)' : ''}`}
            onClick={() => void outputs.handleCetakRekapMapel()}
          >
            Rekap Mapel
          </Button>
          <Button
            icon={FileSpreadsheet}
            title="Unduh File Excel (.xlsx) Lengkap"
            onClick={() => void outputs.handleEksporExcelMatriks()}
          >
            Excel
          </Button>
        </ScrollStrip>
      </div>

      {pull ? (
        <>
          <div className="mt-3 flex flex-wrap items-center gap-3">
            <SegmentedControl label="Tampilan" options={VIEWS} value={view} onChange={setView} />
            {months.length > 1 && (
              <ScrollStrip
                label="Pilih Bulan"
                current={chip}
                className="min-w-0 flex-1 items-center max-sm:basis-full"
              >
                <span className="text-muted text-sm">Pilih Bulan:</span>
                {[{ key: null, label: 'Semua Bulan', count: pull.sessions.length }, ...months].map(
                  ({ key, label, count }) => (
                    <button
                      key={key}
                      type="button"
                      aria-pressed={chip === key}
                      onClick={() => setChip(key)}
                      className={cx(
                        'min-h-8 rounded-full border px-3 text-sm pointer-coarse:min-h-control',
                        chip === key
                          ? 'border-accent bg-accent text-white'
                          : 'border-edge/70 bg-card hover:bg-sunken',
                      )}
                    >
                      {label} ({count} Sesi)
                    </button>
                  ),
                )}
              </ScrollStrip>
            )}
          </div>
          {view === 'harian' ? (
            <DailyView students={students} month={month} pull={pull} />
          ) : (
            <SessionView key={chip} students={students} sessions={sessions} pull={pull} />
          )}
        </>
      ) : (
        <EmptyState
          icon={Pointer}
          title="Pilih bulan dan klik Tarik Data"
          text="untuk memulai pemindaian riwayat absensi."
        />
      )}
    </>
  );
}
