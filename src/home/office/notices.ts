/*
 * Turns the facts that were read into the finished list of notices for one user.
 * `buildLayoutNotices` asks for the user's role and joins the parts in a fixed order; the builders
 * for office and classroom return `false` in place of a notice that does not apply, and the last
 * step drops those. Nothing here reads data or the clock: facts, date and the state of the welcome
 * are passed in, so equal input gives an equal list. A fact that is undefined must stay silent,
 * even where zero would speak.
 */
import { firstName } from '@/core/lib/greeting';
import { isAhead } from '@/core/lib/period';
import { isUserGlobalAdmin } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { announcementLevel } from '../pengumuman/announcement';
import { officeRole } from './officeRole';

export interface LayoutNotice {
  /**
   * Fixed for notices about a state; taken from the row for announcements, calls and homework.
   */
  id: string;
  type: 'danger' | 'warning' | 'info' | 'success' | 'special';
  title: string;
  message: string;
  time: string;
  link: string;
  /** The announcement behind the notice, for readers who may not open the page that lists them. */
  announcement?: Announcement;
}

export interface Announcement {
  id: string;
  judul: string;
  isi: string;
  target_level: string | null;
  link_url: string | null;
  created_at: string;
}

export interface DamageReport {
  nama_aset: string | null;
  nama_pelapor: string | null;
}

export interface StudentCall {
  id: number | string;
  nama_siswa: string | null;
  kelas: string | null;
  alasan_panggilan: string | null;
  waktu: string | null;
}

export interface DueHomework {
  id: string;
  judul: string | null;
  kelas_id: string | null;
}

/** What the list is built from. A part that is missing has not been read: it must not be told as "nothing there". */
export interface NoticeFacts {
  /** The newest that nobody has looked at, and how many there are. */
  damageReport?: DamageReport;
  damageReports?: number;
  /**
   * Today's expected rolls less the recorded ones.
   */
  classesWithoutAttendance?: number;
  leaveRequests?: number;
  journalEntries?: number;
  calls?: StudentCall[];
  dueHomework?: DueHomework[];
  signOffs?: number;
  announcements?: Announcement[];
}

export type NoticeReader = Pick<SessionUser, 'nama' | 'role' | 'tahun_ajaran' | 'semester'>;

/**
 * The message already names the newest report, so only those beyond it are counted: 8 gives "+7
 * laporan lain.", while 1 and 0 add nothing.
 */
const MORE_REPORTS = (count: number) => (count > 1 ? ` +${count - 1} laporan lain.` : '');

/**
 * Gives one notice at most. The missing period is handled first, because the checks after it need
 * both a year and a semester.
 */
function periodNotice({ role, tahun_ajaran, semester }: NoticeReader, today: Date): LayoutNotice | false {
  // The settings page sends everybody else away.
  const notice = { time: 'Hari Ini', link: isUserGlobalAdmin(role) ? '/pengaturan' : '' };
  if (!tahun_ajaran || !semester) {
    return {
      ...notice,
      id: 'admin-ta-empty',
      type: 'danger',
      title: 'Konfigurasi Sistem Hilang',
      message: 'Tahun Ajaran & Semester belum diatur. Segera atur agar sistem berfungsi.',
    };
  }
  // A school that is set up in June works in the semester in which it begins.
  if (isAhead({ tahun_ajaran, semester }, today)) return false;
  // `getMonth` counts from zero, so January to June are 0 to 5 and July is 6. From here on only
  // the semester is compared with the date; the school year has had its say in `isAhead`.
  const inFirstHalf = today.getMonth() < 6;
  // The first half of the year expects Genap, the second Ganjil. On 15 January Ganjil warns; on 15
  // July the same setting passes both checks and ends in `false`.
  if (inFirstHalf && semester === 'Ganjil') {
    return {
      ...notice,
      id: 'admin-sem-transisi',
      type: 'warning',
      title: 'Pergantian Semester Genap',
      message: 'Sudah memasuki periode Semester Genap (Januari–Juni), namun sistem masih menggunakan Ganjil.',
    };
  }
  if (!inFirstHalf && semester === 'Genap') {
    return {
      ...notice,
      id: 'admin-sem-transisi-ganjil',
      type: 'warning',
      title: 'Pergantian Semester Ganjil',
      message:
        'Sudah memasuki periode Semester Ganjil (Juli–Desember), namun sistem masih menggunakan Genap.',
    };
  }
  return false;
}

function leaderNotices(reader: NoticeReader, facts: NoticeFacts, today: Date): (LayoutNotice | false)[] {
  // A count that was not read becomes 0 and keeps its notice away. For damage the report itself
  // decides, not the count.
  const { damageReport: newest, damageReports = 0, classesWithoutAttendance = 0, leaveRequests = 0 } = facts;
  return [
    newest !== undefined && {
      id: 'admin-laporan-kerusakan',
      type: 'warning',
      title: 'Laporan Kerusakan Baru',
      message: `${newest.nama_pelapor ?? ''} melaporkan kerusakan pada "${newest.nama_aset ?? ''}".${MORE_REPORTS(damageReports)}`,
      time: 'Perlu Ditinjau',
      link: '/inventaris',
    },
    periodNotice(reader, today),
    classesWithoutAttendance > 0 && {
      id: 'admin-presensi',
      type: 'warning',
      title: 'Presensi Belum Selesai',
      message: `Ada ${classesWithoutAttendance} kelas yang belum mengisi presensi hari ini.`,
      time: 'Baru Saja',
      link: '/presensi',
    },
    leaveRequests > 0 && {
      id: 'admin-izin-guru',
      type: 'info',
      title: 'Antrean Perizinan Pegawai',
      message: `Terdapat ${leaveRequests} pengajuan izin/sakit guru yang menunggu persetujuan (Approval).`,
      time: 'Perlu Ditinjau',
      link: '/command-center',
    },
  ];
}

/**
 * `journalEntries` is the one field without a default: its notice appears at exactly 0, so a
 * default of 0 would accuse a teacher of an empty journal before it has been read, or on a free
 * day.
 */
function teacherNotices({
  journalEntries,
  calls = [],
  dueHomework = [],
  signOffs = 0,
}: NoticeFacts): (LayoutNotice | false)[] {
  // The query sorts by deadline, so this is the item that ends first. It is undefined for an empty
  // list, which drops the notice; further items show only as a number in the title.
  const [due] = dueHomework;
  return [
    journalEntries === 0 && {
      id: 'guru-jurnal',
      type: 'info',
      title: 'Jurnal Mengajar Kosong',
      message: 'Anda belum mengisi jurnal mengajar untuk hari ini.',
      time: 'Baru Saja',
      link: '/jurnal',
    },
    ...calls.map(
      (call): LayoutNotice => ({
        id: `panggilan-${call.id}`,
        type: 'warning',
        title: 'Panggilan Siswa',
        message: `${call.nama_siswa ?? ''} (${call.kelas ?? ''}) ditunggu di Meja Piket. Keperluan: ${call.alasan_panggilan ?? ''}`,
        time: call.waktu || 'Baru Saja',
        link: '/piket',
      }),
    ),
    due !== undefined && {
      id: `guru-tugas-deadline-${due.id}`,
      type: 'warning',
      title:
        dueHomework.length === 1 ? 'Tenggat Tugas Hari Ini' : `${dueHomework.length} Tugas Mendekati Tenggat`,
      message: `Tugas "${due.judul ?? ''}" (${due.kelas_id ?? ''}) segera berakhir. Pantau paraf ortu & pengumpulan.`,
      time: 'Hari Ini',
      link: '/penugasan',
    },
    signOffs > 0 && {
      id: 'guru-verif-pr',
      type: 'info',
      title: 'Buku Tugas Perlu Verifikasi',
      message: `Ada ${signOffs} paraf orang tua siap diverifikasi di Buku Tugas Siswa.`,
      time: 'Penugasan',
      link: '/penugasan',
    },
  ];
}

/**
 * `as const` keeps the values as literals, which `LayoutNotice` requires. A tone without an entry
 * here would not compile.
 */
const TYPES = { trouble: 'danger', attention: 'warning', info: 'info' } as const;

const announcementNotice = (announcement: Announcement): LayoutNotice => ({
  id: announcement.id,
  type: TYPES[announcementLevel(announcement.target_level).tone],
  title: announcement.judul,
  message: announcement.isi,
  time: 'Pengumuman',
  link: '/pengumuman',
  announcement,
});

/**
 * Greets by first name: "Siti Aminah, S.Pd." becomes "Hai, Siti! ✨".
 */
const welcomeNotice = (nama: string): LayoutNotice => ({
  id: 'special-welcome',
  type: 'special',
  title: `Hai, ${firstName(nama, 'Pengguna')}! ✨`,
  message:
    'Selamat datang di keluarga besar TaviNelo. Mari mulai pengalaman digital yang luar biasa bersama sistem cerdas kami!',
  time: 'Sistem',
  link: '#',
});

/** All that waits for this user: the welcome, the announcements, then the office's and the classroom's open work. */
export function buildLayoutNotices(
  reader: NoticeReader,
  facts: NoticeFacts,
  { today, isWelcomed }: { today: Date; isWelcomed: boolean },
): LayoutNotice[] {
  // Both can be true, as for "guru, kepsek"; the office's notices then stand before the
  // classroom's. With neither, only the welcome and the announcements remain.
  const { leads, teaches } = officeRole(reader.role);
  return [
    !isWelcomed && welcomeNotice(reader.nama),
    ...(facts.announcements ?? []).map(announcementNotice),
    ...(leads ? leaderNotices(reader, facts, today) : []),
    ...(teaches ? teacherNotices(facts) : []),
  ].filter(notice => notice !== false);
}

/** How many notices are new since the list was last open; `marker` is the stored length it had then. */
export function countUnread(total: number, marker: string | null): number {
  // Without a marker everything is new. An unreadable one becomes NaN, and since `total > NaN` is
  // false the result is 0. A list that has shrunk from 5 to 4 since then gives 0 as well.
  const seen = marker === null ? 0 : Number.parseInt(marker, 10);
  return total > seen ? total - seen : 0;
}
