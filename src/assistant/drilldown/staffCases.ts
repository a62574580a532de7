/*
 * Supplies the details for the curriculum, teacher, office and employee lenses, each as an ordered
 * table whose first matching pattern wins. Curriculum and teacher details are mostly built from
 * lesson and journal rows, with timetable entries merged into blocks first. Office and employee
 * details lean on the card's value and fixed text, except where the user's own attendance row is
 * looked up. When a caption fits none of a role's patterns here, the search goes on to the school
 * cases, so a table needs only what differs for its role.
 */
import { BookOpenCheck, BriefcaseBusiness, CalendarDays, Clock, Users } from 'lucide-react';
import { type LessonBlock, mergeConsecutiveJadwal } from '../briefing/lessonBlocks';
import { isJournalled } from '../briefing/measures';
import type { DrilldownCase } from './drilldown';
import { emptyPeriodLine, noLessons, quotedMaterial, teacherLine } from './lines';
import { ownEntry, ownPresenceLine } from './ownPresenceLine';

/**
 * Order decides overlapping captions: "Guru Inval" must reach /kosong|inval/ before
 * /guru|mengajar/, or it would open teacher attendance. The session and journal details read the
 * same daftar_kbm, but only the latter filters it. With 10 rows of which 7 have materi_kegiatan,
 * the first shows 10 lines, 3 of them amber, and the second shows 7. The arrow around teacherLine
 * keeps map's index out of its zone parameter, so times appear here without a zone.
 */
export const CURRICULUM_CASES: readonly DrilldownCase[] = [
  [
    /sesi/,
    ({ metrik }) => ({
      title: 'Rincian Sesi KBM Berjalan',
      subtitle: 'Pemantauan pelaksanaan kegiatan belajar mengajar di seluruh kelas.',
      badgeLabel: 'Total Sesi KBM',
      color: 'emerald',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kbm.map(({ mata_pelajaran, kelas, nama_guru, materi_kegiatan }) => ({
        title: `${mata_pelajaran || 'Mapel'} (${kelas || '-'})`,
        subtitle: `Pengajar: ${nama_guru || '-'}`,
        tag: materi_kegiatan ? 'Jurnal Lengkap' : 'Belum Ada Jurnal',
        tagColor: materi_kegiatan ? 'emerald' : 'amber',
        detail: quotedMaterial(materi_kegiatan),
      })),
      emptyMessage: 'Belum ada sesi KBM yang terekam hari ini.',
    }),
  ],
  [
    /kosong|inval/,
    ({ metrik }) => ({
      title: 'Rincian Jam Kosong & Guru Inval',
      subtitle: 'Kelas yang menunggu guru, menurut meja piket.',
      badgeLabel: 'Jam Kosong',
      color: 'rose',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kelas_kosong.map(period =>
        emptyPeriodLine(period, { teacher: 'Guru', tag: 'Butuh Inval' }),
      ),
      emptyMessage: `${metrik.kbm_summary.nihil_kosong}.`,
      actionButton: { label: 'Buka Meja Piket', path: '/piket' },
    }),
  ],
  [
    /guru|mengajar/,
    ({ metrik: { guru_presensi } }) => ({
      title: 'Presensi Kehadiran Dewan Guru',
      subtitle: `${guru_presensi.hadir} dari total ${guru_presensi.total_guru} guru hadir bertugas hari ini.`,
      badgeLabel: 'Guru Hadir',
      color: 'blue',
      icon: Users,
      items: guru_presensi.daftar_guru.map(teacher => teacherLine(teacher)),
      emptyMessage: 'Belum ada data absensi guru tercatat hari ini.',
    }),
  ],
  [
    /jurnal/,
    ({ metrik }) => ({
      title: 'Daftar Jurnal Materi Terisi',
      subtitle: 'Catatan materi dan kegiatan pembelajaran yang telah dilaporkan guru pengampu.',
      badgeLabel: 'Jurnal Selesai',
      color: 'indigo',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kbm
        .filter(({ materi_kegiatan }) => materi_kegiatan)
        .map(({ mata_pelajaran, kelas, nama_guru, materi_kegiatan }) => ({
          title: `${mata_pelajaran || 'Mapel'} - ${kelas || '-'}`,
          subtitle: `Pengajar: ${nama_guru || '-'}`,
          tag: 'Tuntas',
          tagColor: 'indigo',
          detail: quotedMaterial(materi_kegiatan),
        })),
      emptyMessage: 'Belum ada jurnal materi KBM yang diisi hari ini.',
    }),
  ],
];

/** "Jam 1 - 2 (07:00 - 08:30)" */
const whenOf = ({ jam_label, jam_mulai, jam_selesai }: LessonBlock) =>
  jam_mulai ? `${jam_label} (${jam_mulai} - ${jam_selesai ?? ''})` : jam_label;

/**
 * Shared by the two teacher details that deal with journals, so that both lead to the same page.
 */
const TO_JOURNAL = { label: 'Buka Jurnal Mengajar', path: '/jurnal' };

/**
 * The timetable detail shows merged blocks, not single periods: a block labelled "Jam 1 - 2" from
 * 07:00 to 08:30 with total_jp 2 becomes one line "Jam 1 - 2 (07:00 - 08:30)" tagged "2 JP". Its
 * empty message goes through noLessons, because an empty list means a free day only if a timetable
 * exists. The journal detail keeps rows without material and marks them "Menunggu", with a filler
 * subtitle where quotedMaterial returns undefined. A caption with both "jurnal" and "mandiri"
 * opens the journals, as that pattern comes first.
 */
export const TEACHER_CASES: readonly DrilldownCase[] = [
  [
    /jadwal|tatap muka/,
    ({ metrik }) => ({
      title: 'Jadwal Mengajar Tatap Muka Hari Ini',
      subtitle: 'Daftar alokasi jam mengajar di kelas sesuai jadwal master sekolah.',
      badgeLabel: 'Jam Pelajaran',
      color: 'blue',
      icon: CalendarDays,
      items: mergeConsecutiveJadwal(metrik.kbm_summary.jadwal_hari_ini).map(block => ({
        title: `${block.mapel} • Kelas ${block.kelas}`,
        subtitle: whenOf(block),
        tag: `${block.total_jp} JP`,
        tagColor: 'blue',
      })),
      emptyMessage: noLessons(
        metrik,
        'Hari ini tidak ada jadwal mengajar tatap muka di kelas (Hari Bebas Mengajar / Libur).',
      ),
    }),
  ],
  [
    /jurnal/,
    ({ metrik }) => ({
      title: 'Jurnal Mengajar Mandiri Hari Ini',
      subtitle: 'Catatan materi dan capaian pembelajaran yang telah diinput.',
      badgeLabel: 'Jurnal Terisi',
      color: 'emerald',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kbm.map(({ mata_pelajaran, kelas, materi_kegiatan }) => ({
        title: `${mata_pelajaran || 'Mapel'} - Kelas ${kelas || '-'}`,
        subtitle: quotedMaterial(materi_kegiatan) ?? 'Belum ada uraian materi',
        tag: materi_kegiatan ? 'Tuntas' : 'Menunggu',
        tagColor: materi_kegiatan ? 'emerald' : 'amber',
      })),
      emptyMessage: 'Belum ada jurnal mengajar yang diinput hari ini.',
      actionButton: TO_JOURNAL,
    }),
  ],
  [
    /presensi|mandiri/,
    context => {
      // The word "Guru" is used only when the user has no name. isIn colours the whole detail teal
      // or amber, while the line carries its own colour, so a late arrival gives a teal panel with
      // an amber tag.
      const { isIn, line } = ownPresenceLine(context, 'Guru');
      // Only the exact value "dinamis" selects the timetable-based wording; any other value, or
      // none, reads as fixed working hours.
      const isDynamic = context.metrik.kbm_summary.tipe_kehadiran === 'dinamis';
      return {
        title: 'Status Presensi Mandiri Kehadiran Guru',
        subtitle: 'Pencatatan presensi masuk dan pulang pada aplikasi guru.',
        badgeLabel: 'Status Hadir',
        color: isIn ? 'teal' : 'amber',
        icon: Users,
        items: [
          line,
          {
            title: 'Sistem Absensi Sekolah',
            subtitle: `Model kehadiran yang diterapkan: ${isDynamic ? 'Sesuai Jam Mengajar (Dinamis)' : 'Jam Kerja Tetap'}`,
            tag: isDynamic ? 'Dinamis' : 'Tetap',
            tagColor: 'blue',
          },
        ],
        actionButton: { label: 'Buka Absensi Guru', path: '/absensi' },
      };
    },
  ],
  [
    /kbm selesai|ketercapaian/,
    ({ card, metrik: { kbm_summary } }) => {
      // Merged in the same way as in the timetable detail, so both list the same blocks for the
      // day.
      const blocks = mergeConsecutiveJadwal(kbm_summary.jadwal_hari_ini);
      // No emptyMessage is needed, since the list always has a line. Without blocks, a single
      // summary line takes the card's value as the number of reported sessions and its sub as the
      // tag, or "Progres" if that is empty.
      return {
        title: 'Evaluasi Pembelajaran Hari Ini',
        subtitle: 'Tingkat ketercapaian sesi tatap muka dan kelengkapan jurnal materi pembelajaran.',
        badgeLabel: 'Ketercapaian',
        color: 'indigo',
        icon: BookOpenCheck,
        items:
          blocks.length > 0
            ? blocks.map(block => {
                // Checked per block against the day's journal rows, so the tags follow the merged
                // blocks: three blocks of which two are journalled give two emerald lines and one
                // amber.
                const isDone = isJournalled(block, kbm_summary.daftar_kbm);
                return {
                  title: `${block.mapel} • Kelas ${block.kelas}`,
                  subtitle: `${whenOf(block)} • ${block.total_jp} JP`,
                  tag: isDone ? 'Jurnal Terisi' : 'Menunggu Jurnal',
                  tagColor: isDone ? 'emerald' : 'amber',
                };
              })
            : [
                {
                  title: 'Status Pelaksanaan KBM',
                  subtitle: `${card.value} sesi mengajar telah dilaporkan jurnal pembelajarannya`,
                  tag: card.sub || 'Progres',
                  tagColor: 'indigo',
                },
              ],
        actionButton: TO_JOURNAL,
      };
    },
  ],
];

/**
 * /kepegawaian|sdm/ has to come before /presensi|pegawai/, because "kepegawaian" contains
 * "pegawai" and would otherwise open the user's own attendance. The personnel and student register
 * details have no list behind them: a card value of 45 is simply set into the sentence "45 orang
 * tenaga pendidik & kependidikan berstatus aktif". In the letters detail the card's sub is used as
 * a sentence and gets its full stop here, so it should arrive without one.
 */
export const OFFICE_CASES: readonly DrilldownCase[] = [
  [
    /kepegawaian|sdm/,
    ({ card }) => ({
      title: 'Data Kepegawaian & SDM Sekolah',
      subtitle: 'Daftar pendidik dan tenaga kependidikan aktif di lingkungan sekolah.',
      badgeLabel: 'Pegawai Aktif',
      color: 'emerald',
      icon: Users,
      items: [
        {
          title: 'Status SDM Sekolah',
          subtitle: `${card.value} orang tenaga pendidik & kependidikan berstatus aktif`,
          tag: 'SDM Aktif',
          tagColor: 'emerald',
        },
      ],
      actionButton: { label: 'Buka Data Pegawai', path: '/pegawai' },
    }),
  ],
  [
    /presensi|pegawai/,
    context => {
      // Shares the check-in rule with the teacher lens, and looks for the row in guru_presensi as
      // well; only the fallback name differs.
      const { isIn, line } = ownPresenceLine(context, 'Pegawai');
      return {
        title: 'Status Presensi Mandiri Pegawai',
        subtitle: 'Pencatatan presensi masuk dan pulang staf administrasi dan tenaga kependidikan.',
        badgeLabel: 'Kehadiran Staf',
        color: isIn ? 'teal' : 'amber',
        icon: Users,
        items: [
          line,
          {
            title: 'Tugas Operasional & Layanan',
            subtitle: 'Layanan administrasi tata usaha, persuratan dinas, dan pengarsipan sekolah.',
            tag: 'Administrasi',
            tagColor: 'blue',
          },
        ],
        actionButton: { label: 'Buka Absensi Pegawai', path: '/absensi' },
      };
    },
  ],
  [
    /buku induk|siswa/,
    ({ card }) => ({
      title: 'Buku Induk Siswa & Demografi Rombel',
      subtitle: 'Data populasi peserta didik aktif yang terdaftar dalam buku induk sekolah.',
      badgeLabel: 'Siswa Aktif',
      color: 'blue',
      icon: Users,
      items: [
        {
          title: 'Kelengkapan Buku Induk Siswa',
          subtitle: `Total peserta didik aktif terdaftar: ${card.value} siswa`,
          tag: card.sub || 'Rombel',
          tagColor: 'blue',
        },
        {
          title: 'Pengelolaan Arsip Kesiswaan',
          subtitle: 'Pemutakhiran identitas siswa, nomor induk (NIS/NISN), dan data orang tua / wali.',
          tag: 'Buku Induk',
          tagColor: 'indigo',
        },
      ],
      actionButton: { label: 'Buka Buku Induk Siswa', path: '/tu' },
    }),
  ],
  [
    /surat/,
    ({ card }) => ({
      title: 'Pusat Persuratan & Tata Naskah Dinas',
      subtitle: 'Pengelolaan arsip surat masuk dan surat keluar resmi sekolah.',
      badgeLabel: 'Surat Terdata',
      color: 'indigo',
      icon: BriefcaseBusiness,
      items: [
        {
          title: 'Penomoran Surat Keluar Resmi',
          subtitle: 'Penomoran surat dinas, surat tugas, keterangan aktif, dan surat pengantar.',
          tag: 'Pusat Surat',
          tagColor: 'indigo',
        },
        {
          title: 'Arsip & Dokumen Sah',
          subtitle: `${card.sub || 'Dokumen persuratan tercatat di sistem'}.`,
          tag: 'Arsip Digital',
          tagColor: 'emerald',
        },
      ],
      actionButton: { label: 'Buka Pusat Persuratan', path: '/surat' },
    }),
  ],
];

/**
 * /pegawai|status/ is the broadest pattern and stays last, so that "Presensi Pegawai" opens
 * attendance and "Status Beban Mengajar" the teaching load. The last two details set their own
 * badgeValue, which replaces the card's: a card showing 0 opens with "Non-KBM" as its badge, not
 * 0. The builders after the attendance one take no context, so their text is the same for every
 * user with this role.
 */
export const EMPLOYEE_CASES: readonly DrilldownCase[] = [
  [
    /presensi/,
    context => {
      const { card, user } = context;
      // Unlike ownPresenceLine, this goes by the card's value alone. The attendance row adds only
      // the time, so lateness is not told apart here. The flag switches subtitle, colour, icon and
      // tag together, which keeps them consistent.
      const isIn = /hadir/i.test(String(card.value));
      // Replaces the first colon, so "07:05" becomes "07.05". Without a row or a time this is
      // undefined, and the line then says "Tepat Waktu" instead of a clock time.
      const time = ownEntry(context)?.jam_masuk_formatted?.replace(':', '.');
      return {
        title: 'Presensi Mandiri Pegawai',
        subtitle: isIn
          ? `Presensi kerja Anda hari ini telah tercatat (${card.sub || 'Hadir'}).`
          : 'Presensi masuk kerja hari ini belum tercatat di sistem.',
        badgeLabel: 'Status Kehadiran',
        color: isIn ? 'teal' : 'amber',
        icon: isIn ? Users : Clock,
        items: [
          {
            title: `Presensi Masuk: ${user.nama || 'Pegawai'}`,
            subtitle: isIn
              ? `Jam Masuk: ${time ? `${time} WIB` : 'Tepat Waktu'}`
              : 'Silakan lakukan presensi masuk kerja pada modul Presensi.',
            tag: isIn ? 'Tercatat' : 'Belum Presensi',
            tagColor: isIn ? 'emerald' : 'rose',
          },
          {
            title: 'Tugas Operasional Sekolah',
            subtitle: 'Menjalankan tugas dan kewajiban harian operasional satuan pendidikan.',
            tag: 'Operasional',
            tagColor: 'blue',
          },
        ],
        actionButton: { label: 'Buka Presensi Pegawai', path: '/absensi' },
      };
    },
  ],
  [
    /agenda|kalender/,
    () => ({
      title: 'Kalender & Agenda Sekolah',
      subtitle: 'Daftar kegiatan, libur, dan agenda resmi sekolah yang sedang berjalan.',
      badgeLabel: 'Agenda',
      color: 'blue',
      icon: CalendarDays,
      items: [
        {
          title: 'Agenda & Kegiatan Akademik',
          subtitle: 'Lihat seluruh jadwal kegiatan dan hari efektif sekolah.',
          tag: 'Kalender',
          tagColor: 'blue',
        },
      ],
      actionButton: { label: 'Buka Kalender Sekolah', path: '/kalender' },
    }),
  ],
  [
    /kbm|beban|mengajar/,
    () => ({
      title: 'Status Beban Mengajar (Non-KBM)',
      subtitle:
        'Akun Anda tercatat sebagai Tenaga Kependidikan / Pegawai non-mengajar (bebas jam tatap muka KBM).',
      badgeValue: 'Non-KBM',
      badgeLabel: 'Bebas KBM',
      color: 'indigo',
      icon: BriefcaseBusiness,
      items: [
        {
          title: 'Tugas Operasional Non-KBM',
          subtitle:
            'Fokus pada layanan kebersihan, keamanan, ketertiban, sarana, atau teknis operasional sekolah.',
          tag: 'Non-KBM',
          tagColor: 'indigo',
        },
      ],
    }),
  ],
  [
    /pegawai|status/,
    () => ({
      title: 'Status Kepegawaian',
      subtitle: 'Data kepegawaian Anda aktif terdaftar di sistem kepegawaian sekolah.',
      badgeValue: 'Aktif',
      badgeLabel: 'Status SDM',
      color: 'emerald',
      icon: Users,
      items: [
        {
          title: 'Kepegawaian Aktif',
          subtitle: 'Data akun dan penugasan terverifikasi aktif pada satuan pendidikan.',
          tag: 'Aktif',
          tagColor: 'emerald',
        },
      ],
    }),
  ],
];
