import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { bkApi, type Urgency } from '../../bk/bkApi';

/** How soon a counsellor should see the student, by what weighs more: the number of incidents or their points. */
export function urgencyOf(incidents: number, points: number): Urgency {
  if (incidents >= 5 || points >= 50) return 'tinggi';
  return incidents >= 3 || points >= 25 ? 'sedang' : 'rendah';
}

/** From here on the referral is the dialog's main button. */
export const isReferralAdvised = (incidents: number): boolean => incidents >= 3;

export interface Incidents {
  violations: number;
  late: number;
  points: number;
}

/** The student's case that is still open, if any: nobody is referred twice at a time. */
export const openCaseOf = async (nis: string, idSekolah: string) =>
  (await bkApi.getKasusBySiswa(nis, idSekolah)).find(({ status }) => status !== 'selesai');

export const openCase = (user: SessionUser, nis: string, { violations, late, points }: Incidents) =>
  bkApi.createKasus({
    id_sekolah: user.id_sekolah,
    siswa_id: nis,
    kategori: 'Kedisiplinan / Tata Tertib',
    tingkat_urgensi: urgencyOf(violations + late, points),
    status: 'baru',
    sumber_laporan: `Rujukan Tatib (${user.nama || 'Petugas Tatib'}): ${violations} pelanggaran, ${late} telat`,
    tanggal_lapor: todayWib(),
  });
