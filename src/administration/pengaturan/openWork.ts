import { supabase } from '@/core/backend/client';
import { countOf, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import type { PeriodColumns } from '@/core/lib/schoolPeriods';
import { readOfflineQueue } from '@/core/offline/queueStore';
import { hasTimetable } from '@/timetable/shared/hasTimetable';

/** What a semester's closing takes into the students' archives. */
const RECORDS = ['nilai', 'absensi', 'pelanggaran', 'keterlambatan', 'catatan_siswa'] as const;

/** A school that began in the middle of the year has nothing to close before that. */
async function hasRecords(id_sekolah: string, { tahun_ajaran, semester }: PeriodColumns): Promise<boolean> {
  const period = { id_sekolah, tahun_ajaran, semester };
  const found = await Promise.all(
    RECORDS.map(table => supabase.from(table).select('id_sekolah').match(period).limit(1)),
  );
  return found.some(reply => rowsOf<object>(reply).length > 0);
}

/** What is still open when a school leaves a period for another, each with its number; nothing where all is done. */
export async function openWork(
  idSekolah: string,
  { tahun_ajaran, semester }: PeriodColumns,
  next: PeriodColumns,
): Promise<string[]> {
  const isPlanned = (of: PeriodColumns) =>
    // Without a connection it would wait, and the question with it.
    queryClient.fetchQuery({ ...hasTimetable({ id_sekolah: idSekolah, ...of }), networkMode: 'always' });
  const [wasPlanned, willBePlanned, period, homework, queue] = await Promise.all([
    isPlanned({ tahun_ajaran, semester }),
    isPlanned(next),
    supabase.from('periode_sekolah').select('ditutup_pada', { count: 'exact' }).match({
      id_sekolah: idSekolah,
      tahun_ajaran,
      semester,
    }),
    supabase
      .from('tugas_pr')
      .select('id', { count: 'exact', head: true })
      .eq('id_sekolah', idSekolah)
      .gte('deadline', new Date().toISOString()),
    readOfflineQueue(),
  ]);
  const drafts = Object.keys(localStorage).filter(key =>
    ['draft_nilai_', 'draft_absensi_'].some(kind => key.startsWith(`${kind}${idSekolah}_`)),
  );
  const isOpen =
    countOf(period) > 0 &&
    !period.data?.[0]?.ditutup_pada &&
    (await hasRecords(idSekolah, { tahun_ajaran, semester }));
  const found: [number, string][] = [
    [countOf(homework), 'PR belum lewat tenggatnya'],
    [drafts.length, 'draf nilai atau presensi di perangkat ini belum disimpan'],
    [queue.length, 'data di perangkat ini belum terkirim'],
  ];
  return [
    ...(wasPlanned && !willBePlanned
      ? [`Jadwal tidak ikut pindah: Semester ${next.semester} ${next.tahun_ajaran} belum punya jadwal`]
      : []),
    ...(isOpen ? [`Semester ${semester} ${tahun_ajaran} belum ditutup`] : []),
    ...found.flatMap(([count, text]) => (count > 0 ? [`${count} ${text}`] : [])),
  ];
}
