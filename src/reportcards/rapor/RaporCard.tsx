/*
 * Puts one student's report card together on A4 sheets. The level and the subject rows are worked
 * out once from card, context and view, then handed to the parts that need them. Sheet gives the
 * number of pages to the function that draws its content, and that number decides where the footer
 * stands. The ref fitSheets gets the block with the content, whose spacing hangs on CSS variables
 * that the grades table and other parts read too.
 */
import './paper.css';
import { memo, type ReactNode } from 'react';
import { headTitle } from '@/core/documents/masterKop';
import { Sheet } from '@/core/documents/PaperView';
import { plainClass } from '../rules/people';
import { getFaseKelas, type Jenjang } from '../shared/jenjangRaporUtils';
import { BesideGrades } from './BesideGrades';
import { type CardContext, type CardView, homeroomNote, levelOfCard, subjectRows } from './cardContent';
import { fitSheets } from './fitSheets';
import { GradesTable } from './GradesTable';
import type { ReportCardPageData } from './loadRaporData';
import { cell, head, heading, table } from './paperStyle';
import { RaporKop } from './RaporKop';
import { PrincipalBlock, SignatureRow } from './Signatures';

const TITLES = {
  PTS: 'Laporan Hasil Belajar Tengah Semester (PTS / STS)',
  SEMESTER: 'Laporan Hasil Belajar (Rapor Akhir)',
};

/**
 * Two lists of labels and values side by side. Both curricula share the first rows; Merdeka adds
 * the school's address on the left and the phase on the right.
 */
function Identity({
  card: { student },
  context,
  jenjang,
}: {
  card: ReportCardPageData;
  context: CardContext;
  jenjang: Jenjang;
}) {
  const { kop } = context.settings;
  const isMerdeka = context.kurikulum === 'MERDEKA';
  const nama = <b className="uppercase">{student.nama}</b>;
  // A student without NISN gets the NIS alone, with no slash behind it.
  const left: [string, ReactNode][] = [
    ['Nama Peserta Didik', nama],
    ['NIS / NISN', student.nisn ? `${student.nis} / ${student.nisn}` : student.nis],
    ['Nama Sekolah', kop.namaSekolah || context.user.nama_sekolah || '-'],
  ];
  const right: [string, ReactNode][] = [['Kelas', plainClass(student.kelas) || '-']];
  if (isMerdeka) {
    // Only the part before the first bar is printed: “Jalan Melati 1 | Lantai 2” gives “Jalan
    // Melati 1”. Split returns at least one piece, so an empty address ends as a dash.
    const address = <i className="text-[8.5pt]">{kop.alamatSekolah.split('|')[0]!.trim() || '-'}</i>;
    left.push(['Alamat Sekolah', address]);
    right.push(['Fase', getFaseKelas(student.kelas, jenjang)]);
  }
  // Added after the phase, so that semester and year close the list for both curricula.
  right.push(
    ['Semester', context.selectedSemester],
    [isMerdeka ? 'Tahun Pelajaran' : 'Tahun Ajaran', context.selectedTahun],
  );
  // The wrapper of each pair has display contents, so dt and dd become cells of one grid and the
  // values line up. Labels are the React keys and must differ within a list.
  const list = (facts: [string, ReactNode][], width: string) => (
    <dl
      className="grid content-start gap-x-[1.5mm]"
      style={{ gridTemplateColumns: `${width} minmax(0,1fr)` }}
    >
      {facts.map(([label, value]) => (
        <div key={label} className="contents">
          <dt>{label}</dt>
          <dd className="flex before:mr-[1.5mm] before:content-[':']">
            <span className="min-w-0 break-words">{value}</span>
          </dd>
        </div>
      ))}
    </dl>
  );
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_54mm] gap-x-[4mm] text-[10pt] leading-[1.2]">
      {list(left, '34mm')}
      {list(right, '26mm')}
    </div>
  );
}

/**
 * Printed label, field of the recap, and the sentence that stands in when that field is missing or
 * blank.
 */
const ATTITUDES = [
  [
    '1. Sikap Spiritual',
    'sikap_spiritual',
    'Selalu bersyukur dan berdoa sebelum melakukan kegiatan. Taat dalam menjalankan kewajiban agama.',
  ],
  [
    '2. Sikap Sosial',
    'sikap_sosial',
    'Sangat santun, peduli pada sesama, dan memiliki rasa tanggung jawab yang tinggi dalam tugas kelompok.',
  ],
] as const;

/**
 * Drawn for K13 alone, where it takes the letter A and moves the later sections on by one. It
 * isn't split between two sheets.
 */
function Attitudes({ rekap }: Pick<ReportCardPageData, 'rekap'>) {
  return (
    <section className="break-inside-avoid">
      <h3 className={heading}>A. Sikap</h3>
      <table className={table}>
        <thead>
          <tr>
            <th className={`${head} w-[44mm]`}>Dimensi</th>
            <th className={head}>Deskripsi</th>
          </tr>
        </thead>
        <tbody>
          {ATTITUDES.map(([label, key, usual]) => (
            <tr key={key}>
              <td className={`${cell} py-(--line)`}>{label}</td>
              <td className={`${cell} py-(--line) text-(length:--small) leading-[1.15]`}>
                {rekap[key]?.trim() || usual}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

/**
 * Less room to sign in and between the lines where that saves a sheet. At once: measured in a transition, such as devices
 * with less motion make of every change, it would save nothing.
 */
const ROOM =
  '**:transition-none [--gap:2mm] [--line:0.9mm] [--small:9pt] [--ttd:18mm] data-tight:[--gap:1.2mm] data-tight:[--line:0.3mm] data-tight:[--small:8.5pt] data-tight:[--ttd:12mm]';

/**
 * RaporCard compares these props by identity. Changed content must therefore come as a new object,
 * or the old card stays on screen; an equal but newly made card, context or view costs a needless
 * drawing.
 */
export interface RaporCardProps {
  card: ReportCardPageData;
  context: CardContext;
  view: CardView;
  /** Images, as far as the school has them and the user wants them printed. */
  waliTtd?: string;
  kepsekTtd?: string;
}

/** One student's report card. Forty of them stand on one screen: each is drawn again only for its own changes. */
export const RaporCard = memo(function RaporCard({
  card,
  context,
  view,
  waliTtd,
  kepsekTtd,
}: RaporCardProps) {
  const { student, rekap } = card;
  const { settings, kurikulum } = context;
  // The level comes before the rows, which depend on it. The parts below get this settled level,
  // not view.jenjang, so that phase, subject groups and descriptions agree.
  const jenjang = levelOfCard(card, context, view.jenjang);
  const rows = subjectRows(card, settings, jenjang, view);
  const isK13 = kurikulum === 'K13';
  // The name in the letterhead settings goes before the one of the user's account. It serves to
  // derive the principal's title when the settings leave that blank.
  const schoolName = settings.kop.namaSekolah || context.user.nama_sekolah;
  /** On the last sheet it goes with the signatures, or it would open one of its own. */
  const footer = (pages: number) => (
    <footer
      // Measured with room above that it doesn't need on paper: a full sheet never pushes it onto the next.
      className={`flex justify-between gap-4 pt-[2mm] text-[7.5pt] italic ${pages === 1 ? 'mt-auto print:pt-0' : ''}`}
    >
      <span>
        Kelas {plainClass(student.kelas) || '-'} | <span className="uppercase">{student.nama || '-'}</span> |{' '}
        {student.nis || '-'}
      </span>
      <span title={pages === 1 ? '1 halaman A4' : `Dokumen tercetak ${pages} halaman A4`}>
        Halaman{'\u00a0\u00a0'}:{'\u00a0'}
        {pages === 1 ? 1 : `${pages} / ${pages}`}
      </span>
    </footer>
  );
  // With one page the footer stands outside the block that fitSheets gets. With more it moves into
  // the last block, behind the signatures, and so appears on the last sheet only. That is why both
  // of its numbers are the same: three pages print “3 / 3”.
  return (
    <Sheet className="[font-family:Rapor,'Times_New_Roman',Times,serif] lining-nums tabular-nums">
      {pages => (
        <>
          <div ref={fitSheets} className={`${ROOM} [&>*]:mr-[0.3mm]`}>
            <RaporKop kop={settings.kop} />
            <h2 className="my-(--gap) text-center font-bold text-[12pt] uppercase underline underline-offset-2">
              {TITLES[view.mode]}
            </h2>
            <Identity card={card} context={context} jenjang={jenjang} />
            {isK13 && <Attitudes rekap={rekap} />}
            <h3 className={heading}>
              {isK13 ? 'B. Pengetahuan dan Keterampilan' : 'A. Nilai Akademik & Capaian Belajar'}
            </h3>
            <GradesTable
              {...context}
              rows={rows}
              view={view}
              jenjang={jenjang}
              kelas={student.kelas}
              nama={student.nama}
            />
            {/* Signatures never stand alone on a sheet: the last subject goes with them. */}
            <div className="break-before-avoid break-inside-avoid">
              <BesideGrades
                rekap={rekap}
                note={homeroomNote(rekap, rows, jenjang, view.mode)}
                view={view}
                isK13={isK13}
              />
              <SignatureRow card={card} context={context} view={view} waliTtd={waliTtd} />
              <PrincipalBlock
                kop={settings.kop}
                title={settings.kop.sebutanKepala.trim() || headTitle(schoolName)}
                withImages={view.withTtd}
                signature={kepsekTtd}
              />
              {pages > 1 && footer(pages)}
            </div>
          </div>
          {pages === 1 && footer(pages)}
        </>
      )}
    </Sheet>
  );
});
