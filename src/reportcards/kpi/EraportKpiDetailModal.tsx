/*
 * Shows the list behind one dashboard figure: the students, the subject averages or the students
 * who need attention. `type` picks the heading, the total, the filter chips and the list, while
 * one search text serves all three. The statistics arrive ready-made as a loadable value; the
 * modal narrows the lists by search and filter and hands the remaining rows to a list component. A
 * chosen student goes back to the caller by NIS. Search and filter are local state, and the totals
 * are not recalculated from the narrowed rows.
 */
import { CircleCheck, CircleDashed, Pin, TriangleAlert } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { sexWord } from '@/core/lib/students';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { showNumber } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { Progress } from '@/ui/Progress';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { ToggleChip } from '@/ui/ToggleChip';
import { VirtualList } from '@/ui/VirtualList';
import type {
  AttentionFigure,
  Completeness,
  EraportStats,
  StudentFigure,
  SubjectFigure,
} from '../rules/classStats';

/**
 * These values are the keys of `COUNTS`, `FILTERS` and `heads`. A new kind needs an entry in
 * `COUNTS` and `heads` to compile, and a branch of its own in the body, where whatever is neither
 * `siswa` nor `atensi` is drawn as subjects.
 */
type Kind = 'siswa' | 'mapel' | 'atensi';

interface EraportKpiDetailModalProps {
  isOpen: boolean;
  onClose: () => void;
  type: Kind;
  /**
   * Read in two places: the badge looks at `data` directly and stays away until there is some,
   * while `AsyncView` takes the whole value to deal with the other states.
   */
  statsData: Loadable<EraportStats>;
  selectedKelas: string;
  selectedSemester: string;
  selectedTahun: string;
  /** A student of the list was chosen. */
  onSelectStudent?: (nis: string) => void;
}

/**
 * A figure may be null, as `perhatian` is when there are no grades to judge. The badge puts a dash
 * wherever the formatted number comes out empty.
 */
const COUNTS: Record<Kind, { label: string; of: (stats: EraportStats) => number | null }> = {
  siswa: { label: 'Total Siswa Terdaftar', of: stats => stats.totalSiswa },
  mapel: { label: 'Nilai Rata-Rata Seluruh Mapel', of: stats => stats.rataRata },
  atensi: { label: 'Siswa Memerlukan Tindak Lanjut', of: stats => stats.perhatian },
};

/**
 * The values are both the chip texts and what is compared with `status` or `kategori`, so they
 * must match the data to the letter. `satisfies` rejects a value outside the union, but does not
 * notice one that was left out of the list. Subjects have no entry, and so no chips.
 */
const FILTERS: Partial<Record<Kind, { label: string; all: string; values: readonly string[] }>> = {
  siswa: {
    label: 'Status:',
    all: 'Semua Siswa',
    values: ['Lengkap', 'Belum Lengkap', 'Belum Ada Nilai'] satisfies Completeness[],
  },
  atensi: {
    label: 'Kategori:',
    all: 'Semua Kasus',
    values: [
      'Nilai di Bawah Standar',
      'Belum Ada Nilai',
      'Mapel Kritis',
    ] satisfies AttentionFigure['kategori'][],
  },
};

/** What stands behind one of the dashboard's three figures. */
export function EraportKpiDetailModal({
  isOpen,
  onClose,
  type,
  statsData,
  selectedKelas: kelas,
  selectedSemester,
  selectedTahun,
  onSelectStudent,
}: EraportKpiDetailModalProps) {
  const [typed, setTyped] = useState('');
  // Null stands for no filter. It is also the value of the first chip, which then takes its text
  // from `all`.
  const [filter, setFilter] = useState<string | null>(null);
  // The field shows `typed` at once, while the lists are filtered by this later copy, so a long
  // list does not hold up typing. That is why the search field itself gets a delay of 0.
  const search = useDeferredValue(typed);
  const semester = `Semester ${selectedSemester || 'Ganjil'}`;
  // Built on each render because the texts depend on the props. An empty class reads as all
  // classes, and an empty semester as Ganjil.
  const heads: Record<Kind, [title: string, note: string]> = {
    siswa: ['Daftar Seluruh Siswa', `Rombel ${kelas || 'Semua Kelas'} • ${semester} ${selectedTahun}`],
    mapel: [
      'Distribusi Nilai Rata-Rata Per Mata Pelajaran',
      `Analisis Capaian Kelas ${kelas || 'Semua'} • ${semester}`,
    ],
    atensi: [
      'Siswa Butuh Atensi Khusus & Evaluasi',
      'Daftar siswa dengan nilai di bawah KKM/KKTP atau belum memiliki rekap nilai',
    ],
  };
  const [title, note] = heads[type];
  const filters = FILTERS[type];
  // Names match in any letter case and the NIS by any part of it: "AN" finds Ani, and "03" finds
  // 0103. An empty search matches everyone, since every string includes the empty one.
  const named = ({ nama, nis }: { nama: string; nis: string }) =>
    nama.toLowerCase().includes(search.toLowerCase()) || nis.includes(search);

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="xl"
      title={title}
      note={note}
      footer={<Button onClick={onClose}>Tutup</Button>}
    >
      <div className="mb-3 flex flex-wrap items-center gap-x-4 gap-y-2">
        <SearchField
          value={typed}
          onChange={setTyped}
          delay={0}
          placeholder={type === 'mapel' ? 'Cari mata pelajaran...' : 'Cari nama siswa atau NIS...'}
          className="w-full sm:w-72"
        />
        {statsData.data && (
          <Badge tone="accent" className="sm:order-last sm:ml-auto">
            {COUNTS[type].label}: {showNumber(COUNTS[type].of(statsData.data)) || '-'}
          </Badge>
        )}
        {filters && (
          <ScrollStrip
            label={filters.label}
            current={filter}
            className="items-center max-sm:w-[calc(100%+2rem)]"
          >
            <span className="text-muted text-sm">{filters.label}</span>
            {[null, ...filters.values].map(value => (
              <ToggleChip key={value} pressed={filter === value} onChange={() => setFilter(value)}>
                {value ?? filters.all}
              </ToggleChip>
            ))}
          </ScrollStrip>
        )}
      </div>
      <AsyncView query={statsData} errorTitle="Statistik kelas belum bisa dimuat">
        {({ detailSiswa, detailMapel, detailAtensi, rataRata, perhatian }) => {
          // Search and filter both have to hold. With no filter chosen the status is not looked
          // at.
          if (type === 'siswa')
            return (
              <Students
                rows={detailSiswa.filter(row => named(row) && (!filter || row.status === filter))}
                onSelect={onSelectStudent}
              />
            );
          // Null is not the same as an empty list. Null means that nothing has been graded yet,
          // and it must be caught before `Attention`, which answers an empty list with the message
          // that the whole class is doing well.
          if (type === 'atensi')
            return perhatian === null ? (
              <EmptyState
                icon={CircleDashed}
                title="Belum Ada Nilai"
                text="Belum ada nilai yang diinput guru untuk semester ini."
              />
            ) : (
              <Attention
                rows={detailAtensi.filter(row => named(row) && (!filter || row.kategori === filter))}
              />
            );
          // `average` and `count` come from the full statistics, so the summary above the cards
          // stays the same while a search narrows them. With 12 subjects and 2 matches it still
          // says 12.
          return (
            <Subjects
              rows={detailMapel.filter(({ mapel }) => mapel.toLowerCase().includes(search.toLowerCase()))}
              average={rataRata}
              count={detailMapel.length}
            />
          );
        }}
      </AsyncView>
    </Panel>
  );
}

/**
 * Each entry is spread onto a `Badge`, so its keys must be names of that component's props. The
 * record type demands an entry for each state of completeness.
 */
const STATES: Record<Completeness, { tone: Tone; icon: typeof CircleCheck }> = {
  Lengkap: { tone: 'good', icon: CircleCheck },
  'Belum Lengkap': { tone: 'attention', icon: TriangleAlert },
  'Belum Ada Nilai': { tone: 'neutral', icon: CircleDashed },
};

/**
 * Zero stands for a student without grades and has to be tested first, or it would fall through to
 * `trouble`. The limits belong to the upper step: 85 is `good`, 84.9 is `info`, 70 is still `info`
 * and 69.9 is `trouble`.
 */
function averageTone(average: number): Tone {
  if (average === 0) return 'neutral';
  if (average >= 85) return 'good';
  return average >= 70 ? 'info' : 'trouble';
}

/**
 * Expects rows that are already filtered, so an empty list is worded as a search without a match.
 * Without `onSelect` the table gets no click handler at all, rather than one that does nothing.
 */
function Students({ rows, onSelect }: { rows: StudentFigure[]; onSelect?: (nis: string) => void }) {
  if (rows.length === 0) return <EmptyState title="Tidak ada siswa yang sesuai pencarian." />;
  return (
    <div className="-mx-4 sm:-mx-6">
      <Table
        label="Siswa"
        rows={rows}
        rowKey={({ nis }) => nis}
        onRowClick={onSelect && (({ nis }) => onSelect(nis))}
        columns={[
          { key: 'no', title: 'No', phone: 'hide', width: 64, cell: (_, index) => index + 1 },
          {
            key: 'nama',
            title: 'Nama Lengkap Siswa',
            phone: 'title',
            // The second line is left out altogether when the sex is not recorded, so no empty
            // line remains under the name.
            cell: ({ nama, jenisKelamin }) => (
              <>
                {nama}
                {jenisKelamin && (
                  <span className="block font-normal text-muted text-xs">{sexWord(jenisKelamin)}</span>
                )}
              </>
            ),
          },
          {
            key: 'nis',
            title: 'NIS / NISN',
            // The space before the NISN parts the two numbers on a narrow screen, where they share
            // a line. From the `sm` width on, the NISN becomes a block below the NIS.
            cell: ({ nis, nisn }) => (
              <>
                {nis}
                {nisn && <span className="text-muted text-xs sm:block"> {nisn}</span>}
              </>
            ),
          },
          { key: 'kelas', title: 'Kelas', cell: ({ kelas }) => kelas?.replace(/kelas/i, '').trim() || '-' },
          {
            key: 'rata',
            title: 'Rata-Rata',
            phone: 'side',
            // The tone is taken from the raw average, where 0 gives `neutral`. For the text, 0 is
            // turned into null first, so that a student without grades is not shown as having
            // scored zero.
            cell: ({ rataRata }) => (
              <Badge tone={averageTone(rataRata)}>{showNumber(rataRata || null) || '-'}</Badge>
            ),
          },
          {
            key: 'status',
            title: 'Kelengkapan',
            cell: ({ status }) => <Badge {...STATES[status]}>{status}</Badge>,
          },
        ]}
      />
    </div>
  );
}

/**
 * Finer than `averageTone`: 72 is `attention` here but `info` there. Zero has no case of its own
 * and ends as `trouble`. The result colours both the badge and the progress bar, so its type names
 * just the four tones it can return.
 */
function subjectTone(average: number): 'good' | 'info' | 'attention' | 'trouble' {
  if (average >= 85) return 'good';
  if (average >= 75) return 'info';
  return average >= 70 ? 'attention' : 'trouble';
}

/**
 * `rows` is the narrowed list, while `average` and `count` describe all subjects. The summary is
 * drawn even when no card is left below it.
 */
function Subjects({ rows, average, count }: { rows: SubjectFigure[]; average: number; count: number }) {
  return (
    <>
      <div className="mb-3 flex items-end justify-between gap-4 rounded-card bg-sunken px-4 py-3">
        <p>
          <span className="block text-muted text-sm">Rata-Rata Capaian Keseluruhan</span>
          <b className="text-2xl tabular-nums">{showNumber(average)}</b>{' '}
          <span className="text-muted text-sm">/ 100 poin</span>
        </p>
        <p className="text-right">
          <span className="block text-muted text-sm">Total Mata Pelajaran</span>
          <b className="tabular-nums">{count} Mapel</b>
        </p>
      </div>
      {rows.length === 0 ? (
        <EmptyState title="Belum ada data mata pelajaran yang dinilai di periode ini." />
      ) : (
        <ul className="grid gap-3 sm:grid-cols-2">
          {rows.map(({ mapel, rataRata, tertinggi, terendah, jumlahSiswa, tuntasPersen }) => (
            <li key={mapel} className="rounded-card border border-line p-4">
              <div className="mb-2 flex items-start justify-between gap-3">
                <p className="min-w-0">
                  <span className="block font-semibold">{mapel}</span>
                  <span className="block text-muted text-xs">{jumlahSiswa} siswa dinilai</span>
                </p>
                <Badge tone={subjectTone(rataRata)}>{showNumber(rataRata)}</Badge>
              </div>
              <Progress label={mapel} value={rataRata} max={100} tone={subjectTone(rataRata)} bare />
              <p className="mt-2 flex flex-wrap gap-x-4 text-muted text-xs tabular-nums">
                <span>Terendah: {terendah}</span>
                <span>Tertinggi: {tertinggi}</span>
                <span>Ketuntasan: {tuntasPersen}%</span>
              </p>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

function Attention({ rows }: { rows: AttentionFigure[] }) {
  if (rows.length === 0)
    return (
      <EmptyState
        icon={CircleCheck}
        title="Kondisi Kelas Optimal!"
        text="Seluruh siswa telah memiliki nilai tuntas dan tidak ada yang membutuhkan perhatian khusus."
      />
    );
  // An average above 0 is printed, and anything else becomes a badge for missing grades, so no
  // card shows a bare 0. The category without grades has the milder `attention` tone; the two
  // others, which concern low marks, use `trouble`.
  return (
    <VirtualList label="Siswa yang butuh atensi" items={rows} itemKey={({ nis }) => nis} estimate={160}>
      {({ nis, nama, kategori, alasan, rekomendasi, rataRata }) => (
        <article className="border-line border-b py-4">
          <div className="flex items-start justify-between gap-3">
            <div className="min-w-0">
              <p className="font-semibold">{nama}</p>
              <p className="text-muted text-xs tabular-nums">NIS: {nis}</p>
            </div>
            {rataRata > 0 ? (
              <p className="shrink-0 text-right text-muted text-xs">
                Rata-rata Nilai
                <b className="block text-base text-ink tabular-nums">{showNumber(rataRata)}</b>
              </p>
            ) : (
              <Badge>Nilai Kosong</Badge>
            )}
          </div>
          <Badge tone={kategori === 'Belum Ada Nilai' ? 'attention' : 'trouble'} className="mt-1.5">
            {kategori}
          </Badge>
          <p className="mt-2 rounded-control bg-sunken px-3 py-2 text-sm">
            <Pin aria-hidden className="mr-1 inline size-4 align-[-3px] text-trouble" />
            <b>Alasan Atensi:</b> {alasan}
          </p>
          <p className="mt-2 text-muted text-sm">Rekomendasi: {rekomendasi}</p>
        </article>
      )}
    </VirtualList>
  );
}
