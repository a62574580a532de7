/*
 * Writes the briefing for one teacher's own day from the timetable, the journals and the teacher's
 * attendance. `teachingBriefing` collects the facts once and passes them to one of five builders:
 * for a holiday, a day with lessons, a semester without a timetable, and a day without lessons
 * under either attendance model. Each builder returns a whole `LensBriefing` and changes nothing.
 * The order in which the cases are tested matters, because a later one takes for granted that the
 * earlier ones don't apply. Where the words depend on having checked in, `byPresence` mostly
 * chooses between present, too late and not yet.
 */
import { uniqueSorted } from '@/core/lib/text';
import { sortNamaHari } from '../shared/neloText';
import type { LensBriefing } from './briefing';
import { type LessonBlock, mergeConsecutiveJadwal } from './lessonBlocks';
import { isJournalled, slotsToday } from './measures';
import { byPresence, type OwnPresence, presenceColor } from './ownPresence';
import type { DataOf } from './scopedReads';
import { percentOf, told, UNPLANNED } from './wording';

/**
 * What the builders share, worked out once in `teachingBriefing`, so that load and days are
 * counted alike whichever builder is chosen.
 */
interface TeacherDayFacts {
  /**
   * Narrowed to what this lens reads. Another field of the day would be empty at run time, and the
   * type keeps a builder from taking that for a fact.
   */
  data: DataOf<'guru_mapel'>;
  own: OwnPresence;
  /** YYYY-MM-DD, and in words. */
  day: string;
  /**
   * The form for sentences; `day` is the short one that fits under a card.
   */
  date: string;
  /** Periods a week, and the days on which they lie. */
  weekly: number;
  /**
   * Joined with commas, and empty if the teacher has no slots in the week. `onDays` and
   * `freeDayBriefing` leave out their mention of the days then.
   */
  days: string;
}

/** A tail that names the teacher's days, where there are any. */
const onDays = (days: string, say: (days: string) => string) => (days ? say(days) : '');

function holidayBriefing({ data, own, date, weekly, days }: TeacherDayFacts): LensBriefing {
  // A holiday's own name goes first. The other two are for a day that is free without one: Sunday
  // is called the weekend, and whatever else is left a school holiday.
  const holiday = data.holidayName || (data.isWeekend ? 'Akhir Pekan (Minggu)' : 'Libur Sekolah');
  // Lessons and journals of the day are set to 0 and not counted, since none are asked for. The
  // weekly load is still told, as it doesn't depend on the day. A teacher who did check in is
  // shown as present, but with the same note that it wasn't required.
  return {
    headline: `Hari Libur: ${holiday} (Bebas KBM & Presensi)`,
    statusMood: 'aman',
    actionItems: [
      `Hari ini sekolah libur (${holiday}). Tidak ada kegiatan KBM tatap muka.`,
      'Tidak ada kewajiban presensi kehadiran mandiri maupun pengisian jurnal.',
      'Selamat beristirahat dan menikmati hari libur.',
    ],
    sections: [
      [
        '📌 INFORMASI LIBUR SEKOLAH',
        `Aktivitas pembelajaran pada hari ${date} diliburkan (${holiday}). Seluruh guru mapel bebas dari kewajiban tatap muka di kelas, presensi mandiri, serta pengisian jurnal materi harian.`,
        '• Status KBM: Diliburkan (0 Jam Tatap Muka)',
        '• Presensi Mandiri: Bebas dari kewajiban presensi masuk maupun pulang',
        `• Beban Mengajar: Terdaftar beban ${weekly} jam pelajaran/minggu${onDays(days, on => ` (hari aktif: ${on})`)}`,
      ],
      [
        '🔍 STATUS OPERASIONAL',
        '• KBM Hari Ini: Diliburkan (0 Jam Tatap Muka).',
        '• Presensi Mandiri: Tidak berlaku kewajiban absen masuk maupun pulang.',
        `• Beban Mengajar: Terdaftar beban ${weekly} jam pelajaran/minggu${onDays(days, on => ` pada hari aktif: ${on}`)}.`,
      ],
      [
        '💡 REKOMENDASI GURU MAPEL',
        '1. Nikmati waktu libur bersama keluarga dan jaga kesehatan.',
        '2. Siapkan materi pembelajaran untuk sesi tatap muka berikutnya.',
      ],
    ],
    scorecardCards: [
      { label: 'Jadwal Hari Ini', value: 0, sub: 'Hari Libur', color: 'teal' },
      { label: 'Jurnal Terisi', value: 0, sub: 'Libur KBM', color: 'emerald' },
      {
        label: 'Presensi Mandiri',
        value: own.isIn ? 'Hadir' : 'Libur',
        sub: 'Tidak Wajib Hadir',
        color: 'emerald',
      },
      { label: 'KBM Selesai', value: 'Libur', sub: 'Bebas Tugas', color: 'indigo' },
    ],
  };
}

/** No lessons because nobody has planned any: that is neither a free day nor a duty. */
function unplannedBriefing({ data, own, day, date }: TeacherDayFacts): LensBriefing {
  // Cards show a dash for lessons, because 0 would claim a free day that nobody has planned.
  // Journals are counted all the same, as they can be written without a timetable. Attendance is
  // told as on a working day, and the card falls back on the date if a check-in has no time. The
  // mood asks for attention whether or not the teacher has checked in.
  return {
    headline: `${UNPLANNED}.`,
    statusMood: 'perhatian',
    actionItems: [
      'Jam mengajar Anda muncul di sini setelah bagian kurikulum menyusun jadwal.',
      'Tanyakan kelas dan jam pertama Anda kepada bagian kurikulum.',
    ],
    sections: [
      [
        '📌 AGENDA KBM PRIBADI',
        `Untuk ${date} belum ada jadwal pelajaran di sistem, karena jadwal semester ini belum disusun.`,
        `• Presensi Mandiri: ${byPresence(own, `Sudah Hadir (pukul ${own.time})`, 'Belum Tercatat Masuk', 'Belum Presensi')}`,
        `• Jurnal Terisi: ${data.jurnalKbm.length}`,
      ],
    ],
    scorecardCards: [
      { label: 'Jadwal Hari Ini', value: '–', sub: 'Belum disusun', color: 'amber' },
      { label: 'Jurnal Terisi', value: data.jurnalKbm.length, sub: 'Hari Ini', color: 'emerald' },
      {
        label: 'Presensi Mandiri',
        value: byPresence(own, 'Hadir', 'Terlewat', 'Belum'),
        sub: byPresence(own, own.time || day, 'Operasional Usai', day),
        color: presenceColor(own),
      },
      { label: 'KBM Selesai', value: '–', sub: 'Menunggu jadwal', color: 'indigo' },
    ],
  };
}

/** No lessons, in a school whose teachers come for their lessons. */
function freeDayBriefing({ data, own, date, weekly, days }: TeacherDayFacts): LensBriefing {
  // Attendance is no duty here, so the clock plays no part: `isOver` isn't asked, and nobody is
  // told of a missed check-in. One that exists is shown as voluntary, with its time. Journals are
  // counted but not asked for. The task that names the teaching days is left out if there are
  // none, as for a teacher without any slot in a school that does have a timetable.
  return {
    headline: 'Hari Bebas Mengajar (Libur KBM) - Model Jam Dinamis',
    statusMood: 'aman',
    actionItems: told(
      'Hari ini Anda tidak memiliki jadwal mengajar tatap muka di kelas (Hari Bebas Mengajar).',
      'Tidak ada kewajiban presensi mandiri karena sekolah menerapkan model absensi sesuai jam mengajar.',
      days !== '' && `Jadwal mengajar aktif Anda pada hari: ${days} (Total beban: ${weekly} Jam/Minggu).`,
      'Manfaatkan waktu luang untuk menyiapkan perangkat ajar, materi, atau evaluasi kelas berikutnya.',
    ),
    sections: [
      [
        '📌 AGENDA KBM PRIBADI: HARI BEBAS MENGAJAR',
        `Berdasarkan sistem absensi sekolah dengan model "Sesuai Jam Mengajar" (Dinamis), Bapak/Ibu guru tidak memiliki jam pelajaran tatap muka pada hari ${date}. Hari ini berstatus sebagai Hari Bebas Mengajar / Libur KBM.`,
        '• Jam Mengajar Hari Ini: 0 Jam KBM terjadwal (bebas tatap muka)',
        '• Kewajiban Presensi: Bebas absen mandiri (sistem tidak mencatat Alpa/Terlambat)',
        `• Beban Mengajar Mingguan: ${weekly} jam pelajaran/minggu${onDays(days, on => ` (aktif: ${on})`)}`,
        '• Tagihan Jurnal: Bebas pengisian jurnal materi KBM hari ini',
      ],
      [
        '🔍 STATUS OPERASIONAL & KEWAJIBAN',
        '• Jam Mengajar Hari Ini: 0 Jam KBM terjadwal. Bebas dari tatap muka di kelas.',
        `• Kewajiban Presensi: Tidak ada kewajiban melakukan presensi mandiri masuk maupun pulang. ${own.isIn ? `Kehadiran Anda yang telah tercatat di sistem (pukul ${own.time}) bernilai sukarela/hadir tugas khusus.` : 'Sistem tidak akan mencatat status Alpa ataupun Terlambat.'}`,
        `• Beban Mengajar Mingguan: Terdaftar total beban ${weekly} jam pelajaran per minggu${onDays(days, on => ` (aktif pada hari: ${on})`)}.`,
        '• Jurnal Mengajar: Tidak ada kewajiban atau tagihan pengisian jurnal materi KBM untuk hari ini.',
      ],
      [
        '💡 REKOMENDASI GURU MAPEL',
        '1. Manfaatkan waktu bebas mengajar untuk menyusun perangkat pembelajaran, modul ajar, atau kisi-kisi penilaian.',
        '2. Periksa kembali kelengkapan jurnal mengajar dan nilai siswa dari sesi-sesi sebelumnya.',
        '3. Jaga kesehatan dan kebugaran untuk persiapan mengajar pada hari berikutnya.',
      ],
    ],
    scorecardCards: [
      { label: 'Jadwal Hari Ini', value: 0, sub: 'Hari Bebas KBM', color: 'teal' },
      {
        label: 'Jurnal Terisi',
        value: data.jurnalKbm.length,
        sub: 'Bebas Tagihan Jurnal',
        color: 'emerald',
      },
      {
        label: 'Presensi Mandiri',
        value: own.isIn ? 'Hadir' : 'Libur',
        sub: own.isIn ? `Presensi Sukarela (${own.time})` : 'Model Dinamis (Bebas Absen)',
        color: 'emerald',
      },
      { label: 'KBM Selesai', value: 'Libur', sub: 'Bebas Tugas Hari Ini', color: 'indigo' },
    ],
  };
}

/** No lessons, in a school whose teachers come every day. */
function deskDayBriefing({ data, own, date, weekly, days }: TeacherDayFacts): LensBriefing {
  // `time` can be empty although `isIn` is true, when the row has no hour of arrival; that is why
  // the task and the card have a word to put in its place.
  const { isIn, isOver, time } = own;
  // The clock decides on the first half of the headline, the check-in on the brackets. Without a
  // check-in, 14:59 in Jakarta gives 'Menunggu Presensi Mandiri' and the mood 'perhatian'; at
  // 15:00 it becomes 'Presensi Terlewat' and 'aman', because a reminder no longer helps. The tasks
  // are passed to `byPresence` as lists and spread, so that one case can have two lines where the
  // others have one.
  return {
    headline: isOver
      ? `Tugas Mandiri Selesai: 0 Jam KBM Hari Ini (${isIn ? 'Kehadiran Tercatat' : 'Presensi Terlewat'})`
      : `Tugas Kerja Mandiri: 0 Jam Tatap Muka di Kelas (${isIn ? 'Sudah Presensi' : 'Menunggu Presensi Mandiri'})`,
    statusMood: isIn || isOver ? 'aman' : 'perhatian',
    actionItems: [
      'Hari ini Anda tidak memiliki jam mengajar tatap muka di ruang kelas.',
      ...byPresence(
        own,
        [
          `Presensi masuk mandiri telah tersimpan (${time || 'Tepat'}). Laksanakan tugas kedinasan, piket, atau administrasi sekolah.`,
        ],
        [
          'Jam operasional sekolah hari ini telah selesai. Data presensi masuk belum tercatat di sistem (dapat dikoordinasikan ke kurikulum/piket jika tadi bertugas).',
          'Selamat beristirahat malam ini dan jaga kebugaran untuk hari esok.',
        ],
        ['Segera lakukan presensi kehadiran masuk di menu Absensi Guru (Model Jam Kerja Tetap Sekolah).'],
      ),
      'Manfaatkan waktu di sekolah untuk menyusun perangkat ajar, memeriksa tugas siswa, atau koordinasi kurikulum.',
    ],
    sections: [
      [
        '📌 TUGAS KERJA MANDIRI & ADMINISTRATIF',
        `Pada hari ${date}, Bapak/Ibu guru tidak memiliki jam mengajar tatap muka di kelas. Mengingat sekolah menerapkan model presensi kerja tetap, kehadiran harian tetap dicatat di sistem sekolah.`,
        `• Presensi Mandiri: ${byPresence(own, `Sudah Hadir (pukul ${time})`, 'Belum Tercatat Masuk (Jam operasional hari ini telah selesai)', 'Belum Melakukan Presensi Masuk Pagi')}`,
        '• Jam Tatap Muka: 0 Jam KBM di kelas (bebas tagihan jurnal materi harian)',
        `• Beban Mingguan: ${weekly} jam tatap muka per minggu${onDays(days, on => ` (aktif: ${on})`)}`,
      ],
      [
        '🔍 STATUS OPERASIONAL & KEWAJIBAN',
        '• Jam Mengajar Kelas: 0 Jam tatap muka hari ini. Bebas dari tagihan jurnal materi kelas.',
        `• Presensi Mandiri: ${byPresence(own, 'Presensi kehadiran mandiri telah terekam dengan baik.', 'Presensi masuk hari ini belum tercatat karena jam sekolah telah usai. Jika tadi bertugas di sekolah, silakan konfirmasi ke admin/piket.', 'Harap segera melakukan presensi mandiri pagi di menu Absensi Guru.')}`,
        `• Beban Mengajar Mingguan: ${weekly} jam tatap muka per minggu${onDays(days, on => ` (aktif mengajar pada: ${on})`)}.`,
      ],
      [
        '💡 REKOMENDASI GURU',
        ...(isOver
          ? [
              '1. Jam operasional sekolah hari ini telah berakhir. Selamat beristirahat dan memulihkan energi bersama keluarga tercinta.',
              '2. Siapkan perangkat ajar dan stamina terbaik untuk menyongsong kegiatan esok hari.',
            ]
          : [
              '1. Selesaikan presensi mandiri dan tugas administratif guru sebelum jam operasional sekolah berakhir.',
              '2. Manfaatkan waktu kerja untuk mengoreksi asesmen siswa atau melengkapi administrasi pembelajaran.',
            ]),
      ],
    ],
    scorecardCards: [
      { label: 'Jadwal Hari Ini', value: 0, sub: 'Jam KBM (Tugas Mandiri)', color: 'blue' },
      { label: 'Jurnal Terisi', value: data.jurnalKbm.length, sub: 'Bebas Jurnal Kelas', color: 'emerald' },
      {
        label: 'Presensi Mandiri',
        value: byPresence(own, 'Hadir', 'Terlewat', 'Belum'),
        sub: byPresence(own, time || 'Tercatat', 'Operasional Usai', 'Wajib Absen Pagi'),
        color: presenceColor(own),
      },
      { label: 'KBM Selesai', value: '0/0', sub: 'Tugas Administratif', color: 'indigo' },
    ],
  };
}

/** "• Jam ke-1–2 (07:00–08:30): Fisika • Kelas X-1 [Jurnal Terisi]" */
function scheduleLine(block: LessonBlock, isDone: boolean): string {
  const { jam_ke_start: first, jam_ke_end: last, jam_mulai: from, jam_selesai: until, mapel, kelas } = block;
  // A block of one period has the same start and end and is written with one number: "Jam ke-3",
  // not "Jam ke-3–3".
  const periods = first === last ? `Jam ke-${first}` : `Jam ke-${first}–${last}`;
  // Without a start no times are shown at all, even if there is an end. With a start alone the
  // brackets hold just that: " (07:00)".
  const times = from ? ` (${until ? `${from}–${until}` : from})` : '';
  // A dash in `kelas` stands for no class, and the line then leaves the class out.
  const where = kelas === '-' ? '' : ` • Kelas ${kelas}`;
  return `• ${periods}${times}: ${mapel}${where}${isDone ? ' [Jurnal Terisi]' : ' [Menunggu Jurnal]'}`;
}

/**
 * Counts in two units that must not be mixed: `slots` are single periods (JP), `lessons` are the
 * blocks (Sesi) into which adjoining periods are merged. A journal is looked for once for a block,
 * not for each period.
 */
function lessonsBriefing({ data, own, day, date }: TeacherDayFacts): LensBriefing {
  const { isIn, isOver, time } = own;
  const isDynamic = data.tipeKehadiran === 'dinamis';
  const slots = slotsToday(data);
  // Each block is paired with its answer here, so that the counts, the headline and the lines of
  // the schedule can't disagree on what is done.
  const lessons = mergeConsecutiveJadwal(slots).map(block => ({
    block,
    isDone: isJournalled(block, data.jurnalKbm),
  }));
  const finished = lessons.filter(({ isDone }) => isDone);
  // Take periods 1 and 2 in one class and period 5 in another, with a journal for the first lesson
  // only: `blocks` is 2, `done` 1 and `jp` 3. That leaves `open` at 1, `jpDone` at 2 and `pct` at
  // 50.
  const [blocks, done, jp] = [lessons.length, finished.length, slots.length];
  const open = blocks - done;
  // Adds up the periods of the finished blocks, so that it can be set against `jp`; the number of
  // blocks would be too small wherever a lesson lasts longer than one period.
  const jpDone = finished.reduce((sum, { block }) => sum + block.total_jp, 0);
  // Guards the division. `teachingBriefing` comes here only with slots, so 100 is for a day on
  // which merging leaves no blocks.
  const pct = blocks > 0 ? percentOf(done, blocks) : 100;
  // The comparison calls all classes equal, which leaves them in the order of the timetable and
  // not of the alphabet, provided the sort is stable.
  const classes = uniqueSorted(
    slots.map(({ kelas }) => kelas),
    () => 0,
  );
  const classPart = classes.length > 0 ? ` pada ${classes.length} rombel kelas (${classes.join(', ')})` : '';
  // The earliest lesson only as long as the slots are in order; `ownWeek` sorts them by `jam_ke`.
  // The type allows for an empty list, hence the fallbacks in the next line.
  const [first] = slots;
  // "Jam ke-1 pkl 07:00 - Kelas X-1"; the hour is left out if the slot has none. It is used only
  // in the dynamic model, where the check-in is due before this lesson.
  const firstLesson = `Jam ke-${first?.jam_ke ?? 1}${first?.jam_mulai ? ` pkl ${first.jam_mulai}` : ''} - Kelas ${first?.kelas ?? ''}`;

  // Four texts from two questions: is the school day over, and is a journal still open? With 2
  // blocks, 3 periods and 1 journal the morning reads 'Agenda Mengajar: 2 Sesi (3 JP) Terjadwal
  // (1/2 Jurnal Terisi)', and from 15:00 on 'KBM Hari Ini Selesai: 2 Sesi Terjadwal (1/2 Sesi
  // Jurnal Terisi)'.
  const headline = isOver
    ? open === 0
      ? `KBM Hari Ini Selesai: Seluruh ${blocks} Sesi (${jp} JP) Tuntas Dilaksanakan & Jurnal Terisi`
      : `KBM Hari Ini Selesai: ${blocks} Sesi Terjadwal (${done}/${blocks} Sesi Jurnal Terisi)`
    : open === 0
      ? `Agenda Mengajar Tuntas: ${blocks} Sesi (${jp} JP) Lengkap Jurnal`
      : `Agenda Mengajar: ${blocks} Sesi (${jp} JP) Terjadwal (${done}/${blocks} Jurnal Terisi)`;
  // Whether all is written is asked first, as that sentence holds at any hour. Only for open
  // journals does the clock matter: the same number is a task during the day and may wait after
  // it.
  const journalItem =
    open === 0
      ? 'Seluruh sesi tatap muka hari ini telah tuntas terisi jurnal pembelajarannya.'
      : isOver
        ? `Masih ada ${open} sesi KBM yang belum terisi jurnalnya (dapat dilengkapi santai atau dilanjutkan esok hari).`
        : `Lengkapi jurnal mengajar untuk ${open} sesi KBM hari ini.`;

  // The mood depends on check-in and clock alone; open journals don't change it. Whoever has
  // checked in gets an empty list from `byPresence` and so no task about attendance, while the
  // journal task follows in any case. The reminder to look through the students' attendance is
  // dropped once the day is over.
  return {
    headline,
    statusMood: isIn || isOver ? 'aman' : 'perhatian',
    actionItems: [
      ...byPresence(
        own,
        [],
        [
          'Jam KBM sekolah hari ini telah selesai. Data presensi mandiri pagi belum tercatat di sistem.',
          'Jika tadi Bapak/Ibu hadir mengajar, silakan konfirmasi ke tim piket atau waka kurikulum untuk penyesuaian administrasi.',
          'Terima kasih atas dedikasi dan kerja keras mendidik siswa hari ini. Selamat beristirahat!',
        ],
        [
          isDynamic
            ? `Lakukan presensi mandiri sebelum jam mengajar pertama dimulai (${firstLesson}).`
            : 'Segera lakukan presensi kehadiran mandiri di menu Absensi Guru.',
        ],
      ),
      ...told(journalItem, !isOver && 'Periksa daftar kehadiran siswa pada kelas yang diampu hari ini.'),
    ],
    sections: [
      [
        '📌 AGENDA KBM PRIBADI',
        isOver
          ? `Agenda tatap muka pembelajaran hari ini (${date}) sebanyak ${blocks} sesi (${jp} JP) telah selesai dilaksanakan${classPart}.`
          : `Agenda mengajar Bapak/Ibu guru pada hari ${date} mencakup ${blocks} sesi (${jp} JP) terjadwal${classPart}.`,
        `• Presensi Mandiri: ${byPresence(own, `Sudah Hadir (pukul ${time})`, 'Belum Tercatat Masuk (Jam KBM hari ini telah usai)', `Belum Presensi (${isDynamic ? 'Wajib sebelum KBM' : 'Wajib absen pagi'})`)}`,
        `• Beban Tatap Muka: ${blocks} sesi pembelajaran (${jp} jam pelajaran) terjadwal hari ini (${jpDone}/${jp} JP tuntas)`,
        `• Keterisian Jurnal: ${done} dari ${blocks} sesi KBM tuntas dilengkapi materi (${pct}% ketercapaian)`,
        `• Status Tugas: ${open > 0 ? `${open} sesi KBM menunggu pengisian materi kegiatan` : 'Seluruh sesi tatap muka KBM telah tuntas dicatat'}`,
      ],
      ['📋 JADWAL MENGAJAR HARI INI', ...lessons.map(({ block, isDone }) => scheduleLine(block, isDone))],
      [
        '🔍 PROGRES PEMBELAJARAN',
        `• Jam Mengajar: Dari ${blocks} sesi (${jp} JP) yang terjadwal hari ini, sebanyak ${done} sesi (${jpDone} JP) telah selesai dilaksanakan dan diinput jurnal pembelajarannya.`,
        `• Presensi Mandiri: ${byPresence(own, `Presensi kehadiran mandiri telah tersimpan dengan status masuk tercatat pada ${time || '-'}.`, 'Jam KBM sekolah hari ini telah selesai, sehingga batas presensi masuk telah terlewat. Jika tadi Bapak/Ibu hadir mengajar, silakan koordinasikan dengan piket atau kurikulum.', `Harap segera melakukan presensi masuk di menu Absensi Guru${isDynamic ? ' sebelum jam mengajar pertama dimulai.' : '.'}`)}`,
        `• Jurnal Materi: ${open > 0 ? `Masih ada ${open} sesi KBM yang perlu dilengkapi uraian materi pembelajarannya.` : 'Semua sesi KBM yang terjadwal telah lengkap jurnal pembelajarannya.'}`,
      ],
      [
        '💡 REKOMENDASI GURU MAPEL',
        ...(isOver
          ? [
              '1. Jam kegiatan KBM hari ini telah usai. Selamat beristirahat dan menikmati waktu santai bersama keluarga di rumah.',
              '2. Terima kasih banyak atas dedikasi dan keikhlasan Bapak/Ibu dalam mendidik siswa hari ini.',
              `3. ${open > 0 ? `Bila ada waktu luang, ${open} jurnal KBM dapat dilengkapi santai sebelum KBM esok hari.` : 'Semua catatan pembelajaran hari ini telah tuntas dengan rapi.'}`,
            ]
          : [
              '1. Segera tuntaskan pengisian jurnal materi dan capaian pembelajaran untuk setiap kelas yang diajar hari ini.',
              '2. Cek kesesuaian presensi siswa di kelas dan catat keaktifan belajar pada aplikasi.',
              '3. Siapkan bahan evaluasi atau penugasan terarah bagi siswa yang berhalangan hadir.',
            ]),
      ],
    ],
    scorecardCards: [
      { label: 'Jadwal Hari Ini', value: jp, sub: `${blocks} Sesi Tatap Muka`, color: 'blue' },
      { label: 'Jurnal Terisi', value: done, sub: `dari ${blocks} Sesi`, color: 'emerald' },
      {
        label: 'Presensi Mandiri',
        value: byPresence(own, 'Hadir', 'Terlewat', 'Belum'),
        sub: byPresence(own, time || day, 'KBM Telah Usai', isDynamic ? 'Sesuai Jam KBM' : day),
        color: presenceColor(own),
      },
      {
        label: 'KBM Selesai',
        value: `${done}/${blocks}`,
        sub: open === 0 ? '100% Tuntas' : `${pct}% Ketercapaian`,
        color: 'indigo',
      },
    ],
  };
}

/** A teacher's own day: lessons, journals and attendance, as far as the school asks for them. */
export function teachingBriefing(
  data: DataOf<'guru_mapel'>,
  own: OwnPresence,
  { day, date }: { day: string; date: string },
): LensBriefing {
  // Taken from the whole week and not from the slots of today, so that the days can also be named
  // on a day without lessons.
  const days = sortNamaHari(data.jadwalMaster.map(({ hari }) => hari)).join(', ');
  // A row of the timetable is one period, so the number of rows is the weekly load: 24 rows are 24
  // periods.
  const facts: TeacherDayFacts = { data, own, day, date, weekly: data.jadwalMaster.length, days };
  // Goes first because the timetable repeats every week and knows no holidays: on a free Monday
  // the Monday slots are still there and would be told as lessons to give.
  if (data.isHoliday || data.isWeekend) return holidayBriefing(facts);
  // Slots of the teacher's own settle the matter, so `adaJadwal` is asked only when there are none
  // today.
  if (slotsToday(data).length > 0) return lessonsBriefing(facts);
  // Must come before the attendance model. Otherwise a semester that nobody has planned would be
  // told as a day free of teaching, or as a day of desk work.
  if (!data.adaJadwal) return unplannedBriefing(facts);
  // Here the timetable exists and has nothing for this teacher today. What remains is whether the
  // school expects teachers anyway: under 'dinamis' the day is free, under 'tetap' the check-in is
  // still due.
  return data.tipeKehadiran === 'dinamis' ? freeDayBriefing(facts) : deskDayBriefing(facts);
}
