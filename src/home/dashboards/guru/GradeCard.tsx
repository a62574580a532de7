/*
 * Lists the weak grades it is given in a table, shortened to suit the screen. What counts as weak
 * was decided by the query, so nothing is compared with a pass mark here. If rows are left over, a
 * link below tells how many, provided the user may open the page it leads to.
 */
import { CircleCheck } from 'lucide-react';
import { mayOpenPath } from '@/core/app/RoleGuard';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { ListCard } from '@/ui/ListCard';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { GradeIssue } from './queries';

/**
 * Kept outside the component so that the table gets the same array on every render.
 */
const COLUMNS: Column<GradeIssue>[] = [
  { key: 'nama', title: 'Nama Siswa', cell: ({ nama }) => nama },
  { key: 'tugas', title: 'Tugas', cell: ({ mapel, jenis }) => `${mapel} - ${jenis}` },
  { key: 'kelas', title: 'Kelas', cell: ({ kelas }) => kelas, className: 'whitespace-nowrap' },
  {
    key: 'status',
    title: 'Status',
    phone: 'side',
    // Null means no score was entered. Any number in this list is already below the pass mark, so
    // a 0 is shown as "Remidi", not as "Kosong".
    cell: ({ skor }) =>
      skor === null ? <Badge tone="trouble">Kosong</Badge> : <Badge tone="attention">Remidi</Badge>,
  },
];

interface GradeCardProps {
  /**
   * Needed just for the role check on the link.
   */
  record: SessionUser;
  query: Loadable<GradeIssue[]>;
  /** What there is to say when it finds none. */
  nothing: string;
  className?: string;
}

/** Scores that are missing or below the pass mark. */
export function GradeCard({ record, query, nothing, className }: GradeCardProps) {
  // On a phone each takes two lines, and other cards wait below.
  const most = useIsPhone() ? 5 : 15;
  // With 20 grades a phone shows 5 and "Lihat 15 lainnya", a wider screen 15 and "Lihat 5
  // lainnya"; exactly 15 on the wider screen bring no link. The rows have no id, so their position
  // in the full list is the key. slice keeps the same objects, which is why indexOf finds them.
  return (
    <ListCard
      className={className}
      title="Nilai Bermasalah"
      count={grades => grades}
      query={query}
      errorTitle="Nilai belum bisa dimuat"
      loading={<SkeletonRows rows={3} picture={false} />}
      icon={CircleCheck}
      empty={nothing}
    >
      {grades => (
        <>
          <Table
            label="Nilai Bermasalah"
            columns={COLUMNS}
            rows={grades.slice(0, most)}
            rowKey={grade => grades.indexOf(grade)}
            card={({ mapel, jenis, kelas }) => (
              <p className="text-muted text-sm">
                {mapel} - {jenis} • {kelas}
              </p>
            )}
          />
          {grades.length > most && mayOpenPath(record, '/evaluasi') && (
            <div className="border-line border-t p-2">
              <ButtonLink to="/evaluasi" variant="ghost" wide>
                Lihat {grades.length - most} lainnya →
              </ButtonLink>
            </div>
          )}
        </>
      )}
    </ListCard>
  );
}
