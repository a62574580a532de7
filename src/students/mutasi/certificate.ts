/*
 * Builds the letter for a student who has left as one HTML string: letterhead, title and number, a
 * table of identity, the paragraphs for the kind of letter, and the signature. certificateHtml
 * puts it together, with certificateNumber deriving the number and BODIES choosing the words.
 * Nothing is stored or fetched, so the same student, letterhead and day give the same letter. Text
 * from the student's record is escaped where it enters the markup.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { A4, sheetMark } from '@/core/documents/paper';
import { dayKey, formatLongDate } from '@/core/lib/dates';
import { escapeHtml } from '@/core/lib/html';
import { titleOfHead } from '@/core/lib/letterhead';
import { type StudentRow, sexName } from '../student';
import type { ArchiveTab } from './archive';

type CertifiedStudent = Pick<
  StudentRow,
  'nama' | 'nis' | 'nisn' | 'kelas' | 'jk' | 'alasan_mutasi' | 'sekolah_tujuan' | 'tgl_mutasi'
>;

const PARAGRAPH = 'margin:10px 0;text-indent:40px;text-align:justify';
/** The letterhead goes across the sheet; lines as long as that can't be read. */
const INDENT = 'padding:0 19mm';

/**
 * "421 / 017 / SMANusa / 2027": the register doesn't hold these letters, so the student's own number and the year of
 * leaving tell which it is, and a letter that is printed again keeps it. Numbers that follow each other never meet.
 */
function certificateNumber(school: string, { nis, tgl_mutasi }: CertifiedStudent, today: Date): string {
  // Without a leaving date the year is that of printing, so only then does the number change with
  // a later year.
  const year = dayKey(tgl_mutasi)?.slice(0, 4) ?? today.getFullYear();
  const part = school.slice(0, 8).replace(/\s/g, '');
  // Reads the number digit by digit and keeps the remainder by 999, so the serial lies between 0
  // and 998 however long the number is: 1997 gives 1, 19, 199, 998. Adding 999 keeps the sum from
  // going negative at signs that sort before "0": a leading "-" gives 45 - 48 + 999 = 996.
  const serial = [...nis].reduce((rest, sign) => (rest * 10 + sign.charCodeAt(0) - 48 + 999) % 999, 0);
  // The name is cut to eight signs before its blanks go, so "SMA Nusantara" becomes "SMA Nusa" and
  // then "SMANusa".
  return ['421', `0${serial}`, part, year].join(' / ');
}

/**
 * Expects plain text; text that is already escaped would be escaped twice.
 */
const strong = (text: string) => `<b>${escapeHtml(text)}</b>`;

/**
 * Each string goes into a paragraph as HTML, so a builder has to escape the data it puts in. The
 * Record type demands an entry for each new kind of archive.
 */
const BODIES: Record<ArchiveTab, (student: CertifiedStudent, school: string) => string[]> = {
  mutasi: ({ alasan_mutasi, sekolah_tujuan }) => [
    `Bahwa nama tersebut di atas adalah benar pernah menjadi siswa/i di sekolah kami dan telah mengajukan pindah sekolah atas permintaan orang tua/wali dengan alasan ${strong(alasan_mutasi || 'mengikuti kepindahan domisili orang tua')}.`,
    `Adapun sekolah yang dituju adalah ${strong(sekolah_tujuan || '-')}. Demikian surat keterangan pindah sekolah ini kami buat dengan sebenarnya, atas perhatian dan kerjasamanya kami ucapkan terima kasih.`,
  ],
  alumni: (_, school) => [
    `Bahwa nama tersebut di atas adalah benar siswa/i di sekolah kami dan dinyatakan <b style="font-size:18px">L U L U S</b> dari satuan pendidikan ${escapeHtml(school)} berdasarkan kriteria kelulusan, hasil ujian sekolah, dan rapat dewan pendidik.`,
    'Demikian surat keterangan lulus ini dibuat dengan sebenar-benarnya untuk dapat dipergunakan untuk keperluan pendaftaran studi lanjut atau keperluan lainnya sembari menunggu Ijazah asli diterbitkan.',
  ],
};

/** The letter that a school gives to a student who has left: for the next school, or until the diploma is printed. */
export function certificateHtml(
  student: CertifiedStudent,
  kind: ArchiveTab,
  kop: MasterKopConfig,
  today = new Date(),
): string {
  const school = kop.namaSekolah || 'Sekolah';
  const title = kind === 'mutasi' ? 'SURAT KETERANGAN PINDAH SEKOLAH' : 'SURAT KETERANGAN LULUS';
  // The second item of each pair is finished HTML, which is why the record's texts are escaped
  // here and not in the map below.
  const identity = [
    ['Nama Lengkap', `<b style="font-size:18px">${escapeHtml(student.nama)}</b>`],
    ['Nomor Induk Siswa (NIS)', escapeHtml(student.nis)],
    ['NISN', escapeHtml(student.nisn || '-')],
    ['Kelas Terakhir', escapeHtml(student.kelas || '-')],
    ['Jenis Kelamin', sexName(student.jk)],
  ].map(
    ([label, value]) =>
      `<tr><td style="width:60mm">${label}</td><td style="width:5mm">:</td><td>${value}</td></tr>`,
  );
  // Without a head's name, the title of the office stands in its place.
  const signer = {
    nama: kop.namaKepsek || titleOfHead(kop),
    nip: kop.nipKepsek,
    jabatan: `Kepala ${school}`,
  };
  const options = { single: true, tanggal: formatLongDate(today) };
  // The padding counts within the 210mm. Less 6mm and the indent's 19mm on both sides, lines of
  // text are 160mm wide.
  return `<section data-sheet="${sheetMark(A4)}" style="box-sizing:border-box;width:210mm;padding:8mm 6mm;background:#fff;color:#000;font:16px/1.5 'Times New Roman',serif">
<style>.surat td{padding:4px 0;vertical-align:top}</style>
${generateMasterKopHtml(kop)}
<div style="margin:6mm 0 10mm;text-align:center">
<div style="font-size:20px;font-weight:700;letter-spacing:1px;text-decoration:underline">${title}</div>
<div style="margin-top:5px">Nomor: ${escapeHtml(certificateNumber(school, student, today))}</div>
</div>
<div style="${INDENT}">
<p style="${PARAGRAPH}">Yang bertanda tangan di bawah ini, Kepala ${escapeHtml(school)} menerangkan dengan sesungguhnya bahwa:</p>
<table class="surat" style="width:90%;margin:25px auto;border-collapse:collapse">${identity.join('')}</table>
${BODIES[kind](student, school)
  .map(text => `<p style="${PARAGRAPH}">${text}</p>`)
  .join('\n')}
${generateMasterSignatureHtml(kop, signer, options)}
</div>
</section>`;
}
