/*
 * Walks a user through the finance menu by highlighting one entry after another beside a card of
 * text. `GuidedTour` picks a list of steps by screen width and role, and `RunningTour` keeps the
 * position in it. A step finds its entry by element id, so the lists here depend on the anchors
 * the menu is given in the dashboard. Whether the user skips, closes or completes the tour,
 * control returns to the host through the same `onFinish`.
 */
import { useEffect, useState } from 'react';
import { Spotlight, scrollToTarget } from '@/core/tours/Spotlight';
import { Button } from '@/ui/Button';
import { useClosableLayer } from '@/ui/layers';

interface FinanceStep {
  /**
   * The id of the element to highlight. Several steps may share one, as the text can speak of
   * entries behind a single button.
   */
  targetId: string;
  title: string;
  text: string;
}

/**
 * Most ids here are a dashboard anchor with `-desktop` added, such as `tour-home` or `tour-rkas`,
 * so changing an anchor there means changing it here too. The "1/9" in the titles is plain text:
 * adding or removing a step means renumbering the whole list.
 */
const WIDE: FinanceStep[] = [
  {
    targetId: 'tour-home-desktop',
    title: '1/9 — Pusat Komando 📊',
    text: 'Selamat datang di TaviNelo Pay! Ini adalah Pusat Komando — layar utama yang menampilkan ringkasan kesehatan keuangan sekolah Anda secara real-time: saldo, pemasukan, pengeluaran, dan grafik bulanan.',
  },
  {
    targetId: 'tour-kasir-desktop',
    title: '2/9 — Kasir Utama 💰',
    text: 'Ini adalah Kasir Utama. Setiap kali ada wali murid yang datang membayar SPP atau tagihan lainnya, buka menu ini → cari nama siswa → pilih tagihan → klik Bayar. Semudah itu!',
  },
  {
    targetId: 'tour-tunggakan-desktop',
    title: '3/9 — Radar Tunggakan 🔍',
    text: 'Radar Tunggakan memindai seluruh siswa dan menampilkan siapa saja yang belum melunasi tagihan. Anda juga bisa langsung mengirim notifikasi pengingat ke WhatsApp orang tua dari sini.',
  },
  {
    targetId: 'tour-tabungan-desktop',
    title: '4/9 — Tabungan Siswa 🐷',
    text: 'Menu Tabungan Siswa memungkinkan Anda mencatat setoran dan penarikan tabungan harian siswa. Setiap siswa memiliki saldo tabungan masing-masing yang bisa dicetak laporannya.',
  },
  {
    targetId: 'tour-rkas-desktop',
    title: '5/9 — Anggaran (RKAS) 🔒',
    text: 'RAPBS / RKAS adalah rencana anggaran tahunan sekolah. Tetapkan batas maksimal pengeluaran per kategori di sini. Sistem akan otomatis memperingatkan jika pengeluaran mendekati atau melebihi anggaran.',
  },
  {
    targetId: 'tour-bku-desktop',
    title: '6/9 — Buku Kas Umum 📖',
    text: 'Buku Kas Umum (BKU) adalah catatan resmi seluruh transaksi keuangan sekolah. Semua pembayaran dari Kasir dan pengeluaran akan otomatis masuk ke sini. Anda juga bisa mencatat transaksi manual dan mencetak laporan.',
  },
  {
    targetId: 'tour-penggajian-desktop',
    title: '7/9 — Penggajian 👥',
    text: 'Menu Penggajian untuk mencatat dan mengelola gaji guru dan staf sekolah. Atur komponen gaji (pokok, tunjangan, potongan), lalu proses slip gaji setiap bulannya.',
  },
  {
    targetId: 'tour-laporan-desktop',
    title: '8/9 — Laporan Eksekutif 📋',
    text: 'Laporan Eksekutif menyajikan ringkasan lengkap untuk Kepala Sekolah dan Yayasan: Laporan Arus Kas, Buku Besar, Neraca, dan Log Aktivitas Kasir. Semua bisa diekspor ke PDF.',
  },
  {
    targetId: 'tour-pengaturan',
    title: '9/9 — Pengaturan ⚙️',
    text: 'Terakhir, menu Pengaturan! Di sini Anda mengatur: nominal tagihan SPP, kategori tagihan (Gedung, Seragam, dll), dompet kas (Tunai, Bank, BOS), dan kelas yang aktif. Pastikan mengisi ini terlebih dahulu sebelum mulai menggunakan Kasir!',
  },
];

/**
 * The shorter list for narrow screens. Its last three steps all point at the "Lainnya" button,
 * since the entries they describe are reached through it. The line breaks in the fifth text are
 * shown as written because the paragraph is styled with `whitespace-pre-line`.
 */
const NARROW: FinanceStep[] = [
  {
    targetId: 'tour-home-mobile',
    title: '1/6 — Pusat Komando 📊',
    text: 'Selamat datang di TaviNelo Pay! Ini adalah Pusat Komando — layar utama yang menampilkan ringkasan kesehatan keuangan sekolah Anda secara real-time.',
  },
  {
    targetId: 'tour-bku-mobile',
    title: '2/6 — Buku Kas Umum 📖',
    text: 'Buku Kas Umum (BKU) mencatat semua transaksi keuangan sekolah secara otomatis. Anda juga bisa menambah transaksi manual dan mencetak laporan.',
  },
  {
    targetId: 'tour-kasir-mobile',
    title: '3/6 — Kasir Utama 💰',
    text: 'Ini adalah Kasir Utama. Setiap kali ada wali murid bayar SPP, buka menu ini → cari nama siswa → pilih tagihan → klik Bayar. Semudah itu!',
  },
  {
    // Lies behind that button.
    targetId: 'tour-lainnya-mobile',
    title: '4/6 — Anggaran (RKAS) 🔒',
    text: 'RAPBS / RKAS adalah rencana anggaran tahunan sekolah. Tetapkan batas maksimal pengeluaran per kategori di sini agar keuangan tetap terkendali.',
  },
  {
    targetId: 'tour-lainnya-mobile',
    title: '5/6 — Menu Lainnya 📂',
    text: 'Tekan "Lainnya" untuk membuka menu tambahan:\n\n• 🔍 Radar Tunggakan — Pantau siswa yang belum bayar\n• 🐷 Tabungan Siswa — Catat setoran & tarik tabungan\n• 👥 Penggajian — Kelola gaji guru & staf\n• 📋 Laporan Eksekutif — Cetak laporan lengkap ke PDF',
  },
  {
    targetId: 'tour-lainnya-mobile',
    title: '6/6 — Pengaturan ⚙️',
    text: 'Terakhir, buka Pengaturan dari menu "Lainnya" untuk mengatur nominal SPP, kategori tagihan, dompet kas, dan kelas. Pastikan mengisi ini terlebih dahulu!',
  },
];

/**
 * Leaves out the home, cashbook, budget and settings steps, and starts at the counter instead.
 */
const NARROW_CASHIER: FinanceStep[] = [
  {
    targetId: 'tour-kasir-mobile',
    title: '1/2 — Kasir Utama 💰',
    text: 'Selamat datang! Ini adalah tombol Kasir Utama. Setiap kali ada wali murid bayar SPP, buka menu ini → cari nama siswa → pilih tagihan → klik Bayar.',
  },
  {
    targetId: 'tour-lainnya-mobile',
    title: '2/2 — Menu Lainnya 📂',
    text: 'Tekan tombol "Lainnya" ini untuk membuka menu tambahan: Radar Tunggakan (cek siswa yang belum bayar) dan Tabungan Siswa (catat setoran harian).',
  },
];

interface GuidedTourProps {
  run: boolean;
  /** Called once the tour has ended, however it ended. */
  onFinish: () => void;
  /** The user sees only the cashier's part of the portal. */
  isKasirOnly: boolean;
}

/** Introduces the finance portal, one menu entry at a time. */
export function GuidedTour({ run, isKasirOnly, ...host }: GuidedTourProps) {
  // Measured once, when the component mounts, so resizing the window during a tour doesn't swap
  // the list under the reader. A width of 1023 is narrow, 1024 is wide. The hook has to stand
  // before the early return, as hooks must run in the same order on every render.
  const [isNarrow] = useState(() => window.innerWidth < 1024);
  if (!run) return null;
  const steps = isNarrow ? (isKasirOnly ? NARROW_CASHIER : NARROW) : WIDE;
  // The lists have 9, 6 and 2 steps, so their length serves as a key: another list mounts a new
  // `RunningTour` that starts at step 0. Without it, a position of 5 could be carried into a list
  // of two. Lists of equal length would need a different key.
  return <RunningTour key={steps.length} steps={steps} {...host} />;
}

function RunningTour({ steps, onFinish }: Pick<GuidedTourProps, 'onFinish'> & { steps: FinanceStep[] }) {
  const [index, setIndex] = useState(0);
  // The index can't leave the list: "Kembali" is shown only above 0, and on the last step the main
  // button finishes instead of advancing. This relies on a list never being empty.
  const step = steps[index]!;
  const isLast = index === steps.length - 1;
  // The tour counts as an open layer for as long as it is mounted, and closing that layer ends the
  // tour just as skipping does.
  useClosableLayer(true, onFinish);
  // Steps are module constants, so `step` changes identity only when the index moves, not on every
  // render. Two steps with the same target are still different objects and each triggers the
  // scroll.
  useEffect(() => scrollToTarget(step), [step]);
  // The card stays in place while its text changes, so the heading is a live region that lets
  // screen readers announce the new step.
  return (
    <Spotlight target={step} title={step.title} outline="#0ea5e9">
      <section className="rounded-panel bg-card p-5 shadow-panel">
        <h2 className="font-bold text-lg" aria-live="polite">
          {step.title}
        </h2>
        <p className="mt-2 whitespace-pre-line text-muted leading-relaxed">{step.text}</p>
        <footer className="mt-4 flex flex-wrap items-center justify-end gap-2">
          <Button size="sm" variant="danger-quiet" className="mr-auto" onClick={onFinish}>
            Lewati Tutorial
          </Button>
          {index > 0 && (
            <Button size="sm" variant="ghost" onClick={() => setIndex(index - 1)}>
              Kembali
            </Button>
          )}
          <Button
            size="sm"
            variant="primary"
            autoFocus
            onClick={() => (isLast ? onFinish() : setIndex(index + 1))}
          >
            {isLast ? 'Selesai & Mulai! 🚀' : 'Lanjut →'}
          </Button>
        </footer>
      </section>
    </Spotlight>
  );
}
