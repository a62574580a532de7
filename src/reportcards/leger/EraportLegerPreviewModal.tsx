/*
 * Shows a class ledger as a searchable, sortable table and saves it as an Excel workbook. The
 * ledger comes in finished through `data`; this component keeps the search text, the gaps filter,
 * the sort mode and the busy flag. Those choices pass through a deferred view into `shownRows`,
 * which yields the table rows, while the columns are derived from the ledger itself. The download
 * takes another path: it sorts all rows afresh and ignores search and filter. Changing the weights
 * is left to the caller, who supplies new data.
 */
import { Download } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { describeBobot } from '@/grades/shared/bobotUtils';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { showDecimals } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { type Column, Table } from '@/ui/Table';
import type { LegerData, LegerRow } from '../rules/leger';
import type { Scope } from '../rules/readiness';
import { tellSaved } from '../settingWrites';
import { downloadLegerExcel } from './exportLegerExcel';
import type { LegerMeta } from './legerSheet';
import { describeOrder, SORT_MODES, type SortMode, shownRows, sortLeger } from './legerView';

/**
 * `as const` keeps the values as literals, so that they fit `Scope` when the control passes one to
 * `onScopeChange`.
 */
const SCOPES = [
  { value: 'PTS', label: 'Bobot PTS' },
  { value: 'SEMESTER', label: 'Bobot Semester' },
] as const;

interface EraportLegerPreviewModalProps extends LegerMeta {
  isOpen: boolean;
  onClose: () => void;
  data: LegerData;
  /**
   * Optional in `LegerMeta` but required here, because the control needs a current value and the
   * title depends on it.
   */
  scope: Scope;
  bobotConfig: unknown;
  /**
   * Locks the choice of weights while the caller is loading, so a second change cannot be started
   * in between.
   */
  isLoadingScope: boolean;
  onScopeChange: (scope: Scope) => void;
}

/** The grades of a class in one table, to look through before the class conference and to take along as a workbook. */
export function EraportLegerPreviewModal({
  isOpen,
  onClose,
  data,
  bobotConfig,
  isLoadingScope,
  onScopeChange,
  ...meta
}: EraportLegerPreviewModalProps) {
  // `scope` is read from `meta` on purpose. Were it picked out in the parameter list above, it
  // would be missing from the object handed to the download, and the workbook's title and file
  // name would lose their PTS mark.
  const { kelas, semester, tahunAjaran, kurikulum, scope } = meta;
  const { mapelList, rows, classAvg, incompleteCount, belowKkmStudentCount, kkmDefault } = data;
  const [search, setSearch] = useState('');
  const [onlyGaps, setOnlyGaps] = useState(false);
  const [mode, setMode] = useState<SortMode>('default');
  const [isDownloading, setDownloading] = useState(false);
  // The inner memo keeps the same object until one of the three choices changes. A fresh object on
  // each render would look like a new value to `useDeferredValue` each time and cause needless
  // extra renders. Deferring them as one object also keeps search, filter and order in step.
  const view = useDeferredValue(useMemo(() => ({ search, onlyGaps, mode }), [search, onlyGaps, mode]));
  const shown = useMemo(() => shownRows(rows, view), [rows, view]);
  // Depends on the ledger alone, so typing in the search field does not rebuild the columns.
  const columns = useMemo(() => legerColumns(data), [data]);

  // Sorts by the current `mode`, not by the deferred view, so the file follows the order just
  // chosen. The rows are numbered by position in the sheet, which makes that order visible there
  // too.
  async function download() {
    setDownloading(true);
    try {
      // Always the whole class: a file that lacks students is not seen to lack them.
      const kept = await downloadLegerExcel({ ...data, rows: [...sortLeger(rows, mode)] }, meta);
      // A null result means that no file was handed over, so no success is reported. The `finally`
      // block still frees the button.
      if (!kept) return;
      const { totalSiswa, totalMapel } = kept;
      tellSaved(
        'Leger Excel Berhasil Diunduh',
        `Kelas ${kelas}: ${totalSiswa} siswa (${describeOrder(mode)}), ${totalMapel} mata pelajaran.`,
        2200,
      );
    } catch (error) {
      // The dialog is not awaited, so the button stops being busy at once and not when the message
      // is closed. An error without usable text gets a general sentence.
      console.error('Gagal download leger:', error);
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Mengunduh Leger',
        text: messageOf(error) || 'Terjadi kesalahan saat membuat file Excel.',
      });
    } finally {
      setDownloading(false);
    }
  }

  // An average of 0 counts as none and shows a dash. The gaps checkbox appears when at least one
  // student lacks a grade or is below the KKM. Having no subjects is tested before having no
  // matching rows, since a ledger without subjects needs its own message whatever the filter says.
  // Rows are keyed by NIS, or by name where that is empty.
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="full"
      title={`Preview Leger Nilai ${scope === 'PTS' ? 'PTS / STS' : 'Semester'} — Kelas ${kelas}`}
      note={[
        meta.namaSekolah || 'Sekolah',
        `Semester ${semester}`,
        `TA ${tahunAjaran}`,
        `Kurikulum ${kurikulum === 'MERDEKA' ? 'Merdeka' : '2013'}`,
        `Bobot: ${describeBobot(bobotConfig, kurikulum, scope)}`,
      ].join(' • ')}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button variant="primary" icon={Download} busy={isDownloading} onClick={download}>
            {isDownloading ? 'Membuat File Excel...' : 'Download Excel (.xlsx)'}
          </Button>
        </>
      }
    >
      <div className="flex h-full flex-col gap-3">
        <div className="flex flex-wrap items-center gap-2">
          <SegmentedControl
            label="Bobot leger"
            options={SCOPES}
            value={scope}
            disabled={isLoadingScope}
            onChange={onScopeChange}
          />
          <Badge>
            {rows.length} Siswa • {mapelList.length} Mapel
          </Badge>
          <Badge>Rata-Rata Kelas: {classAvg ? showDecimals(classAvg, 2) : '-'}</Badge>
          {incompleteCount > 0 ? (
            <Badge tone="attention">{incompleteCount} Siswa Nilai Kurang</Badge>
          ) : (
            <Badge tone="good">Semua Mapel Lengkap</Badge>
          )}
          {belowKkmStudentCount > 0 && (
            <Badge tone="trouble">
              {belowKkmStudentCount} Siswa &lt; KKM ({kkmDefault})
            </Badge>
          )}
        </div>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <SearchField
            value={search}
            onChange={setSearch}
            delay={0}
            placeholder="Cari nama / NIS..."
            className="min-w-0 flex-1 basis-40 sm:max-w-64"
          />
          <CustomDropdown
            aria-label="Filter Rank Leger"
            options={SORT_MODES}
            value={mode}
            onChange={setMode}
            className="min-w-0 flex-1 basis-40 sm:max-w-60"
          />
          {(incompleteCount > 0 || belowKkmStudentCount > 0) && (
            <Checkbox label="Hanya yang kurang / < KKM" checked={onlyGaps} onChange={setOnlyGaps} />
          )}
        </div>
        <p className="flex flex-wrap items-center gap-x-4 gap-y-1 text-muted text-xs">
          <span className="flex items-center gap-1.5">
            <span className="size-3 rounded-sm border border-attention-line bg-attention-soft" />
            Kosong (-) = Nilai belum diinput
          </span>
          <span className="flex items-center gap-1.5">
            <span className="size-3 rounded-sm border border-trouble-line bg-trouble-soft" />
            Merah = Di bawah KKM ({kkmDefault})
          </span>
        </p>
        {mapelList.length === 0 ? (
          <EmptyState
            title={`Belum ada nilai mata pelajaran yang tercatat pada kelas ${kelas} semester ${semester} (${tahunAjaran}).`}
          />
        ) : shown.length === 0 ? (
          <EmptyState title="Tidak ada siswa yang sesuai filter." />
        ) : (
          <Table
            label={`Leger kelas ${kelas}`}
            phone="scroll"
            columns={columns}
            rows={shown}
            rowKey={({ nis, nama }) => nis || nama}
            className="min-h-72 flex-1 rounded-card border border-line"
          />
        )}
      </div>
    </Panel>
  );
}

/** Gold, silver and bronze, over the badge's own colour. */
const PLACES: Record<number, string> = {
  1: 'bg-[#f6d365]! text-[#5c4300]!',
  2: 'bg-[#d5dbe3]! text-[#333f50]!',
  3: 'bg-[#e3b587]! text-[#54300e]!',
};

/**
 * Builds one column per subject between the fixed ones. The prefix in the key keeps a subject that
 * happens to be called "rank" or "nama" from colliding with a fixed column.
 */
function legerColumns({ mapelList, kkmByMapel, kkmDefault }: LegerData): Column<LegerRow>[] {
  const subjects = mapelList.map(
    (mapel): Column<LegerRow> => ({
      key: `mapel ${mapel}`,
      title: <span className="line-clamp-3 break-words leading-tight max-sm:text-[10px]">{mapel}</span>,
      width: 84,
      phoneWidth: 68,
      className: 'px-1! text-center!',
      // A missing score is undefined and becomes a marked dash. A score of 0 is a real grade and
      // goes on to the comparison.
      cell: ({ scores }) => {
        const score = scores[mapel];
        // The subject's own limit comes first, and the default steps in when there is none. With
        // `??`, a limit of 0 would be kept.
        const kkm = kkmByMapel[mapel] ?? kkmDefault;
        if (score === undefined)
          return (
            <span
              title={`Belum ada nilai ${mapel}`}
              className="block rounded bg-attention-soft py-0.5 text-attention"
            >
              -
            </span>
          );
        // Reaching the limit is enough: with a KKM of 76, a 76 stays plain and a 75 turns red.
        const isBelow = score < kkm;
        return (
          <span
            title={`${mapel}: ${score} (${isBelow ? 'Di bawah KKM' : 'KKM'} ${kkm})`}
            className={cx('block py-0.5', isBelow && 'rounded bg-trouble-soft font-bold text-trouble')}
          >
            {score}
          </span>
        );
      },
    }),
  );
  // `key` is both the column's key and the field of the row it shows, so it is limited to four
  // fields that can be printed as they are.
  const figure = (key: 'jumlah' | 'sakit' | 'izin' | 'alpha', title: string): Column<LegerRow> => ({
    key,
    title,
    numeric: true,
    cell: row => row[key],
  });
  // The number in the first column is the position in the list on screen. It starts again from 1
  // after filtering or sorting and says nothing about the rank.
  return [
    { key: 'no', title: 'No', width: 52, phoneWidth: 32, held: true, cell: (_, index) => index + 1 },
    { key: 'nis', title: 'NIS', width: 96, phoneWidth: 68, held: true, cell: ({ nis }) => nis },
    {
      key: 'nama',
      title: 'Nama Siswa',
      width: 208,
      phoneWidth: 100,
      held: true,
      cell: ({ nama }) => <span className="line-clamp-2 font-medium">{nama}</span>,
    },
    ...subjects,
    figure('jumlah', 'Jumlah'),
    {
      key: 'rata',
      title: 'Rata-Rata',
      numeric: true,
      // An average of 0 means that nothing was graded, and is shown as a dash.
      cell: ({ rataRata }) => <b>{rataRata ? showDecimals(rataRata, 2) : '-'}</b>,
    },
    {
      key: 'rank',
      title: 'Rank',
      className: 'text-center!',
      // Beyond the third place the lookup gives undefined and the badge keeps its own colour.
      // Shared places share a colour: ranks 1, 2, 2, 4 give one gold, two silver and no bronze.
      cell: ({ peringkat }) => <Badge className={PLACES[peringkat]}>{peringkat}</Badge>,
    },
    figure('sakit', 'S'),
    figure('izin', 'I'),
    figure('alpha', 'A'),
  ];
}
