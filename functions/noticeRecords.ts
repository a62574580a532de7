/**
 * What each notice is about. Its words are made of what is stored: when somebody tells it, and once more when it goes out,
 * so nothing that was changed meanwhile has to be looked for.
 */
import type { Database } from '../src/core/backend/database.types.ts';
import { foldAttendanceDay, readAttendance } from '../src/core/lib/attendance.ts';
import { dateVariants, spokenDay, todayWib } from '../src/core/lib/dates.ts';
import { subjectKey, subjectNamer } from '../src/core/lib/subjects.ts';
import { classSummary } from '../src/lessons/shared/classSummary.ts';
import { parseMateriKegiatan } from '../src/lessons/shared/journalBody.ts';
import {
  hasVerses,
  MEMORISATION_GRADES,
  MEMORISATION_KINDS,
  PRAYER_STATUSES,
  SESSIONS,
  SURAH_NAMES,
} from '../src/worship/shared/words.ts';
import { Refused, type Transaction } from './frame.ts';
import { entryOf, textOf } from './input.ts';
import {
  arrearsNotice,
  attendanceNotice,
  type Child,
  conductNotice,
  type Homework,
  homeworkNotice,
  type Lesson,
  latenessNotice,
  learningNotice,
  markNotice,
  type ParentNotice,
  permitNotice,
  permitSentence,
  prayerNotice,
  recitationNotice,
  refusedPaymentNotice,
  signatureReminder,
  verdictNotice,
} from './parentNotices.ts';

type Tables = Database['public']['Tables'];
type Row = Record<string, unknown>;

/** The kind of record, and the columns by which it is found again; without its student, whose number may change. */
export interface About {
  tabel: string;
  [column: string]: unknown;
}

/** Resolves to null where there is nothing to tell any more. */
type Writer = (tx: Transaction, school: string, about: About, child: Child) => Promise<ParentNotice | null>;

interface Source {
  /** Sets of columns, the surest first: what was deleted and entered anew is found by what it is for. */
  places: string[][];
  notice(child: Child, row: Row): ParentNotice | null;
}

/** The table's own columns, for the words that are made of them. */
const from = <Name extends keyof Tables>(
  _table: Name,
  places: (keyof Tables[Name]['Row'] & string)[][],
  notice: (child: Child, row: Tables[Name]['Row']) => ParentNotice | null,
): Source => ({ places, notice: notice as Source['notice'] });

/** Students write such rows, too: what reaches a family holds no word of their own. */
function known(word: string | null, words: readonly string[]): string {
  const found = words.find(each => each === word);
  if (!found)
    throw new Refused('Catatan ini berisi kata yang tidak dikenal, jadi tidak dikirim ke orang tua.');
  return found;
}

/** "ayat 1–7" */
function versesOf({
  ayat_mulai,
  ayat_akhir,
}: Pick<Tables['setoran_hafalan']['Row'], 'ayat_mulai' | 'ayat_akhir'>) {
  return (
    ayat_mulai && `ayat ${ayat_akhir && ayat_akhir > ayat_mulai ? `${ayat_mulai}–${ayat_akhir}` : ayat_mulai}`
  );
}

function knownDay(tanggal: string): string {
  if (!/^\d{4}-\d\d-\d\d$/.test(tanggal)) throw new Refused('Tanggal catatan ini tidak dapat dibaca.');
  return tanggal;
}

/** The status of a family's request that nobody has answered. */
const UNANSWERED = 'Diajukan Ortu';

/** Notices of a single row of one student. */
export const SOURCES = {
  absensi: from('absensi', [['hari', 'kunci_mapel']], attendanceNotice),
  nilai: from(
    'nilai',
    [['id'], ['kunci_mapel', 'kunci_jenis', 'tahun_ajaran', 'semester']],
    (child, { skor, ...mark }) => (skor === null ? null : markNotice(child, { ...mark, skor })),
  ),
  izin_siswa: from('izin_siswa', [['id']], (child, permit) =>
    permit.status === UNANSWERED ? null : permitNotice(child, permit),
  ),
  pelanggaran: from('pelanggaran', [['id']], conductNotice),
  keterlambatan: from('keterlambatan', [['tanggal']], latenessNotice),
  log_sholat: from('log_sholat', [['tanggal', 'sesi']], (child, { tanggal, sesi, status }) =>
    prayerNotice(child, {
      tanggal: knownDay(tanggal),
      sesi: known(sesi, SESSIONS),
      status: known(status || 'Hadir', PRAYER_STATUSES),
    }),
  ),
  setoran_hafalan: from(
    'setoran_hafalan',
    [['id']],
    (child, { id, tanggal, jenis_setoran, surah, nilai, ...verses }) => {
      const kind = known(jenis_setoran, MEMORISATION_KINDS);
      // A short prayer's name is whatever somebody typed.
      const text = SURAH_NAMES.find(each => each === surah);
      const what = [kind, text, text && hasVerses(kind) && versesOf(verses)].filter(Boolean).join(' ');
      return recitationNotice(child, {
        id,
        what,
        tanggal: knownDay(tanggal),
        grade: known(nilai, MEMORISATION_GRADES),
      });
    },
  ),
} satisfies Record<string, Source>;

export type SourceTable = keyof typeof SOURCES;

export function aboutRow(tabel: SourceTable, row: Row): About {
  return { tabel, ...Object.fromEntries(SOURCES[tabel].places.flat().map(column => [column, row[column]])) };
}

const NEWEST = "coalesce(to_jsonb(t) ->> 'updated_at', to_jsonb(t) ->> 'created_at') desc";

/** The first row of a school's table for which all the `conditions` hold; `$2` is the `record` that they speak of. */
export async function findRow(
  tx: Transaction,
  school: string,
  table: SourceTable,
  record: Row,
  conditions: readonly string[],
  order = NEWEST,
): Promise<Row | undefined> {
  const { rows } = await tx.query<{ row: Row }>(
    `select to_jsonb(t) as row from public.${table} t
     where ${['id_sekolah = $1', ...conditions].join(' and ')} order by ${order} limit 1`,
    [school, record],
  );
  return rows[0]?.row;
}

export const sameAs = (column: string, record: Row): string =>
  record[column] == null ? `${column} is null` : `${column}::text = $2::jsonb ->> '${column}'`;

/** Whether a notice has gone out, or is just going. */
async function hasHeard(tx: Transaction, school: string, id: string): Promise<boolean> {
  const { rows } = await tx.query(
    `select 1 from layanan.notifikasi_keluar
     where id_sekolah = $1 and id = $2 and (dibaca is not null or penyerahan is not null)`,
    [school, id],
  );
  return rows.length > 0;
}

/**
 * Whoever is late at the gate is late in his first lesson, too: whether the family has that news of this morning from the
 * other of the two.
 */
async function hasMorningNews(tx: Transaction, school: string, table: string, nis: string, row: Row) {
  if (table !== 'absensi' && table !== 'keterlambatan') return false;
  const { rows } = await tx.query<Tables['absensi']['Row']>(
    `select * from public.absensi where id_sekolah = $1 and nis = $2 and hari = layanan.hari($3) and mapel <> ''
       and huruf in ('H', 'T') order by jam, created_at, id limit 1`,
    [school, nis, row.tanggal],
  );
  const [first] = rows;
  if (first?.huruf !== 'T' || (table === 'absensi' && first.id !== row.id)) return false;
  const child = { nis, nama_siswa: '' };
  const gate = latenessNotice(child, { tanggal: first.tanggal, jam_kedatangan: null, alasan: null });
  return hasHeard(tx, school, (table === 'absensi' ? gate : attendanceNotice(child, first)).id);
}

const rowWriter =
  (table: SourceTable): Writer =>
  async (tx, school, about, child) => {
    const record = { ...about, nis: child.nis };
    const { places, notice }: Source = SOURCES[table];
    for (const columns of places) {
      const isIt = ['nis', ...columns].map(column => sameAs(column, record));
      const row = await findRow(tx, school, table, record, isIt);
      const written = row && notice(child, row);
      if (!written) continue;
      const isKnown = await hasMorningNews(tx, school, table, child.nis, row);
      return isKnown ? { ...written, isCorrection: true } : written;
    }
    return null;
  };

interface ClassTask extends Homework {
  belum_paraf: string[];
  semua: string[];
}

export async function homework(tx: Transaction, school: string, id: string): Promise<ClassTask> {
  const { rows } = await tx.query<ClassTask>(
    `select id, judul, mapel, to_char(deadline at time zone 'Asia/Jakarta', 'YYYY-MM-DD HH24.MI') as batas,
       -- Whoever has changed class since owes nothing there.
       array(select siswa_nis from public.tugas_konfirmasi_ortu
         where tugas_id = t.id and not is_confirmed and siswa_nis = any (kelas.nis)) as belum_paraf,
       kelas.nis as semua
     from public.tugas_pr t, lateral (
       select array(select nis from public.siswa s where s.id_sekolah = t.id_sekolah and s.kelas = t.kelas_id) as nis) as kelas
     where id_sekolah = $1 and id::text = $2`,
    [school, id],
  );
  if (!rows[0]) throw new Refused('Tugas tidak ditemukan.', 404);
  return rows[0];
}

/**
 * The topics of a class's journals of one day, each subject once. What teachers write beside a topic is meant for the
 * school, and may name a child.
 */
export async function lessonsOf(
  tx: Transaction,
  school: string,
  kelas: string,
  day: string,
): Promise<Lesson[]> {
  const { rows } = await tx.query<{ mapel: string; materi: string }>(
    `select btrim(mata_pelajaran) as mapel, materi_kegiatan as materi from public.jurnal_akademik
     where id_sekolah = $1 and kelas = $2 and tanggal = any ($3) and btrim(mata_pelajaran) <> ''
     order by created_at, id_jurnal`,
    [school, kelas, dateVariants(day)],
  );
  const learned = new Map<string, Set<string>>();
  const named = subjectNamer();
  for (const { materi, ...entry } of rows) {
    const { topik } = parseMateriKegiatan(materi);
    const mapel = named(entry.mapel);
    if (/[\p{L}\p{N}]/u.test(topik)) learned.set(mapel, (learned.get(mapel) ?? new Set()).add(topik));
  }
  return [...learned].map(([mapel, topik]) => ({ mapel, topik: [...topik].join('; ') }));
}

/** A student's day by subject, since journal and roll may name it differently; null where no roll names him. */
async function dayOf(tx: Transaction, school: string, nis: string, day: string) {
  const { rows } = await tx.query<{ absensi: Record<string, string | null> | null }>(
    `select jsonb_object_agg(coalesce(kunci_mapel, ''), status) as absensi
     from public.absensi where id_sekolah = $1 and nis = $2 and hari = $3`,
    [school, nis, day],
  );
  return rows[0]?.absensi ?? null;
}

/** Whether a student was in a lesson; where its roll is missing, the rest of the day tells. */
function wasThere(absensi: Record<string, string | null> | null, mapel: string): boolean {
  if (!absensi) return true;
  const own = absensi[subjectKey(mapel)];
  const marks = own === undefined ? Object.values(absensi) : [own];
  return ['Hadir', 'Terlambat'].includes(foldAttendanceDay(marks.map(readAttendance)));
}

interface RollRow {
  id_sekolah: string;
  kelas: string;
  tanggal: string;
  nis: string;
  nama: string;
  status: string;
  pernah_hadir: boolean;
  belum_diisi: number;
}

/** Writes a class's summary of the lesson for which it was asked, from its roll as it stands. */
const summaryWriter: Writer = async (tx, school, { kelas, hari, kunci_mapel }) => {
  const { rows } = await tx.query<RollRow>(
    `with pelajaran as (
       select * from public.absensi where id_sekolah = $1 and kelas = $2 and hari = $3 and kunci_mapel = $4)
     select id_sekolah, kelas, tanggal, nis, nama, status,
       exists (
         select from public.absensi as lain
         where lain.id_sekolah = $1 and lain.nis = pelajaran.nis and lain.hari = $3 and lain.huruf in ('H', 'T')
           and lain.kunci_mapel is distinct from $4 and lain.created_at < (select min(created_at) from pelajaran)
       ) as pernah_hadir,
       (select count(*)::integer from public.siswa where siswa.id_sekolah = $1 and siswa.kelas = $2
          and layanan.terdaftar(siswa.status) and siswa.nis not in (select nis from pelajaran where nis is not null)) as belum_diisi
     from pelajaran order by nama, nis`,
    [school, kelas, hari, kunci_mapel],
  );
  if (!rows[0]) return null;
  const seen = new Set(rows.filter(({ pernah_hadir }) => pernah_hadir).map(({ nis }) => nis));
  const { title, body } = classSummary(rows, rows[0].belum_diisi, seen);
  // It may have waited over night.
  const pesan = hari === todayWib() ? body : body.replace('hari ini', `pada ${spokenDay(textOf(hari))}`);
  // A class's roll is told anew with each lesson of the day.
  return { id: `kelas:presensi:${kelas}:${hari}`, judul: title, pesan, isGrowing: true };
};

/** A reminder of one day, unless the family has been reminded anew since: of two that waited, the later goes out. */
const reminderWriter =
  (write: Writer): Writer =>
  async (tx, school, about, child) => {
    const notice = await write(tx, school, about, child);
    if (!notice) return null;
    const { rows } = await tx.query(
      'select 1 from layanan.notifikasi_keluar where id_sekolah = $1 and starts_with(id, $2) and id > $3 limit 1',
      [school, notice.id.slice(0, -textOf(about.hari).length), notice.id],
    );
    return rows.length > 0 ? null : notice;
  };

const WRITERS: Record<string, Writer> = {
  ...Object.fromEntries(Object.keys(SOURCES).map(table => [table, rowWriter(table as SourceTable)])),
  async tugas_pr(tx, school, { id }, child) {
    const task = await homework(tx, school, textOf(id));
    return task.semua.includes(child.nis) ? homeworkNotice(child, task) : null;
  },
  paraf_pr: reminderWriter(async (tx, school, { id, hari }, child) => {
    const task = await homework(tx, school, textOf(id));
    return task.belum_paraf.includes(child.nis) ? signatureReminder(child, task, textOf(hari)) : null;
  }),
  async tugas_konfirmasi_ortu(tx, school, { id }, child) {
    const task = await homework(tx, school, textOf(id));
    const { rows } = await tx.query<{ status_guru: string; catatan_guru: string | null }>(
      `select status_guru, catatan_guru from public.tugas_konfirmasi_ortu
       where id_sekolah = $1 and tugas_id = $2 and siswa_nis = $3 and status_guru <> 'belum_diperiksa'`,
      [school, task.id, child.nis],
    );
    return rows[0] ? verdictNotice(child, task, rows[0]) : null;
  },
  // What is owed is worked out on the cashier's screen: the sum holds until the family pays.
  tagihan: reminderWriter(async (tx, school, { kata, hari, dibayar }, child) => {
    const hasPaid = dibayar !== (await paidBy(tx, school, child.nis));
    return hasPaid ? null : arrearsNotice(child, textOf(kata), textOf(hari));
  }),
  async qris_mandiri_invoices(tx, school, { reference }, child) {
    const { rows } = await tx.query<{ alasan: string | null }>(
      `select catatan_bendahara as alasan from public.qris_mandiri_invoices
       where id_sekolah = $1 and reference = $2 and status = 'rejected'`,
      [school, reference],
    );
    return rows[0] ? refusedPaymentNotice(child, textOf(reference), rows[0].alasan) : null;
  },
  async jurnal_akademik(tx, school, about, child) {
    const [kelas, day] = [textOf(about.kelas), textOf(about.hari)];
    const lessons = await lessonsOf(tx, school, kelas, day);
    if (lessons.length === 0) return null;
    const absensi = await dayOf(tx, school, child.nis, day);
    const learned = lessons.filter(({ mapel }) => wasThere(absensi, mapel));
    const missed = lessons.filter(lesson => !learned.includes(lesson));
    return learningNotice(child, { day, kelas, learned, missed });
  },
  presensi_kelas: summaryWriter,
  async izin_kelas(tx, school, { id, kelas }) {
    const permit = await findRow(tx, school, 'izin_siswa', { id }, [sameAs('id', { id })]);
    if (!permit || permit.status === UNANSWERED) return null;
    const { nama_siswa, ...said } = permit as Tables['izin_siswa']['Row'];
    return {
      id: `kelas:izin:${id}`,
      judul: `Izin Siswa Kelas ${kelas}`,
      pesan: permitSentence(nama_siswa ?? '', { ...said, alasan: null }),
      isGrowing: true,
    };
  },
};

/** What a family has paid on its bills, all in all. */
export async function paidBy(tx: Transaction, school: string, nis: string): Promise<number> {
  const { rows } = await tx.query<{ dibayar: number }>(
    `select coalesce(sum(nominal_masuk), 0)::float8 as dibayar from public.log_transaksi
     where id_sekolah = $1 and nis = $2 and dikembalikan is null`,
    [school, nis],
  );
  return rows[0]!.dibayar;
}

/** A notice as it reads at this moment. Throws `Refused` where no family may read it. */
export const writeNotice: Writer = async (tx, school, about, child) =>
  entryOf(WRITERS, about.tabel)?.(tx, school, about, child) ?? null;
