/*
 * Turns the data read for one lens into the finished briefing: mood, headline, action items,
 * narrative and live figures. The figures are measured once; the rules of the lens then write the
 * briefing from them, and wrappers for leave, holidays and quiet days may replace parts of it. The
 * same measures feed the live figures, so the text and the numbers cannot drift apart. Nothing is
 * fetched here, and with a given `now` the clock is not consulted either.
 */
import { countedAs } from '@/teacher-attendance/shared/recapRules';
import type { NeloRole } from '../shared/neloRoleAccess';
import { sortNamaHari } from '../shared/neloText';
import type { LensBriefing, NeloBriefing, NeloLiveMetrik } from './briefing';
import { counsellingBriefing } from './counselling';
import { curriculumBriefing } from './curriculum';
import { executiveBriefing } from './executive';
import { financeBriefing } from './finance';
import { homeroomBriefing } from './homeroom';
import { type BriefingMeasures, type MeasuresOf, measure, slotsToday } from './measures';
import { employeeBriefing, officeBriefing } from './office';
import { onLeave } from './onLeave';
import { ownPresence } from './ownPresence';
import { orHoliday, orQuiet } from './quietDay';
import type { NeloScopedData } from './scopedData';
import type { NeloUser } from './scopedReads';
import { studentAffairsBriefing } from './studentAffairs';
import { teachingBriefing } from './teaching';
import { noneEmpty } from './wording';

/**
 * Everything a briefing depends on. The data must have been read for the same role and date, since
 * neither is checked against it here.
 */
export interface BriefingRequest {
  role: NeloRole;
  /** The homeroom class, as it is to be shown. */
  targetKelas?: string | null;
  /**
   * For 'admin_keuangan' this has to contain `keuangan`.
   */
  data: NeloScopedData;
  /** YYYY-MM-DD. */
  date: string;
  /**
   * Used to find the person's own check-in among the attendance rows.
   */
  user: NeloUser;
  /** Tells which lesson runs and whether office hours are over, whatever day the briefing is about. */
  now?: Date;
}

/** The rules of the request's lens. */
function briefingOf(
  { role, targetKelas, data, date: day, user }: BriefingRequest,
  now: Date,
  measures: BriefingMeasures,
): LensBriefing {
  // `day` is the date as requested, such as 2024-07-01, and `date` is the one from the measures
  // that goes into the texts.
  const { date } = measures;
  const own = ownPresence(data, user, now);
  // Leave gives way to a holiday: when the school is closed, there is nothing to be excused from.
  const personal = (briefing: LensBriefing) =>
    own.leave && !data.isHoliday ? onLeave(briefing, own.leave, date) : briefing;
  // The order matters: the leave notice is laid on first and the holiday has the last word.
  const atWork = (briefing: LensBriefing) =>
    orHoliday(personal(briefing), measures, 'Tidak ada kewajiban presensi hari ini.');
  // Returns the same object and only narrows its type, so a lens that uses a figure outside its
  // own reading fails to compile. The argument merely lets the compiler infer the lens.
  const seenBy = <Lens extends NeloRole>(_: Lens) => measures as MeasuresOf<Lens>;
  switch (role) {
    case 'admin_keuangan':
      // The non-null assertion vanishes at run time, so the books must really be there. The first
      // part of the day is the year, '2024' for 2024-07-01.
      return financeBriefing(data.keuangan!, date, day.split('-')[0]!);
    case 'waka_kurikulum':
      return orQuiet(curriculumBriefing(seenBy(role)), measures);
    case 'waka_kesiswaan':
      return orQuiet(studentAffairsBriefing(seenBy(role)), measures);
    case 'guru_bk':
      // Not wrapped, because open cases still count on a holiday or before the roll is in; the
      // headline then names both.
      return counsellingBriefing(seenBy(role));
    case 'wali_kelas':
      // A missing or empty class name is shown as '-'.
      return orHoliday(homeroomBriefing(seenBy(role), targetKelas || '-'), measures);
    case 'staf_tu':
      return atWork(officeBriefing(data, own, date));
    case 'pegawai':
      return atWork(employeeBriefing(own, date));
    case 'guru_mapel':
      // No holiday wrapper here, as the teaching briefing has headlines of its own for days off.
      return personal(teachingBriefing(data, own, { day, date }));
    default:
      // Takes 'kepala_sekolah' and whichever role has no case above.
      return orQuiet(executiveBriefing(seenBy(role)), measures);
  }
}

/**
 * Maps the reasons for absence that `countedAs` returns to the labels shown. A status with another
 * result is not listed as away.
 */
const AWAY = { izin: 'Izin', sakit: 'Sakit', alpha: 'Alpha' } as const;

function liveMetrik(
  { role, data }: BriefingRequest,
  measures: BriefingMeasures,
  keuangan: LensBriefing['keuangan'],
): NeloLiveMetrik {
  const { daftarGuru, absenceNotes, atRisk, emptyPeriods, conductNotes } = measures;
  // Filters and maps in one pass: an empty array drops the teacher. 'Pending - Izin', for example,
  // is counted as leave and listed as 'Izin'.
  const away = daftarGuru.flatMap(({ username, nama, status, keterangan }) => {
    const reason = countedAs(status);
    return reason in AWAY
      ? [{ username, nama, status: AWAY[reason as keyof typeof AWAY], ket: keterangan }]
      : [];
  });
  // Compares with the labels, so it has to be called with 'Izin' and not 'izin'.
  const countAway = (reason: string) => away.filter(({ status }) => status === reason).length;
  const today = slotsToday(data);
  // A weekend counts as free of teaching just like a holiday. A teacher with 'dinamis' attendance
  // is also free if a timetable exists but holds no lesson today.
  const isDayOff = data.isHoliday || data.isWeekend;
  // On time is derived as present minus late, so 3 present with 1 late gives 2. The weekly hours
  // count the timetable rows of every day, unlike today's schedule.
  return {
    nelo_role: role,
    guru_presensi: {
      total_guru: measures.teacherTotal,
      hadir: measures.teachersPresent,
      tepat: measures.teachersPresent - measures.teachersLate,
      telat: measures.teachersLate,
      izin: countAway('Izin'),
      sakit: countAway('Sakit'),
      alpa: countAway('Alpha'),
      daftar_izin: away,
      daftar_guru: daftarGuru,
    },
    siswa_summary: {
      total_siswa: measures.studentTotal,
      hadir: measures.present,
      sakit: measures.sick,
      izin: measures.leave,
      alpa: measures.absent,
      terlambat: measures.late,
      ada_presensi: measures.isRollTaken,
      presensi: measures.rolls,
      catatan_absen: absenceNotes,
      at_risk_list: atRisk,
      daftar_hadir: measures.daftarHadir,
    },
    kbm_summary: {
      total_sesi: measures.sessions,
      jurnal_terisi: measures.filled,
      kelas_kosong: measures.empty,
      daftar_kbm: data.jurnalKbm,
      daftar_kelas_kosong: emptyPeriods,
      nihil_kosong: noneEmpty(measures),
      jadwal_hari_ini: today,
      ada_jadwal: data.adaJadwal,
      is_libur_mengajar:
        isDayOff ||
        (role === 'guru_mapel' && data.adaJadwal && data.tipeKehadiran === 'dinamis' && today.length === 0),
      tipe_kehadiran: data.tipeKehadiran,
      hari_mengajar_aktif: sortNamaHari(data.jadwalMaster.map(({ hari }) => hari)),
      total_jam_mingguan: data.jadwalMaster.length,
    },
    tatib_summary: {
      total_kasus: measures.notes,
      total_terlambat: measures.gateLate,
      daftar_kasus: conductNotes,
    },
    bk_summary: {
      at_risk_count: atRisk.length,
      at_risk_list: atRisk,
      kasus_aktif: measures.activeCases,
      urgensi_tinggi: measures.urgentCases,
      daftar_kasus: data.kasusBK,
    },
    ibadah: { dhuha_hadir: measures.dhuha, dzuhur_hadir: measures.dzuhur },
    keuangan_summary: keuangan ?? null,
  };
}

/** The day's briefing for one lens: by rules alone, from what `loadNeloScopedData` has read. */
export function buildNeloBriefing(request: BriefingRequest): NeloBriefing {
  // Taken once and handed on, so the measures and the lens judge by the same moment even when a
  // lesson ends in between.
  const { now = new Date() } = request;
  const measures = measure(request.data, request.date, now);
  // Takes out what must not reach the result as it is: the sections become one text, and the
  // finance figures move into the live figures.
  const { sections, keuangan, ...briefing } = briefingOf(request, now, measures);
  const { statusMood } = briefing;
  // The mood comes after the spread so that it replaces the lens's own. Only 'aman' is cleared on
  // a holiday; a warning stays. Sections [[a, b], [c]] become a and b on lines of their own, an
  // empty line, then c.
  return {
    ...briefing,
    // A day off is neither good nor bad.
    statusMood: measures.holiday && statusMood === 'aman' ? null : statusMood,
    ringkasanNarasi: sections.map(lines => lines.join('\n')).join('\n\n'),
    liveMetrik: liveMetrik(request, measures, keuangan),
  };
}
