import { Fragment } from 'react';
import { chunked } from '@/core/backend/paged';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { computePeriodTime, getDayProfile, type PeriodSettings } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../shared/slots';
import { breakAfter, dayPeriods, indexSlots, teacherOf, weekPeriods } from './gridPlan';

/** All classes side by side, or the week of one class or teacher. */
export type PrintChoice =
  | { mode: 'matriks'; days: readonly string[]; classes: readonly string[] }
  | { mode: 'kelas'; kelas: string }
  | { mode: 'guru'; username: string; nama: string };

interface TimetablePrintAreaProps {
  scope: TimetableScope;
  kop: MasterKopConfig;
  slots: readonly TimetableSlot[];
  settings: PeriodSettings;
  choice: PrintChoice;
}

/** More do not fit onto a sheet so that anybody could read them on a notice board. */
const CLASSES_ABREAST = 12;

const CELL = 'border border-black px-[0.6mm] py-[0.6mm]';

function Letterhead({ kop }: { kop: MasterKopConfig }) {
  if (kop.mode === 'banner' && kop.bannerUrl) {
    return (
      <header className="border-black border-b-2 pb-[2mm]">
        <img src={kop.bannerUrl} alt="Kop Surat" className="mx-auto max-h-[110px] w-full object-contain" />
      </header>
    );
  }
  const logo = (url: string, name: string) =>
    url ? (
      <img src={url} alt={name} className="max-h-[64px] w-[65px] object-contain" />
    ) : (
      <span className="w-[65px]" />
    );
  return (
    <header className="flex items-center gap-[4mm] border-black border-b-[3px] border-double pb-[2mm]">
      {logo(kop.kopUrl, 'Logo 1')}
      <div className="flex-1 text-center leading-tight">
        {[kop.baris1, kop.baris2].map(line => line && <p key={line}>{line.toUpperCase()}</p>)}
        <p className="font-bold text-[15pt]">{(kop.namaSekolah || 'NAMA SEKOLAH').toUpperCase()}</p>
        <p className="text-[8pt]">
          {kop.alamatSekolah} {kop.teleponSekolah && `| Telp: ${kop.teleponSekolah}`}
        </p>
      </div>
      {logo(kop.kopUrl2, 'Logo 2')}
    </header>
  );
}

interface PrintDayMatrixProps extends Pick<TimetablePrintAreaProps, 'slots' | 'settings'> {
  hari: string;
  classes: readonly string[];
}

/** One day: periods against classes. */
function PrintDayMatrix({ hari, classes, slots, settings }: PrintDayMatrixProps) {
  const profile = getDayProfile(hari, settings);
  const daySlots = slots.filter(slot => slot.hari === hari);
  const slotsIn = indexSlots(daySlots);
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
  const days = settings.hariAktif;
  const isWanted = (slot: TimetableSlot) =>
    choice.mode === 'guru'
      ? slot.username_guru === choice.username
      : choice.mode === 'kelas' && slot.kelas === choice.kelas;
  const own = slots.filter(isWanted);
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
          const profile = getDayProfile(hari, settings);
          return (
            <tr key={hari} className="break-inside-avoid">
              <th className={CELL}>{hari.toUpperCase()}</th>
              {periods.map(jamKe => {
                const pause = breakAfter(profile, jamKe - 1);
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
                        {slot.ruang && ` [${slot.ruang}]`}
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
  const { printFooter, poweredBy, appDescription } = useBranding();
  return (
    <div className="bg-white text-[7.5pt] text-black leading-[1.25]">
      <Letterhead kop={kop} />
      <div className="border-black border-b-2 py-[2mm] text-center">
        <h1 className="font-bold text-[12pt]">JADWAL PELAJARAN</h1>
        <p>
          Tahun Ajaran {scope.tahun_ajaran} - Semester {scope.semester}
        </p>
        {choice.mode !== 'matriks' && (
          <p className="mt-[1mm] inline-block rounded-full bg-[#222] px-[4mm] py-[0.6mm] font-bold text-white">
            {choice.mode === 'guru' ? `Jadwal Guru: ${choice.nama}` : `Jadwal Kelas: ${choice.kelas}`}
          </p>
        )}
      </div>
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
