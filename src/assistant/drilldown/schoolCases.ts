/*
 * Holds the details that are open to each role, as pairs of a caption pattern and a builder.
 * Attendance, empty periods and conduct come from one table and money matters from the other, and
 * the two are joined in that order. A builder runs only after its pattern has matched, then shapes
 * the live metrics or the card's own value into lines. Empty lists get a message that depends on
 * whether records exist, so that missing data does not read as good news.
 */
import { BookOpenCheck, Landmark, ShieldAlert, Users } from 'lucide-react';
import { ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import { formatRupiah } from '@/finance/shared/keuanganUtils';
import type { DrilldownCase, DrilldownContext } from './drilldown';
import {
  absenceLine,
  attendanceSentence,
  conductLine,
  emptyPeriodLine,
  ofStudents,
  presentLines,
  teacherLine,
} from './lines';

/**
 * These come before the finance cases, and the order matters: "kasus" contains "kas", so a caption
 * such as "Kasus Tatib" must meet /tatib|kasus/ before the cash pattern. In the student detail the
 * absence notes precede the present students, whose lines are capped, so absentees are not pushed
 * out by a long roll. Teacher lines get " WIB" here as the zone.
 */
const school: DrilldownCase[] = [
  [
    /guru/,
    ({ metrik: { guru_presensi } }) => ({
      title: 'Rekapitulasi Presensi Dewan Guru',
      subtitle: `${guru_presensi.hadir} dari total ${guru_presensi.total_guru} pendidik hadir bertugas hari ini.`,
      badgeLabel: 'Presensi Guru',
      color: 'emerald',
      icon: Users,
      items: guru_presensi.daftar_guru.map(teacher => teacherLine(teacher, ' WIB')),
      emptyMessage: 'Belum ada catatan presensi guru hari ini.',
    }),
  ],
  [
    /siswa/,
    ({ metrik }) => ({
      title: 'Rekapitulasi Presensi Peserta Didik',
      subtitle: attendanceSentence(metrik),
      badgeLabel: 'Tingkat Kehadiran',
      color: 'blue',
      icon: Users,
      items: [
        ...metrik.siswa_summary.catatan_absen.map(note => absenceLine(note, `Kelas: ${note.kelas || '-'}`)),
        ...presentLines(metrik, ({ kelas }) => `Kelas: ${kelas || '-'}`),
      ],
      emptyMessage: 'Belum ada data presensi siswa tercatat hari ini.',
    }),
  ],
  [
    /kosong|inval/,
    ({ metrik }) => ({
      title: 'Pemantauan Jam Kosong & Guru Inval',
      subtitle: 'Kelas yang menunggu guru, menurut meja piket.',
      badgeLabel: 'Jam Kosong',
      color: 'rose',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kelas_kosong.map(period =>
        emptyPeriodLine(period, { teacher: 'Pengajar', tag: 'Perlu Inval' }),
      ),
      emptyMessage: `${metrik.kbm_summary.nihil_kosong}.`,
      actionButton: { label: 'Buka Meja Piket', path: '/piket' },
    }),
  ],
  [
    /tatib|kasus/,
    ({ metrik }) => ({
      title: 'Rekapitulasi Ketertiban & Pelanggaran Hari Ini',
      subtitle: 'Monitoring kepatuhan tata tertib sekolah dan penegakan kedisiplinan.',
      badgeLabel: 'Catatan Tatib',
      color: 'amber',
      icon: ShieldAlert,
      items: metrik.tatib_summary.daftar_kasus.map(note => conductLine(note, note.kategori, 'amber')),
      emptyMessage: ofStudents(
        metrik,
        'Iklim sekolah sangat kondusif. Nihil laporan pelanggaran tatib hari ini.',
      ),
      actionButton: { label: 'Buka Tata Tertib', path: '/tatib' },
    }),
  ],
];

/**
 * Praise needs a finance summary and goes through ifRecorded with the state of the SPP records;
 * without a summary the answer is NO_RECORDS. It is worked out even when there are lines to show.
 */
const noArrears = ({ metrik: { keuangan_summary: keuangan } }: DrilldownContext): string =>
  keuangan
    ? ifRecorded(keuangan.spp, 'Alhamdulillah, seluruh kewajiban pembayaran siswa tertib dan lunas.')
    : NO_RECORDS;

/**
 * Both lines hang on the class with the highest arrears. Without a finance summary or such a class
 * the list is empty, and the message from noArrears stands in.
 */
function arrearsLines({ metrik: { keuangan_summary: keuangan } }: DrilldownContext) {
  const top = keuangan?.top_kelas_piutang;
  if (!top) return [];
  // A count of 12 students gives the tag "12 Siswa". The as const keeps the colours as literal
  // types, but it also makes the result a readonly tuple, which is why the caller spreads it into
  // a new array.
  return [
    {
      title: `Kelas ${top.kelas}`,
      subtitle: 'Prioritas tindak lanjut tagihan (tunggakan tertinggi)',
      tag: formatRupiah(top.total),
      tagColor: 'rose',
    },
    {
      title: 'Total Siswa Menunggak',
      subtitle: 'Jumlah siswa dengan status tagihan belum lunas',
      tag: `${keuangan.piutang_siswa_count} Siswa`,
      tagColor: 'amber',
    },
  ] as const;
}

/**
 * The bare /kas/ has to stay last: "Saldo Kas" matches it too and would otherwise open the cash
 * received today instead of the balances. In the balance detail a missing or zero amount shows the
 * word "Likuid" or "Bank" in place of a sum. The burn rate and cash details have no rows of their
 * own, so they repeat the card's value, turned into a string for the tag.
 */
const finance: DrilldownCase[] = [
  [
    /piutang/,
    context => ({
      title: 'Radar Piutang & Tunggakan SPP Siswa',
      subtitle: 'Monitoring dana tertunda kewajiban pembayaran siswa yang belum lunas.',
      badgeLabel: 'Total Piutang',
      color: 'amber',
      icon: Landmark,
      items: [...arrearsLines(context)],
      emptyMessage: noArrears(context),
      actionButton: { label: 'Buka Radar Tunggakan', path: '/keuangan' },
    }),
  ],
  [
    /saldo/,
    ({ metrik: { keuangan_summary: keuangan } }) => ({
      title: 'Posisi Saldo Kas & Likuiditas Sekolah',
      subtitle: 'Pemisahan fisik kas tunai brankas bendahara dan saldo rekening perbankan resmi.',
      badgeLabel: 'Saldo Bersih',
      color: 'teal',
      icon: Landmark,
      items: [
        {
          title: 'Kas Tunai (Brankas Fisik)',
          subtitle: 'Uang fisik likuid di brankas bendahara untuk operasional',
          tag: keuangan?.saldo_tunai ? formatRupiah(keuangan.saldo_tunai) : 'Likuid',
          tagColor: 'teal',
        },
        {
          title: 'Rekening Bank / BOS',
          subtitle: 'Tersimpan aman di rekening bank resmi sekolah',
          tag: keuangan?.saldo_bank ? formatRupiah(keuangan.saldo_bank) : 'Bank',
          tagColor: 'cyan',
        },
      ],
      actionButton: { label: 'Buka Buku Kas Umum', path: '/keuangan' },
    }),
  ],
  [
    /burn/,
    ({ card }) => ({
      title: 'Rasio Konsumsi Belanja (Burn Rate)',
      subtitle: 'Kecepatan penyerapan anggaran operasional terhadap kapasitas dana masuk.',
      badgeLabel: 'Burn Rate',
      color: 'blue',
      icon: Landmark,
      items: [
        {
          title: 'Status Pagu RAPBS',
          subtitle: 'Realisasi penyerapan anggaran operasional sekolah',
          tag: String(card.value),
          tagColor: 'blue',
        },
      ],
      actionButton: { label: 'Buka RAPBS & Anggaran', path: '/keuangan' },
    }),
  ],
  [
    /kas/,
    ({ card }) => ({
      title: 'Arus Kas Masuk Hari Ini',
      subtitle: 'Rekapitulasi penerimaan setoran kasir dan kas masuk aktif.',
      badgeLabel: 'Kas Masuk',
      color: 'emerald',
      icon: Landmark,
      items: [
        {
          title: 'Total Setoran Divalidasi',
          subtitle: 'Arus penerimaan kas masuk pada hari berjalan',
          tag: String(card.value),
          tagColor: 'emerald',
        },
      ],
      actionButton: { label: 'Buka Kasir Utama', path: '/keuangan' },
    }),
  ],
];

/** What every lens can open, after its own details. */
export const SCHOOL_CASES: readonly DrilldownCase[] = [...school, ...finance];
