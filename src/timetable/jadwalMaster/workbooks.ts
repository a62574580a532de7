/*
 * Carries the timetable between the app and spreadsheet files in three flows: an empty template to
 * download, a filled one to import, and the current lessons to export. Sheets are built and parsed
 * through the worker helpers, while the layout itself comes from templateSheet and listSheet. Each
 * flow catches its own errors and shows them to the user, so its caller gets no rejection to
 * handle. An import writes nothing until the whole sheet has been read and the user has chosen how
 * to store it.
 */
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { fetchGlobalClasses, writtenClasses } from '@/core/lib/kelasUtils';
import { messageOf, uniqueSorted } from '@/core/lib/text';
import { generateExcelInWorker, parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import type { TimetableScope, TimetableSlot } from '../slots';
import { listSheet } from './listSheet';
import { importSlots, type NewSlot } from './mutations';
import type { Timetable } from './queries';
import { readTemplateRows, templateWorkbook } from './templateSheet';

/** What a school begins with that has neither students nor lessons. */
const FIRST_CLASSES = ['X-A', 'X-B', 'X-C', 'X-D', 'XI-A', 'XI-B', 'XII-A', 'XII-B'];

/**
 * A run of spaces becomes one underscore: "Sekolah  Kita" gives Sekolah_Kita.
 */
const inFileName = (appName: string) => appName.replace(/\s+/g, '_');

/**
 * The fetched classes win, then the classes found in the lessons, then the fixed list, so the
 * template has class columns to fill in any of these cases.
 */
async function templateClasses(idSekolah: string, slotClasses: string[]): Promise<string[]> {
  const classes = await fetchGlobalClasses(idSekolah);
  if (classes.length > 0) return classes;
  return slotClasses.length > 0 ? slotClasses : FIRST_CLASSES;
}

/** An empty week to fill in a spreadsheet. */
export async function handleJadwalTemplate(
  idSekolah: string,
  { slotClasses, accounts, settings }: Timetable,
  appName: string,
): Promise<void> {
  try {
    const classes = await templateClasses(idSekolah, slotClasses);
    const file = await generateExcelInWorker(templateWorkbook(classes, accounts, settings));
    await hybridDownloadBlob(file, `Template_Jadwal_${inFileName(appName)}.xlsx`, []);
  } catch (error) {
    dialogService.toast(`Gagal membuat template: ${messageOf(error)}`, 'error');
  }
}

async function readSlots(
  file: File,
  idSekolah: string,
  { settings, accounts }: Timetable,
): Promise<NewSlot[]> {
  const bytes = await file.arrayBuffer();
  const { sheetNames } = await parseExcelInWorker(bytes);
  // The file is parsed once for its sheet names and again for the chosen sheet. In our own
  // template the teacher list stands first, so the timetable is sought by name; without a matching
  // name findIndex gives -1, which becomes sheet 0.
  const at = sheetNames.findIndex(name => /Master|Jadwal/.test(name));
  const { rows } = await parseExcelInWorker(bytes, Math.max(at, 0), true);
  const classes = await queryClient.fetchQuery(writtenClasses(idSekolah));
  return readTemplateRows(rows, settings, classes, accounts);
}

/** Takes a filled week over, beside the stored one or in its place. */
export async function handleJadwalImport(
  file: File,
  scope: TimetableScope,
  timetable: Timetable,
): Promise<void> {
  try {
    const slots = await readSlots(file, scope.id_sekolah, timetable);
    // A typed teacher who matched no account carries the typed text as username_guru. Such names
    // are listed in the question but do not stop the import.
    const logins = new Set(timetable.accounts.map(({ username }) => username));
    const nobodys = uniqueSorted(
      slots.flatMap(({ username_guru, nama_guru }) => (logins.has(username_guru ?? '') ? [] : [nama_guru])),
    );
    const { isConfirmed, isDenied } = await dialogService.fire({
      icon: 'question',
      title: 'Konfirmasi Import',
      text: `Ditemukan ${slots.length} jadwal baru. Apakah Anda ingin MENGHAPUS semua jadwal lama pada tahun/semester ini dan menggantinya dengan yang baru?${nobodys.length > 0 ? `\n\nBelum cocok dengan akun guru mana pun, jadi pelajarannya belum muncul pada jadwal guru: ${nobodys.join('; ')}.` : ''}`,
      width: 480,
      danger: true,
      confirmButtonText: 'Ganti Semua',
      showDenyButton: true,
      denyButtonText: 'Tambahkan Saja',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Confirming replaces the stored lessons and denying adds to them; isConfirmed is what tells
    // importSlots which. Anything else leaves here, before the loading dialog opens.
    if (!isConfirmed && !isDenied) return;
    dialogService.loading('Mengimpor Data...');
    const count = await importSlots(scope, slots, isConfirmed);
    dialogService.close();
    dialogService.toast(`Berhasil mengimport ${count} jadwal!`);
  } catch (error) {
    console.error('Error importing jadwal:', error);
    void dialogService.fire({ icon: 'error', title: 'Gagal Import', text: messageOf(error), width: 480 });
  }
}

/** The timetable as it stands on the screen, moved lessons at their new places. */
export async function handleJadwalExport(slots: readonly TimetableSlot[], appName: string): Promise<void> {
  if (slots.length === 0) {
    void dialogService.fire('Gagal', 'Tidak ada jadwal untuk diekspor.', 'error');
    return;
  }
  try {
    const file = await generateExcelInWorker(listSheet(slots));
    // The UTC day as YYYY-MM-DD, so that files of several days sort by name.
    const today = new Date().toISOString().slice(0, 10);
    // A falsy result ends the export without a message of success.
    if (!(await hybridDownloadBlob(file, `Jadwal_${inFileName(appName)}_${today}.xlsx`))) return;
    void dialogService.fire('Berhasil!', 'Jadwal berhasil diekspor.', 'success');
  } catch (error) {
    void dialogService.fire('Gagal', `Gagal mengekspor jadwal: ${messageOf(error)}`, 'error');
  }
}
