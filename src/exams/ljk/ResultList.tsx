/*
 * Lists the students of an exam's classes with their scan results and offers to scan or correct
 * each one. Students, results, class choice and pass mark come from the shared results object,
 * while search text and status filter live here. Both filters are applied once, and the resulting
 * rows feed a table on wide screens or a virtual list of cards on narrow ones. Numbers, notes,
 * colours and the action button are made by the same helpers for both, so the two views agree.
 */
import { Check, ScanLine, SquarePen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChoiceChips } from '@/ui/ChoiceChips';
import { cx } from '@/ui/cx';
import { showNumber } from '@/ui/numbers';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { VirtualList } from '@/ui/VirtualList';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetResult, scanMethodShortLabel } from './exam';
import { ALL_CLASSES, type StatusFilter, visibleRows } from './roster';
import type { ExamResults } from './useResults';

/**
 * Names the classes in view. Four classes from 7A to 7D give "4 Kelas (7A–7D)", while three are
 * written out as "3 Kelas (7A, 7B, 7C)". The range takes the first and last entry as they stand in
 * the list, without sorting.
 */
function headingOf({ kelas, kelasInView, targetClasses }: ExamResults): string {
  const count = targetClasses.length;
  // A single chosen class, or an exam with fewer than two classes, needs no count.
  if (kelas !== ALL_CLASSES || count < 2) return kelasInView;
  return count > 3
    ? `${count} Kelas (${targetClasses[0]}–${targetClasses.at(-1)})`
    : `${count} Kelas (${targetClasses.join(', ')})`;
}

/**
 * Right, wrong and blank answers in that order: 17, 2 and 1 become "17B / 2S / 1K".
 */
const breakdown = ({ jumlah_benar, jumlah_salah, jumlah_kosong }: AnswerSheetResult) =>
  `${jumlah_benar}B / ${jumlah_salah}S / ${jumlah_kosong}K`;

interface ResultListProps {
  results: ExamResults;
  /** Opens the scanner at a student. */
  onOpen: (nis: string) => void;
}

/** Who has a sheet, what it says, and who is missing. */
export function ResultList({ results, onOpen }: ResultListProps) {
  // `byNis` maps a student number to a result; a student without an entry there counts as not
  // scanned throughout this component.
  const { studentQuery, resultQuery, targetClasses, kelas, setKelas, kkm, roster, byNis } = results;
  const [search, setSearch] = useState('');
  const [status, setStatus] = useState<StatusFilter>('all');
  // Picks between two component trees rather than hiding one by CSS, so only the view in use is
  // rendered.
  const isWide = useMediaQuery('(width >= 48rem)');
  const isSeveral = targetClasses.length > 1;
  // Search and status narrow the rows only; `roster` stays whole, which lets the empty message
  // tell a class without students from a filter without matches.
  const rows = visibleRows(roster, byNis, search, status);
  // Numbers follow the visible rows and start at 1 again after each filter. Every row is entered
  // here, so the lookup in the card view cannot come back undefined.
  const numberOf = new Map(rows.map((student, at) => [student.nis, at + 1]));
  // Serves as the chip's text and as its value, for instance "Semua Kelas (3)"; the chips
  // translate it to and from `ALL_CLASSES`.
  const all = `Semua Kelas (${targetClasses.length})`;

  // The class is added only if the exam has several and the student's is known, as in "NIS 1234 •
  // 7B".
  const noteOf = ({ nis, kelas: from }: SheetStudent) => `NIS ${nis}${isSeveral && from ? ` • ${from}` : ''}`;
  // The pass mark itself is enough: with a KKM of 75, a score of 75 is green and 74.5 is red.
  const toneOf = ({ skor_akhir }: AnswerSheetResult) =>
    Number(skor_akhir) < kkm ? 'text-trouble' : 'text-good';
  // Shared by the table's last column and the cards. The spoken label includes the student's name,
  // since a screen reader would otherwise meet a row of identical buttons.
  const action = ({ nis, nama }: SheetStudent) => {
    // Changes only icon and wording; a first scan and a correction both go through `onOpen`.
    const isScanned = byNis.has(nis);
    return (
      <Button
        size="sm"
        icon={isScanned ? SquarePen : ScanLine}
        aria-label={`${isScanned ? 'Koreksi' : 'Scan'} ${nama}`}
        onClick={() => onOpen(nis)}
        className="w-24"
      >
        {isScanned ? 'Koreksi' : 'Scan'}
      </Button>
    );
  };

  // Built on each render because the cells read the current results, numbers and pass mark from
  // the surrounding scope. Rows are students and not results, so each cell must cope with a
  // missing result.
  const columns: Column<SheetStudent>[] = [
    { key: 'no', title: 'No', width: 52, numeric: true, cell: ({ nis }) => numberOf.get(nis) },
    {
      key: 'siswa',
      title: 'Siswa',
      cell: student => (
        <>
          <span className="block font-medium">{student.nama}</span>
          <span className="block text-muted text-xs tabular-nums">{noteOf(student)}</span>
        </>
      ),
    },
    {
      key: 'status',
      title: 'Status',
      cell: ({ nis }) => {
        const result = byNis.get(nis);
        return result ? (
          <span className="inline-flex items-center gap-1">
            <Check className="size-4 text-good" aria-hidden />
            {scanMethodShortLabel(result.metode_scan)}
          </span>
        ) : (
          <span className="text-muted">Belum scan</span>
        );
      },
    },
    {
      key: 'rincian',
      title: 'Rincian (B/S/K)',
      cell: ({ nis }) => {
        const result = byNis.get(nis);
        return <span className="text-muted tabular-nums">{result ? breakdown(result) : '—'}</span>;
      },
    },
    {
      key: 'skor',
      title: 'Skor',
      numeric: true,
      // A dash and not 0 for a student without a sheet, as 0 is a score someone can really get.
      cell: ({ nis }) => {
        const result = byNis.get(nis);
        return result ? (
          <b className={cx('font-semibold', toneOf(result))}>{showNumber(result.skor_akhir)}</b>
        ) : (
          '—'
        );
      },
    },
    {
      key: 'nilai',
      title: 'Buku Nilai',
      // A missing result and one not yet sent look the same here; the status column tells them
      // apart.
      cell: ({ nis }) =>
        byNis.get(nis)?.is_synced_nilai ? (
          <span className="inline-flex items-center gap-1 text-good">
            <Check className="size-4" aria-hidden /> Masuk Nilai
          </span>
        ) : (
          <span className="text-muted">Belum</span>
        ),
    },
    { key: 'aksi', title: 'Aksi', cell: action },
  ];

  // Results are awaited before students, so nobody is shown as unscanned merely because results
  // are still loading. The outer view is never empty, as students must appear even without a
  // single scan; the inner one goes by the filtered rows and not by the query's data.
  return (
    <Card
      flush
      title={`Rekap Nilai & Scan — ${headingOf(results)}`}
      actions={<Badge tone="accent">KKM {kkm}</Badge>}
    >
      <div className="space-y-3 px-4 pb-3 lg:px-5">
        <div className="flex flex-wrap gap-2">
          <SearchField
            value={search}
            onChange={setSearch}
            placeholder="Cari nama / NIS..."
            className="min-w-48 flex-1 sm:max-w-72"
          />
          <SegmentedControl<StatusFilter>
            label="Status scan"
            options={[
              { value: 'all', label: 'Semua' },
              { value: 'scanned', label: 'Sudah Scan' },
              { value: 'pending', label: 'Belum Scan' },
            ]}
            value={status}
            onChange={setStatus}
            className="max-sm:w-full max-sm:*:flex-1"
          />
        </div>
        {isSeveral && (
          <ChoiceChips
            label="Kelas"
            options={[all, ...targetClasses]}
            value={kelas === ALL_CLASSES ? all : kelas}
            onChange={name => setKelas(name === all ? ALL_CLASSES : name)}
          />
        )}
      </div>
      <AsyncView
        query={resultQuery}
        errorTitle="Hasil scan belum bisa dimuat"
        isEmpty={() => false}
        loading={<Loading />}
      >
        {() => (
          <AsyncView
            query={studentQuery}
            errorTitle="Daftar siswa belum bisa dimuat"
            isEmpty={() => rows.length === 0}
            empty={
              <p className="border-line border-t px-4 py-8 text-center text-muted text-sm">
                {roster.length === 0
                  ? 'Belum ada siswa terdaftar di kelas ini. Anda tetap bisa scan langsung atau uji simulasi.'
                  : 'Tidak ada siswa yang sesuai filter.'}
              </p>
            }
            loading={<Loading />}
          >
            {() =>
              isWide ? (
                <Table label="Hasil scan" columns={columns} rows={rows} rowKey={({ nis }) => nis} />
              ) : (
                <VirtualList label="Hasil scan" items={rows} itemKey={({ nis }) => nis} estimate={68}>
                  {student => (
                    <StudentResultCard
                      number={numberOf.get(student.nis)!}
                      student={student}
                      note={noteOf(student)}
                      result={byNis.get(student.nis)}
                      tone={toneOf}
                    >
                      {action(student)}
                    </StudentResultCard>
                  )}
                </VirtualList>
              )
            }
          </AsyncView>
        )}
      </AsyncView>
    </Card>
  );
}

/**
 * Stands in for both waits, so passing from one query to the next does not change the picture. The
 * hidden sentence tells screen readers what the skeleton shows to the eye.
 */
const Loading = () => (
  <div className="border-line border-t">
    <p className="sr-only">Memuat daftar siswa dan hasil scan...</p>
    <SkeletonRows rows={6} picture={false} />
  </div>
);

interface StudentResultCardProps {
  number: number;
  student: SheetStudent;
  note: string;
  /**
   * Undefined for a student without a sheet; the card then has a neutral edge, no score and a note
   * saying so.
   */
  result: AnswerSheetResult | undefined;
  /**
   * Passed as a function because it needs a result, which the card may not have.
   */
  tone: (result: AnswerSheetResult) => string;
  children: ReactNode;
}

/**
 * The narrow-screen form of a table row. The coloured edge is hidden from screen readers, since
 * the score or the note carries the same message in words. The action button comes in as children,
 * which keeps the card free of scanning logic.
 */
function StudentResultCard({ number, student, note, result, tone, children }: StudentResultCardProps) {
  return (
    <div className="relative flex min-h-16 flex-wrap items-center justify-end gap-x-3 gap-y-1 border-line border-t px-4 py-2">
      <span
        aria-hidden
        className={cx('absolute inset-y-0 left-0 w-1 bg-current', result ? tone(result) : 'text-line')}
      />
      <div className="min-w-0 flex-1 basis-32">
        <p className="line-clamp-2 font-medium text-sm leading-snug">
          {number}. {student.nama}
        </p>
        <p className="text-muted text-xs tabular-nums">
          {note}
          {result ? ` • ${breakdown(result)}` : ' • Belum dipindai'}
        </p>
        {result?.is_synced_nilai && (
          <p className="flex items-center gap-1 text-good text-xs">
            <Check className="size-3.5" aria-hidden /> Tersimpan
          </p>
        )}
      </div>
      {result && (
        <b className={cx('font-semibold text-lg tabular-nums', tone(result))}>
          <span className="sr-only">Skor </span>
          {showNumber(result.skor_akhir)}
        </b>
      )}
      {children}
    </div>
  );
}
