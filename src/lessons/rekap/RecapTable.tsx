/*
 * Lists a class's recap rows, narrowed by a search text kept here. The filtered rows go to the
 * shared Table, with cells that derive percentages, tones and remedial badges on each render from
 * the row and kkm. A row's detail is a StudentDetail given the same scope, and the scope also
 * words the note on how attendance was counted. Nothing here fetches or changes the rows.
 */
import { SearchX } from 'lucide-react';
import { useState } from 'react';
import { ATTENDANCE_STATUSES } from '@/core/lib/attendance';
import { sentence } from '@/core/lib/text';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { SearchField } from '@/ui/SearchField';
import { type Column, Table } from '@/ui/Table';
import { TEXT_TONE } from '@/ui/tones';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { RecapScope } from './queries';
import { ALL, type ClassRecapRow, meanText, needsRemedial, presence, presenceText } from './recapRows';
import { StudentDetail } from './StudentDetail';

interface RecapTableProps {
  rows: readonly ClassRecapRow[];
  scope: RecapScope;
  /**
   * The mark handed to needsRemedial; a change to it redraws the badges without new rows.
   */
  kkm: number;
}

/**
 * Both limits belong to the better tone: 80 is good, 79 and 50 are attention, 49 is trouble. A
 * null percentage has to be caught by the caller.
 */
const presenceTone = (percent: number) => (percent >= 80 ? 'good' : percent >= 50 ? 'attention' : 'trouble');

/** The class, each student's attendance and mean in one line; a tap shows what they are made of. */
export function RecapTable({ rows, scope, kkm }: RecapTableProps) {
  const [search, setSearch] = useState('');
  const isPhone = useIsPhone();
  const wanted = search.toLowerCase();
  // An empty search keeps every row, since any text includes the empty one. A student without a
  // name is still found by NIS, because the optional chain yields undefined and the second test
  // decides.
  const found = rows.filter(
    ({ nis, nama }) => nama?.toLowerCase().includes(wanted) || nis.toLowerCase().includes(wanted),
  );
  const columns: Column<ClassRecapRow>[] = [
    {
      key: 'nama',
      title: (
        <>
          Informasi Siswa <span className="font-normal">(Klik baris untuk detail)</span>
        </>
      ),
      cell: row => (
        <span className="flex flex-wrap items-center gap-x-2">
          {row.nama}
          {needsRemedial(row, kkm) && <Badge tone="trouble">{isPhone ? 'REMEDIAL' : 'BUTUH REMEDIAL'}</Badge>}
          <span className="w-full font-normal text-muted text-xs">NIS: {row.nis}</span>
        </span>
      ),
    },
    {
      key: 'hadir',
      title: 'Kehadiran H/T/I/S/A',
      numeric: true,
      // The title spells out the order of the counts by hand while the cell follows
      // ATTENDANCE_STATUSES, so the two have to change together.
      cell: ({ counts }) => {
        // Null means there is no percentage to judge: the tone is left off and presenceText gets
        // the null to word.
        const percent = presence(counts);
        return (
          <>
            <span className={cx('font-semibold', percent !== null && TEXT_TONE[presenceTone(percent)])}>
              {presenceText(percent)}
            </span>
            <span className="block text-muted text-xs">
              {ATTENDANCE_STATUSES.map(status => counts[status]).join('/')}
            </span>
          </>
        );
      },
    },
    {
      key: 'nilai',
      title: 'Rata-Rata Nilai',
      numeric: true,
      cell: meanText,
    },
  ];

  // One element for two places, the card's actions or, on a phone, its body; the text is state of
  // this component and outlives the switch.
  const searchField = <SearchField value={search} onChange={setSearch} placeholder="Cari siswa..." />;

  return (
    <Card
      flush
      title="Tabel Rincian Siswa"
      actions={!isPhone && <div className="w-64">{searchField}</div>}
      note={
        scope.mapel === ALL
          ? `Kehadiran dihitung per hari, dari ${scope.allowed ? `pelajaran ${scope.allowed.join(', ')}` : 'semua pelajaran'} hari itu. Nilai 0 tidak ikut rata-rata.`
          : `Kehadiran dihitung per pelajaran ${sentence(scope.mapel)} Nilai 0 tidak ikut rata-rata.`
      }
    >
      {isPhone && <div className="px-4 pb-3">{searchField}</div>}
      {found.length === 0 ? (
        <EmptyState icon={SearchX} title="Tidak ada siswa yang cocok." text="Ubah kata pencariannya." />
      ) : (
        <Table
          label="Rincian siswa"
          columns={columns}
          rows={found}
          rowKey={({ nis }) => nis}
          rowName={({ nama, nis }) => nama ?? nis}
          oneOpen
          detail={row => <StudentDetail row={row} scope={scope} />}
          card={row => (
            <p className="mt-1 flex justify-between gap-3 text-muted text-sm tabular-nums">
              <span>
                Kehadiran ({presenceText(presence(row.counts))}){' '}
                <span className="text-ink">
                  {ATTENDANCE_STATUSES.map(status => `${row.counts[status]}${status.charAt(0)}`).join('/')}
                </span>
              </span>
              <span className="shrink-0">
                Rata Nilai <b className="text-ink">{meanText(row)}</b>
              </span>
            </p>
          )}
        />
      )}
    </Card>
  );
}
