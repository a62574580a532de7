/*
 * Draws the lower part of a report card in two columns, with the facts from the recap on the left
 * and the boxed note on the right. Activities and achievements first pass through cardContent,
 * while the note arrives finished as a prop. The view decides whether activities are shown and how
 * the note is headed; the curriculum sets the letters of the headings.
 */
import { achievementsOf, activitiesOf, type CardView } from './cardContent';
import type { RaporRecap } from './loadRaporData';
import { cell, head, heading, table } from './paperStyle';

/**
 * This padding is fixed, while the rows of grades and attitudes follow --line, so it stays the
 * same when the card is set tight.
 */
const tight = `${cell} py-[0.4mm]`;

interface BesideGradesProps {
  rekap: RaporRecap;
  note: string;
  view: CardView;
  isK13: boolean;
}

/**
 * Each printed label goes with the field of the recap that holds its days. The order here is the
 * order on paper.
 */
const ABSENCES = [
  ['Sakit', 'sakit'],
  ['Izin', 'izin'],
  ['Tanpa Keterangan', 'alpha'],
] as const;

/**
 * The remarks column is drawn only when at least one activity has a remark; otherwise its 28 mm go
 * to the name. Once drawn, activities without a remark show a dash.
 */
function Activities({ rekap }: { rekap: RaporRecap }) {
  const activities = activitiesOf(rekap);
  const hasRemarks = activities.some(({ keterangan }) => keterangan);
  return (
    <table className={table}>
      <thead>
        <tr>
          <th className={`${head} w-[8mm]`}>No</th>
          <th className={head}>Kegiatan</th>
          <th className={`${head} w-[19mm]`}>Predikat</th>
          {hasRemarks && <th className={`${head} w-[28mm]`}>Keterangan</th>}
        </tr>
      </thead>
      <tbody>
        {activities.map(({ nama, predikat, keterangan }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
          <tr key={index}>
            <td className={`${tight} text-center`}>{index + 1}</td>
            <td className={`${tight} font-bold`}>{nama}</td>
            <td className={`${tight} text-center`}>{predikat}</td>
            {hasRemarks && <td className={tight}>{keterangan || '-'}</td>}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Without achievements the heading goes too, so no empty table takes room. A jenis or keterangan
 * that is missing or blank prints as a dash.
 */
function Achievements({ rekap }: { rekap: RaporRecap }) {
  const achievements = achievementsOf(rekap);
  if (achievements.length === 0) return null;
  return (
    <>
      <h3 className={heading}>Prestasi</h3>
      <table className={table}>
        <thead>
          <tr>
            <th className={`${head} w-[8mm]`}>No</th>
            <th className={head}>Jenis Prestasi</th>
            <th className={head}>Keterangan</th>
          </tr>
        </thead>
        <tbody>
          {achievements.map(({ jenis, keterangan }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
            <tr key={index}>
              <td className={`${tight} text-center`}>{index + 1}</td>
              <td className={tight}>{jenis?.trim() || '-'}</td>
              <td className={tight}>{keterangan?.trim() || '-'}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </>
  );
}

/** What a report card says beside the marks: absences, activities, achievements and the homeroom teacher's note. */
export function BesideGrades({ rekap, note, view, isK13 }: BesideGradesProps) {
  // K13 cards have two lettered sections above, attitudes as A and grades as B, so absences start
  // at C there and at B otherwise; activities take the next letter. Achievements carry none, so
  // hiding the activities leaves no gap in the letters. A count that is null or missing prints as
  // 0 hari.
  return (
    <div className="grid grid-cols-[5fr_7fr] gap-x-[5mm] text-[calc(var(--small)+0.5pt)] leading-[1.2]">
      <div className="min-w-0">
        <h3 className={heading}>{isK13 ? 'C' : 'B'}. Ketidakhadiran</h3>
        <table className={table}>
          <tbody>
            {ABSENCES.map(([label, key]) => (
              <tr key={key}>
                <td className={tight}>{label}</td>
                <td className={`${tight} w-[24mm] text-center`}>{rekap[key] || 0} hari</td>
              </tr>
            ))}
          </tbody>
        </table>
        {view.withEkskul && (
          <>
            <h3 className={heading}>{isK13 ? 'D' : 'C'}. Ekstrakurikuler</h3>
            <Activities rekap={rekap} />
          </>
        )}
        <Achievements rekap={rekap} />
      </div>
      <div className="flex min-w-0 flex-col">
        <h3 className={heading}>
          {view.mode === 'PTS' ? 'Catatan Kemajuan Belajar (Wali Kelas)' : 'Catatan Wali Kelas'}
        </h3>
        <p className="min-h-[16mm] flex-1 whitespace-pre-line break-words border-[0.5pt] border-black px-[2mm] py-[1.2mm] italic">
          “{note}”
        </p>
      </div>
    </div>
  );
}
