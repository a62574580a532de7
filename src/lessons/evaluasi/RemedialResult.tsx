/*
 * Shows the result of one scan: counters, a filter by evaluation, the table of students and the
 * buttons to save corrections or remind the homeroom teacher. The scan is first turned into a book
 * of scores by student and evaluation, and rows, counters, filter labels and reminder are all
 * worked out from that book and the pass mark. Typed scores are kept apart in the edits of
 * useRemedialFixes, so they change no count until they are saved and read back. The same saving
 * and reminding buttons are placed differently on narrow and wide screens, and the table's panel
 * can fill the screen for a projector.
 */
import { MessageCircle, PartyPopper, Presentation, Save, X } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ActionBar } from '@/ui/ActionBar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Switch } from '@/ui/Switch';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { cellKey } from '../pendingEdits';
import type { ScanScope } from './queries';
import { RemedialTable } from './RemedialTable';
import {
  evaluationsIn,
  isCase,
  type RemedialRow,
  remedialRows,
  reminderEntries,
  type Scan,
  scannedBook,
} from './remedialRows';
import { useFullScreen } from './useFullScreen';
import { useRemedialFixes } from './useRemedialFixes';
import { useWaliReminder } from './useWaliReminder';

interface RemedialResultProps {
  teacher: SessionUser;
  scope: ScanScope;
  scan: Scan;
  /**
   * Differs from scan to scan even when the scope is the same, and is passed on to
   * useRemedialFixes.
   */
  turn: number;
  kkm: number;
  /**
   * Reads the same scope again; data is missing from the outcome if there is none to give.
   */
  reload: () => Promise<{ data?: Scan }>;
}

/**
 * Serves as the filter's value for no filter and is compared with the names of evaluations, which
 * share the same state.
 */
const ALL = 'Semua';

/**
 * Counts students, not scores: one who is below the mark in three evaluations is a single case.
 */
function Counters({ safe, cases }: { safe: number; cases: number }) {
  return (
    <p className="flex flex-wrap gap-2">
      <Badge tone="good" className="px-3! py-1! text-sm!">
        Siswa Aman <b>{safe}</b>
      </Badge>
      <Badge tone={cases > 0 ? 'trouble' : 'neutral'} className="px-3! py-1! text-sm!">
        Kasus Remedial <b>{cases}</b>
      </Badge>
    </p>
  );
}

/** What a scan has found: who needs help in which evaluation, with the scores to put right. */
export function RemedialResult({ teacher, scope, scan, turn, kkm, reload }: RemedialResultProps) {
  const [isFocused, setFocused] = useState(true);
  const [filter, setFilter] = useState(ALL);
  const panel = useRef<HTMLDivElement>(null);
  const { isFullScreen, turn: turnFullScreen } = useFullScreen(panel);
  const isNarrow = useMediaQuery('(width < 48rem)');
  const isReadOnly = isUserReadOnly(teacher.role);
  const fixes = useRemedialFixes({ teacher, scope, turn, scan, reload });

  const all = useMemo(() => evaluationsIn(scan), [scan]);
  const book = useMemo(() => scannedBook(scan), [scan]);
  // After a reload the filtered evaluation may be gone, for instance when its last score was
  // removed. The filter then counts as ALL instead of leaving a table with a column that no longer
  // exists.
  const evaluation = all.includes(filter) ? filter : ALL;
  // Memoised so that the array stays the same between renders; the rows below and the columns in
  // RemedialTable are rebuilt whenever it changes.
  const shown = useMemo(() => (evaluation === ALL ? all : [evaluation]), [all, evaluation]);
  // The rows follow the filter as well as the mark, so a student can be a case under one
  // evaluation and not under another.
  const rows = useMemo(() => remedialRows(scan.students, shown, book, kkm), [scan, shown, book, kkm]);
  const cases = rows.filter(({ remedialCount }) => remedialCount > 0);
  // Nobody's line goes while a score is typed into it, though a colleague has settled the case meanwhile.
  const isTypedIn = ({ nis }: RemedialRow) =>
    all.some(jenis => fixes.edits.has(cellKey(fixes.edits, book.get(nis)?.get(jenis), nis, jenis)));
  // With focus on, only cases and lines being edited are listed. isTypedIn looks through all
  // evaluations, not just the shown ones, so a line with an edit hidden by the filter stays too.
  const listed = isFocused ? rows.filter(row => row.remedialCount > 0 || isTypedIn(row)) : rows;
  // The reminder gets the shown evaluations only, so a filter narrows what is reported. Its
  // entries can outnumber the cases: a stored 0 is reported even with a pass mark of 0, where it
  // isn't a case.
  const reminder = useWaliReminder({
    teacher,
    scope,
    kkm,
    students: reminderEntries(scan.students, shown, book, kkm),
  });
  const evaluationOption = (jenis: string) => {
    // A missing score counts as below, while null, for a student who was never to get one,
    // doesn't. With a mark of 75, the scores 60, missing, 80 and null give "2 remedial". A student
    // can be counted under several evaluations, so these numbers may add up to more than the
    // counter.
    const below = scan.students.filter(({ nis }) => isCase(book.get(nis)?.get(jenis), kkm)).length;
    return { value: jenis, label: `${jenis} (${below > 0 ? `${below} remedial` : 'Tuntas'})` };
  };

  // On a phone the choices fill the screen: what was asked for comes into sight.
  const top = useRef<HTMLDivElement>(null);
  // The empty list makes this run on mounting only; a new filter, mark or reload that leaves the
  // component in place doesn't move the page.
  useEffect(() => {
    if (matchMedia('(width < 40rem)').matches) top.current?.scrollIntoView({ block: 'start' });
  }, []);

  // Made once and used twice: above the table and in the header of the projector view. Safe
  // students are the rest, so 30 rows with 4 cases give 26.
  const counters = <Counters safe={rows.length - cases.length} cases={cases.length} />;
  // Comes to false when there is nobody to report, which React draws as nothing.
  const remindButton = reminder.count > 0 && (
    <Button icon={MessageCircle} title={reminder.hint} busy={reminder.isBusy} onClick={reminder.open}>
      Tagih Wali Kelas <Badge tone="trouble">{reminder.count}</Badge>
    </Button>
  );
  // Also false for read-only roles, and this is checked again below so that no empty ActionBar is
  // drawn. The number is that of all edits, including those in evaluations the filter hides.
  const saveButton = !isReadOnly && (
    <Button
      variant={fixes.edits.size > 0 ? 'primary' : 'quiet'}
      icon={Save}
      wide={isNarrow}
      size={isNarrow ? 'lg' : 'md'}
      disabled={fixes.edits.size === 0}
      busy={fixes.isSaving}
      onClick={() => void fixes.save()}
    >
      {fixes.edits.size > 0 ? `Simpan (${fixes.edits.size} Remedial)` : 'Simpan Perbaikan'}
    </Button>
  );

  // The ref for full screen is on the inner panel, so that part needs a header of its own with
  // title, counters and a way out; the switch, the filter and the save button are outside it.
  return (
    <>
      <div ref={top} className="flex scroll-mt-3 flex-wrap items-center justify-between gap-x-4 gap-y-2">
        {counters}
        {!isNarrow && (
          <div className="flex gap-2">
            {remindButton}
            <Button icon={Presentation} onClick={() => void turnFullScreen()}>
              Mode Proyektor
            </Button>
            {saveButton}
          </div>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <Switch
          label="Mode Fokus Masalah"
          hint={<span className="text-xs">Sembunyikan siswa yang nilainya sudah Tuntas KKM.</span>}
          checked={isFocused}
          onChange={setFocused}
          className="max-md:w-full"
        />
        <div className="flex flex-wrap items-center gap-2 max-md:w-full">
          {all.length > 0 && <span className="text-muted text-sm">Evaluasi</span>}
          {all.length > 0 && (
            <CustomDropdown
              aria-label="Filter Jenis Evaluasi"
              options={[{ value: ALL, label: `Semua (${all.length})` }, ...all.map(evaluationOption)]}
              value={evaluation}
              onChange={setFilter}
              className="min-w-36 flex-1 md:w-64"
            />
          )}
          {isNarrow && remindButton}
        </div>
      </div>

      <div ref={panel} className={cx(isFullScreen && 'flex flex-col overflow-auto bg-card')}>
        {isFullScreen && (
          <header className="flex items-center gap-6 px-6 py-4">
            <div className="min-w-0 flex-1">
              <h2 className="text-xl">Detektor Remedial</h2>
              <p className="text-lg text-muted">
                Kelas {scope.kelas} • Mata Pelajaran: {scope.mapel}
                {evaluation !== ALL && ` • Evaluasi: ${evaluation}`}
              </p>
            </div>
            <div className="max-lg:hidden">{counters}</div>
            <IconButton icon={X} label="Tutup Mode Proyektor" onClick={() => void turnFullScreen()} />
          </header>
        )}
        <Card
          flush
          className={cx(isFullScreen && 'rounded-none! border-x-0!', listed.length > 0 && 'w-fit max-w-full')}
        >
          {listed.length === 0 ? (
            <EmptyState
              icon={PartyPopper}
              title="Luar Biasa! Kelas Aman!"
              text={`Tidak ditemukan siswa yang nilainya berada di bawah ambang batas KKM (${kkm}) pada ${
                evaluation === ALL ? 'Mata Pelajaran ini' : `evaluasi "${evaluation}"`
              }.`}
            />
          ) : (
            <RemedialTable
              rows={listed}
              evaluations={shown}
              book={book}
              kkm={kkm}
              edits={fixes.edits}
              onEdit={isReadOnly ? undefined : fixes.write}
              isProjected={isFullScreen}
              className={isFullScreen ? '' : 'max-h-[60dvh]'}
            />
          )}
        </Card>
      </div>
      {isNarrow && saveButton && <ActionBar>{saveButton}</ActionBar>}
    </>
  );
}
