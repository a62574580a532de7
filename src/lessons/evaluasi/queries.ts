/*
 * Reads what the remedial scan needs from the database: the roll of a class with its scores in one
 * subject, and the contact of its homeroom teacher. remedialScan reads the class's own scores
 * first and then those its students got in other classes, and has withFormerScores join the two.
 * Choosing the right contact is left to pickWaliContact.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { subjectKey } from '@/core/lib/subjects';
import { withFormerScores } from '../shared/formerScores';
import { readPeriodRoll } from '../shared/periodRoll';
import type { Scan } from './remedialRows';
import { pickWaliContact, type WaliContact } from './waliReminder';

export interface ScanScope {
  id_sekolah: string;
  kelas: string;
  mapel: string;
  tahun_ajaran: string;
  /** "Semua" for the whole year. */
  semester: string;
}

/** The class with its scores in one subject. */
export const remedialScan = (scope: ScanScope) =>
  queryOptions({
    queryKey: ['deteksi_remedial', scope],
    staleTime: 0,
    queryFn: async (): Promise<Scan> => {
      const { id_sekolah, tahun_ajaran, semester, kelas, mapel } = scope;
      // A function, because two reads start from the same conditions and then add different ones;
      // each call builds a query of its own.
      const scores = () => {
        const rows = supabase
          .from('nilai')
          .select('id,nis,kelas,jenis,skor')
          .match({ id_sekolah, tahun_ajaran, kunci_mapel: subjectKey(mapel) });
        return semester === 'Semua' ? rows : rows.eq('semester', semester);
      };
      // Oldest first matters, as scannedBook lets the first of several scores count. The id
      // settles equal times, so pages neither repeat nor skip rows.
      const [students, given] = await Promise.all([
        readPeriodRoll(id_sekolah, scope, kelas),
        supabaseFetchAll(scores().eq('kelas', kelas).order('created_at').order('id')),
      ]);
      const own = rowsOf(given);
      // Without students there is nobody to look up in other classes, so the second read is
      // spared.
      if (students.length === 0) return { students, grades: own };
      const nis = students.map(student => student.nis);
      // Catches students who moved: their scores in this subject and period are stored under the
      // former class.
      const elsewhere = scores().neq('kelas', kelas).in('nis', nis);
      const former = rowsOf(await supabaseFetchAll(elsewhere.order('created_at').order('id')));
      return { students, grades: withFormerScores(own, former, nis.length) };
    },
  });

/** The class's homeroom teacher. */
export async function findWaliKelasContact(idSekolah: string, kelas: string): Promise<WaliContact | null> {
  const accounts = supabase.from('akun').select('nama,wali_kelas,role').eq('id_sekolah', idSekolah);
  const staff = supabase.from('pegawai').select('nama,no_hp').eq('id_sekolah', idSekolah);
  // Names with homeroom classes and phone numbers are in separate tables, so both lists are read
  // for the school and matched afterwards.
  const [leaders, people] = await Promise.all([
    supabaseFetchAll(accounts.not('wali_kelas', 'is', null).order('nama').order('username')),
    supabaseFetchAll(staff.order('id')),
  ]);
  return pickWaliContact(kelas, rowsOf(leaders), rowsOf(people));
}
