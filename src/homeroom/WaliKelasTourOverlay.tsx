/*
 * Feeds the shared tour overlay with a fixed script of six steps and the closing texts for the
 * homeroom room. The component keeps no state: whether the tour is open, and what closing or
 * finishing it means, lies with the parent, whose props pass straight through. On its way to the
 * overlay each step gains a callback that hands its position to `onStepChange`, so the parent can
 * switch to the view that the step points at.
 */
import { ChartColumn, Layers, MessageCircle, Printer, UserStar, UsersRound } from 'lucide-react';
import { FeatureTourOverlay, type TourStep } from '@/core/tours/FeatureTourOverlay';

/**
 * The order counts: a step's position is the number that the parent receives. The badges are
 * numbered by hand and agree with it only because the unnumbered introduction stands at 0, so
 * "Langkah 3" is at position 3. Whoever inserts or moves a step has to adjust the badges, and the
 * parent if the first step changes.
 */
const WALI_KELAS_TOUR_STEPS: TourStep[] = [
  {
    targetId: 'tour-wali-toggle-360',
    badge: 'Fitur Baru Ruang Wali Kelas',
    title: 'Mode Dual-View: Dasbor & Profil 360°',
    description:
      'Ruang Wali Kelas memiliki mode ganda. Beralih instan antara Dasbor Kolektif seluruh kelas dan Profil Siswa (360°) untuk rekapitulasi individual setiap anak didik.',
    icon: <UserStar className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-dossier-switcher',
    borderRadius: 20,
    badge: 'Langkah 1: Navigasi Siswa 360°',
    title: 'Pindah Antar Siswa Tanpa Reload',
    description:
      'Gunakan tombol Sebelumnya / Berikutnya atau dropdown pencarian instan untuk berpindah melihat profil 360° setiap siswa binaan Anda dalam sekejap.',
    icon: <UsersRound className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-dossier-contact',
    badge: 'Langkah 2: Hubungan Orang Tua',
    title: 'Peringkat Live & Kirim Pesan WA Resmi',
    description:
      'Pantau peringkat kelas siswa yang terhitung otomatis secara live. Hubungi orang tua via tombol WhatsApp dengan template pesan resmi wali kelas sekali sentuh.',
    icon: <MessageCircle className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-dossier-metrics',
    borderRadius: 24,
    badge: 'Langkah 3: Metrik Eksekutif',
    title: 'Radar 4 Dimensi Perkembangan Siswa',
    description:
      'Ringkasan 4 dimensi penting: Rata-rata Nilai & KKM, Persentase Kehadiran Presensi, Akumulasi Poin Pelanggaran Tatib, dan Rekam Bimbingan / Prestasi.',
    icon: <ChartColumn className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-dossier-tabs',
    borderRadius: 24,
    badge: 'Langkah 4: Rekam Jejak Detail',
    title: '4 Tab Investigasi Komprehensif',
    description:
      'Telusuri rincian nilai per-mapel dengan detektor nilai anjlok di bawah KKM, log harian absensi, buku saku pelanggaran kedisiplinan, serta biodata orang tua lengkap.',
    icon: <Layers className="size-5" aria-hidden />,
  },
  {
    // The button has another place, and name, on phones.
    targetId: 'tour-dossier-print-d',
    fallbackTargetId: 'tour-dossier-print-m',
    badge: 'Langkah 5: Cetak Dokumen Resmi',
    title: 'Cetak Dossier 360° 1 Halaman A4 Ber-KOP',
    description:
      'Cetak lembar profil 360° ber-KOP resmi madrasah/sekolah lengkap tanda tangan Kepala Sekolah & Wali Kelas untuk laporan atau pemanggilan orang tua.',
    icon: <Printer className="size-5" aria-hidden />,
  },
];

/**
 * Whatever is added here reaches the overlay through the rest spread, unless the component takes
 * it out by name as it does `onStepChange`.
 */
interface WaliKelasTourOverlayProps {
  isOpen: boolean;
  onClose: () => void;
  onComplete: () => void;
  /** The first step points at the class, all later ones at a student's profile. */
  onStepChange: (step: number) => void;
}

/** Introduces the room's two views. */
export function WaliKelasTourOverlay({ onStepChange, ...tour }: WaliKelasTourOverlayProps) {
  // The spread comes first, so the fixed props below win over a passed one of the same name. The
  // steps are copied on each render, which leaves the shared constant untouched and binds the
  // current `onStepChange`; positions start at 0, so the print step reports 5.
  return (
    <FeatureTourOverlay
      {...tour}
      theme="indigo"
      steps={WALI_KELAS_TOUR_STEPS.map((step, at) => ({ ...step, onEnterStep: () => onStepChange(at) }))}
      closeTitle="Tutup & Selesai"
      completionBadge="PANDUAN SELESAI"
      completionTitle="Ruang Wali Kelas & Profil 360° Siap Digunakan!"
      completionDescription="Anda kini dapat memanfaatkan Profil Siswa (360°), 4 kartu metrik, 4 tab detail riwayat, dan e-dispensasi orang tua untuk membina seluruh anak didik."
      completionCtaLabel="Mulai Gunakan Ruang Wali Kelas"
    />
  );
}
