/*
 * Answers a chat question by matching its words against patterns and reading the school's records.
 * After the account, group and role checks, chatNelo tries fromRecords, then aboutChildren, and
 * last the briefing sent with the request; null from a handler passes the question on to the next.
 * The record handlers share one transaction that runs with the caller's rights. Replies are text
 * with bracketed AKSI lines and a closing OPSI line, and a follow-up question can take its child's
 * name from the AKSI line of the previous answer. Requests for game questions leave this path
 * early.
 */
import {
  type FunctionCall,
  Refused,
  requireAccount,
  requireGroup,
  type ServerFunction,
} from '../../functions/frame.ts';
import { isRecord, textOf } from '../../functions/input.ts';
import {
  type LensUser,
  type NeloRole,
  resolveNeloRoleLens,
} from '../../src/assistant/shared/neloRoleAccess.ts';
import { concernMessage, evaluationMessage, type Sender } from '../../src/core/lib/parentMessages.ts';
import { PARENT_PHONE_SQL } from '../../src/core/lib/students.ts';
import { normalizeRoles, OWNER_ROLES } from '../../src/core/session/roles.ts';
import { inFull, isOfOtherDays } from './asked.ts';
import { sampleQuestions } from './sample-questions.ts';
import {
  type Answer,
  bullets,
  classesOf,
  firstOf,
  fromRecords,
  hasMarks,
  hasRolls,
  isOfColleagues,
  MEMBERS,
  noMarks,
  ONLY_TODAY,
  type Question,
  type Topic,
  taughtBy,
} from './school-answers.ts';

/**
 * One row of the CHILD columns. ortu is null when neither parent has a name on record, and
 * parentOf then supplies a wording.
 */
interface Child {
  nis: string;
  nama: string;
  kelas: string;
  ortu: string | null;
  telp: string;
}

/**
 * nullif turns an empty name into null so that coalesce moves on: the father's name first, then
 * the mother's, else null.
 */
const CHILD = `nis, nama, kelas, coalesce(nullif(nama_ayah, ''), nullif(nama_ibu, '')) as ortu, ${PARENT_PHONE_SQL} as telp`;

/**
 * mapel and skor describe the child's lowest mark under the pass mark and are null when there is
 * none. alpha is 0 without unexcused days. IN_NEED returns a row only if at least one of the two
 * reasons holds.
 */
interface Student extends Child {
  alpha: number;
  mapel: string | null;
  skor: number | null;
}

/**
 * The students of some classes ($2, null for all) who need attention this semester: unexcused absences, or a mark below the school's
 * pass mark, for a subject teacher in the own lessons alone ($3 and $4, null for all). Read with the caller's rights.
 */
const IN_NEED = `
  with ${MEMBERS},
  anak as (select ${CHILD} from murid where $2::text[] is null or kelas = any ($2)),
  kurang as (
    select distinct on (nilai.nis) nilai.nis, mapel, skor
    from periode join config using (id_sekolah), get_guru_tugas_kosong($1, periode.tahun_ajaran, periode.semester,
      array(select distinct kelas from anak),
      case when pengaturan_akademik ->> 'kkm' like '{%' then (pengaturan_akademik ->> 'kkm')::jsonb else '{}' end) as nilai
    where skor > 0 and ($3::text[] is null or (kelas, kunci_mapel) in (select * from unnest($3, $4::text[])))
    order by nilai.nis, skor, mapel),
  bolos as (
    -- Days as the homeroom page counts them: whoever was in another lesson, or is known to be ill or on leave, has an excuse.
    select catatan.nis, (
      select count(*)::int from jsonb_each_text(catatan.hari) as hari (tanggal, huruf) where huruf ~ 'A' and huruf !~ '[HTSI]'
    ) as alpha
    from periode, presensi_harian($1, tahun_ajaran, semester, null, array(select nis from anak)) as catatan)
  select anak.*, coalesce(alpha, 0) as alpha, mapel, skor::float8 as skor
  from anak left join kurang using (nis) left join bolos using (nis)
  where alpha > 0 or skor is not null
  order by coalesce(alpha, 0) desc, skor nulls last, nama`;

/**
 * Bars and closing brackets inside a value would end the field or the whole line early, so they
 * become spaces, and null becomes an empty value. A name "A|B" with ortu null gives "nama=A B |
 * ortu=". addressedName relies on this when it reads a name back.
 */
const action = (type: string, values: Record<string, string | number | null>) =>
  `[AKSI: ${[type, ...Object.entries(values).map(([key, value]) => `${key}=${String(value ?? '').replace(/[|\]]/g, ' ')}`)].join(' | ')}]`;

/**
 * Three days and a mark of 60 in IPA give "3 hari tanpa keterangan, nilai IPA 60". A reason that
 * does not apply is dropped together with its comma.
 */
const reasons = ({ alpha, mapel, skor }: Student) =>
  [alpha > 0 && `${alpha} hari tanpa keterangan`, mapel && `nilai ${mapel} ${skor}`]
    .filter(Boolean)
    .join(', ');

/**
 * Callers pass only students with a mark below the pass mark, since the letter quotes mapel and
 * skor.
 */
const letterOf = (student: Student) => {
  const { nama, kelas, mapel, skor } = student;
  const judul = 'Surat Pemberitahuan Remedial';
  return action('cetak_surat', { judul, nama, kelas, mapel, skor, ortu: parentOf(student) });
};

const parentOf = ({ nama, ortu }: Child) => ortu ?? `Orang tua ${nama}`;

/**
 * Any mention of "remedial" or "kkm" matches, even without a letter being asked for. aboutStudents
 * therefore also uses this pattern to recognise questions about low marks.
 */
const LETTER = /remedial|kkm|surat.*(ortu|orang tua|wali murid)/i;
/**
 * The word boundaries around "wa" matter: without them every question with "siswa" would count as
 * a request for a message.
 */
const MESSAGE = /\bwa\b|whatsapp|ortu|orang tua|wali murid/i;
/**
 * Decides two things: which records must exist before "nobody needs attention" is said, and
 * whether a counsellor's list leaves out students who are there for their marks alone.
 */
const ABSENCE = /bolos|\bal(?:pa|pha|fa)\b|absen|tanpa keterangan/i;
const ATTENTION = /risiko|rentan|perhatian|didampingi|pendampingan|bolos|\bal(?:pa|pha|fa)\b|sering/i;
/**
 * Limits the cards, letters and listed marks in one answer. The sentence above them still gives
 * the full count.
 */
const SHOWN = 3;
/** Days without an excuse in a semester. */
const OFTEN = 3;

const setOf = (words: string) => new Set(words.split(' '));
/** What stands between "pesan untuk" and a child's name, and what ends the name. */
const LEADING = setOf('untuk kepada ke bagi orang tua ortu wali murid dari siswa anak ananda bernama si');
/**
 * These are compared word by word, so "hari ini" works as two separate endings.
 */
const ENDING = setOf(
  'yang tentang mengenai soal terkait perihal karena agar supaya dengan dan atau di hari ini besok kelas binaan saya kami',
);

/**
 * Keeps letters and apostrophes and splits at everything else. The query in namedChildren splits
 * the stored names in the same way, and both must change together or names stop matching.
 */
const wordsIn = (text: string): string[] => text.toLowerCase().match(/[\p{L}']+/gu) ?? [];

/** The name of the child whose parents are to be written to, word by word. "Orang tuanya" are those of the child told of last. */
function addressedName({ text, lastAnswer }: Question): string[] {
  // Takes the first nama= of the last answer, so after several cards it is the child on the first.
  // Without such a field the list is empty.
  if (/(?:tua|ortu|wali|murid)nya\b/i.test(text))
    return wordsIn(/\bnama=([^|\]]+)/.exec(lastAnswer)?.[1] ?? '');
  // "Buat pesan untuk orang tua Budi Santoso tentang nilai" is cut from "untuk" on, loses "untuk
  // orang tua" at the front, and ends before "tentang", which leaves budi and santoso.
  const said = wordsIn(text);
  const from = said.findIndex(word => /^(?:untuk|kepada|ke|bagi|ortu|orang|wali)$/.test(word));
  const name = from < 0 ? [] : said.slice(from);
  while (LEADING.has(name[0] ?? '')) name.shift();
  const end = name.findIndex(word => ENDING.has(word));
  return end < 0 ? name : name.slice(0, end);
}

/** The children whose names fit best what is written: one, or those between whom only the asker can tell. */
async function namedChildren(question: Question, name: readonly string[]): Promise<Child[]> {
  // A name may also stand elsewhere, and is then known by its capital: "bulan ini" means nobody called Bulan.
  const capitals = question.text.match(/(?<=\S\s+)\p{Lu}[\p{L}']+/gu) ?? [];
  // The set keeps a name that is found both ways from being counted twice. The first word of the
  // question is no candidate by its capital, as a sentence begins with one anyway.
  const words = new Set([...name, ...capitals.map(word => word.toLowerCase())]);
  // cocok counts how many of the given words occur as whole words in the child's name. Classes are
  // limited to those of the asker, with null for all.
  const { rows } = await question.tx.query<Child & { cocok: number }>(
    `with ${MEMBERS}
     select ${CHILD}, cocok from murid, lateral (
       select count(*)::int as cocok from unnest($3::text[]) as kata
       where kata = any (regexp_split_to_array(lower(nama), '[^[:alpha:]'']+'))) as hitung
     where cocok > 0 and ($2::text[] is null or kelas = any ($2))
     order by cocok desc, nama, kelas`,
    [question.school, await classesOf(question), [...words]],
  );
  // Rows come best match first, so the first sets the bar. For "Budi Santoso", a child of that
  // name scores 2 and Budi Hartono 1, and only the former stays; for "Budi" alone both score 1 and
  // both are returned.
  return rows.filter(({ cocok }) => cocok === rows[0]!.cocok);
}

/** A message or letter to the parents of the child that the question names; null when it names none. */
async function toParentsOf(question: Question, sender: Sender): Promise<string | null> {
  const { text, lens, tx, school } = question;
  // A word for a message wins over one for a letter: "kirim WA soal remedial" becomes a message,
  // although "remedial" alone would mean a letter.
  const isLetter = LETTER.test(text) && !/pesan|\bwa\b|whatsapp/i.test(text);
  if (!isLetter && !MESSAGE.test(text)) return null;
  const name = addressedName(question);
  const [child, ...others] = await namedChildren(question, name);
  const ask = 'Untuk orang tua siapa? Sebutkan nama lengkap siswa.';
  // A name that fits nobody is answered here. Without any name, null lets aboutStudents choose the
  // student instead.
  if (!child)
    return name.length > 0 ? `Saya tidak menemukan siswa bernama "${name.join(' ')}". ${ask}` : null;
  // Nothing is drafted while several children fit equally well, since the text would carry one
  // family's name and phone number.
  if (others.length > 0) {
    const choices = [child, ...others].slice(0, 10).map(({ nama, kelas }) => `**${nama}** (${kelas})`);
    return `Ada beberapa siswa dengan nama itu:\n${bullets(choices)}\n${ask}`;
  }
  const { nis, nama, kelas, ortu, telp } = child;
  // A subject teacher sees every subject only for a class that is also the own homeroom class.
  // Elsewhere the marks are narrowed to the lessons taught; two nulls lift that limit.
  const isOwnClass = lens !== 'guru_mapel' || question.kelas.includes(kelas);
  const lessons = isOwnClass ? [null, null] : await taughtBy(question);
  const { rows } = await tx.query<Student>(IN_NEED, [school, [kelas], ...lessons]);
  const student = rows.find(other => other.nis === nis);
  if (isLetter) {
    // The student may be missing, or listed for absences alone with skor null. Whether marks exist
    // at all is asked first, because "none below the pass mark" would mislead when none were
    // entered. The query drops marks of 0, so a falsy skor here means there is none.
    if (!student?.skor && !(await hasMarks(question, nis))) return noMarks(question);
    if (!student?.skor) return `${nama} tidak memiliki nilai di bawah KKM semester ini.`;
    return `Ini surat untuk orang tua ${nama}.\n${letterOf(student)}`;
  }
  // A child outside IN_NEED has no reasons to quote and gets the general evaluation text, which
  // the note below asks the sender to complete.
  const pesan = student
    ? concernMessage(child, ortu, sender, reasons(student))
    : evaluationMessage(nama, kelas);
  // That nothing worrying is on record is claimed only if the child has marks.
  const known = student || !(await hasMarks(question, nis)) ? '' : ': tidak ada catatan yang mengkhawatirkan';
  const note = student ? '' : ` Lengkapi isinya sebelum dikirim${known}.`;
  return [
    `Ini konsep pesan untuk orang tua ${nama}.${note}`,
    action('wa_ortu', { nama, kelas, ortu: parentOf(child), telp, pesan }),
  ].join('\n');
}

/** Whom a question about single students can mean; null when the asker has none. */
async function studentsInNeed(question: Question): Promise<Student[] | null> {
  const { text, lens, tx, school, kelas } = question;
  // A subject teacher's question about low marks concerns the classes taught. Other questions in
  // that role concern the homeroom classes in kelas.
  const isOfSubject = lens === 'guru_mapel' && LETTER.test(text);
  const isCounsellor = lens === 'guru_bk';
  const classes = isOfSubject || isCounsellor || lens === 'wali_kelas' ? await classesOf(question) : kelas;
  // An empty list means that the asker has no students to be asked about. Null must get through,
  // as IN_NEED reads it as all classes.
  if (classes?.length === 0) return null;
  const lessons = isOfSubject ? await taughtBy(question) : [null, null];
  const { rows } = await tx.query<Student>(IN_NEED, [school, classes, ...lessons]);
  // IN_NEED lists a student from the first unexcused day on. For a counsellor, 2 days without a
  // low mark drop out, while 1 day with a low mark stays unless the question is about absence.
  if (!isCounsellor) return rows;
  // Of a whole school, only those who stay away again and again, or whose marks are low.
  return rows.filter(({ alpha, skor }) => alpha >= OFTEN || (skor !== null && !ABSENCE.test(text)));
}

/** What is asked about single students, with a card for each. */
async function aboutStudents(asked: Question, sender: Sender): Promise<string | null> {
  const students = await studentsInNeed(asked);
  if (!students) return null;
  const { text: question, lens } = asked;
  const where = lens === 'guru_bk' ? 'di sekolah' : 'di kelas Anda';
  if (LETTER.test(question)) {
    // IN_NEED sorts by absences first, so the marks are sorted again, lowest first. filter has
    // made a new array, which leaves students in its order.
    const found = students.filter(({ skor }) => skor !== null).sort((a, b) => a.skor! - b.skor!);
    if (found.length === 0 && !(await hasMarks(asked))) return noMarks(asked);
    if (found.length === 0) return `Tidak ada siswa ${where} dengan nilai di bawah KKM semester ini.`;
    return [
      `${found.length} siswa ${where} memiliki nilai di bawah KKM. Yang terendah:`,
      bullets(found.slice(0, SHOWN).map(({ nama, mapel, skor }) => `**${nama}**: ${mapel} ${skor}`)),
      ...found.slice(0, SHOWN).map(letterOf),
    ].join('\n');
  }
  // A message can be asked for here without a usable name, because toParentsOf has already dealt
  // with named children.
  const isMessage = MESSAGE.test(question);
  if (students.length === 0) {
    // An empty list proves something only if there are records. The rolls are checked for a
    // question about absence, the marks for others.
    if (ABSENCE.test(question) ? !(await hasRolls(asked)) : !(await hasMarks(asked)))
      return noMarks(asked, ABSENCE.test(question) ? 'presensi' : 'nilai');
    return `Tidak ada siswa ${where} yang tercatat perlu perhatian khusus.`;
  }
  // A message goes to one family, so only the first student is used: the one with the most
  // unexcused days, and among equals the lowest mark.
  const cards = students.slice(0, isMessage ? 1 : SHOWN).map(student => {
    const { nama, kelas, ortu, telp, alpha } = student;
    const pesan = concernMessage(student, ortu, sender, reasons(student));
    if (isMessage) return action('wa_ortu', { nama, kelas, ortu: parentOf(student), telp, pesan });
    const rekomendasi = 'Ajak bicara siswa, lalu hubungi orang tuanya';
    // Three or more unexcused days make the level "Tinggi". A student with 2 days, or with a low
    // mark alone, gets "Sedang".
    const level = alpha >= OFTEN ? 'Tinggi' : 'Sedang';
    return action('radar_at_risk', {
      nama,
      kelas,
      level,
      faktor: reasons(student),
      rekomendasi,
      telp,
      pesan,
    });
  });
  const said = isMessage
    ? `Ini konsep pesan untuk orang tua ${students[0]!.nama}.`
    : `${students.length} siswa ${where} perlu didampingi. Yang paling mendesak:`;
  return [said, ...cards].join('\n');
}

/**
 * A named child comes first; only when toParentsOf returns null is the question taken to be about
 * students in general. The test keeps questions about colleagues out, although their words may
 * match the same patterns.
 */
const aboutChildren = (sender: Sender): Answer => [
  'siswa',
  text => !isOfColleagues(text) && [LETTER, MESSAGE, ATTENTION].some(words => words.test(text)),
  async question => (await toParentsOf(question, sender)) ?? aboutStudents(question, sender),
];

/** Words of nearly every question, which tell nothing of what it is about. */
const FILLERS = new Set(
  `apa apakah bagaimana berapa siapa saja saat hari ini yang dan atau dari untuk pada ada tidak saya masih perlu butuh
  tampilkan rangkumkan ringkaskan cek catatan terakhir tercatat daftar nama total rata tertinggi status sistem rekap
  kelas siswa guru sekolah mata pelajaran binaan belum dengan memiliki`.split(/\s+/),
);

/**
 * Words of one or two letters and the fillers are dropped, so a question made only of those shares
 * nothing with any line.
 */
const wordsOf = (text: string) =>
  (text.toLowerCase().match(/[a-z]{3,}/g) ?? []).filter(word => !FILLERS.has(word));

/** "hadir" is in "kehadiran", but "kas" has nothing to do with "kasus". */
const isAkin = (one: string, other: string) =>
  one === other || (Math.min(one.length, other.length) > 4 && (one.includes(other) || other.includes(one)));

/** The lines that share the most words with the question. */
function linesAbout(question: string, lines: readonly string[]): string[] {
  const asked = [...new Set(wordsOf(question))];
  const hits = lines.map(line => {
    const words = wordsOf(line);
    return asked.filter(one => words.some(other => isAkin(one, other))).length;
  });
  // The floor of 1 keeps lines without a shared word from counting as best. Hits of 0, 2, 1, 2
  // return the second and fourth line; all zeros return none.
  const most = Math.max(1, ...hits);
  return lines.filter((_, index) => hits[index] === most).slice(0, 6);
}

/**
 * Anything but an array counts as empty, and blank entries are dropped, so callers can rely on the
 * length.
 */
const textsOf = (value: unknown) =>
  (Array.isArray(value) ? value : []).map(line => textOf(line, 500).trim()).filter(Boolean);

/** Answers from the briefing that the page sends along, and from nothing else. */
function aboutToday(question: string, given: unknown): string {
  // A missing or malformed briefing becomes an empty record and ends in the "not yet available"
  // answer below.
  const context = isRecord(given) ? given : {};
  const figures = textsOf(context.kpi);
  const tasks = textsOf(context.actionItems);
  const headline = textOf(context.headline).trim();
  if (!headline && figures.length === 0) {
    return 'Ringkasan hari ini belum tersedia. Coba tanyakan lagi setelah data dimuat.';
  }
  if (isOfOtherDays(question)) return ONLY_TODAY;
  // Without tasks the question goes on to the word search instead of getting an empty list.
  if (/lakukan|kerjakan|prioritas|saran|tindak|langkah/i.test(question) && tasks.length > 0) {
    return `Yang sebaiknya dikerjakan lebih dulu:\n${bullets(tasks)}`;
  }
  if (/\bangka|\bdata terbaru/i.test(question) && figures.length > 0) {
    return `Berikut angka terbaru:\n${bullets(figures)}`;
  }
  // List marks are stripped as well: "1. Jam ke-2 IPA" becomes "Jam ke-2 IPA". The schedule filter
  // below needs this, as it looks at how a line begins.
  const story = textOf(context.ringkasan, 20_000)
    .split('\n')
    // Headings of its parts say nothing by themselves.
    .filter(line => line.trim() && !/^\s*\p{Extended_Pictographic}/u.test(line))
    .map(line => line.trim().replace(/^(•|-|\d+\.)\s*/, ''));
  const lessons = story.filter(line => line.startsWith('Jam ke-'));
  if (/jadwal/i.test(question) && lessons.length > 0) return `Jadwal mengajar hari ini:\n${bullets(lessons)}`;
  const found = linesAbout(question, [...figures, ...story]);
  if (found.length > 0) return `Dari data hari ini:\n${bullets(found)}`;
  return [
    `Data hari ini belum memuat jawabannya. Yang tercatat:`,
    bullets([headline, ...figures].filter(Boolean)),
  ].join('\n');
}

/**
 * Here school holds the school's name, used in messages to parents. In a Question, school is the
 * id used in queries.
 */
interface Asker extends LensUser, Sender {
  kelas: string[];
  topics: Topic[];
}

/** The caller's duties and classes as the account has them: what the page claims grants nothing. */
async function askerOf(call: FunctionCall): Promise<Asker> {
  const { rows } = await call.db.as(call.caller, tx =>
    tx.query<Asker>(
      `select role, mapel, wali_kelas, akses.kelas_wali() as kelas, topik_asisten() as topics, coalesce(nullif(nama, ''), username) as sender,
         coalesce((select nama_sekolah from sekolah where sekolah.id_sekolah = akun.id_sekolah), 'sekolah') as school
       from akun where auth_id = auth.uid()`,
    ),
  );
  return rows[0]!;
}

/** Owners help others out in their accounts, and so ask in any role. */
const mayAskAs = (asker: Asker, lens: string) =>
  resolveNeloRoleLens(asker).availableRoles.some(({ role }) => role === lens) ||
  normalizeRoles(asker.role).some(role => (OWNER_ROLES as readonly string[]).includes(role));

/** Stands in for the assistant: it knows the briefing that the page sends along and the records that the caller may read. */
export const chatNelo: ServerFunction = async call => {
  const account = requireAccount(call);
  await requireGroup(call, textOf(call.body.idSekolah) || account.id_sekolah, 'staf');
  const written = textOf(call.body.message);

  // Handled before the message is checked for emptiness, since the system prompt alone may
  // describe the questions wanted. The reply is a JSON text, not an array.
  if (call.body.mode === 'bank_soal_generate') {
    const questions = sampleQuestions(`${textOf(call.body.systemPrompt, 20_000)} ${written}`);
    if (!questions) throw new Refused('Jenis permainan ini belum dapat dibuatkan soal.');
    return { success: true, reply: JSON.stringify(questions) };
  }

  const question = inFull(written).trim();
  if (!question) throw new Refused('Pertanyaan masih kosong.');
  const asker = await askerOf(call);
  // The role claimed by the page is checked against the account before it is used. Without a claim
  // the primary role applies.
  const claimed = textOf(call.body.userRole, 50);
  if (claimed && !mayAskAs(asker, claimed)) throw new Refused('Akun Anda tidak memiliki peran ini.', 403);
  const lens = (claimed as NeloRole) || resolveNeloRoleLens(asker).primaryRole;
  // Entries that are not records are skipped, and the latest answer of the assistant is the one
  // that "orang tuanya" refers to.
  const told = Array.isArray(call.body.history) ? call.body.history.filter(isRecord) : [];
  const lastAnswer = textOf(told.findLast(({ role }) => role === 'assistant')?.content, 20_000);
  // Reading as the caller keeps the database's own access rules in force. The school is that of
  // the account, whatever school the request names.
  const found = await call.db.as(call.caller, async tx => {
    const { id_sekolah: school, username } = account;
    const { kelas, topics } = asker;
    const asked: Question = { text: question, lastAnswer, lens, tx, school, username, kelas, topics };
    return (await fromRecords(asked)) ?? firstOf([aboutChildren(asker)], asked);
  });
  const reply = found ?? aboutToday(question, call.body.scopedContext);
  // The first option is offered only to those with a homeroom class. The question just asked is
  // left out and two remain: a homeroom teacher who asks for priorities is offered the other two.
  const next = [
    asker.kelas.length > 0 && 'Siapa yang perlu perhatian?',
    'Apa prioritas hari ini?',
    'Tampilkan angka terbaru',
  ];
  const offered = next.filter(option => option && option !== question).slice(0, 2);
  return { reply: `${reply}\n[OPSI: ${offered.join(' | ')}]`, engine: 'lokal' };
};
