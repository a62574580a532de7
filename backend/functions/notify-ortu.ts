import type { Transaction } from '@electric-sql/pglite';
import { SERVICE } from '../database.ts';
import { entryOf, isRecord, textOf } from '../input.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction } from './frame.ts';
import { keepNotices, parentsOf } from './outbox.ts';

type Row = Record<string, unknown>;

interface Kind {
  groups: string[];
  /** Where the event's row is stored: its own words then count for more than the sender's. */
  table?: string;
  title: string;
  text(row: Row): string;
}

const word = (row: Row, key: string, fallback = '-') => textOf(row[key], 500) || fallback;
const child = (row: Row) => `Ananda ${textOf(row.nama_siswa ?? row.nama, 200)}`.trim();
const worship = (row: Row) =>
  `${child(row)}, ${word(row, 'sesi')}: ${word(row, 'keterangan', word(row, 'status'))}.`;

const KINDS: Record<string, Kind> = {
  absensi: {
    groups: ['staf'],
    table: 'absensi',
    title: 'Presensi Siswa',
    text: row =>
      `${child(row)} tercatat ${word(row, 'status')} pada pelajaran ${word(row, 'mapel')}, ${word(row, 'tanggal')} pukul ${word(row, 'jam')}.`,
  },
  nilai: {
    groups: ['staf'],
    title: 'Nilai Baru',
    text: row =>
      `${child(row)} memperoleh nilai ${word(row, 'skor')} untuk ${word(row, 'jenis')} ${word(row, 'mapel')}.`,
  },
  izin_siswa: {
    groups: ['staf'],
    table: 'izin_siswa',
    title: 'Izin Siswa',
    text: row =>
      `Izin ${word(row, 'kategori_izin', '')} ${child(row)}: ${word(row, 'status')}. ${word(row, 'alasan', '')}`.trim(),
  },
  pelanggaran: {
    groups: ['staf'],
    table: 'pelanggaran',
    title: 'Tata Tertib',
    text: row =>
      `${child(row)}: ${word(row, 'bentuk_pelanggaran', word(row, 'pelanggaran'))} (${word(row, 'poin', '0')} poin), ${word(row, 'tanggal')}.`,
  },
  keterlambatan: {
    groups: ['staf'],
    title: 'Keterlambatan',
    text: row => `${child(row)}: ${word(row, 'pelanggaran')}, ${word(row, 'tanggal')}.`,
  },
  ibadah: { groups: ['staf', 'siswa'], title: 'Bina Ibadah', text: worship },
  setoran_hafalan: { groups: ['staf', 'siswa'], title: 'Setoran Hafalan', text: worship },
  keuangan: {
    groups: ['kasir'],
    title: 'Informasi Tagihan',
    text: row => `${child(row)}. ${word(row, 'keterangan')}`,
  },
};

async function stored(tx: Transaction, table: string, school: string, id: string): Promise<Row | undefined> {
  const { rows } = await tx.query<{ row: Row }>(
    `select to_jsonb(t) as row from public.${table} t where id_sekolah = $1 and id = $2`,
    [school, id],
  );
  return rows[0]?.row;
}

interface Homework {
  judul: string | null;
  mapel: string | null;
  batas: string | null;
  belum_paraf: string[];
  semua: string[];
}

async function homework(tx: Transaction, school: string, id: string): Promise<Homework> {
  const { rows } = await tx.query<Homework>(
    `select judul, mapel, to_char(deadline at time zone 'Asia/Jakarta', 'DD/MM/YYYY HH24.MI') as batas,
       array(select siswa_nis from public.tugas_konfirmasi_ortu where tugas_id = t.id and not is_confirmed) as belum_paraf,
       array(select nis from public.siswa s where s.id_sekolah = t.id_sekolah and s.kelas = t.kelas_id) as semua
     from public.tugas_pr t where id_sekolah = $1 and id::text = $2`,
    [school, id],
  );
  if (!rows[0]) throw new Refused('Tugas tidak ditemukan.', 404);
  return rows[0];
}

const VERDICTS: Record<string, string> = {
  lengkap: 'sudah lengkap',
  revisi: 'perlu diperbaiki',
  tidak_mengerjakan: 'tidak dikerjakan',
};

const notify = (
  call: FunctionCall,
  school: string,
  nis: readonly string[],
  isi: { judul: string; pesan: string },
  status?: 'tertunda',
) =>
  call.db.as(SERVICE, async tx => {
    const parents = await parentsOf(tx, school, nis);
    await keepNotices(
      tx,
      'notify-ortu',
      school,
      parents.map(parent => ({ penerima: { ...parent }, isi, status })),
    );
    return { success: true, message: `Notifikasi dikirim ke ${parents.length} orang tua.` };
  });

async function remindOfHomework(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'staf');
  const task = await call.db.as(SERVICE, tx => homework(tx, school, textOf(call.body.tugas_id)));
  const one = textOf(call.body.target_nis);
  const nis = one ? task.belum_paraf.filter(each => each === one) : task.belum_paraf;
  return notify(call, school, nis, {
    judul: 'Pengingat PR',
    pesan: `Tugas ${task.mapel ?? ''} "${task.judul ?? ''}" menunggu paraf Anda. Batas waktu ${task.batas ?? '-'}.`,
  });
}

/** Attendance comes as many single events; they leave the outbox together once the lesson is complete. */
async function releasePending(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'staf');
  const { affectedRows } = await call.db.as(SERVICE, tx =>
    tx.query(
      "update layanan.notifikasi_keluar set status = 'antre' where id_sekolah = $1 and fungsi = 'notify-ortu' and status = 'tertunda'",
      [school],
    ),
  );
  return { success: true, message: `${affectedRows ?? 0} notifikasi diproses.` };
}

export const notifyOrtu: ServerFunction = async call => {
  const { type, table, record } = call.body;
  if (type === 'PENGINGAT_PR_MALAM') return remindOfHomework(call);
  if (type === 'PROCESS_PENDING_NOTIFICATIONS') return releasePending(call);
  if (!isRecord(record)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(record.id_sekolah);
  const id = textOf(record.id);

  if (table === 'tugas_pr') {
    await requireWriter(call, school, 'staf');
    const task = await call.db.as(SERVICE, tx => homework(tx, school, id));
    return notify(call, school, task.semua, {
      judul: `PR Baru: ${task.mapel ?? ''}`,
      pesan: `${task.judul ?? ''}. Batas waktu ${task.batas ?? '-'}.`,
    });
  }
  if (table === 'tugas_konfirmasi_ortu') {
    await requireWriter(call, school, 'staf');
    const task = await call.db.as(SERVICE, tx => homework(tx, school, textOf(record.tugas_id)));
    const verdict = entryOf(VERDICTS, textOf(record.status_guru)) ?? 'sudah diperiksa';
    return notify(call, school, [textOf(record.siswa_nis)], {
      judul: 'Hasil Pemeriksaan PR',
      pesan: `Tugas "${task.judul ?? ''}" ${verdict}. ${textOf(record.catatan_guru, 500)}`.trim(),
    });
  }

  const kind = entryOf(KINDS, textOf(table));
  if (!kind) throw new Refused('Jenis notifikasi tidak dikenal.');
  await requireWriter(call, school, ...kind.groups);
  const { table: source } = kind;
  const found = source && id ? await call.db.as(SERVICE, tx => stored(tx, source, school, id)) : undefined;
  const row = { ...record, ...found };
  return notify(
    call,
    school,
    [textOf(row.nis)],
    { judul: kind.title, pesan: kind.text(row) },
    table === 'absensi' ? 'tertunda' : undefined,
  );
};
