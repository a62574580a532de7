/*
 * Answers a chat message with ready-made sentences picked by keywords. Once account and group are
 * checked, a request for a question bank gets its questions as JSON text and ends there. Otherwise
 * a question about students, asked with a class, looks up one student and becomes a card, and
 * other questions are answered from the context the page sent. Actions and follow-up questions
 * travel inside the reply text as bracketed AKSI and OPSI tags.
 */
import { isRecord, textOf } from '../input.ts';
import { Refused, requireAccount, requireGroup, type ServerFunction } from './frame.ts';
import { sampleQuestions } from './sample-questions.ts';

/**
 * One row of MOST_AT_RISK. Both mapel and skor are null when the student has no mark above zero,
 * while alpha is then still a count, 0 at the least.
 */
interface Student {
  nama: string;
  kelas: string;
  ortu: string;
  telp: string;
  alpha: number;
  mapel: string | null;
  skor: number | null;
}

/** The student of a class who most needs attention: most unexcused absences, then the lowest mark. */
const MOST_AT_RISK = `
  select s.nama, s.kelas, coalesce(nullif(s.nama_ayah, ''), nullif(s.nama_ibu, ''), 'Orang tua ' || s.nama) as ortu,
    coalesce(nullif(s.no_telp, ''), nullif(s.wa_ortu, ''), s.no_hp, '') as telp, a.alpha, n.mapel, n.skor::float8 as skor
  from siswa s
  cross join lateral (
    select count(*)::int as alpha from absensi
    where absensi.id_sekolah = s.id_sekolah and absensi.nis = s.nis and status ilike 'alp%') a
  left join lateral (
    select mapel, skor from nilai
    where nilai.id_sekolah = s.id_sekolah and nilai.nis = s.nis and skor > 0 order by skor, mapel limit 1) n on true
  where s.id_sekolah = $1 and s.kelas = $2 and s.status = 'Aktif'
  order by a.alpha desc, n.skor nulls last, s.nama limit 1`;

/**
 * A bar or closing bracket inside a value would break the tag apart, so it becomes a space. Null
 * turns into a dash: mapel null and skor 60 give "mapel=- | skor=60".
 */
const action = (type: string, values: Record<string, string | number | null>) =>
  `[AKSI: ${[type, ...Object.entries(values).map(([key, value]) => `${key}=${String(value ?? '-').replace(/[|\]]/g, ' ')}`)].join(' | ')}]`;

/**
 * Anything but an array gives an empty string, which chatNelo drops from the reply.
 */
const bullets = (lines: unknown) =>
  (Array.isArray(lines) ? lines : []).map(line => `- ${textOf(line, 300)}`).join('\n');

/**
 * The first match wins: a question with both "surat" and "ortu" gets the letter, not the message.
 */
function studentCard(question: string, student: Student): string {
  const { nama, kelas, ortu, telp, alpha, mapel, skor } = student;
  const pesan = `Yth. ${ortu}, kami ingin berbincang tentang perkembangan ananda ${nama} (${kelas}).`;
  if (/surat|remedial/i.test(question)) {
    const judul = 'Surat Pemberitahuan Remedial';
    return `Surat untuk orang tua ${nama} siap dicetak.\n${action('cetak_surat', { judul, nama, kelas, mapel, skor, ortu })}`;
  }
  if (/\bwa\b|whatsapp|ortu|orang tua|wali murid/i.test(question)) {
    return `Ini konsep pesan untuk orang tua ${nama}.\n${action('wa_ortu', { nama, kelas, ortu, telp, pesan })}`;
  }
  // Absences come before marks. With alpha 0, mapel "IPA" and skor 55 this reads "Nilai IPA 55";
  // without a mark it reads "Nilai terendah -".
  const faktor = alpha > 0 ? `${alpha} kali tanpa keterangan` : `Nilai ${mapel ?? 'terendah'} ${skor ?? '-'}`;
  const level = alpha >= 3 ? 'Tinggi' : 'Sedang';
  const rekomendasi = 'Ajak bicara siswa, lalu hubungi orang tuanya';
  return `${nama} paling perlu didampingi saat ini.\n${action('radar_at_risk', { nama, kelas, level, faktor, rekomendasi, telp, pesan })}`;
}

/**
 * Must cover each word that studentCard tests for: one added only there would never cause a
 * student to be looked up.
 */
const ABOUT_STUDENTS =
  /risiko|perhatian|didampingi|bolos|alpha|surat|remedial|\bwa\b|whatsapp|ortu|orang tua|wali murid/i;

/** Stands in for the assistant: it knows the briefing that the page sends along and the caller's own class. */
export const chatNelo: ServerFunction = async call => {
  const { id_sekolah } = requireAccount(call);
  await requireGroup(call, id_sekolah, 'staf');
  const question = textOf(call.body.message);

  if (call.body.mode === 'bank_soal_generate') {
    const questions = sampleQuestions(`${textOf(call.body.systemPrompt, 20_000)} ${question}`);
    if (!questions) throw new Refused('Jenis permainan ini belum dapat dibuatkan soal.');
    return { success: true, reply: JSON.stringify(questions) };
  }

  if (!question.trim()) throw new Refused('Pertanyaan masih kosong.');
  const kelas = textOf(call.body.targetKelas, 100);
  const context = isRecord(call.body.scopedContext) ? call.body.scopedContext : {};
  const student =
    kelas && ABOUT_STUDENTS.test(question)
      ? (await call.db.as(call.caller, tx => tx.query<Student>(MOST_AT_RISK, [id_sekolah, kelas]))).rows[0]
      : undefined;
  const parts = student
    ? [studentCard(question, student)]
    : /angka|data|kpi|rekap|berapa/i.test(question)
      ? ['Berikut angka terbaru:', bullets(context.kpi)]
      : /lakukan|kerjakan|prioritas|saran|tindak/i.test(question)
        ? ['Yang sebaiknya dikerjakan lebih dulu:', bullets(context.actionItems)]
        : [textOf(context.headline), textOf(context.ringkasan)];
  const said = parts.filter(Boolean);
  // An empty list leaves its heading alone, ending in a colon. That would announce figures and
  // show none, so the fallback sentence replaces it.
  const reply =
    said.length > 0 && !said.at(-1)?.endsWith(':')
      ? said.join('\n')
      : 'Ringkasan hari ini belum tersedia. Coba tanyakan lagi setelah data dimuat.';
  const next = [kelas && 'Siapa yang perlu perhatian?', 'Apa prioritas hari ini?', 'Tampilkan angka terbaru'];
  // Without a class the first option is empty and drops out. Asking "Apa prioritas hari ini?" then
  // leaves one offer, "Tampilkan angka terbaru".
  const offered = next.filter(option => option && option !== question.trim()).slice(0, 2);
  return { reply: `${reply}\n[OPSI: ${offered.join(' | ')}]`, engine: 'lokal' };
};
