import { CircleCheck } from 'lucide-react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import { QuietLine } from '../QuietLine';
import type { Grade } from './queries';

const COLUMNS: Column<Grade>[] = [
  { key: 'nama', title: 'Nama Siswa', cell: ({ nama }) => nama },
  { key: 'tugas', title: 'Tugas', cell: ({ mapel, jenis }) => `${mapel} - ${jenis}` },
  { key: 'kelas', title: 'Kelas', cell: ({ kelas }) => kelas, className: 'whitespace-nowrap' },
  {
    key: 'status',
    title: 'Status',
    phone: 'side',
    cell: ({ skor }) =>
      skor === null ? <Badge tone="trouble">Kosong</Badge> : <Badge tone="attention">Remidi</Badge>,
  },
];

interface GradeCardProps {
  query: { data: Grade[] | undefined; isError: boolean; isFetching: boolean; refetch: () => unknown };
  className?: string;
}

/** Scores that are missing or below the pass mark. */
export function GradeCard({ query, className }: GradeCardProps) {
  // On a phone each takes two lines, and other cards wait below.
  const most = useIsPhone() ? 5 : 15;
  return (
    <Card
      flush
      className={className}
      title={<>Nilai Bermasalah {query.data && <Badge className="ml-1">{query.data.length}</Badge>}</>}
    >
      <AsyncView
        query={query}
        errorTitle="Nilai belum bisa dimuat"
        loading={<SkeletonRows rows={3} picture={false} />}
        empty={<QuietLine icon={CircleCheck}>Semua nilai lengkap</QuietLine>}
      >
        {grades => (
          <>
            <Table
              label="Nilai Bermasalah"
              columns={COLUMNS}
              rows={grades.slice(0, most)}
              rowKey={({ nis, mapel, jenis }) => `${nis} ${mapel} ${jenis}`}
              card={({ mapel, jenis, kelas }) => (
                <p className="text-muted text-sm">
                  {mapel} - {jenis} • {kelas}
                </p>
              )}
            />
            {grades.length > most && (
              <div className="border-line border-t p-2">
                <ButtonLink to="/evaluasi" variant="ghost" wide>
                  Lihat {grades.length - most} lainnya →
                </ButtonLink>
              </div>
            )}
          </>
        )}
      </AsyncView>
    </Card>
  );
}
