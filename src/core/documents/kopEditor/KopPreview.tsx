/*
 * Draws a small sample document under the letterhead being edited, so the effect of an edit is
 * seen before it is saved. The type picks an entry of SAMPLES, which supplies title, subtitle,
 * body and left signer; the letterhead itself comes as an HTML string from generateMasterKopHtml.
 * The names and grades are fixed samples, and only the letterhead and the principal's block depend
 * on kop.
 */
import { headTitle, type MasterKopConfig } from '../masterKop';
import { generateMasterKopHtml } from '../masterKopHtml';

/**
 * These names are also the keys of SAMPLES, so a further type needs an entry there.
 */
export type PreviewType = 'rapor' | 'surat';

/**
 * Labels and values alternate, so an odd column is a value: column 1 of the first row prints ':
 * Aisyah Putri' in bold. Texts serve as React keys and must differ within a row.
 */
const IDENTITY = [
  ['Nama Siswa', 'Aisyah Putri', 'Kelas', '6 (SD/MI)'],
  ['NIS / NISN', '1001 / 0012345678', 'Semester', 'Ganjil'],
];

/**
 * Number, subject, grade and description, in the order of the table's head. The number is the
 * row's key and must not repeat.
 */
const GRADES = [
  ['1', 'Pendidikan Agama', '88', 'Menunjukkan penguasaan sangat baik materi akhlak.'],
  ['2', 'Bahasa Indonesia', '85', 'Mampu menyusun teks deskripsi dengan runtut.'],
  ['3', 'IPAS Terpadu', '90', 'Memiliki penalaran saintifik yang baik.'],
];

function SampleReport() {
  return (
    <>
      <table className="w-full">
        <tbody>
          {IDENTITY.map(row => (
            <tr key={row[0]}>
              {row.map((text, column) => (
                <td key={text} className={column % 2 ? 'py-0.5 font-semibold' : 'py-0.5 text-slate-500'}>
                  {column % 2 ? `: ${text}` : text}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <table className="mt-2 w-full border-collapse [&_td]:border [&_td]:border-slate-300 [&_td]:p-1 [&_th]:border [&_th]:border-slate-300 [&_th]:bg-slate-100 [&_th]:p-1">
        <thead>
          <tr>
            <th>No</th>
            <th>Mata Pelajaran</th>
            <th>Nilai</th>
            <th>Capaian Pembelajaran</th>
          </tr>
        </thead>
        <tbody>
          {GRADES.map(([number, subject, grade, text]) => (
            <tr key={number}>
              <td className="text-center">{number}</td>
              <td>{subject}</td>
              <td className="text-center font-semibold">{grade}</td>
              <td>{text}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </>
  );
}

function SampleLetter() {
  return (
    <>
      <p className="text-justify leading-relaxed">
        Dengan ini kami sampaikan laporan rekapitulasi data akademik dan administrasi sekolah yang telah
        diverifikasi secara sah melalui sistem informasi TaviNelo.
      </p>
      <p className="mt-3 rounded border border-slate-400 border-dashed py-8 text-center text-slate-500">
        [Tabel Rekapitulasi / Konten Modul Persuratan]
      </p>
    </>
  );
}

/**
 * Body is a component and not an element, so it is rendered only for the type in use.
 */
const SAMPLES = {
  rapor: {
    title: 'LAPORAN HASIL BELAJAR',
    subtitle: () => '(RAPOR TENGAH SEMESTER / AKHIR SEMESTER)',
    Body: SampleReport,
    signer: 'Orang Tua / Wali',
    signerName: '( .................... )',
  },
  surat: {
    title: 'SURAT LAPORAN RESMI KEDINASAN',
    // A function, so that the year is the one at the time of drawing and not at the time the
    // module was loaded. The other subtitle is a function only to have the same shape.
    subtitle: () => `Nomor: 421 / 012 / DISDIK / ${new Date().getFullYear()}`,
    Body: SampleLetter,
    signer: 'Petugas Terkait',
    signerName: 'Petugas Instansi',
  },
};

/** A miniature A4 sheet with the letterhead as it stands in the form. */
export function KopPreview({ kop, type }: { kop: MasterKopConfig; type: PreviewType }) {
  const { title, subtitle, Body, signer, signerName } = SAMPLES[type];
  // Fills in for a blank title and for a missing name. With 'MA Al-Hikmah' and both left empty,
  // the block reads 'Kepala Madrasah,' and prints 'Kepala Madrasah' again on the underlined line.
  const derivedTitle = headTitle(kop.namaSekolah);
  // Given the form's unsaved values, so it runs again on each change. Its result is inserted as
  // markup, which makes the generator responsible for escaping what was typed: a name 'SMA <1>'
  // must come out as 'SMA &lt;1&gt;'.
  const letterhead = generateMasterKopHtml(kop, {
    title,
    subtitle: subtitle(),
    compact: true,
    previewMode: true,
  });
  // The ratio of A4 sets the height from the width; content that needs more room makes the sheet
  // taller than that.
  return (
    <div className="flex aspect-[210/297] flex-col bg-white p-3 text-[8px] text-slate-900 leading-snug shadow-float ring-1 ring-line">
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the block escapes every text it draws */}
      <div dangerouslySetInnerHTML={{ __html: letterhead }} />
      <Body />
      <div className="mt-6 flex items-end justify-between text-center">
        <div>
          <p>Mengetahui,</p>
          <p className="mb-8">{signer}</p>
          <p className="font-semibold">{signerName}</p>
        </div>
        {type === 'rapor' && (
          <div className="text-[7px] text-slate-500">
            <p className="mx-auto mb-1 grid size-8 place-items-center border border-slate-400 font-bold">
              QR
            </p>
            Sah Digital
          </div>
        )}
        <div>
          <p className="mb-8">{kop.sebutanKepala.trim() || derivedTitle},</p>
          <p className="font-semibold underline">{kop.namaKepsek || derivedTitle}</p>
          <p>NIP. {kop.nipKepsek || '-'}</p>
        </div>
      </div>
    </div>
  );
}
