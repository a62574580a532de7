import { todayWib } from '../src/core/lib/dates.ts';
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction, type Transaction } from './frame.ts';
import { entryOf, isRecord, textOf } from './input.ts';
import {
  type About,
  aboutRow,
  findRow,
  homework,
  paidBy,
  SOURCES,
  type SourceTable,
  sameAs,
} from './noticeRecords.ts';
import { currentNis, tellParents } from './outbox.ts';
import type { ParentNotice } from './parentNotices.ts';

/** One kind of stored event. What parents read comes from the stored row alone: nobody sends them invented marks. */
interface Lookup {
  table: SourceTable;
  /** The columns of the sender's record that tell which row it is. */
  key: string[];
  /** An order for the key that several rows share: the first is meant. */
  newest?: string;
}

interface Kind {
  /** Who records such events, and so may tell parents about them. */
  groups: string[];
  /** What is put right later, in a table of the whole class, is news only to a family that was told the first. */
  correctsOnly?: boolean;
  sources: Lookup[];
}

const NOTHING = 'Data yang akan diberitahukan tidak ditemukan.';

const LATENESS: Lookup = { table: 'keterlambatan', key: ['nis', 'tanggal'], newest: 'created_at desc' };

const KINDS: Record<string, Kind> = {
  absensi: {
    groups: ['akademik', 'kantor'],
    correctsOnly: true,
    sources: [{ table: 'absensi', key: ['id'] }],
  },
  nilai: {
    groups: ['akademik', 'kantor'],
    correctsOnly: true,
    // Who puts a mark right knows its id; who enters it, only what it is for.
    sources: [
      { table: 'nilai', key: ['nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester'] },
      { table: 'nilai', key: ['id'] },
    ],
  },
  izin_siswa: { groups: ['akademik', 'piket'], sources: [{ table: 'izin_siswa', key: ['id'] }] },
  pelanggaran: {
    groups: ['kesiswaan'],
    // The discipline book sends a lateness as one of its records, under an id that is stored nowhere.
    sources: [{ table: 'pelanggaran', key: ['id'] }, LATENESS],
  },
  keterlambatan: { groups: ['kesiswaan'], sources: [LATENESS] },
  ibadah: {
    groups: ['akademik', 'siswa'],
    sources: [{ table: 'log_sholat', key: ['nis', 'sesi', 'tanggal'] }],
  },
  setoran_hafalan: {
    groups: ['akademik', 'siswa'],
    sources: [{ table: 'setoran_hafalan', key: ['nis', 'id'] }],
  },
};

/** Without it nobody would hear, and the sender would read of a success. */
function nisOf(row: Record<string, unknown>): string {
  const nis = textOf(row.nis);
  if (nis) return nis;
  const whose = textOf(row.nama_siswa ?? row.nama) || 'ini';
  throw new Refused(`Catatan ${whose} tidak memuat NIS, jadi orang tuanya tidak dapat diberi tahu.`);
}

async function tell(
  tx: Transaction,
  school: string,
  nis: readonly string[],
  about: About,
  status?: 'tertunda',
) {
  const count = await tellParents(tx, school, nis, about, { fungsi: 'notify-ortu', status });
  return { success: true, message: `Notifikasi dikirim ke ${count} orang tua.` };
}

/** Whether a family was told of an event, or of the notice's own record where that is all there is. */
async function wasTold(tx: Transaction, school: string, { id, event }: ParentNotice): Promise<boolean> {
  const { rows } = await tx.query(
    `select 1 from layanan.notifikasi_keluar where id_sekolah = $1 and ${event ? 'starts_with(id, $2)' : 'id = $2'} limit 1`,
    [school, event ?? id],
  );
  return rows.length > 0;
}

/** A mark that was deleted and entered anew goes on under the notice of the first: who has read that learns of the other. */
async function takeUpFormerMark(
  tx: Transaction,
  school: string,
  nis: string,
  id: string,
  about: About,
): Promise<void> {
  await tx.query(
    `update layanan.notifikasi_keluar as kabar set id = $2, tentang = $4
     where id_sekolah = $1 and starts_with(id, $3) and tentang - 'id' = $4::jsonb - 'id'
       and not exists (select from public.nilai where id_sekolah = $1 and id = kabar.tentang ->> 'id')
       and not exists (select from layanan.notifikasi_keluar where id_sekolah = $1 and id = $2)`,
    [school, id, `nilai:${nis}:`, about],
  );
}

async function tellOfRow(
  tx: Transaction,
  school: string,
  sources: readonly Lookup[],
  record: Record<string, unknown>,
  { status, isCorrection }: { status?: 'tertunda'; isCorrection: boolean },
) {
  for (const { table, key, newest } of sources) {
    // Earlier copies of the application leave out the day, or name a row by an id of the notice's own: then the child's
    // newest is meant.
    const asked = key.filter(column => column in record && !/^IBD_/.test(textOf(record[column])));
    if (!asked.some(column => ['id', 'nis'].includes(column) && record[column] != null)) continue;
    const isIt = asked.map(column =>
      // Evaluations and their subjects keep the spelling of their first mark.
      table === 'nilai' && record[column] != null && ['mapel', 'jenis'].includes(column)
        ? `kunci_${column} = layanan.kunci_${column}($2::jsonb ->> '${column}')`
        : sameAs(column, record),
    );
    const row = await findRow(
      tx,
      school,
      table,
      record,
      isIt,
      asked.length < key.length ? undefined : newest,
    );
    if (!row) continue;
    const nis = nisOf(row);
    const about = aboutRow(table, row);
    const notice = SOURCES[table].notice({ nis, nama_siswa: '' }, row as never);
    if (!notice) break;
    if (table === 'nilai') await takeUpFormerMark(tx, school, nis, notice.id, about);
    const isNews = !isCorrection || (await wasTold(tx, school, notice));
    return tell(tx, school, isNews ? [nis] : [], about, status);
  }
  throw new Refused(NOTHING, 404);
}

/** Many books were judged at once: that is no news, but whoever was told of one otherwise learns of it. */
async function correctVerdicts(tx: Transaction, school: string, id: string) {
  const task = await homework(tx, school, id);
  const about = { tabel: 'tugas_konfirmasi_ortu', id: task.id };
  const { rows } = await tx.query<{ nis: string }>(
    `select penerima ->> 'nis' as nis from layanan.notifikasi_keluar where id_sekolah = $1 and starts_with(id, $2)`,
    [school, `pr-hasil:${task.id}:`],
  );
  return tell(
    tx,
    school,
    rows.map(({ nis }) => nis),
    about,
  );
}

async function remindOfHomework(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  return call.db.as(SERVICE, async tx => {
    const task = await homework(tx, school, textOf(call.body.tugas_id));
    const one = await currentNis(tx, school, textOf(call.body.target_nis));
    const nis = one ? task.belum_paraf.filter(each => each === one) : task.belum_paraf;
    if (nis.length === 0)
      throw new Refused(
        'Tidak ada yang perlu diingatkan: tugas ini sudah diparaf, atau siswanya sudah pindah kelas.',
        409,
      );
    return tell(tx, school, nis, { tabel: 'paraf_pr', id: task.id, hari: todayWib() });
  });
}

/** Attendance comes as many single events; they leave the outbox together once the lesson is complete. */
async function releasePending(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  const { affectedRows } = await call.db.as(SERVICE, tx =>
    tx.query(
      "update layanan.notifikasi_keluar set status = 'antre' where id_sekolah = $1 and fungsi = 'notify-ortu' and status = 'tertunda'",
      [school],
    ),
  );
  return { success: true, message: `${affectedRows ?? 0} notifikasi diproses.` };
}

export const notifyOrtu: ServerFunction = async call => {
  const { type } = call.body;
  const table = textOf(call.body.table);
  if (type === 'PENGINGAT_PR_MALAM') return remindOfHomework(call);
  if (type === 'PROCESS_PENDING_NOTIFICATIONS') return releasePending(call);
  const sent = call.body.record;
  if (!isRecord(sent)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(sent.id_sekolah);
  const inSchool = <T>(work: (tx: Transaction, record: Record<string, unknown>) => Promise<T>) =>
    call.db.as(SERVICE, async tx => {
      const record = { ...sent };
      for (const column of ['nis', 'siswa_nis'])
        if (record[column] != null) record[column] = await currentNis(tx, school, textOf(record[column]));
      return work(tx, record);
    });

  if (table === 'tugas_pr') {
    await requireWriter(call, school, 'akademik');
    return inSchool(async (tx, record) => {
      if (type === 'UPDATE') return correctVerdicts(tx, school, textOf(record.id));
      const task = await homework(tx, school, textOf(record.id));
      return tell(tx, school, task.semua, { tabel: 'tugas_pr', id: task.id });
    });
  }
  if (table === 'tugas_konfirmasi_ortu') {
    await requireWriter(call, school, 'akademik');
    return inSchool((tx, record) =>
      tell(tx, school, [textOf(record.siswa_nis)], {
        tabel: 'tugas_konfirmasi_ortu',
        id: textOf(record.tugas_id),
      }),
    );
  }
  if (table === 'keuangan') {
    await requireWriter(call, school, 'kasir');
    const kata = textOf(sent.keterangan);
    return inSchool(async (tx, record) => {
      const nis = nisOf(record);
      const dibayar = await paidBy(tx, school, nis);
      return tell(tx, school, [nis], { tabel: 'tagihan', kata, hari: todayWib(), dibayar });
    });
  }

  const kind = entryOf(KINDS, table);
  if (!kind) throw new Refused('Jenis notifikasi tidak dikenal.');
  await requireWriter(call, school, ...kind.groups);
  const isCorrection = type === 'UPDATE' && kind.correctsOnly === true;
  const status = table === 'absensi' && !isCorrection ? 'tertunda' : undefined;
  return inSchool((tx, record) => tellOfRow(tx, school, kind.sources, record, { status, isCorrection }));
};
