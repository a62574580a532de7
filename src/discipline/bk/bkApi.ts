import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { updateRow } from '@/core/backend/writes';
import { randomUuid } from '@/core/lib/uuid';
import { sendRows } from '@/core/offline/sendRows';

export type Urgency = 'rendah' | 'sedang' | 'tinggi';
export type CaseStatus = 'baru' | 'proses' | 'selesai';
export type SessionPresence = 'menunggu' | 'hadir' | 'tidak_hadir';

/** One counselling that took place. The keys stand in this order in the stored text. */
export interface CounsellingNoteDetails {
  tempat: string;
  komponenProgram: string;
  bidangLayanan: string;
  bentukLayanan: string;
  kondisi: string;
  hasil: string;
  tindakLanjut: string;
}

export interface QuickNote extends CounsellingNoteDetails {
  idSekolah: string;
  siswaId: string;
  guruBkId: string;
  tanggal: string;
}

/** The rows that one note goes into: its retries write the same ones. */
export interface NoteTarget {
  kasusId: string;
  kronologisId: string;
  /** The student had been referred: the note answers that case. */
  isReferred: boolean;
}

interface NewCase {
  id?: string;
  id_sekolah: string;
  siswa_id: string;
  kategori: string;
  tingkat_urgensi: Urgency;
  status: CaseStatus;
  sumber_laporan: string;
  tanggal_lapor: string;
}

interface NewSession {
  id: string;
  id_sekolah: string;
  siswa_id: string;
  jenis_sesi: string;
  jadwal: string;
  status_kehadiran: SessionPresence;
  guru_bk_id: string;
}

interface ShownSession {
  id: string;
  id_sekolah: string;
  status_kehadiran: string;
}

const NO_CASE = 'Kasus BK tidak ditemukan untuk sekolah ini';

function needSchool(idSekolah: string): void {
  if (!idSekolah) throw new Error('ID sekolah wajib diisi');
}

/** Rows that the caller may not read back are stored all the same: whoever refers a student doesn't follow the case. */
function stored(reply: { error: { message: string; code?: string } | null }): void {
  rowsOf({ data: null, error: reply.error });
}

const noteText = (note: CounsellingNoteDetails): string =>
  JSON.stringify({
    tempat: note.tempat,
    komponenProgram: note.komponenProgram,
    bidangLayanan: note.bidangLayanan,
    bentukLayanan: note.bentukLayanan,
    kondisi: note.kondisi,
    hasil: note.hasil,
    tindakLanjut: note.tindakLanjut,
  });

const isOpenCase = ({ status }: { status: string }): boolean => status !== 'selesai';

const now = () => new Date().toISOString();

/** Cases, their records and sessions of the counsellors. Reads answer rows, writes fail aloud; nothing is kept here. */
export const bkApi = {
  /** Newest change first, each with the counsellors who wrote in it. */
  async getKasusBySekolah(idSekolah: string) {
    const cases = supabase
      .from('bk_kasus')
      .select('*,bk_kronologis(guru_bk_id)')
      .eq('id_sekolah', idSekolah)
      .order('updated_at', { ascending: false })
      .order('id');
    const reply = await supabaseFetchAll(cases);
    if (reply.error) void logActivity('ERROR', 'bkApi.getKasusBySekolah', reply.error.message);
    return rowsOf(reply);
  },

  async getKasusBySiswa(nis: string, idSekolah: string) {
    const cases = supabase.from('bk_kasus').select('*').match({ siswa_id: nis, id_sekolah: idSekolah });
    return rowsOf(await cases.order('created_at', { ascending: false }).order('id'));
  },

  async createKasus(row: NewCase): Promise<void> {
    stored(await supabase.from('bk_kasus').upsert(row, { ignoreDuplicates: true }));
  },

  async updateKasusStatus(id: string, status: CaseStatus, idSekolah: string, urgency?: Urgency) {
    needSchool(idSekolah);
    const change = { status, updated_at: now(), ...(urgency && { tingkat_urgensi: urgency }) };
    const cases = supabase.from('bk_kasus').update(change).match({ id, id_sekolah: idSekolah });
    changedRows(await cases.select('id'), NO_CASE);
  },

  /** Where a note belongs: into the student's open referral, which it closes, else into a case of its own. */
  async noteTarget(nis: string, idSekolah: string): Promise<NoteTarget> {
    needSchool(idSekolah);
    const referral = (await bkApi.getKasusBySiswa(nis, idSekolah)).find(isOpenCase);
    return {
      kasusId: referral?.id ?? randomUuid(),
      kronologisId: randomUuid(),
      isReferred: referral !== undefined,
    };
  },

  /** Records one counselling; its case is closed with it. */
  async createKonselingCepat(note: QuickNote, target: NoteTarget): Promise<void> {
    const { idSekolah, siswaId, guruBkId, tanggal } = note;
    needSchool(idSekolah);
    if (!target.isReferred)
      await bkApi.createKasus({
        id: target.kasusId,
        id_sekolah: idSekolah,
        siswa_id: siswaId,
        kategori: note.bidangLayanan || 'bimbingan',
        tingkat_urgensi: 'rendah',
        status: 'selesai',
        sumber_laporan: 'guru_bk',
        tanggal_lapor: tanggal,
      });
    const record = {
      id: target.kronologisId,
      kasus_id: target.kasusId,
      tanggal,
      catatan: noteText(note),
      guru_bk_id: guruBkId,
    };
    // Whoever presses the button again after a lost answer may have gone on writing meanwhile.
    const { error } = await supabase.from('bk_kronologis').upsert(record);
    if (error) {
      // A closed case without a word in it would only puzzle the next reader.
      if (!target.isReferred)
        await supabase.from('bk_kasus').delete().match({ id: target.kasusId, id_sekolah: idSekolah });
      stored({ error });
    }
    if (target.isReferred) await bkApi.updateKasusStatus(target.kasusId, 'selesai', idSekolah);
  },

  /** Oldest first; nothing for a case of another school. */
  async getKronologisByKasus(kasusId: string, idSekolah: string) {
    needSchool(idSekolah);
    const owner = supabase.from('bk_kasus').select('id').match({ id: kasusId, id_sekolah: idSekolah });
    if (rowsOf(await owner).length === 0) return [];
    const records = supabase.from('bk_kronologis').select('*').eq('kasus_id', kasusId);
    return rowsOf(await records.order('tanggal').order('created_at').order('id'));
  },

  /** Earliest first. */
  async getSesiBySekolah(idSekolah: string) {
    const sessions = supabase.from('bk_sesi').select('*').eq('id_sekolah', idSekolah);
    return rowsOf(await supabaseFetchAll(sessions.order('jadwal').order('id')));
  },

  /** Resolves to whether the session waits on this device. */
  createSesi(row: NewSession): Promise<boolean> {
    return sendRows('bk', 'bk_sesi', [row]);
  },

  /** A session that a colleague has marked meanwhile stays as he marked it. */
  async updateStatusKehadiranSesi(
    { id, id_sekolah, status_kehadiran }: ShownSession,
    status: SessionPresence,
  ) {
    needSchool(id_sekolah);
    await updateRow(
      'bk_sesi',
      { id, id_sekolah },
      { status_kehadiran: status },
      { onlyIf: { status_kehadiran }, gone: 'Sesi BK tidak ditemukan untuk sekolah ini' },
    );
  },
};

export type CounsellingCase = Awaited<ReturnType<typeof bkApi.getKasusBySekolah>>[number];
export type CounsellingRecord = Awaited<ReturnType<typeof bkApi.getKronologisByKasus>>[number];
export type CounsellingSession = Awaited<ReturnType<typeof bkApi.getSesiBySekolah>>[number];

/** The names of these queries keep their answers off the device. */
export const schoolCases = (idSekolah: string) => ({
  queryKey: ['bk_kasus', idSekolah],
  queryFn: () => bkApi.getKasusBySekolah(idSekolah),
});
export const schoolSessions = (idSekolah: string) => ({
  queryKey: ['bk_sesi', idSekolah],
  queryFn: () => bkApi.getSesiBySekolah(idSekolah),
});

export const refreshCounselling = (idSekolah: string): void => {
  for (const name of ['bk_kasus', 'bk_sesi'])
    void queryClient.invalidateQueries({ queryKey: [name, idSekolah] });
};
