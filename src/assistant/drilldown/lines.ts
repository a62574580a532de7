/*
 * Turns rows of the live metrics into drilldown lines and fills in wording where a name, class or
 * time is missing. The case tables call these helpers and pass in what differs between lenses,
 * such as a tag, a colour or a subtitle, while the helpers fix the rest.
 */
import { ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import { groupOf } from '@/executive/shared/teacherRadar';
import type { AbsenceNote, ConductNote, EmptyPeriod, NeloLiveMetrik, TeacherDay } from '../briefing/briefing';
import { percentOf, UNPLANNED } from '../briefing/wording';
import { toTitleCase } from '../shared/neloText';
import type { DrilldownItem } from './drilldown';

/** Lines that several lenses show alike. */

export const studentName = (nama: string | null): string => toTitleCase(nama) || 'Siswa';

/** What an empty list of lessons means: without a timetable, nothing. */
export const noLessons = ({ kbm_summary }: NeloLiveMetrik, meaning: string): string =>
  kbm_summary.ada_jadwal ? meaning : `${UNPLANNED}.`;

/** What an empty list of students means: before each class has its roll, nothing. */
export const ofStudents = ({ siswa_summary }: NeloLiveMetrik, praise: string): string =>
  ifRecorded(siswa_summary.presensi, praise);

/**
 * Caps the lines only; headline counts come from the summary's own hadir.
 */
const MOST_PRESENT = 50;

type Present = NeloLiveMetrik['siswa_summary']['daftar_hadir'][number];

/** The first of those who are here: nobody reads through a whole school. */
export const presentLines = (
  { siswa_summary }: NeloLiveMetrik,
  say: (student: Present) => string | undefined,
): DrilldownItem[] =>
  siswa_summary.daftar_hadir.slice(0, MOST_PRESENT).map(student => ({
    title: studentName(student.nama),
    subtitle: say(student),
    tag: 'Hadir',
    tagColor: 'emerald',
  }));

/**
 * Only the exact spelling "Alpha" turns rose; every other status is amber.
 */
export const absenceLine = (note: AbsenceNote, subtitle: string | undefined): DrilldownItem => ({
  title: studentName(note.nama),
  subtitle,
  tag: note.status,
  tagColor: note.status === 'Alpha' ? 'rose' : 'amber',
});

export function attendanceSentence(metrik: NeloLiveMetrik): string {
  const { hadir, total_siswa, ada_presensi, presensi } = metrik.siswa_summary;
  // A gap, when there is one, takes the place of the percentage in the brackets.
  const share = presensi.gap ?? `${percentOf(hadir, total_siswa)}%`;
  return ada_presensi ? `${hadir} dari ${total_siswa} siswa hadir di sekolah (${share}).` : NO_RECORDS;
}

const PRESENCE_COLORS = { hadir: 'emerald', terlambat: 'amber', sakit: 'purple' } as const;

/**
 * A remark wins over the arrival time: 07:05 with zone " WIB" reads "Masuk: 07:05 WIB" only
 * without a keterangan. A missing status is tagged "Hadir", though its colour still comes from
 * groupOf.
 */
export function teacherLine(
  { nama, status, keterangan, jam_masuk_formatted: time }: TeacherDay,
  zone = '',
): DrilldownItem {
  return {
    title: nama,
    subtitle: keterangan || (time ? `Masuk: ${time}${zone}` : undefined),
    tag: status || 'Hadir',
    tagColor: PRESENCE_COLORS[groupOf(status)],
  };
}

/**
 * Uses ?? for jam_ke so that a period 0 would still print, while an empty subject or teacher
 * becomes "-".
 */
export const emptyPeriodLine = (
  { kelas, jam_ke, mata_pelajaran, nama_guru }: EmptyPeriod,
  { teacher, tag }: { teacher: string; tag: string },
): DrilldownItem => ({
  title: `Kelas ${kelas} • Jam ke-${jam_ke ?? '-'}`,
  subtitle: `Mapel: ${mata_pelajaran || '-'} • ${teacher}: ${nama_guru || '-'}`,
  tag,
  tagColor: 'rose',
  detail: 'Belum ada guru pengganti yang ditugaskan di meja piket.',
});

/**
 * The caller picks the tag: the school lens repeats the category there, student affairs a fixed
 * phrase.
 */
export const conductLine = (
  { nama, kelas, kategori, deskripsi }: ConductNote,
  tag: string,
  tagColor: DrilldownItem['tagColor'],
): DrilldownItem => ({
  title: studentName(nama),
  subtitle: `Kelas: ${kelas || '-'} • Kategori: ${kategori}`,
  tag,
  tagColor,
  detail: deskripsi ? `Bentuk: ${deskripsi}` : undefined,
});

/** Journals show what was taught in quotation marks. */
export const quotedMaterial = (materi: string | null): string | undefined =>
  materi ? `"${materi}"` : undefined;
