/*
 * Reads an uploaded workbook sheet by sheet, turns its rows into rules and writes what differs
 * from the school's stored ones. Reading ends before the first write, so a workbook that fails to
 * parse or holds no rule changes nothing in the database. Storing then goes in two stages, updates
 * in batches and one insert after them, with no transaction around the whole.
 */
import { supabase } from '@/core/backend/client';
import { chunked, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { planImport, rulesOnSheet, type SheetRule } from './importRules';
import { type ConductRule, loadMasterTatib } from './queries';

const AT_ONCE = 20;

async function readWorkbook(file: File) {
  const bytes = await file.arrayBuffer();
  const rules: SheetRule[] = [];
  let sheets = 0;
  let names = ['']; // Known once the first sheet is read.
  // The single placeholder lets the loop start; the first parse then sets the real bound, so a
  // workbook of three sheets is read at 0, 1 and 2.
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
  return { rules: await storeRules(idSekolah, rules), sheets };
}

/** Resolves to how many rules the school has from them now. */
export async function storeRules(idSekolah: string, rules: readonly SheetRule[]): Promise<number> {
  const options = loadMasterTatib(idSekolah);
  const gone = 'Aturan tidak dapat diperbarui dengan akun ini. Minta admin sekolah mengimpornya.';
  try {
    // With staleTime 0 the plan is made from freshly fetched rows; from cached ones, a rule added
    // elsewhere could be inserted twice.
    const stored = await queryClient.fetchQuery({ ...options, staleTime: 0 });
    const byId = new Map(stored.map(rule => [rule.id, rule]));
    const { changed, added } = planImport(rules, stored);
    for (const batch of chunked(changed, AT_ONCE)) {
      // A rejected update keeps later batches and the insert from starting, but its neighbours in
      // the batch may still succeed.
      await Promise.all(
        batch.map(({ id, ...rule }) =>
          updateRow(
            'master_tatib',
            { id, id_sekolah: idSekolah },
            changedFields<Partial<ConductRule>>(byId.get(id)!, rule),
            { gone },
          ),
        ),
      );
    }
    if (added.length > 0)
      rowsOf(
        await supabase.from('master_tatib').insert(added.map(rule => ({ ...rule, id_sekolah: idSekolah }))),
      );
    // Matched rules count even if the sheet held the same values.
    return changed.length + added.length;
  } finally {
    // Whatever a failed import has changed shows too.
    void queryClient.invalidateQueries({ queryKey: ['master_tatib'] });
  }
}
