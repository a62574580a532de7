/*
 * Answers free-text questions about a school in Indonesian, out of its database. `fromRecords`
 * first turns away a question that names only classes outside the asker's duty, then takes the
 * table of answers for the asker's lens, where `firstOf` runs the first entry whose test fits and
 * whose topic is allowed. The answers query through the `tx` of the `Question`, and those about
 * marks, absences and student lists are narrowed by `classesOf`. Throughout, a class list of null
 * means the whole school while an empty list means no class, so the two must not be swapped.
 */
import type { Transaction } from '../../functions/frame.ts';
import type { NeloRole } from '../../src/assistant/shared/neloRoleAccess.ts';
import { normalizeKelasName } from '../../src/assistant/shared/neloText.ts';
import { spokenDay, todayWib } from '../../src/core/lib/dates.ts';
import { ENROLLED_SQL } from '../../src/core/lib/students.ts';
import { subjectKey } from '../../src/core/lib/subjects.ts';
import { parseMateriKegiatan } from '../../src/lessons/shared/journalBody.ts';
import { HARI_LIST } from '../../src/timetable/shared/periods.ts';
import { isOfOtherDays, spanOf } from './asked.ts';

/** What an answer tells of. The database says which of it the asker may know (`topik_asisten`). */
export type Topic = 'sekolah' | 'siswa' | 'surat' | 'keuangan';

export interface Question {
  text: string;
  /** What the assistant has said before, with its cards. */
  lastAnswer: string;
  /**
   * Decides how far the answers reach: `wali_kelas` covers the classes in `kelas`, `guru_mapel`
   * those of the asker's timetable, and other lenses the whole school. It also picks the table of
   * answers and the form of the averages.
   */
  lens: NeloRole;
  /** Sees only what the account that asks may read. */
  tx: Transaction;
  school: string;
  username: string;
  /** The asker's homeroom classes. */
  kelas: readonly string[];
  topics: readonly Topic[];
}

/** One kind of answer: whoever may not know its topic never starts it. */
export type Answer = readonly [
  topic: Topic,
  about: RegExp | ((text: string) => boolean),
  answer: (question: Question) => Promise<string | null>,
];

/**
 * Only decides whether a refusal is voiced. Without the topic `siswa`, "siapa peringkat 1" gets
 * the sentence below, while "rata-rata nilai" names no child and gets null.
 */
const OF_CHILDREN = /siapa|siswa|murid|\banak|ortu|orang tua|wa\b/i;
const NOT_YOURS =
  'Nilai, presensi, dan kontak keluarga siswa hanya untuk guru dan petugas yang mendampingi siswa.';

/** What the first that fits says; null when none does, or has nothing for the asker. */
export async function firstOf(answers: readonly Answer[], question: Question): Promise<string | null> {
  // Table order matters: "nilai rata-rata tertinggi" fits both `bestStudents` and `averages`, and
  // the earlier entry gets it. Once an entry fits, later ones aren't tried, even if its topic is
  // denied or its answer comes back null.
  const { text, topics } = question;
  const [topic, , answer] =
    answers.find(([, about]) => (typeof about === 'function' ? about(text) : about.test(text))) ?? [];
  if (!topic || !answer) return null;
  if (topics.includes(topic)) return answer(question);
  return topic === 'siswa' && OF_CHILDREN.test(text) ? NOT_YOURS : null;
}

export const bullets = (lines: readonly string[]) => lines.map(line => `- ${line}`).join('\n');

/** Longer lists are read on the page that they come from. */
const MOST_CLASSES = 12;
/**
 * Goes into SQL text as a limit as well as into `slice`, so it must stay a plain whole number.
 */
const BEST = 5;
const NEWEST = 5;

/**
 * One decimal with the Indonesian comma: 78.46 becomes "78,5". It needs a real number, which is
 * why the queries cast their averages to `float8`.
 */
const one = (value: number) => value.toFixed(1).replace('.', ',');

/** The classes that a duty covers; null for the whole school. */
async function coveredClasses({ lens, tx, school, username, kelas }: Question): Promise<string[] | null> {
  if (lens === 'wali_kelas') return [...kelas];
  if (lens !== 'guru_mapel') return null;
  // The join with `config` keeps only timetable rows of the year and semester set there. A teacher
  // without lessons gets an empty list, which lets no class through.
  const { rows } = await tx.query<{ kelas: string }>(
    `select distinct kelas from config join jadwal_master using (id_sekolah, tahun_ajaran, semester)
     where id_sekolah = $1 and username_guru = $2 order by kelas`,
    [school, username],
  );
  return rows.map(row => row.kelas);
}

/**
 * Counted in words, so that a name like "kelas xi ipa 2" still fits into one phrase.
 */
const LONGEST_NAME = 4;

/** The school's classes that a question names: "X-3", "x 3", "kelas 10.3"; those without a number only after "kelas". */
async function namedClasses({ text, tx, school }: Question): Promise<string[]> {
  // Only classes with an enrolled student can be recognised; any other name in the question counts
  // as no class at all.
  const { rows } = await tx.query<{ kelas: string }>(
    `select distinct kelas from siswa where id_sekolah = $1 and ${ENROLLED_SQL} and kelas <> '' order by kelas`,
    [school],
  );
  // Splits at spaces and punctuation and drops a closing full stop, but keeps dots inside a word:
  // "10.3." yields "10.3".
  const words = text.toLowerCase().match(/[^\s?!,;]*[^\s?!,;.]/g) ?? [];
  // Builds the runs of one to four words from each position, so "nilai x 3" also yields "x 3".
  // Near the end the slices get shorter and repeat, which does no harm to the lookups below.
  const phrases = words.flatMap((_, from) =>
    Array.from({ length: LONGEST_NAME }, (_, more) => words.slice(from, from + more + 1).join(' ')),
  );
  // Empty keys are dropped. Otherwise a phrase and a class name that both normalize to nothing
  // would count as equal; such a class is found only by its literal name after "kelas".
  const keys = new Set(phrases.map(normalizeKelasName).filter(Boolean));
  return rows
    .map(({ kelas }) => kelas)
    .filter(kelas => keys.has(normalizeKelasName(kelas)) || phrases.includes(`kelas ${kelas.toLowerCase()}`));
}

/** Of the classes that the asker's duty covers, those that the question names, or else all; null for the whole school. */
export async function classesOf(question: Question): Promise<string[] | null> {
  // The homeroom classes are added to what the lens covers, so a subject teacher can also name
  // their own homeroom class. With null coverage `own` stays null and whatever class is named
  // passes. If no named class passes, the answer falls back to the full coverage.
  const covered = await coveredClasses(question);
  const named = await namedClasses(question);
  const own = covered && [...covered, ...question.kelas];
  const found = named.filter(kelas => own?.includes(kelas) ?? true);
  return found.length > 0 ? found : covered;
}

/** What to say to whoever asks for somebody else's class alone; null when the question is no such. */
async function notOwnClass(question: Question): Promise<string | null> {
  // An asker who covers the whole school is never turned away, and the class lookup is skipped for
  // them. One own class among those named is enough to go on: asked about X-1 and X-2 by the
  // homeroom teacher of X-1, this returns null and `classesOf` later keeps X-1 alone.
  const covered = await coveredClasses(question);
  const named = covered ? await namedClasses(question) : [];
  const own = [...new Set([...(covered ?? []), ...question.kelas])];
  if (named.length === 0 || named.some(kelas => own.includes(kelas))) return null;
  const other = `Kelas ${named.join(', ')} bukan kelas Anda.`;
  return own.length > 0 ? `${other} Saya dapat menjawab tentang kelas ${own.join(', ')}.` : other;
}

/** What a teacher teaches, as two columns: the classes, and the subject in each. */
export async function taughtBy({ tx, school, username }: Question): Promise<[string[], string[]]> {
  // The two columns must keep the same row order: `MARKS` unnests them side by side into pairs of
  // class and subject key. Subjects go through `subjectKey` because they are compared with
  // `nilai.kunci_mapel`, not with the spelling in the timetable.
  const { rows } = await tx.query<{ kelas: string; mapel: string | null }>(
    `select distinct kelas, mapel from config join jadwal_master using (id_sekolah, tahun_ajaran, semester)
     where id_sekolah = $1 and username_guru = $2`,
    [school, username],
  );
  return [rows.map(({ kelas }) => kelas), rows.map(({ mapel }) => subjectKey(mapel))];
}

/** The running semester with its enrolled students, each in the class of that time: by June everybody has moved up. */
export const MEMBERS = `
  periode as (select id_sekolah, tahun_ajaran, semester from config where id_sekolah = $1),
  murid as materialized (
    select anggota.* from periode, anggota_kelas($1, tahun_ajaran, semester) as anggota where anggota.${ENROLLED_SQL})`;

/**
 * Their marks, what has not been graded left out: $2 the classes (null for all), $3 and $4 the lessons to which they are
 * limited (null for all).
 */
const MARKS = `
  with ${MEMBERS},
  hasil as (
    select murid.nis, murid.nama, murid.kelas, coalesce(nullif(btrim(nilai.mapel), ''), 'Umum') as mapel, nilai.kunci_mapel, nilai.skor
    from periode join nilai using (id_sekolah, tahun_ajaran, semester) join murid using (id_sekolah, nis)
    where nilai.skor is not null and ($2::text[] is null or murid.kelas = any ($2))
      and ($3::text[] is null or (murid.kelas, nilai.kunci_mapel) in (select * from unnest($3, $4::text[]))))`;

/** As most teachers write the subject. */
const SUBJECT = 'mode() within group (order by mapel)';

/** As the homeroom page counts: whole points. */
const WHOLE = 'avg(trunc(skor))';

/**
 * The order of the array is the numbering $1 to $4 in `MARKS`. For lenses other than `guru_mapel`
 * the two nulls switch the lesson filter off. A subject teacher is held to both filters, so naming
 * a homeroom class still shows only the marks of lessons they teach there.
 */
const marksOf = async (question: Question) => {
  const lessons = question.lens === 'guru_mapel' ? await taughtBy(question) : [null, null];
  return [question.school, await classesOf(question), ...lessons];
};

/** Why there is nothing to tell of this semester's records: a wiped one holds none, and that is no praise. */
export async function noMarks({ tx, school }: Question, records = 'nilai'): Promise<string> {
  // `select from` without columns is enough, as only the number of rows is looked at. A row means
  // that the current semester has a date in `dibersihkan_pada`, and the answer then points to the
  // archive instead of saying that nothing was recorded.
  const { rows } = await tx.query(
    `select from config join periode_sekolah using (id_sekolah, tahun_ajaran, semester)
     where id_sekolah = $1 and dibersihkan_pada is not null`,
    [school],
  );
  return rows.length > 0
    ? `Semester ini sudah ditutup. Catatan ${records} tersimpan di Arsip Rapor siswa.`
    : `Belum ada ${records} yang tercatat semester ini.`;
}

/** Whether anything was graded in what the question is about, or of one child. */
export async function hasMarks(question: Question, nis: string | null = null): Promise<boolean> {
  // `nis` becomes $5, after the four values of `marksOf`. Null switches that condition off, and
  // the cast gives the bare parameter a type.
  const { rows } = await question.tx.query(
    `${MARKS} select from hasil where $5::text is null or nis = $5 limit 1`,
    [...(await marksOf(question)), nis],
  );
  return rows.length > 0;
}

/** Whether a lesson's attendance was taken this semester in what the question is about. */
export async function hasRolls(question: Question): Promise<boolean> {
  // Rows whose `mapel` is empty or null don't count. Unlike the marks, this isn't limited to the
  // asker's own lessons: a roll taken by a colleague in a covered class counts too.
  const { rows } = await question.tx.query(
    `with ${MEMBERS}
     select from periode join absensi using (id_sekolah, tahun_ajaran, semester) join murid using (id_sekolah, nis)
     where absensi.mapel <> '' and ($2::text[] is null or murid.kelas = any ($2)) limit 1`,
    [question.school, await classesOf(question)],
  );
  return rows.length > 0;
}

async function averages(question: Question): Promise<string> {
  const { lens, tx } = question;
  const values = await marksOf(question);
  // Groups by the subject key rather than the name, so different spellings of one subject share a
  // line, labelled with the most frequent spelling.
  if (lens === 'guru_mapel') {
    const { rows } = await tx.query<{ kelas: string; mapel: string; rata: number }>(
      `${MARKS} select kelas, ${SUBJECT} as mapel, avg(skor)::float8 as rata from hasil group by kelas, kunci_mapel order by 2, 1`,
      values,
    );
    if (rows.length === 0) return noMarks(question);
    const lines = rows.map(({ kelas, mapel, rata }) => `${mapel} kelas ${kelas}: **${one(rata)}**`);
    return `Rata-rata nilai mata pelajaran Anda semester ini:\n${bullets(lines)}`;
  }
  if (lens === 'wali_kelas') {
    // The class average is the mean of the students' averages, so a child with many marks weighs
    // no more than one with few: 80, 80, 80 for one and 60 for another give 70, not 75. It comes
    // with a null `mapel`, and `nulls first` puts it ahead of the subjects of its class, where it
    // becomes the heading.
    const { rows } = await tx.query<{ kelas: string; mapel: string | null; rata: number }>(
      `${MARKS}, per_siswa as (select kelas, nis, ${WHOLE} as rata from hasil group by 1, 2)
       select kelas, null as mapel, avg(rata)::float8 as rata from per_siswa group by 1
       union all select kelas, ${SUBJECT}, ${WHOLE}::float8 from hasil group by kelas, kunci_mapel
       order by kelas, mapel nulls first`,
      values,
    );
    if (rows.length === 0) return noMarks(question);
    return rows
      .map(({ kelas, mapel, rata }) =>
        mapel ? `- ${mapel}: ${one(rata)}` : `Rata-rata nilai kelas ${kelas} semester ini **${one(rata)}**:`,
      )
      .join('\n');
  }
  // As the command centre counts: marks of 0 stand for none.
  const { rows } = await tx.query<{ kelas: string; rata: number }>(
    `${MARKS} select kelas, avg(skor)::float8 as rata from hasil where skor > 0 group by 1 order by 2 desc, 1`,
    values,
  );
  if (rows.length === 0) return noMarks(question);
  const lines = rows.map(({ kelas, rata }) => `${kelas}: **${one(rata)}**`);
  // Up to 12 classes are listed in full. With 13, the first five and last five are shown and three
  // in the middle are left out. The limit must stay at least twice `BEST`, or a class could appear
  // in both halves. The rows come highest first, so the last line is the lowest average.
  if (lines.length <= MOST_CLASSES) return `Rata-rata nilai per kelas semester ini:\n${bullets(lines)}`;
  return [
    `Rata-rata nilai dari ${lines.length} kelas semester ini. Tertinggi:`,
    bullets(lines.slice(0, BEST)),
    'Terendah:',
    bullets(lines.slice(-BEST)),
  ].join('\n');
}

async function bestStudents(question: Question): Promise<string> {
  // Grouping includes `nis`, so namesakes in one class stay two students. Equal averages are
  // ordered by name and still get consecutive numbers.
  const { rows } = await question.tx.query<{ nama: string; kelas: string; rata: number }>(
    `${MARKS} select nama, kelas, ${WHOLE}::float8 as rata from hasil group by nis, nama, kelas order by rata desc, nama limit ${BEST}`,
    await marksOf(question),
  );
  if (rows.length === 0) return noMarks(question);
  const lines = rows.map(({ nama, kelas, rata }, at) => `${at + 1}. **${nama}** (${kelas}): ${one(rata)}`);
  return `Rata-rata nilai tertinggi semester ini:\n${lines.join('\n')}`;
}

async function studentList(question: Question): Promise<string> {
  const { tx, school } = question;
  const classes = await classesOf(question);
  // Only one half of the union gives rows: with a null $2, `kelas = any ($2)` is never true, and
  // with a list the second half is switched off.
  const { rows } = await tx.query<{ kelas: string; nama: string[] }>(
    `with ${MEMBERS},
     -- The whole school is counted as its register has it.
     daftar as (
       select kelas, nama from murid where kelas = any ($2)
       union all select kelas, nama from siswa where $2::text[] is null and id_sekolah = $1 and ${ENROLLED_SQL} and kelas <> '')
     select kelas, array_agg(nama order by nama) as nama from daftar group by kelas order by kelas`,
    [school, classes],
  );
  if (rows.length === 0)
    return classes ? 'Belum ada siswa di kelas Anda.' : 'Belum ada siswa yang terdaftar.';
  const total = rows.reduce((sum, { nama }) => sum + nama.length, 0);
  // Names are written out only when a single class is left; several classes get their head counts.
  if (rows.length > 1) {
    const lines = rows.map(({ kelas, nama }) => `${kelas}: ${nama.length} siswa`);
    return `${total} siswa aktif dalam ${rows.length} kelas:\n${bullets(lines)}`;
  }
  const { kelas, nama } = rows[0]!;
  return `${total} siswa di kelas ${kelas}:\n${nama.map((name, at) => `${at + 1}. ${name}`).join('\n')}`;
}

/** Said of days that the records on hand don't reach. */
export const ONLY_TODAY = 'Saya hanya memegang ringkasan hari ini. Untuk hari lain, buka halaman rekapnya.';

const MOST_ABSENT = 30;

/** Ways to be away, with the letter of the day's status. */
const ABSENCES = [
  ['S', 'Sakit', /\bsakit\b/i],
  ['I', 'Izin', /\bizin\b/i],
  ['A', 'Alpha', /\b(?:al(?:pa|pha|fa)|bolos|mangkir|tanpa keterangan)\b/i],
] as const;

/**
 * Mentioning a student wins: "guru yang sakit" is about colleagues, "siswa yang dicari guru" is
 * not.
 */
export const isOfColleagues = (text: string) =>
  /guru|pegawai|staf/i.test(text) && !/siswa|murid|anak/i.test(text);

/** Who was away on some days; who is so again and again, or what to write home, are questions about single students. */
function isOfAbsentees(text: string): boolean {
  // These words rule the question out before the absence words are looked at: "siapa yang sering
  // sakit" is left to others, "siapa yang sakit hari ini" goes on.
  if (
    /sering|dampingi|dampingan|perhatian|semester|pesan|surat|\bwa\b|whatsapp|ortu|orang tua|wali murid/i.test(
      text,
    )
  )
    return false;
  // Of colleagues the briefing knows, and of the asker.
  if (isOfColleagues(text) || /\b(?:absen|presensi) saya\b/i.test(text)) return false;
  return (
    /\babsen\b|tidak (?:hadir|masuk|datang)/i.test(text) || ABSENCES.some(([, , word]) => word.test(text))
  );
}

async function absentStudents(question: Question): Promise<string> {
  const { text, tx, school } = question;
  const span = spanOf(text);
  if (!span) return ONLY_TODAY;
  const { name, from, until } = span;
  // Naming a kind narrows the search to it; a general question such as "siapa yang tidak masuk"
  // takes all three.
  const asked = ABSENCES.filter(([, , word]) => word.test(text));
  const kinds = asked.length > 0 ? asked : ABSENCES;
  // Letters that weren't asked for become null instead of being filtered out. Such students stay
  // in the result with `hari` 0, and their `ada` still tells whether a roll was taken. The left
  // join keeps students who aren't in `murid`, with the class of the day's record.
  const { rows } = await tx.query<{ nama: string; kelas: string; huruf: string; hari: number; ada: boolean }>(
    `with ${MEMBERS}
     select nama, kelas, string_agg(distinct huruf, '') as huruf, count(huruf)::int as hari, bool_or(pelajaran) as ada
     from (select nis, hari.nama, coalesce(murid.kelas, hari.kelas) as kelas, pelajaran, case when huruf = any ($5) then huruf end as huruf
           from presensi_hari($1, $3, $4) as hari left join murid using (nis)) as sehari
     where $2::text[] is null or kelas = any ($2)
     group by nis, nama, kelas order by hari desc, kelas, nama`,
    [school, await classesOf(question), from, until, kinds.map(([letter]) => letter)],
  );
  const absent = rows.filter(({ hari }) => hari > 0);
  const words = asked.length > 0 ? asked.map(([, word]) => word.toLowerCase()).join(' atau ') : 'tidak hadir';
  // No absences has two meanings: if some row has `ada`, the roll was taken and nobody was away in
  // the asked way; otherwise it wasn't filled in yet.
  if (absent.length === 0) {
    return rows.some(({ ada }) => ada)
      ? `Belum ada siswa yang tercatat ${words} ${name}.`
      : `Presensi ${name} belum diisi.`;
  }
  const lines = absent.slice(0, MOST_ABSENT).map(({ nama, kelas, huruf, hari }) => {
    // Filtering `kinds` turns the letters into words in the order of `ABSENCES`: "IS" reads
    // "Sakit, Izin". The number of days is added only when the span is longer than one day.
    const status = kinds.filter(([letter]) => huruf.includes(letter)).map(([, word]) => word);
    return `**${nama}** (${kelas}): ${status.join(', ')}${from < until ? `, ${hari} hari` : ''}`;
  });
  // With 34 absent students, 30 are listed and the closing line speaks of 4 more.
  const rest = absent.length - lines.length;
  return [
    `${absent.length} siswa tercatat ${words} ${name}:`,
    bullets(lines),
    ...(rest > 0 ? [`dan ${rest} siswa lainnya.`] : []),
  ].join('\n');
}

/** The asker's own lessons, day by day. */
async function ownWeek({ tx, school, username }: Question): Promise<string | null> {
  // Days are sorted by their place in `HARI_LIST`, since the alphabet would not give the order of
  // the week.
  const { rows } = await tx.query<{ hari: string; jam: string }>(
    `select hari, string_agg(format('jam ke-%s %s %s', jam_ke, mapel, kelas), ', ' order by jam_ke) as jam
     from config join jadwal_master using (id_sekolah, tahun_ajaran, semester)
     where id_sekolah = $1 and username_guru = $2 group by hari order by array_position($3::text[], hari)`,
    [school, username, HARI_LIST],
  );
  if (rows.length === 0) return null;
  return `Jadwal mengajar Anda minggu ini:\n${bullets(rows.map(({ hari, jam }) => `**${hari}**: ${jam}`))}`;
}

async function lastJournals({ tx, school, username }: Question): Promise<string> {
  // The latest are those written last, by `created_at`, not those with the latest lesson date; the
  // id settles ties.
  const { rows } = await tx.query<{ tanggal: string; kelas: string; mapel: string; materi: string }>(
    `select tanggal, kelas, mata_pelajaran as mapel, materi_kegiatan as materi from jurnal_akademik
     where id_sekolah = $1 and username_guru = $2 order by created_at desc, id_jurnal limit ${NEWEST}`,
    [school, username],
  );
  if (rows.length === 0) return 'Anda belum menulis jurnal mengajar.';
  const lines = rows.map(({ tanggal, kelas, mapel, materi }) => {
    const { topik, uraian } = parseMateriKegiatan(materi);
    return `${spokenDay(tanggal)}, ${mapel} kelas ${kelas}: ${topik || uraian || '-'}`;
  });
  return `Jurnal mengajar terakhir Anda:\n${bullets(lines)}`;
}

async function lastLetters({ tx, school }: Question): Promise<string | null> {
  const { rows } = await tx.query<Record<'jenis' | 'nomor_surat' | 'perihal' | 'tanggal', string | null>>(
    `select jenis, nomor_surat, perihal, tanggal from surat where id_sekolah = $1 order by created_at desc, id limit ${NEWEST}`,
    [school],
  );
  // Only the office sees letters: to others none says nothing.
  if (rows.length === 0) return null;
  // Missing parts drop out together with their comma. A missing subject is shown as "-", so the
  // line never starts with nothing.
  const lines = rows.map(({ jenis, nomor_surat, perihal, tanggal }) =>
    [`**${perihal || '-'}**`, jenis, nomor_surat, tanggal && spokenDay(tanggal)].filter(Boolean).join(', '),
  );
  return `Surat terakhir:\n${bullets(lines)}`;
}

async function agenda({ tx, school }: Question): Promise<string> {
  // `greatest` ignores nulls in PostgreSQL, so an entry without an end date is judged by its
  // start. One that began yesterday and ends tomorrow is still listed, ahead of those to come.
  const { rows } = await tx.query<{ tanggal: string; nama: string }>(
    `select tanggal, nama from kalender where id_sekolah = $1 and greatest(tanggal, tanggal_akhir) >= $2
     order by tanggal, id limit ${NEWEST}`,
    [school, todayWib()],
  );
  if (rows.length === 0) return 'Kalender akademik belum memuat agenda mendatang.';
  return `Agenda terdekat:\n${bullets(rows.map(({ tanggal, nama }) => `${spokenDay(tanggal)}: ${nama}`))}`;
}

const rupiah = (value: number) => `Rp ${value.toLocaleString('id-ID')}`;

async function cashBook({ text, tx, school }: Question): Promise<string> {
  const span = spanOf(text);
  if (!span) return ONLY_TODAY;
  const { name, from, until } = span;
  // Whatever has a type other than `MASUK` counts as spending. `is distinct from` keeps entries
  // whose approval status is null, which `<>` would drop. Both bounds carry the offset +07:00, so
  // the days run from midnight to midnight in WIB.
  const { rows } = await tx.query<{ masuk: number; keluar: number }>(
    `select coalesce(sum(nominal) filter (where jenis_transaksi = 'MASUK'), 0)::float8 as masuk,
       coalesce(sum(nominal) filter (where jenis_transaksi <> 'MASUK'), 0)::float8 as keluar
     from rekap_bku($1, $2::timestamptz, $3::timestamptz) where status_approval is distinct from 'REJECTED'`,
    [school, `${from}T00:00:00+07:00`, `${until}T23:59:59.999+07:00`],
  );
  // Sums without `group by` give exactly one row even when nothing was booked, and `coalesce`
  // turns their nulls into 0.
  const { masuk, keluar } = rows[0]!;
  const lines = [`Kas masuk: **${rupiah(masuk)}**`, `Belanja: **${rupiah(keluar)}**`];
  return `Buku kas ${name}:\n${bullets([...lines, `Selisih: ${rupiah(masuk - keluar)}`])}`;
}

async function arrears(question: Question): Promise<string> {
  const { tx, school } = question;
  // Uses the named classes directly: an empty array means no restriction here, unlike the null of
  // `classesOf`. The limit of five holds for named classes too.
  const named = await namedClasses(question);
  const { rows } = await tx.query<{ kelas: string; siswa: number; nominal: number }>(
    `select kelas, siswa, nominal::float8 from tunggakan_spp($1) where $2::text[] = '{}' or kelas = any ($2)
     order by nominal desc, kelas limit ${BEST}`,
    [school, named],
  );
  const where = named.length > 0 ? ` di kelas ${named.join(', ')}` : '';
  if (rows.length === 0) return `Tidak ada tunggakan SPP${where}.`;
  const lines = rows.map(
    ({ kelas, siswa, nominal }) => `${kelas}: **${rupiah(nominal)}** dari ${siswa} siswa`,
  );
  return `Tunggakan SPP ${where ? 'saat ini' : 'tertinggi'}:\n${bullets(lines)}`;
}

/**
 * Reads no records and ignores the question; it is async only to fit the type `Answer`.
 */
const invitation = async () =>
  [
    'Ini konsep undangan konseling. Lengkapi bagian yang bertitik-titik:',
    '',
    'Yth. Bapak/Ibu Orang Tua/Wali dari ananda ..............., kelas ......',
    '',
    'Dengan hormat, kami mengundang Bapak/Ibu untuk berbincang mengenai perkembangan ananda pada hari ..............., pukul ......, di ruang Bimbingan dan Konseling.',
    'Pertemuan ini bersifat kekeluargaan dan dijaga kerahasiaannya. Bila waktu tersebut kurang sesuai, mohon beri tahu kami agar dapat diatur kembali.',
    '',
    'Atas perhatian dan kerja sama Bapak/Ibu, kami ucapkan terima kasih.',
  ].join('\n');

/**
 * Shared by both tables. In the finance table it stands ahead of the cash book, so a question
 * about debts that also names a day still gets the arrears.
 */
const DEBTS = /nunggak|tunggak|piutang|belum (?:mem)?bayar|belum lunas/i;

/** What the briefing of a day doesn't hold. */
const ANSWERS: readonly Answer[] = [
  ['sekolah', /undangan/i, invitation],
  ['siswa', /nilai.*tertinggi|tertinggi.*nilai|peringkat|ranking/i, bestStudents],
  ['siswa', /rata-?\s?rata|(?:capaian|analisis).*nilai/i, averages],
  ['keuangan', DEBTS, arrears],
  ['siswa', isOfAbsentees, absentStudents],
  ['sekolah', text => /jadwal/i.test(text) && (isOfOtherDays(text) || /minggu|pekan/i.test(text)), ownWeek],
  ['siswa', /(?:daftar|nama).*siswa|rombel/i, studentList],
  ['sekolah', /jurnal.*(?:terakhir|saya)/i, lastJournals],
  ['surat', /surat (?:keluar|masuk)|persuratan/i, lastLetters],
  ['sekolah', /kalender|agenda.*(?:terdekat|penting|minggu|bulan)/i, agenda],
];

/** Money is the business of one duty alone, and nearly all its questions are about nothing else. */
const FINANCE_ANSWERS: readonly Answer[] = [
  ['keuangan', DEBTS, arrears],
  ['siswa', isOfAbsentees, absentStudents],
  ['keuangan', isOfOtherDays, cashBook],
];

/** An answer from the school's own records; null when the question is about something else. */
export const fromRecords = async (question: Question): Promise<string | null> =>
  (await notOwnClass(question)) ??
  firstOf(question.lens === 'admin_keuangan' ? FINANCE_ANSWERS : ANSWERS, question);
