/*
 * Makes the four outputs of the class's attendance: three prints that open in a preview, and a
 * workbook to download. Each handler runs through withPull, which turns it away with a warning
 * while there is no pull and reports in a dialog whatever its work throws. The prints then wait
 * for load, which fetches their code and the kop together, and hand finished HTML to
 * previewThenPrint. They differ in reach: the daily print takes one month, the session print the
 * sessions in sight, and the subject print and the workbook's session sheet the whole pull.
 */
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import type { RestsOn } from '@/core/backend/readAnew';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { masterKop } from '@/core/documents/masterKop';
import { previewThenPrint } from '@/core/documents/previewThenPrint';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import {
  fitsOneSheet,
  getLabelPeriode,
  type MatrixStudent,
  monthDays,
  monthLabel,
  monthsIn,
  type Pull,
  type Session,
} from './matriksData';

interface Outputs {
  user: SessionUser & { nip?: string };
  /**
   * These must be the same objects that the pull was made from: its map of marks has the student
   * object itself as key, so a copy would find no lessons.
   */
  students: readonly MatrixStudent[];
  pull: Pull | null;
  /** The chosen month of the pull. */
  chip: string | null;
  /** The sessions in sight. */
  sessions: readonly Session[];
  /** Of the daily table. */
  month: string;
  restsOn: RestsOn;
}

/**
 * Shared by the daily and the session print; the subject print is narrower and sets its own button
 * text.
 */
const PREVIEW = { landscape: true, confirm: 'Cetak / Simpan PDF' };

/** The month to print when the pull spans several; null when the user changes his mind. */
async function askMonth(pull: Pull, chip: string | null, isOneSheet: boolean): Promise<string | null> {
  const months = monthsIn(pull.sessions);
  const [first] = months;
  // A chosen chip or a pull of a single month needs no question. The first month is there because
  // pullSessions hands out a pull only when it found at least one session.
  if (chip || months.length === 1) return chip ?? first!.key;
  const { isConfirmed, value } = await dialogService.fire<string>({
    title: 'Pilih Bulan Rekap Harian',
    text: `Pilih bulan yang ingin dicetak${isOneSheet ? ' 1 lembar penuh' : ''}:`,
    input: 'select',
    inputOptions: Object.fromEntries(
      months.map(({ key, label, count }) => [key, `${label} (${count} Sesi KBM)`]),
    ),
    inputValue: first!.key,
    confirmButtonText: 'Lanjutkan Cetak',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Cancelling and confirming without a value both end as null, on which the caller stops
  // silently.
  return isConfirmed && value ? value : null;
}

/** The class's attendance on paper and as a workbook. All of it needs a pull first. */
export function matriksOutputs({ user, students, pull, chip, sessions, month, restsOn }: Outputs) {
  const { waliKelas: kelas, nama } = user;
  // Goes into titles and file names, so an empty class name also needs a word here; the workbook's
  // own heading shows "-" instead.
  const name = kelas || 'UMUM';
  const isOneSheet = fitsOneSheet(students);

  // The need completes the warning's sentence, which is why callers pass it with a leading space
  // or empty. The work gets the pull as an argument, so inside it the pull is known not to be
  // null.
  async function withPull(need: string, work: (pull: Pull) => Promise<void>) {
    if (!pull) {
      void dialogService.fire('Belum Ada Data', `Silakan tarik data terlebih dahulu${need}.`, 'warning');
      return;
    }
    // The await matters: returning the promise without it would let a rejection pass by this
    // catch.
    try {
      await work(pull);
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    }
  }

  // The print code loads only when somebody prints, and side by side with the kop. ensureQueryData
  // takes the kop from the query cache when it is there and fetches it otherwise.
  const load = (found: Pull) =>
    Promise.all([
      import('./matriksPrints'),
      queryClient
        .ensureQueryData(masterKop(user.id_sekolah))
        .then(kop => ({ user, kop, students, pull: found })),
    ]);

  const handleCetakHarian = () =>
    withPull('', async found => {
      // Asked before anything is loaded, so a cancelled question costs no download.
      const key = await askMonth(found, chip, isOneSheet);
      if (!key) return;
      const [prints, print] = await load(found);
      const label = monthLabel(key);
      await previewThenPrint({
        ...PREVIEW,
        restsOn,
        title: `Pratinjau Presensi Harian (${label})`,
        note: isOneSheet && (
          <p>
            <b className="text-good">✓ 1 Bulan Penuh Pas 1 Lembar:</b> Seluruh tanggal 1 s/d{' '}
            {monthDays(key).length} terlihat rapi dalam 1 lembar cetak Landscape tanpa terpotong!
          </p>
        ),
        html: prints.dailyPrint(print, key),
        printTitle: `Presensi_Harian_Kelas_${name}_${label.replace(/\s+/g, '_')}`,
        width: 1150,
      });
    });

  // Prints the sessions in sight, not all of the pull: 30 of them are announced as ceil(30 / 14) =
  // 3 sheets. The note also spells out the 14 in words, so it has to change together with
  // SESSIONS_A_SHEET.
  const handleCetakSesiMapel = () =>
    withPull(' sebelum mencetak', async found => {
      const [prints, print] = await load(found);
      await previewThenPrint({
        ...PREVIEW,
        restsOn,
        title: 'Pratinjau Matriks KBM (Landscape)',
        note: (
          <p>
            <b>Otomatis Terbagi {Math.ceil(sessions.length / prints.SESSIONS_A_SHEET)} Lembar:</b> Setiap
            lembar memuat maksimal 14 kolom agar teks tetap tajam dan tidak gepeng di kertas cetak.
          </p>
        ),
        html: prints.sessionPrint(print, sessions, getLabelPeriode(chip ?? found.bulan)),
        printTitle: `Matriks_Kehadiran_Kelas_${name}`,
        width: 1100,
      });
    });

  // The chosen chip has no effect here, as the tallies run over everything that was pulled.
  const handleCetakRekapMapel = () =>
    withPull('', async found => {
      const [prints, print] = await load(found);
      await previewThenPrint({
        restsOn,
        title: `Pratinjau Rekap Mapel${isOneSheet ? ' (1 Lembar)' : ''}`,
        note: <p>Format ringkas menghitung total ketidakhadiran siswa per mapel.</p>,
        html: prints.subjectPrint(print),
        confirm: 'Cetak Dokumen',
        printTitle: `Rekap_Mapel_Kelas_${name}`,
        width: 950,
      });
    });

  const handleEksporExcelMatriks = () =>
    withPull(' sebelum ekspor ke Excel', async found => {
      // Its own catch gives failures of the export their own dialog; as nothing is thrown on, the
      // general one in withPull stays closed.
      try {
        const { matriksWorkbook } = await import('./matriksWorkbook');
        const sheets = matriksWorkbook({
          kelas: kelas || '-',
          wali: nama || '-',
          students,
          month,
          pull: found,
        });
        // Characters that file names can't hold become a dash, a run of them just one: "7A/B"
        // gives "7A-B". A pull of all months has an empty bulan and is named "Semua".
        const fileName = `Presensi_Kelas_${name.replace(/[\\/:*?"<>|]+/g, '-')}_${found.bulan || 'Semua'}.xlsx`;
        // Without a truthy answer from the download the handler ends here, so that no success is
        // announced.
        if (!(await hybridDownloadBlob(await generateExcelInWorker(sheets), fileName, restsOn))) return;
        dialogService.toast(
          'Berhasil Ekspor Excel',
          'success',
          `File ${fileName} berhasil diunduh lengkap dengan tab Presensi Harian dan Sesi KBM.`,
        );
      } catch (error) {
        console.error('Gagal Ekspor', error);
        void dialogService.fire(
          'Gagal Ekspor',
          `Terjadi kesalahan saat memproses file Excel: ${messageOf(error)}`,
          'error',
        );
      }
    });

  return { handleCetakHarian, handleCetakSesiMapel, handleCetakRekapMapel, handleEksporExcelMatriks };
}
