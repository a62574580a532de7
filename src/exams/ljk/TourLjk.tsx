/*
 * Leads a teacher through the answer-sheet scanner, from an introduction through creating,
 * printing, scanning and analysis to the book of grades. The steps are fixed data: the component
 * only joins them with the closing texts and passes everything to the shared overlay. It holds no
 * state, so the parent decides whether the tour is open and what follows when it is closed or
 * completed.
 */
import { BookCheck, Camera, ChartColumn, FilePlus2, Printer, ScanLine } from 'lucide-react';
import { FeatureTourOverlay, type TourStep } from '@/core/tours/FeatureTourOverlay';

/**
 * Built once, outside the component, so each render passes the same array. The badges carry their
 * step number as plain text, 1 to 5 after an unnumbered introduction: whoever moves or inserts an
 * entry has to renumber them by hand.
 */
const STEPS: TourStep[] = [
  {
    targetId: 'tour-ljk-hero',
    borderRadius: 28,
    badge: 'Fitur Baru • Modul LJK',
    title: 'Scanner LJK Otomatis (Pure Local OMR)',
    description:
      'Koreksi lembar jawaban kertas langsung lewat kamera HP atau unggah foto—100% diproses di perangkat tanpa mesin scanner mahal & tanpa biaya AI.',
    icon: <ScanLine className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-ljk-create',
    borderRadius: 24,
    badge: 'Langkah 1 • Paket Ujian',
    title: 'Buat Paket LJK & Kunci Jawaban',
    description:
      'Atur mapel, bisa pilih banyak kelas sekaligus, jumlah soal (hingga 4×13 format 50 nomor), serta mode TaviNelo QR atau LJK Luar + Tempel Cepat kunci.',
    icon: <FilePlus2 className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-ljk-print',
    borderRadius: 18,
    badge: 'Langkah 2 • Cetak PDF',
    title: 'Cetak Lembar LJK Otomatis',
    description:
      'Bila memakai format TaviNelo, unduh PDF siap cetak berisi QR, Nama & NIS siswa (pilihan A4 Penuh, Hemat A4 Bagi 2, atau 4 LJK Kosong cadangan).',
    icon: <Printer className="size-5 text-sky-600" aria-hidden />,
  },
  {
    targetId: 'tour-ljk-scan',
    borderRadius: 24,
    badge: 'Langkah 3 • Scan Cepat',
    title: 'Pindai Kamera & Lanjut Antar Siswa',
    description:
      'Arahkan kamera ke kertas (tahan miring & arsiran pensil tipis) atau unggah foto. Setelah cek 1 ketukan, tekan "Simpan & Lanjut" tanpa keluar dari kamera!',
    icon: <Camera className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-ljk-analisis',
    borderRadius: 18,
    badge: 'Langkah 4 • Evaluasi Soal',
    title: 'Analisis Butir Soal Otomatis',
    description:
      'Lihat persentase ketuntasan, daya serap kelas, sebaran jawaban A–E, dan kategori soal Mudah/Sedang/Sulit secara instan begitu selesai scan.',
    icon: <ChartColumn className="size-5 text-violet-600" aria-hidden />,
  },
  {
    targetId: 'tour-ljk-sync',
    borderRadius: 18,
    badge: 'Langkah 5 • Buku Nilai',
    title: 'Kirim Hasil Scan ke Buku Nilai',
    description:
      'Sinkronkan seluruh skor hasil scan langsung ke Menu Input Nilai mapel & kelas masing-masing hanya dengan satu klik.',
    icon: <BookCheck className="size-5 text-emerald-600" aria-hidden />,
  },
];

/**
 * The component spreads these whole onto the overlay, so a prop that is added here is passed on
 * too.
 */
interface TourLjkProps {
  isOpen: boolean;
  onClose: () => void;
  onComplete: () => void;
}

/** Introduces the answer sheets. */
export function TourLjk(props: TourLjkProps) {
  // The spread comes first, so the steps and closing texts below it win over a property of the
  // same name in the props.
  return (
    <FeatureTourOverlay
      {...props}
      steps={STEPS}
      completionBadge="Siap Mengoreksi"
      completionTitle="Scanner LJK Otomatis Siap Dipakai!"
      completionDescription="Mulai dengan membuat Paket LJK lalu arahkan kamera atau unggah foto lembar jawaban siswa untuk mengoreksi dalam hitungan detik."
      completionCtaLabel="Mulai Gunakan Scanner LJK"
      completionIcon={<ScanLine className="size-7 animate-pulse" aria-hidden />}
    />
  );
}
