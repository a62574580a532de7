/*
 * Puts notices for parents into the outbox. notifyOrtu picks a path by the request's type, then by
 * its table, and each path checks the caller's right to write before it reads or stores anything.
 * Apart from arrears, the request only says which row is meant, and the wording is built from what
 * is stored. New notices all pass through notify, which looks up the parents and keeps one notice
 * for each. Those about attendance are held as "tertunda" until a later request releases them.
 */
import {
  MEMORISATION_GRADES,
  MEMORISATION_KINDS,
  PRAYER_STATUSES,
  SESSIONS,
  SURAH_NAMES,
} from '../../src/worship/shared/words.ts';
import { SERVICE } from '../caller.ts';
import { entryOf, isRecord, textOf } from '../input.ts';
import type { Transaction } from './frame.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction } from './frame.ts';
import { keepNotices, parentsOf } from './outbox.ts';

type Row = Record<string, unknown>;

/** One kind of stored event. What parents read comes from the stored row alone: nobody sends them invented marks. */
interface Source {
  /**
   * Goes into the SQL text as it stands, as do key and newest, so all three must be constants
   * written here and never values from a request.
   */
  table: string;
  /** The columns of the sender's record that tell which row it is. */
  key: string[];
  /** An order for the key that several rows share: the first is meant. */
  newest?: string;
  title: string;
  /**
   * Receives the stored row with the student's name added. It may throw Refused, and then no
   * notice is kept.
   */
  text(row: Row): string;
}

interface Kind {
  /** Who records such events, and so may tell parents about them. */
  groups: string[];
  /**
   * Tried in order: the first table with a matching row supplies the notice, and the rest are not
   * read.
   */
  sources: Source[];
}

/** Students write such rows, too: what reaches a family holds no word of their own. */
function known(row: Row, key: string, words: readonly string[], fallback?: string): string {
  // The fallback is checked against the list as well. A prayer row with no status is looked up as
  // "Hadir", while a status that is filled in but unknown is refused.
  const found = words.find(each => each === (row[key] || fallback));
  if (!found)
    throw new Refused('Catatan ini berisi kata yang tidak dikenal, jadi tidak dikirim ke orang tua.');
  return found;
}

/**
 * Students can write this column too, so only digits in the pattern 4-2-2 get through; other text
 * becomes an empty string.
 */
const day = (row: Row) => /^\d{4}-\d\d-\d\d$/.exec(textOf(row.tanggal))?.[0] ?? '';

/**
 * A dash fills the gap in a sentence when the value is empty. Texts that can do without the word
 * pass an empty fallback and trim what is left.
 */
const word = (row: Row, key: string, fallback = '-') => textOf(row[key], 500) || fallback;
/**
 * For stored events the name was looked up in siswa; for arrears it is the one in the request.
 * Without a name, "Ananda" stands alone.
 */
const child = (row: Row) => `Ananda ${textOf(row.nama_siswa, 200)}`.trim();

/**
 * Shared by two kinds, so a change of wording here shows in both. A student may have several rows
 * for one day, and the one created last is meant.
 */
const LATENESS: Source = {
  table: 'keterlambatan',
  key: ['nis', 'tanggal'],
  newest: 'created_at desc',
  title: 'Keterlambatan',
  text: row =>
    `${child(row)} terlambat hadir, ${word(row, 'tanggal')} pukul ${word(row, 'jam_kedatangan')}. ${word(row, 'alasan', '')}`.trim(),
};

/**
 * Keyed by what the request calls its table, which need not be the table that is read: "ibadah"
 * reads log_sholat.
 */
const KINDS: Record<string, Kind> = {
  absensi: {
    groups: ['akademik'],
    sources: [
      {
        table: 'absensi',
        key: ['id'],
        title: 'Presensi Siswa',
        text: row =>
          `${child(row)} tercatat ${word(row, 'status')} pada pelajaran ${word(row, 'mapel')}, ${word(row, 'tanggal')} pukul ${word(row, 'jam')}.`,
      },
    ],
  },
  nilai: {
    groups: ['akademik'],
    sources: [
      {
        table: 'nilai',
        key: ['nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester'],
        title: 'Nilai Baru',
        text: row =>
          `${child(row)} memperoleh nilai ${word(row, 'skor')} untuk ${word(row, 'jenis')} ${word(row, 'mapel')}.`,
      },
    ],
  },
  izin_siswa: {
    groups: ['akademik', 'piket'],
    sources: [
      {
        table: 'izin_siswa',
        key: ['id'],
        title: 'Izin Siswa',
        text: row =>
          `Izin ${word(row, 'kategori_izin', '')} ${child(row)}: ${word(row, 'status')}. ${word(row, 'alasan', '')}`.trim(),
      },
    ],
  },
  pelanggaran: {
    groups: ['kesiswaan'],
    sources: [
      {
        table: 'pelanggaran',
        key: ['id'],
        title: 'Tata Tertib',
        text: row =>
          `${child(row)}: ${word(row, 'bentuk_pelanggaran')} (${word(row, 'poin', '0')} poin), ${word(row, 'tanggal')}.`,
      },
      // The discipline book sends a lateness as one of its records, under an id that is stored nowhere.
      LATENESS,
    ],
  },
  keterlambatan: { groups: ['kesiswaan'], sources: [LATENESS] },
  ibadah: {
    groups: ['akademik', 'siswa'],
    sources: [
      {
        table: 'log_sholat',
        key: ['nis', 'sesi'],
        newest: 'tanggal desc',
        title: 'Bina Ibadah',
        text: row =>
          `${child(row)}, ${known(row, 'sesi', SESSIONS)} ${day(row)}: ${known(row, 'status', PRAYER_STATUSES, 'Hadir')}.`,
      },
    ],
  },
  setoran_hafalan: {
    groups: ['akademik', 'siswa'],
    sources: [
      {
        table: 'setoran_hafalan',
        key: ['nis'],
        newest: 'tanggal desc, jam_setor desc nulls last',
        title: 'Setoran Hafalan',
        text: row => {
          // A short prayer's name is whatever somebody typed.
          const surah = SURAH_NAMES.find(each => each === row.surah);
          // A surah that is not in the list is merely left out, but an unknown kind or grade
          // refuses the whole notice.
          const what = [known(row, 'jenis_setoran', MEMORISATION_KINDS), surah].filter(Boolean).join(' ');
          return `${child(row)}, ${what}: ${known(row, 'nilai', MEMORISATION_GRADES)}.`;
        },
      },
    ],
  },
};

/**
 * Reads as SERVICE and trusts the school it is given, so the caller's right to write there must be
 * checked first.
 */
async function storedEvent(call: FunctionCall, school: string, sources: readonly Source[], record: Row) {
  for (const { table, key, newest = 'id', title, text } of sources) {
    // Builds one condition for each key column, comparing it with the request's field of the same
    // name. With "is not distinct from", a null column matches a field that is missing; with "="
    // such a row would never be found.
    const isIt = key.map(column => `${column} is not distinct from $2::jsonb ->> '${column}'`).join(' and ');
    const { rows } = await call.db.as(SERVICE, tx =>
      tx.query<{ row: Row }>(
        `select to_jsonb(t) || jsonb_build_object('nama_siswa',
           (select s.nama from public.siswa s where s.id_sekolah = t.id_sekolah and s.nis = t.nis)) as row
         from public.${table} t where id_sekolah = $1 and ${isIt} order by ${newest} limit 1`,
        [school, record],
      ),
    );
    // The name from siswa is merged in last and so replaces a nama_siswa that the row itself may
    // hold.
    const row = rows[0]?.row;
    if (row) return { nis: textOf(row.nis), isi: { judul: title, pesan: text(row) } };
  }
  throw new Refused('Data yang akan diberitahukan tidak ditemukan.', 404);
}

interface Homework {
  judul: string | null;
  mapel: string | null;
  batas: string | null;
  /**
   * Students whose confirmation row exists and is still unsigned; one without such a row is not
   * listed.
   */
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
  // The id is compared as text, so a malformed one matches nothing and ends here instead of
  // failing in a cast.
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
    // The count in the reply is of the parents found, which may differ from the number of students
    // passed in.
    const parents = await parentsOf(tx, school, nis);
    await keepNotices(
      tx,
      'notify-ortu',
      school,
      parents.map(parent => ({ penerima: { ...parent }, isi, status })),
    );
    return { success: true, message: `Notifikasi dikirim ke ${parents.length} orang tua.` };
  });

/**
 * The record only names the task and the student; verdict and remark come from the stored
 * confirmation. Both queries are bound to the school, so a task of another school is not found.
 */
async function notifyOfVerdict(call: FunctionCall, school: string, record: Row) {
  const tugas = textOf(record.tugas_id);
  const nis = textOf(record.siswa_nis);
  const task = await call.db.as(SERVICE, tx => homework(tx, school, tugas));
  const { rows } = await call.db.as(SERVICE, tx =>
    tx.query<{ status_guru: string; catatan_guru: string | null }>(
      'select status_guru, catatan_guru from public.tugas_konfirmasi_ortu where id_sekolah = $1 and tugas_id::text = $2 and siswa_nis = $3',
      [school, tugas, nis],
    ),
  );
  if (!rows[0]) throw new Refused('Data yang akan diberitahukan tidak ditemukan.', 404);
  // A status that VERDICTS does not list is reported neutrally as checked, so the notice still
  // goes out.
  const verdict = entryOf(VERDICTS, rows[0].status_guru) ?? 'sudah diperiksa';
  return notify(call, school, [nis], {
    judul: 'Hasil Pemeriksaan PR',
    pesan: `Tugas "${task.judul ?? ''}" ${verdict}. ${textOf(rows[0].catatan_guru, 500)}`.trim(),
  });
}

async function remindOfHomework(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  const task = await call.db.as(SERVICE, tx => homework(tx, school, textOf(call.body.tugas_id)));
  const one = textOf(call.body.target_nis);
  // A student named in the request is reminded only while unsigned: with "11" and "12" open,
  // target "12" gives one number and target "13" gives none.
  const nis = one ? task.belum_paraf.filter(each => each === one) : task.belum_paraf;
  return notify(call, school, nis, {
    judul: 'Pengingat PR',
    pesan: `Tugas ${task.mapel ?? ''} "${task.judul ?? ''}" menunggu paraf Anda. Batas waktu ${task.batas ?? '-'}.`,
  });
}

/** Attendance comes as many single events; they leave the outbox together once the lesson is complete. */
async function releasePending(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  // The function name in the query must stay the one that notify passes to keepNotices. Rows
  // already released no longer match, so repeating the call does not count them again.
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
  // These two types carry the school in the body itself, so they are handled before a record is
  // demanded.
  if (type === 'PENGINGAT_PR_MALAM') return remindOfHomework(call);
  if (type === 'PROCESS_PENDING_NOTIFICATIONS') return releasePending(call);
  if (!isRecord(record)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(record.id_sekolah);
  const id = textOf(record.id);

  if (table === 'tugas_pr') {
    await requireWriter(call, school, 'akademik');
    const task = await call.db.as(SERVICE, tx => homework(tx, school, id));
    return notify(call, school, task.semua, {
      judul: `PR Baru: ${task.mapel ?? ''}`,
      pesan: `${task.judul ?? ''}. Batas waktu ${task.batas ?? '-'}.`,
    });
  }
  if (table === 'tugas_konfirmasi_ortu') {
    await requireWriter(call, school, 'akademik');
    return notifyOfVerdict(call, school, record);
  }
  // Arrears are worked out and stored nowhere: the cashier's own words.
  if (table === 'keuangan') {
    // This is the one path whose text comes from the request, which is why it asks for the
    // cashier's group.
    await requireWriter(call, school, 'kasir');
    const isi = { judul: 'Informasi Tagihan', pesan: `${child(record)}. ${word(record, 'keterangan')}` };
    return notify(call, school, [textOf(record.nis)], isi);
  }

  const kind = entryOf(KINDS, textOf(table));
  if (!kind) throw new Refused('Jenis notifikasi tidak dikenal.');
  // The school is the request's own claim until this check passes, so it has to come before
  // storedEvent.
  await requireWriter(call, school, ...kind.groups);
  const { nis, isi } = await storedEvent(call, school, kind.sources, record);
  return notify(call, school, [nis], isi, table === 'absensi' ? 'tertunda' : undefined);
};
