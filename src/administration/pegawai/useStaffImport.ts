/*
 * Takes a staff workbook from the chosen file to the register and keeps the state that the page
 * shows meanwhile. The file is planned first; if no row is refused it is written at once,
 * otherwise the state turns to asking and the write waits for proceed. Rows that fail while being
 * written are added to those refused before, and the state stays at done until it is closed.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { importStaff, knownNumbers } from './mutations';
import { planStaffImport, type RefusedLine, type StaffRow, staffRecords } from './staffSheets';

/** An import on its way: asking because rows stay out, writing, or done with something to tell. */
export interface StaffImport {
  /**
   * The counts depend on the phase: while asking, total is what would be written; when done, done
   * is the number of rows really added.
   */
  phase: 'asking' | 'writing' | 'done';
  total: number;
  done: number;
  refused: RefusedLine[];
}

async function readPlan(file: File, idSekolah: string) {
  // Loaded when a file is chosen, so the page opens without the spreadsheet code.
  const { parseExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
  const records = staffRecords((await parseExcelInWorker(await file.arrayBuffer())).rows);
  // The plan is made twice. The first pass knows no registered numbers and serves to find which
  // ones are worth looking up, with unreadable rows and duplicates already out. The second pass
  // uses the answer and gives the final reasons.
  const inFile = planStaffImport(records, idSekolah, () => false);
  const known = await knownNumbers(
    idSekolah,
    inFile.rows.map(row => row.nip_nik),
  );
  const plan = planStaffImport(records, idSekolah, number => known.has(number));
  // Tests the noted lines and not the rows to add. If all the numbers are already registered, no
  // row is left to add, but the lines are filled and the reasons can still be shown.
  if (plan.lines.size === 0) throw new Error('Tidak ada data valid. Pastikan kolom Nama dan NIP/NIK terisi.');
  return plan;
}

/** Adds staff from a filled template. Rows that can't be added are named before anything is written. */
export function useStaffImport(idSekolah: string) {
  const [state, setState] = useState<StaffImport | null>(null);
  const [isReading, setReading] = useState(false);
  const [proceed, setProceed] = useState<() => Promise<void>>();

  async function write(rows: readonly StaffRow[], lines: Map<string, number>, before: RefusedLine[]) {
    const progress = { phase: 'writing' as const, total: rows.length, refused: before };
    setState({ ...progress, done: 0 });
    const failed = await importStaff(rows, done => setState({ ...progress, done }));
    const added = rows.length - failed.length;
    // A failed row comes back without its place in the file, which is looked up by its number; 0
    // stands for a line that wasn't found.
    const refused = [
      ...before,
      ...failed.map(({ row, reason }) => ({ row: lines.get(row.nip_nik!) ?? 0, nama: row.nama, reason })),
    ];
    // With no failures the state is cleared and the toast alone reports the result. Rows refused
    // beforehand were already shown while asking.
    setState(failed.length > 0 ? { phase: 'done', total: rows.length, done: added, refused } : null);
    if (added > 0) dialogService.toast('Berhasil!', 'success', `Berhasil mengimpor ${added} data pegawai!`);
  }

  async function importStaffWorkbook(file: File) {
    setReading(true);
    try {
      const { rows, refused, lines } = await readPlan(file, idSekolah);
      // Awaited so that a failed write lands in the catch below and isReading stays on until the
      // write has ended.
      if (refused.length === 0) return await write(rows, lines, refused);
      setState({ phase: 'asking', total: rows.length, done: 0, refused });
      // React calls a function given to a setter to obtain the next state. The outer function is
      // for that call, and the inner one is what gets stored; without the wrapping, writing would
      // start before anybody agreed.
      setProceed(() => () => write(rows, lines, refused));
    } catch (error) {
      void dialogService.fire('Gagal', `Gagal mengimpor data: ${messageOf(error)}`, 'error');
    } finally {
      setReading(false);
    }
  }

  return {
    state,
    isReading,
    importStaffWorkbook,
    proceed: () => void proceed?.(),
    close: () => setState(null),
  };
}
