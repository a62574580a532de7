import { supabase } from '@/core/backend/client';
import { changedRows, chunked, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { planImport, rulesOnSheet, type SheetRule } from './importRules';
import { loadMasterTatib } from './queries';

const AT_ONCE = 20;

async function readWorkbook(file: File) {
  const bytes = await file.arrayBuffer();
  const rules: SheetRule[] = [];
  let sheets = 0;
  let names = ['']; // Known once the first sheet is read.
  for (let index = 0; index < names.length; index++) {
    const { rows, sheetNames } = await parseExcelInWorker(bytes, index);
    names = sheetNames;
    const found = rulesOnSheet(sheetNames[index]!, rows);
    if (found) sheets++;
    rules.push(...(found ?? []));
  }
  if (rules.length === 0) throw new Error('Tidak ada baris data yang valid di semua sheet Excel.');
  return { rules, sheets };
}

/** Adds and updates the school's rules from every sheet of a workbook; nothing is ever removed. */
export async function importTatibExcel(idSekolah: string, file: File) {
  const { rules, sheets } = await readWorkbook(file);
  const options = loadMasterTatib(idSekolah);
  try {
    const { changed, added } = planImport(rules, await queryClient.fetchQuery({ ...options, staleTime: 0 }));
    for (const batch of chunked(changed, AT_ONCE)) {
      await Promise.all(
        batch.map(async ({ id, ...rule }) => {
          const match = { id, id_sekolah: idSekolah };
          const reply = await supabase.from('master_tatib').update(rule).match(match).select('id');
          changedRows(reply, 'Aturan tidak dapat diperbarui dengan akun ini.');
        }),
      );
    }
    if (added.length > 0)
      rowsOf(
        await supabase.from('master_tatib').insert(added.map(rule => ({ ...rule, id_sekolah: idSekolah }))),
      );
    return { rules: changed.length + added.length, sheets };
  } finally {
    // Whatever a failed import has changed shows too.
    void queryClient.invalidateQueries({ queryKey: ['master_tatib'] });
  }
}
