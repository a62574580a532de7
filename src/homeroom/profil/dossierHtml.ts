/*
 * Builds the printable sheet about one student as a single HTML string with inline styles.
 * dossierHtml puts it together from the letterhead, the personal data, three summary boxes, a
 * table of subjects, a table of conduct and the signature. The small helpers insert what they get
 * as HTML, so stored text has to be escaped before it reaches row, pair or box; coloured does that
 * itself. Nothing is fetched here: the facts, the letterhead and the day come in as arguments.
 */
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { ifRecorded } from '@/core/lib/coverage';
import { escapeHtml } from '@/core/lib/html';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { signedAt } from '@/core/lib/letterhead';
import type { AcademicPeriod } from '@/core/lib/period';
import { parentPhone, sexWord } from '@/core/lib/students';
import { comparePlain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { LATE_POINTS, signedPoints } from '@/discipline/shared/points';
import { CARE_POINTS, recordsOf } from '../classData';
import type { RoomStudent } from '../queries';
import { dayOf, formatDateIndo } from '../roomDates';
import { presenceOf } from './studentFigures';

export interface DossierFacts {
  student: RoomStudent;
  /** Among the classmates; null without marks. */
  place: string | null;
  /**
   * Passed in beside the student because the caller falls back to the room's class when the
   * student has none.
   */
  kelas: string;
  teacher: SessionUser;
  period: AcademicPeriod;
}

const GOOD = '#15803d';
const BAD = '#b91c1c';
/** So that the sheet stays one. */
const SHOWN_RECORDS = 5;

/**
 * Escapes its text, so callers pass it raw; escaping beforehand would show the entities on paper.
 */
const coloured = (isGood: boolean, text: string | number) =>
  `<b style="color:${isGood ? GOOD : BAD}">${escapeHtml(text)}</b>`;

const cell = 'style="padding:3px 6px;border:1px solid #94a3b8"';
/**
 * Without rows the joined string is empty, hence falsy, and one cell across the full width shows
 * the `none` text.
 */
const table = (heads: readonly string[], rows: readonly string[], none: string) =>
  `<table style="width:100%;border-collapse:collapse;font-size:11px">
<thead><tr style="background:#f1f5f9">${heads.map(head => `<th ${cell}>${head}</th>`).join('')}</tr></thead>
<tbody>${rows.join('') || `<tr><td ${cell} colspan="${heads.length}"><i>${none}</i></td></tr>`}</tbody></table>`;

/**
 * Cells are HTML already. The style keeps a row from being split between two pages.
 */
const row = (cells: readonly string[]) =>
  `<tr style="break-inside:avoid">${cells.map(html => `<td ${cell}>${html}</td>`).join('')}</tr>`;

const heading = (text: string) => `<h3 style="margin:12px 0 4px;font-size:12px">${text}</h3>`;

function identity({ student, kelas }: DossierFacts): string {
  const birth = `${student.tempat_lahir || '-'}, ${formatDateIndo(student.tanggal_lahir)}`;
  const label = 'style="width:18%;padding:2px 0;vertical-align:top"';
  const value = 'style="width:32%;padding:2px 8px 2px 0;vertical-align:top"';
  // Two pairs fill a line: 18% and 32%, twice, make the full width. The text goes in as HTML, so
  // it must come escaped.
  const pair = (name: string, text: string) => `<td ${label}>${name}</td><td ${value}>: ${text}</td>`;
  const sex = sexWord(student.jk);
  const parents = `${student.nama_ayah || '-'} / ${student.nama_ibu || '-'}`;
  return `<table style="width:100%;border-collapse:collapse">
<tr>${pair('Nama Siswa', `<b>${escapeHtml(student.nama)}</b>`)}${pair('NIS / NISN', escapeHtml(`${student.nis} / ${student.nisn || '-'}`))}</tr>
<tr>${pair('Kelas / JK', escapeHtml(`${kelas} / ${sex}`))}${pair('Tempat, Tgl Lahir', escapeHtml(birth))}</tr>
<tr>${pair('Orang Tua (Ayah/Ibu)', escapeHtml(parents))}${pair('Kontak HP / WA', escapeHtml(parentPhone(student) || '-'))}</tr>
<tr><td ${label}>Alamat</td><td colspan="3" style="padding:2px 0">: ${escapeHtml(student.alamat || '-')}</td></tr></table>`;
}

function summary({ student, place }: DossierFacts): string {
  const { rataNilai, counts, poinPelanggaran: points } = student;
  // None of the three arguments is escaped, which is why value and below are built from figures,
  // fixed words or coloured text.
  const box = (title: string, value: string, below: string) =>
    `<div style="flex:1;border:1px solid #94a3b8;border-radius:6px;padding:6px 8px;text-align:center">
<div style="font-size:10px;color:#475569">${title}</div><div style="margin:3px 0;font-size:13px;font-weight:700">${value}</div><div style="font-size:10px">${below}</div></div>`;
  const days = `H: ${counts.Hadir} | T: ${counts.Terlambat} | S: ${counts.Sakit} | I: ${counts.Izin} | A: ${counts.Alpha}`;
  const presence = presenceOf(counts);
  // Whoever has made good is back at zero, with records below.
  const isSpotless = points === 0 && student.rawLanggar.length === 0;
  const conduct = isSpotless
    ? ifRecorded(recordsOf([student]), 'Disiplin Sempurna')
    : points < CARE_POINTS
      ? 'Status Aman'
      : 'Perlu Pembinaan';
  // A place such as "Peringkat #1 dari 30" gets "Siswa" added. Under attendance, a single Alpha
  // outranks the good remark, and without counted days neither is given.
  return `<div style="display:flex;gap:8px;margin-top:10px">
${box('Rata-rata Nilai', rataNilai > 0 ? rataNilai.toFixed(1) : '-', place ? `${place} Siswa` : 'Belum ada nilai')}
${box(
  `Presensi (${presence.percent})`,
  days,
  counts.Alpha > 0
    ? coloured(false, `Perhatian: ${counts.Alpha}x Alpha`)
    : presence.days > 0
      ? coloured(true, 'Kehadiran Baik')
      : 'Belum tercatat',
)}
${box('Akumulasi Poin Tatib', coloured(points <= CARE_POINTS, `${points} Poin`), conduct)}</div>`;
}

/** The newest records one by one and the others in a line each, so that they add up to the points above them. */
function conductRows({ rawLanggar, rawTelat }: RoomStudent) {
  // Reversing first lets the later-stored row lead within a day, because sort is stable and leaves
  // equal days as they are. toReversed also makes the copy that sort may then reorder without
  // touching the student's own list. A row without a day compares as an empty string and ends up
  // last.
  const newestFirst = rawLanggar
    .toReversed()
    .sort((a, b) => comparePlain(dayOf(b.tanggal) ?? '', dayOf(a.tanggal) ?? ''));
  const older = newestFirst.slice(SHOWN_RECORDS);
  // With seven offences of 3 points, five get their own row and the other two become one row of 6.
  const olderPoints = older.reduce((sum, { poin }) => sum + poin, 0);
  // Gives at most seven rows: five offences, one for the older ones and one for lateness. Without
  // offences or late days it is empty, and the table prints its own sentence.
  return [
    ...newestFirst.slice(0, SHOWN_RECORDS).map(({ tanggal, bentuk_pelanggaran, poin }) => ({
      day: formatDateIndo(tanggal),
      text: bentuk_pelanggaran || 'Pelanggaran Tatib',
      poin,
    })),
    ...(older.length > 0
      ? [{ day: '-', text: `${older.length} catatan sebelumnya`, poin: olderPoints }]
      : []),
    ...(rawTelat.length > 0
      ? [{ day: '-', text: `Terlambat ${rawTelat.length} kali`, poin: rawTelat.length * LATE_POINTS }]
      : []),
  ];
}

/** All that a talk with parents needs, on one sheet. */
export function dossierHtml(facts: DossierFacts, kop: MasterKopConfig, today = new Date()): string {
  const { student, kelas, teacher, period } = facts;
  const subjects = student.subjects.map(({ mapel, mean, kkm }) => {
    const shown = mean.toFixed(1);
    // Judged by the rounded figure, so that the verdict agrees with the number printed beside it:
    // a mean of 74.96 shows as 75.0 and passes a kkm of 75.
    const isPassed = Number(shown) >= kkm;
    return row([
      escapeHtml(mapel),
      coloured(isPassed, shown),
      coloured(isPassed, isPassed ? 'Tuntas' : 'Remedial'),
    ]);
  });
  // Negative points, which lower the total, are printed in green and the others in red. Numbering
  // follows the finished rows, so the summed lines get a number too.
  const records = conductRows(student).map(({ day, text, poin }, at) =>
    row([
      String(at + 1),
      escapeHtml(day),
      escapeHtml(text),
      coloured(poin < 0, `${signedPoints(poin)} Poin`),
    ]),
  );
  // The time goes in as a string of milliseconds, the text form formatDateIndo is given here for a
  // moment instead of a stored date.
  const day = formatDateIndo(String(today.getTime()));
  // The place and day of signing, not the student's rank. Escaped here because rightTitle below is
  // put together as HTML with a line break.
  const place = escapeHtml(signedAt(kop, day));
  const jabatan = `Wali Kelas ${kelas}`;
  return `<div style="max-width:800px;margin:0 auto;font-family:Arial,sans-serif;font-size:12px;line-height:1.4;color:#0f172a">
${generateMasterKopHtml(kop)}
<div style="margin-bottom:8px;padding-bottom:6px;border-bottom:2px solid #0f172a;text-align:center">
<h1 style="margin:0;font-size:15px">PROFIL & CATATAN PERKEMBANGAN SISWA (360°)</h1>
<div>Tahun Ajaran ${escapeHtml(period.tahun_ajaran)} • Semester ${escapeHtml(period.semester)} • Kelas ${escapeHtml(kelas)}</div></div>
${identity(facts)}
${summary(facts)}
${heading('1. Capaian Akademik Per Mata Pelajaran')}
${table(['Mata Pelajaran', 'Nilai Rata-rata', 'Keterangan'], subjects, 'Belum ada data nilai tercatat di semester ini.')}
${heading('2. Catatan Kedisiplinan & Bimbingan')}
${table(['No', 'Tanggal', 'Uraian Catatan / Pelanggaran', 'Poin'], records, 'Bersih (Tidak Ada Pelanggaran Tatib)')}
${generateMasterSignatureHtml(
  kop,
  { nama: teacher.nama || 'Wali Kelas', jabatan },
  {
    rightTitle: `${place}<br/>${escapeHtml(jabatan)}`,
  },
)}
</div>`;
}
