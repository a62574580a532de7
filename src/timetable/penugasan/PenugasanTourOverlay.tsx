/*
 * Guides a teacher through the homework page with five cards, each tied to an element by its
 * targetId. The steps, the layout and the closing texts are fixed here, while the open state and
 * the callbacks come from the caller and pass straight through to FeatureTourOverlay. The
 * component keeps no state of its own. The order of the array is the order of the tour, so the
 * badges "Langkah 1" to "Langkah 4" have to be renumbered by hand when steps move.
 */
import { BookOpenCheck, ClipboardCheck, Filter, PenLine, Plus } from 'lucide-react';
import { FeatureTourOverlay, type TourStep } from '@/core/tours/FeatureTourOverlay';
import type { TourLayout } from '@/core/tours/tourLayout';

/** The parts of the homework page that carry these ids are shown one after another. */
export const PENUGASAN_TOUR_STEPS: readonly TourStep[] = [
  {
    targetId: 'tour-hero-penugasan',
    badge: 'Fitur Baru TaviNelo',
    title: 'Buku Penghubung PR Digital',
    description:
      'Modul resmi untuk menerbitkan tugas buku cetak/tulis langsung ke smartphone orang tua. Pantau pendampingan belajar di rumah secara transparan.',
    icon: <BookOpenCheck className="size-5" />,
    borderRadius: 24,
  },
  {
    targetId: 'tour-btn-buat-tugas',
    badge: 'Langkah 1: Pembuatan',
    title: 'Terbitkan PR Baru Sekali Klik',
    description:
      'Klik tombol ini untuk membuat tugas baru. Masukkan judul materi, nomor halaman buku, dan batas pengumpulan. Notifikasi otomatis dikirim ke ponsel wali murid.',
    icon: <Plus className="size-5" />,
  },
  {
    targetId: 'tour-kpi-paraf',
    badge: 'Langkah 2: Monitoring',
    title: 'Pantau Paraf Digital Orang Tua',
    description:
      'Pantau persentase orang tua yang telah mendampingi belajar dan memberikan paraf digital secara real-time dari rumah masing-masing.',
    icon: <PenLine className="size-5" />,
  },
  {
    targetId: 'tour-filter-penugasan',
    badge: 'Langkah 3: Filter Cepat',
    title: 'Filter Kelas & Mata Pelajaran',
    description:
      'Saring tugas berdasarkan mata pelajaran dan kelas yang Anda ampu, serta pantau mana tugas yang masih aktif berjalan atau sudah lewat tenggat.',
    icon: <Filter className="size-5" />,
    borderRadius: 20,
  },
  {
    targetId: 'tour-list-penugasan',
    badge: 'Langkah 4: Verifikasi',
    title: 'Verifikasi Buku Fisik di Kelas',
    description:
      'Gunakan tombol "Periksa Buku" pada kartu tugas untuk membuka lembar verifikasi kelas. Berikan status "Lengkap" atau "Perlu Perbaikan" saat memeriksa buku fisik siswa.',
    icon: <ClipboardCheck className="size-5" />,
    borderRadius: 20,
  },
];

/**
 * Built once at module level, so each render hands over the same object instead of a new one.
 */
const LAYOUT: TourLayout = {
  edge: 0,
  gap: 16,
  margin: 20,
  cardWidth: 460,
  cardHeight: 220,
  room: 240,
  phoneTop: 75,
  phoneBottom: 105,
  loneTop: 120,
};

/**
 * The caller owns isOpen. Closing and completing are reported separately, so it can treat a tour
 * that was broken off differently from one that was finished.
 */
interface PenugasanTourOverlayProps {
  isOpen: boolean;
  onClose: () => void;
  onComplete: () => void;
}

export function PenugasanTourOverlay(props: PenugasanTourOverlayProps) {
  // The spread stands first, so the fixed props after it would win over a prop of the same name. A
  // caller therefore can't replace the steps or the timing.
  return (
    <FeatureTourOverlay
      {...props}
      steps={PENUGASAN_TOUR_STEPS}
      theme="violet"
      autoPlayMs={5500}
      layout={LAYOUT}
      closeTitle="Tutup & Selesai"
      completionTitle="Modul Penugasan & PR Siap Digunakan!"
      completionDescription="Bapak/Ibu Guru kini dapat mulai menerbitkan penugasan dan memantau pendampingan belajar siswa bersama orang tua di rumah."
      completionCtaLabel="Mulai Gunakan Modul"
    />
  );
}
