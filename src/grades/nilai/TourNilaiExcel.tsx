/*
 * Describes the guided tour of the Excel template and of saved evaluations, and hands it to the
 * shared overlay that draws it. Each step names the page element it points at by its id, and steps
 * that need a certain tab ask the page to show it on entry. The order follows the work itself:
 * name the evaluation, download, import, save, and then look after what was saved.
 */
import { Download, FolderCog, LayoutGrid, ListChecks, PencilLine, Save, Sheet, Upload } from 'lucide-react';
import { useMemo } from 'react';
import { FeatureTourOverlay, type TourStep } from '@/core/tours/FeatureTourOverlay';

interface TourNilaiExcelProps {
  /**
   * The page owns this flag and can mount the tour while it is still false.
   */
  isOpen: boolean;
  /**
   * Kept apart from completing: the page only shuts the tour on this call, whereas onComplete also
   * marks it as completed.
   */
  onClose: () => void;
  onComplete: () => void;
  /** Makes grade entry show its "Kelas" or its "Kelola" tab. */
  onSelectKelasTab: () => void;
  onSelectKelolaTab: () => void;
}

/**
 * The ids must match those set on the page, in the template panel and in the list of saved
 * evaluations; renaming one on a single side leaves its step without a target. The two steps about
 * the tab headings switch nothing, as the headings are there whichever tab is shown. Steps inside
 * the class tab name the whole template panel as a fallback, because their own target can be
 * absent: a read-only book, for example, has no import button.
 */
const steps = (showKelas: () => void, showKelola: () => void): TourStep[] => [
  {
    targetId: 'tour-nilai-tab-kelas',
    borderRadius: 14,
    badge: 'Fitur Baru • Tab Kelas',
    title: 'Buka Tab Kelas untuk Template & Excel',
    description:
      'Seluruh fitur unduh template Excel siap isi dan unggah nilai massal (mendukung multi-sheet) berada di tab Kelas.',
    icon: <LayoutGrid className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-col-evaluasi',
    fallbackTargetId: 'tour-nilai-template-studio',
    onEnterStep: showKelas,
    borderRadius: 18,
    badge: 'Langkah 1 • Nama Evaluasi',
    title: 'Isi Nama Evaluasi Terlebih Dahulu',
    description:
      'Ketik nama penilaian baru (misal "UH 3" atau "UTS") sebelum mengunduh template. Status otomatis mencegah duplikasi bila nama evaluasi sudah tersimpan.',
    icon: <PencilLine className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-btn-download',
    fallbackTargetId: 'tour-nilai-template-studio',
    onEnterStep: showKelas,
    borderRadius: 14,
    badge: 'Langkah 2 • Unduh Template',
    title: 'Unduh Template Excel (.xlsx) Kelas Ini',
    description:
      'File Excel otomatis terisi daftar NIS & nama siswa kelas aktif. Anda dapat mengisinya di Excel secara offline, bahkan menyusun beberapa sheet evaluasi dalam 1 file.',
    icon: <Download className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-btn-import',
    fallbackTargetId: 'tour-nilai-template-studio',
    onEnterStep: showKelas,
    borderRadius: 14,
    badge: 'Langkah 3 • Import & Validasi',
    title: 'Upload & Validasi File Excel Nilai',
    description:
      'Unggah kembali file template Excel yang sudah diisi (mendukung Multi-Sheet sekaligus!). Sistem langsung menampilkan pratinjau nilai, rata-rata, & siswa tuntas/remedial.',
    icon: <Upload className="size-5 text-emerald-600" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-btn-save',
    fallbackTargetId: 'tour-nilai-template-studio',
    onEnterStep: showKelas,
    borderRadius: 18,
    badge: 'Langkah 4 • Simpan Massal',
    title: 'Simpan Permanen ke Buku Nilai',
    description:
      'Setelah mengecek ringkasan nilai import atau mengubah nilai di tabel, klik Simpan Permanen (atau Simpan Semua Sheet) untuk mengirim nilai ke database sekolah.',
    icon: <Save className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-tab-kelola',
    borderRadius: 14,
    badge: 'Fitur Baru • Tab Kelola',
    title: 'Kelola Evaluasi Nilai Tersimpan',
    description:
      'Gunakan tab Kelola untuk melihat daftar evaluasi yang sudah tersimpan di database, mengubah nama evaluasi secara aman, hingga menghapus nilai yang keliru.',
    icon: <FolderCog className="size-5" aria-hidden />,
  },
  {
    targetId: 'tour-nilai-kelola-panel',
    onEnterStep: showKelola,
    borderRadius: 20,
    badge: 'Langkah 5 • Edit & Rapikan',
    title: 'Edit, Ubah Nama, atau Hapus Evaluasi',
    description:
      'Klik "Edit Nilai" untuk memuat nilai ke tabel, "Ubah Nama" (otomatis cegah nama ganda), "Lihat Siswa" untuk menghapus 1 nilai siswa, atau "Hapus" 1 evaluasi penuh.',
    icon: <ListChecks className="size-5 text-sky-600" aria-hidden />,
  },
];

/** Introduces the spreadsheet template of grade entry and the care of saved evaluations. */
export function TourNilaiExcel({ onSelectKelasTab, onSelectKelolaTab, ...props }: TourNilaiExcelProps) {
  // The list is rebuilt only when a callback changes, so the overlay gets the same array across
  // other renders. This works only as long as the page passes callbacks with a steady identity,
  // which is why it wraps them in useCallback.
  const list = useMemo(
    () => steps(onSelectKelasTab, onSelectKelolaTab),
    [onSelectKelasTab, onSelectKelolaTab],
  );
  // The open flag and the two closing callbacks go through the spread unchanged. The tab callbacks
  // were taken out of the props beforehand, as they reach the overlay only inside the steps.
  return (
    <FeatureTourOverlay
      {...props}
      steps={list}
      completionBadge="Siap Kelola Nilai"
      completionTitle="Input Excel & Kelola Evaluasi Siap Dipakai!"
      completionDescription="Unggah nilai lewat Template Excel di tab Kelas dan rapikan evaluasi tersimpan kapan saja di tab Kelola."
      completionCtaLabel="Mulai Gunakan Menu Nilai"
      completionIcon={<Sheet className="size-7 animate-pulse" aria-hidden />}
    />
  );
}
