/*
 * Lays out the timetable for paper, either as a matrix of periods against classes for each chosen
 * day or as the week of a single class or teacher. The choice decides which table is drawn, and
 * both tables pick their lessons from the same full list of slots. The settings supply the length
 * of each day and its breaks, so days of different length can share one layout. Nothing here holds
 * state: the sheet follows entirely from its props and the branding.
 */
import { Fragment } from 'react';
import { chunked } from '@/core/backend/paged';
import { useBranding } from '@/core/branding/BrandingProvider';
import { Letterhead } from '@/core/documents/Letterhead';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { computePeriodTime, getDayProfile, type PeriodSettings } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../slots';
import { breakAfter, dayPeriods, indexSlots, isTaughtBy, teacherOf, weekPeriods } from './gridPlan';

/** All classes side by side, or the week of one class or teacher. */
export type PrintChoice =
  | { mode: 'matriks'; days: readonly string[]; classes: readonly string[] }
  | { mode: 'kelas'; kelas: string }
  | { mode: 'guru'; username: string; nama: string };

interface TimetablePrintAreaProps {
  scope: TimetableScope;
  kop: MasterKopConfig;
  /**
   * The lessons of all classes; each table narrows them down itself.
   */
  slots: readonly TimetableSlot[];
  settings: PeriodSettings;
  /**
   * Its mode also decides which line, if any, the letterhead adds below the school year.
   */
  choice: PrintChoice;
}

/** More do not fit onto a sheet so that anybody could read them on a notice board. */
const CLASSES_ABREAST = 12;

/**
 * Shared by head and body cells of both tables, so that borders and padding match. The sizes are
 * in millimetres because the target is paper.
 */
const CELL = 'border border-black px-[0.6mm] py-[0.6mm]';

interface PrintDayMatrixProps extends Pick<TimetablePrintAreaProps, 'slots' | 'settings'> {
  hari: string;
  classes: readonly string[];
}

/** One day: periods against classes. */
function PrintDayMatrix({ hari, classes, slots, settings }: PrintDayMatrixProps) {
  const profile = getDayProfile(hari, settings);
  // Narrowed to the day first, since the rows below are worked out from these lessons as well as
  // from the profile.
  const daySlots = slots.filter(slot => slot.hari === hari);
  const slotsIn = indexSlots(daySlots);
  // Thirty classes give three tables of 12, 12 and 6 columns, each repeating the day and all its
  // periods. Type shrinks only above 8 columns, so the first two are set small and the last keeps
  // the normal size. The first class of each group serves as key, so a class must not be listed
  // twice.
  return chunked(classes, CLASSES_ABREAST).map(abreast => (
    <table
      key={abreast[0]}
      className={`mt-[5mm] w-full table-fixed border-collapse text-center ${abreast.length > 8 ? 'text-[6.5pt] leading-[1.15]' : ''}`}
    >
      {/* In the head, the day stands above its table on every sheet, and never alone at the foot of one. */}
      <thead>
        <tr>
          <th colSpan={abreast.length + 1} className="pb-[1.5mm] text-left">
            <h2 className="inline-block border border-black px-[3mm] py-[0.5mm] font-bold text-[10pt]">
              {hari.toUpperCase()}
            </h2>
          </th>
        </tr>
        <tr>
          <th className={`${CELL} w-[18mm]`}>Jam</th>
          {abreast.map(kelas => (
            <th key={kelas} className={CELL}>
              {kelas}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {dayPeriods(profile, daySlots).map(jamKe => {
          // Looked up per period, so that the break becomes a row of its own across all columns,
          // directly below the period it follows.
          const pause = breakAfter(profile, jamKe);
          return (
            <Fragment key={jamKe}>
              <tr className="break-inside-avoid">
                <th className={`${CELL} tabular-nums`}>
                  {jamKe}
                  <br />
                  <span className="font-normal text-[6pt]">{computePeriodTime(jamKe, hari, settings)}</span>
                </th>
                {abreast.map(kelas => {
                  // Takes the first lesson found for the cell. With none, slot is undefined and
                  // the cell shows a dash on white.
                  const [slot] = slotsIn(hari, jamKe, kelas);
                  return (
                    <td key={kelas} className={`${CELL} ${slot ? 'bg-[#f1f1f1]' : ''}`}>
                      {slot ? (
                        <>
                          <b>{slot.mapel}</b>
                          <br />
                          {teacherOf(slot)}
                        </>
                      ) : (
                        '-'
                      )}
                    </td>
                  );
                })}
              </tr>
              {pause && (
                <tr className="break-inside-avoid">
                  <td colSpan={abreast.length + 1} className={`${CELL} bg-[#e4e4e4] font-bold`}>
                    ISTIRAHAT ({pause.durasi} Menit)
                  </td>
                </tr>
              )}
            </Fragment>
          );
        })}
      </tbody>
    </table>
  ));
}

/** The week of one class or teacher: days against periods. */
function PrintWeekTable({
  slots,
  settings,
  choice,
}: Pick<TimetablePrintAreaProps, 'slots' | 'settings' | 'choice'>) {
  // Only active days get a row, so a lesson on another day does not appear in this table.
  const days = settings.hariAktif;
  // A teacher is matched by username and name together through isTaughtBy, a class by its exact
  // name. The matrix choice would match nothing, but the component is not drawn for it.
  const isWanted = (slot: TimetableSlot) =>
    choice.mode === 'guru'
      ? isTaughtBy(slot, choice.username, choice.nama)
      : choice.mode === 'kelas' && slot.kelas === choice.kelas;
  const own = slots.filter(isWanted);
  // Gets all slots rather than the own ones, so the columns are the same whichever class or
  // teacher is printed from one timetable.
  const periods = weekPeriods(days, settings, slots);
  return (
    <table className="mt-[5mm] w-full table-fixed border-collapse text-center">
      <thead>
        <tr>
          <th className={`${CELL} w-[17mm]`}>Hari</th>
          {periods.map(jamKe => (
            <th key={jamKe} className={CELL}>
              Jam ke-{jamKe}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {days.map(hari => {
          // Fetched per row because the number of periods and the breaks can differ from day to
          // day.
          const profile = getDayProfile(hari, settings);
          return (
            <tr key={hari} className="break-inside-avoid">
              <th className={CELL}>{hari.toUpperCase()}</th>
              {periods.map(jamKe => {
                // Columns are periods, so a break has no column of its own. It is noted at the top
                // of the cell that comes after it: a break after period 4 stands in the cell of
                // period 5.
                const pause = breakAfter(profile, jamKe - 1);
                // With 6 periods on this day and 8 columns, cells 7 and 8 turn grey. No lesson is
                // looked up for them and no dash is set, which tells a period that does not exist
                // from a free one.
                const isBeyond = jamKe > profile.maxJam;
                const slot = isBeyond
                  ? undefined
                  : own.find(({ hari: day, jam_ke }) => day === hari && jam_ke === jamKe);
                return (
                  <td key={jamKe} className={`${CELL} ${isBeyond ? 'bg-[#d9d9d9]' : ''}`}>
                    {pause && <i className="block text-[6.5pt]">-- Istirahat {pause.durasi}m --</i>}
                    {slot && (
                      <>
                        <b className="block">{slot.mapel}</b>
                        {choice.mode === 'guru' ? `Kelas ${slot.kelas}` : teacherOf(slot)}
                        {slot.ruang && <span className="whitespace-nowrap"> [{slot.ruang}]</span>}
                      </>
                    )}
                    {!slot && !isBeyond && '-'}
                  </td>
                );
              })}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

/** The sheet that is printed, whichever form of the timetable is on it. */
export function TimetablePrintArea({ scope, kop, slots, settings, choice }: TimetablePrintAreaProps) {
  // An empty printFooter counts as none, and the line made of the other two values and the current
  // year takes its place.
  const { printFooter, poweredBy, appDescription } = useBranding();
  return (
    <div className="bg-white text-[7.5pt] text-black leading-[1.25]">
      <Letterhead
        of={kop}
        title="JADWAL PELAJARAN"
        subtitle={[
          `Tahun Ajaran ${scope.tahun_ajaran} - Semester ${scope.semester}`,
          choice.mode === 'guru' && `<b>Jadwal Guru: ${choice.nama}</b>`,
          choice.mode === 'kelas' && `<b>Jadwal Kelas: ${choice.kelas}</b>`,
        ]
          .filter(Boolean)
          .join('\n')}
      />
      {choice.mode === 'matriks' ? (
        choice.days.map(hari => (
          <PrintDayMatrix key={hari} hari={hari} classes={choice.classes} slots={slots} settings={settings} />
        ))
      ) : (
        <PrintWeekTable slots={slots} settings={settings} choice={choice} />
      )}
      <footer className="mt-[4mm] text-center text-[6.5pt]">
        {printFooter || (
          <>
            Dicetak secara otomatis menggunakan <b>{poweredBy}</b> - {appDescription} ©{' '}
            {new Date().getFullYear()}
          </>
        )}
      </footer>
    </div>
  );
}
