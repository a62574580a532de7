/*
 * Offers two tasks on a school's data: downloading a backup workbook, and archiving the year's
 * records before wiping them. The backup reads its sheets, builds the file in a worker and hands
 * it to the download helper. The wipe goes through a dialog that names the period, lists what will
 * go and asks for a typed word; the work itself is done by archiveAndWipe. The two are
 * independent, so wiping neither makes a backup nor asks for one.
 */
import { Download, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { useBranding } from '@/core/branding/BrandingProvider';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { runExport } from '@/core/documents/runExport';
import { todayWib } from '@/core/lib/dates';
import { unprintedClasses } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import { UnprintedNotice } from '@/core/widgets/UnprintedNotice';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Notice } from '@/ui/Notice';
import { archiveAndWipe } from './mutations';
import { readBackup } from './queries';

interface DataCardProps {
  idSekolah: string;
  /** As chosen on the page, saved or not. */
  period: { tahun_ajaran: string; semester: string };
}

/**
 * runExport is given the two halves separately: build makes the file, deliver saves it and reports
 * success.
 */
const downloadBackupWorkbook = (idSekolah: string, appName: string) =>
  runExport({
    loading: 'Menyiapkan Data...',
    build: async showProgress => {
      const sheets = await readBackup(idSekolah);
      // The worker code is loaded on demand, after the data has been read.
      const { generateExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
      return generateExcelInWorker(sheets, showProgress);
    },
    deliver: async file => {
      // Runs of white space become one underscore, so an app called "Info  Sekolah" gives a name
      // starting with "Backup_Info_Sekolah_", followed by the day.
      const name = `Backup_${appName.replace(/\s+/g, '_')}_${todayWib()}.xlsx`;
      // Without a completed download the success message is left out.
      if (!(await hybridDownloadBlob(file, name, []))) return;
      void dialogService.fire('Berhasil', 'Backup Data Excel telah diunduh!', 'success');
    },
    failure: { title: 'Gagal', text: '' },
  });

/**
 * Just the labels in the warning. What is deleted is decided in archiveAndWipe, so a change there
 * has to be repeated here for the warning to stay true.
 */
const WIPED = ['Nilai & Rapor', 'Absensi Siswa', 'Pelanggaran', 'Ibadah & Setoran'];

/**
 * Works on the period chosen on the page, which may differ from the saved one; that is why the
 * dialog spells it out.
 */
async function askAndWipe({ idSekolah, period }: DataCardProps): Promise<void> {
  const { tahun_ajaran, semester } = period;
  // A failed lookup must not block the dialog. It gives null, which the notice can tell from an
  // empty list: null means unknown, an empty list means no class is left unprinted.
  const unprinted = await queryClient.fetchQuery(unprintedClasses(idSekolah, period)).catch(() => null);
  const { isConfirmed } = await dialogService.fire({
    title: 'ZONA BERBAHAYA',
    width: 480,
    html: (
      <div className="space-y-3 text-left">
        <p>
          Periode:{' '}
          <b>
            {tahun_ajaran || 'belum dipilih'} {semester}
          </b>
        </p>
        <Notice tone="trouble" title="Data yang Dihapus Permanen:">
          <ul className="grid grid-cols-2 gap-x-4">
            {WIPED.map(name => (
              <li key={name}>{name}</li>
            ))}
          </ul>
        </Notice>
        <UnprintedNotice classes={unprinted} />
        <Notice tone="good" title="Otomatis Diarsipkan">
          Sistem menyalin data di atas ke dalam profil historis masing-masing siswa sebelum menghapusnya dari
          server.
        </Notice>
        <p>
          Ketik kata <b className="text-trouble">HAPUS</b> untuk melanjutkan:
        </p>
      </div>
    ),
    input: 'text',
    inputAttributes: { 'aria-label': 'Ketik HAPUS', autocapitalize: 'characters', autocomplete: 'off' },
    // The word must match exactly: "hapus" or "HAPUS" with a space behind it is turned down. null
    // means accepted, a text is shown as the complaint.
    inputValidator: typed => (typed === 'HAPUS' ? null : 'Anda harus mengetik "HAPUS" dengan huruf kapital!'),
    danger: true,
    showCancelButton: true,
    confirmButtonText: 'Arsipkan & Hapus',
    cancelButtonText: 'Batal',
  });
  // Nothing has been changed up to here, so cancelling needs no undoing.
  if (!isConfirmed) return;
  dialogService.loading('Mengarsipkan Data...');
  try {
    // Awaited so that success is announced after both archiving and wiping have ended, and so that
    // a failure reaches the catch, where its message takes the place of the loading dialog.
    await archiveAndWipe(idSekolah, tahun_ajaran, semester);
    const text = 'Seluruh data transaksi berhasil diarsipkan ke profil siswa lalu direset permanen.';
    void dialogService.fire('Berhasil & Terarsip!', text, 'success');
  } catch (error) {
    void dialogService.fire('Error', `Terjadi kesalahan: ${messageOf(error)}`, 'error');
  }
}

/**
 * The app name is read here because hooks work only inside a component; the backup function gets
 * it as an argument.
 */
export function DataCard(props: DataCardProps) {
  const { appName } = useBranding();
  return (
    <Card title="Manajemen Data & Arsip" className="mt-10">
      <div className="divide-y divide-line">
        <Task title="Backup Database Utama" text="Unduh data Siswa & Pegawai dalam 1 file Excel.">
          <Button icon={Download} onClick={() => downloadBackupWorkbook(props.idSekolah, appName)}>
            Unduh
          </Button>
        </Task>
        <Task title="Pembersihan Tahunan" text="Reset seluruh rekaman nilai.">
          <Button variant="danger-quiet" icon={Trash2} onClick={() => askAndWipe(props)}>
            Wipe Data
          </Button>
        </Task>
      </div>
    </Card>
  );
}

/**
 * May stand below DataCard although it is a const: it is first used when the card renders, and by
 * then the module has run to its end.
 */
const Task = ({ title, text, children }: { title: string; text: string; children: ReactNode }) => (
  <section className="flex items-center justify-between gap-4 py-3 first:pt-0 last:pb-0">
    <div className="min-w-0 text-sm">
      <h3 className="font-medium">{title}</h3>
      <p className="text-muted">{text}</p>
    </div>
    {children}
  </section>
);
