/*
 * Writes the briefings of two lenses without lessons, the administrative office and the other
 * employees. Both turn on the user's own attendance: whether he has checked in and whether working
 * hours are over decide headline, mood, first action, advice and first card. The office briefing
 * also counts students, classes, staff and letters from the data it is given, whereas the employee
 * one needs no school data. Nothing is fetched here and no clock is read, so the same input gives
 * the same text.
 */
import { isEnrolled } from '@/core/lib/students';
import { uniqueSorted } from '@/core/lib/text';
import type { BriefingScorecard, LensBriefing } from './briefing';
import { byPresence, type OwnPresence, presenceColor } from './ownPresence';
import type { DataOf } from './scopedReads';

/**
 * The label must go on beginning with "Presensi": `onLeave` finds the card by that word to replace
 * its value on a day of leave. The texts given to `byPresence` run in the order checked in,
 * missed, still to do.
 */
const presenceCard = (own: OwnPresence): BriefingScorecard => ({
  label: 'Presensi Pegawai',
  value: byPresence(own, 'Hadir', 'Terlewat', 'Belum'),
  sub: byPresence(own, own.time || 'Tercatat', 'Jam Kerja Selesai', 'Wajib Absen Pagi'),
  color: presenceColor(own),
});

/**
 * The end of the working day comes first, since it turns a missing check-in from something awaited
 * into something missed. Checked in during hours gives "Sudah Presensi Masuk", not checked in
 * after them "Presensi Terlewat".
 */
const stateOf = ({ isIn, isOver }: OwnPresence) =>
  isOver
    ? isIn
      ? 'Kehadiran Tercatat'
      : 'Presensi Terlewat'
    : isIn
      ? 'Sudah Presensi Masuk'
      : 'Menunggu Presensi Mandiri';

const storedItem = ({ time }: OwnPresence) =>
  `Presensi kerja mandiri telah tersimpan (Pukul ${time || 'Tepat'}).`;

/**
 * Compares whole strings, so another spelling or case of these statuses isn't counted as moved.
 */
const isMoved = ({ status }: { status: string }) => ['Mutasi Keluar', 'Mutasi', 'Pindah'].includes(status);

/** The office: its register, its letters, its own attendance. */
export function officeBriefing(data: DataOf<'staf_tu'>, own: OwnPresence, date: string): LensBriefing {
  // The register also holds students who have left. Both the number of active students and the
  // number of classes are taken from this filtered list, so a class whose students are all gone
  // disappears from the count.
  const enrolled = data.siswa.filter(({ status }) => isEnrolled(status));
  const active = enrolled.length;
  // Counts distinct classes: students in X-1, X-1 and X-2 make two.
  const groups = uniqueSorted(enrolled.map(({ kelas }) => kelas)).length;
  // Taken from the whole register, as those who moved may not be among the enrolled. At zero the
  // remark about them is left out below.
  const moved = data.siswa.filter(isMoved).length;
  // Only an explicit false excludes somebody; an account whose status was never set counts as
  // active.
  const staff = data.pegawai.filter(({ status_aktif }) => status_aktif !== false).length;
  const { keluar: out, masuk: incoming } = data.surat;
  // With 12 outgoing and 30 incoming letters the archive card shows 42, and its sub line the two
  // parts. At zero the action asks for orderly numbering, as there are no letters to check.
  const letters = out + incoming;
  const { isIn, isOver } = own;
  // The mood is "perhatian" in one case alone: hours are running and the user hasn't checked in.
  // Once they are over he can't act on it any more, so even a missed check-in is "aman". The
  // labels of the student and letter cards are looked up by `modulesFigures.test.ts`, so rename
  // them there too.
  return {
    headline: isOver
      ? `Jam Kantor Selesai: Layanan Administrasi & Kepegawaian (${stateOf(own)})`
      : `Layanan Tata Usaha & Administrasi Aktif (${stateOf(own)})`,
    statusMood: isIn || isOver ? 'aman' : 'perhatian',
    actionItems: [
      byPresence(
        own,
        storedItem(own),
        'Jam kerja kantor sekolah hari ini telah selesai. Data presensi masuk belum tercatat di sistem.',
        'Lakukan presensi kehadiran kerja masuk di menu Absensi Pegawai.',
      ),
      `Pantau arsip buku induk siswa (${active} siswa aktif pada ${groups} rombel).`,
      letters > 0
        ? `Periksa kelengkapan nomor surat dinas (${out} surat keluar, ${incoming} surat masuk tercatat).`
        : 'Pastikan pencatatan nomor surat dinas terorganisir di Pusat Persuratan.',
      'Cek agenda kegiatan kedinasan sekolah pada Kalender Akademik.',
    ],
    sections: [
      [
        '📌 STATUS LAYANAN ADMINISTRASI & TATA USAHA SEKOLAH',
        `Pada hari ${date}, sistem administrasi dan tata usaha sekolah beroperasi normal.`,
        `• Presensi Pegawai: ${byPresence(own, `Hadir Masuk (pukul ${own.time})`, 'Belum Tercatat Masuk (Jam kantor telah usai)', 'Belum Melakukan Presensi Masuk Pagi')}`,
        `• Buku Induk Siswa: Terdata ${active} siswa aktif lintas ${groups} rombongan belajar${moved > 0 ? ` (${moved} siswa mutasi/pindah terdata)` : ''}`,
        `• Kepegawaian: ${staff} tenaga pendidik & kependidikan aktif`,
        `• Pusat Persuratan: ${letters} dokumen surat terdata di sistem (${out} surat keluar, ${incoming} surat masuk)`,
      ],
      [
        '🔍 FOKUS OPERASIONAL & LAYANAN ADMINISTRASI',
        '1. Buku Induk & Kesiswaan: Menjaga pemutakhiran data biodata siswa, NIS/NISN, serta mutasi siswa masuk dan keluar.',
        '2. Tata Naskah & Persuratan: Penerbitan nomor surat dinas, surat tugas, keterangan aktif siswa, serta pengarsipan surat masuk.',
        '3. Presensi & Kedisiplinan Kerja: Presensi harian staf dan koordinasi kelancaran operasional kantor sekolah.',
      ],
      [
        '💡 REKOMENDASI TATA USAHA & TENDIK',
        ...(isOver
          ? [
              '1. Jam pelayanan administrasi sekolah hari ini telah berakhir. Selamat beristirahat dan memulihkan energi bersama keluarga.',
              '2. Siapkan agenda pelayanan kantor dan pengecekan surat masuk/keluar untuk esok hari.',
            ]
          : [
              '1. Pastikan seluruh dokumen persuratan yang membutuhkan pengesahan pimpinan telah siap diproses.',
              '2. Lakukan sinkronisasi data buku induk bagi siswa yang mengajukan surat keterangan atau mutasi.',
            ]),
      ],
    ],
    scorecardCards: [
      presenceCard(own),
      { label: 'Buku Induk Siswa', value: active, sub: `${groups} Rombel Aktif`, color: 'blue' },
      {
        label: 'Arsip Persuratan',
        value: letters,
        sub: `${out} Keluar • ${incoming} Masuk`,
        color: 'indigo',
      },
      { label: 'Data Kepegawaian', value: staff, sub: 'SDM Sekolah Aktif', color: 'emerald' },
    ],
  };
}

/** Whoever keeps the school running without teaching. */
export function employeeBriefing(own: OwnPresence, date: string): LensBriefing {
  const { isIn, isOver } = own;
  // Follows the same mood rule as the office. Apart from the attendance card the cards are fixed
  // text, which keeps the number at four, as the tests expect of each lens.
  return {
    headline: isOver
      ? `Jam Kerja Operasional Selesai (${stateOf(own)})`
      : `Layanan & Tugas Operasional Pegawai (${stateOf(own)})`,
    statusMood: isIn || isOver ? 'aman' : 'perhatian',
    actionItems: [
      byPresence(
        own,
        storedItem(own),
        'Jam kerja operasional sekolah hari ini telah selesai.',
        'Lakukan presensi kehadiran kerja masuk di menu Presensi Pegawai.',
      ),
      'Cek agenda kegiatan kedinasan sekolah pada Kalender Akademik.',
      'Pastikan operasional sarana dan lingkungan sekolah berjalan tertib.',
    ],
    sections: [
      [
        '📌 STATUS OPERASIONAL & KEPEGAWAIAN MANDIRI',
        `Pada hari ${date}:`,
        `• Presensi Mandiri: ${byPresence(own, `Hadir Masuk (pukul ${own.time})`, 'Belum Tercatat Masuk (Jam kerja telah usai)', 'Belum Melakukan Presensi Masuk')}`,
        '• Status KBM: Bebas Jam Mengajar / Tugas Khusus Operasional Non-KBM',
        '• Lingkup Tugas: Menjalankan tugas pendukung operasional satuan pendidikan sesuai bidang tugas.',
      ],
      [
        '💡 PANDUAN KERJA PEGAWAI',
        ...(isOver
          ? [
              '1. Jam tugas hari ini telah selesai. Selamat beristirahat dan jaga kesehatan.',
              '2. Pastikan fasilitas dan area kerja dalam keadaan aman sebelum meninggalkan sekolah.',
            ]
          : [
              '1. Pastikan telah melakukan presensi masuk kerja pada modul Presensi Pegawai.',
              '2. Laksanakan tugas operasional pendukung sekolah sesuai SOP masing-masing.',
            ]),
      ],
    ],
    scorecardCards: [
      presenceCard(own),
      { label: 'Agenda Sekolah', value: 'Lihat Kalender', sub: 'Kegiatan & Jadwal', color: 'blue' },
      { label: 'Beban Mengajar', value: 'Non-KBM', sub: 'Bebas Jam Mengajar', color: 'indigo' },
      { label: 'Status Pegawai', value: 'Aktif', sub: 'SDM Terdaftar', color: 'emerald' },
    ],
  };
}
