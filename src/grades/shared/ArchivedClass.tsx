/*
 * Shows one class's archived attendance and marks for one semester as a table. The query reads
 * each student's archive entry for that period, and two small formatters turn its nested figures
 * into cell text. Without a chosen class or a single semester only the purge notice appears.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { rowsOf } from '@/core/backend/paged';
import { classMembers, type PeriodColumns } from '@/core/lib/schoolPeriods';
import { entryOfSubject } from '@/core/lib/subjects';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { showNumber } from '@/ui/numbers';
import { Table } from '@/ui/Table';

interface ArchivedStudent {
  nis: string;
  nama: string;
  kelas: string | null;
  /**
   * Null where the student's archive has no entry for the period, so the cell formatters must cope
   * with that.
   */
  nilai: { rata_rata?: number; detail_mapel?: Record<string, number> } | null;
  absensi: Partial<Record<'hadir' | 'sakit' | 'izin' | 'alpha', number>> | null;
}

const archivedClass = (idSekolah: string, period: PeriodColumns, kelas: string) =>
  queryOptions({
    queryKey: ['arsip_kelas', idSekolah, period.tahun_ajaran, period.semester, kelas],
    queryFn: async () => {
      // The archive is keyed by year and semester with the slash replaced: "2025/2026" and
      // "Ganjil" give arsip_akademik->2025-2026_Ganjil.
      const entry = `arsip_akademik->${period.tahun_ajaran.replace('/', '-')}_${period.semester}`;
      const columns = `nis,nama,kelas,nilai:${entry}->ringkasan_nilai,absensi:${entry}->absensi`;
      // The second sort by nis gives students of the same name a fixed order.
      const students = classMembers(idSekolah, period, kelas).select(columns).order('nama').order('nis');
      // The columns are a string built at run time, so the compiler can't derive the row type;
      // ArchivedStudent must be kept in step with the aliases above by hand.
      return rowsOf(await students) as unknown as ArchivedStudent[];
    },
  });

interface ArchivedClassProps {
  idSekolah: string;
  period: PeriodColumns;
  kelas: string;
  /** One subject, else the mean of all. */
  mapel?: string;
  actions?: (student: ArchivedStudent) => ReactNode;
}

/** Stands in place of a class's figures once the daily rows of their semester are gone: what the archive still knows. */
export function ArchivedClass({ idSekolah, period, kelas, mapel, actions }: ArchivedClassProps) {
  // Stays disabled for "Semua", which names no single archive entry, and while no class is chosen;
  // isEnabled then also hides the table below.
  const students = useQuery({
    ...archivedClass(idSekolah, period, kelas),
    enabled: kelas !== '' && period.semester !== 'Semua',
  });
  // A count missing from an existing record reads as 0, so 80 present and 2 ill give "80/2/0/0";
  // only a student without any record gets "-".
  const days = ({ absensi }: ArchivedStudent) =>
    absensi
      ? [absensi.hadir, absensi.sakit, absensi.izin, absensi.alpha].map(count => count ?? 0).join('/')
      : '-';
  // With a subject the mark is looked up in detail_mapel, otherwise the stored rata_rata is used;
  // the column title below switches on the same condition.
  const mark = ({ nilai }: ArchivedStudent) => {
    const value = mapel ? entryOfSubject(nilai?.detail_mapel, mapel) : nilai?.rata_rata;
    return value ? showNumber(value) : '-';
  };
  return (
    <>
      <Card>
        <PeriodPurgedNotice />
      </Card>
      {students.isEnabled && (
        <Card flush title={`Arsip Kelas ${kelas}`}>
          <AsyncView query={students} errorTitle="Arsip kelas belum bisa dimuat">
            {rows => (
              <Table
                label={`Arsip kelas ${kelas}`}
                rows={rows}
                rowKey={({ nis }) => nis}
                columns={[
                  {
                    key: 'nama',
                    title: 'Nama Siswa',
                    phone: 'title',
                    cell: ({ nis, nama }) => (
                      <>
                        {nama}
                        <span className="block font-normal text-muted text-xs">NIS: {nis}</span>
                      </>
                    ),
                  },
                  { key: 'hadir', title: 'Kehadiran H/S/I/A', numeric: true, cell: days },
                  {
                    key: 'nilai',
                    title: mapel ? `Rata-Rata ${mapel}` : 'Rata-Rata Nilai',
                    numeric: true,
                    cell: mark,
                  },
                  ...(actions ? [{ key: 'aksi', title: 'Aksi', cell: actions }] : []),
                ]}
              />
            )}
          </AsyncView>
        </Card>
      )}
    </>
  );
}
