import type { SheetTask } from '@/core/spreadsheet/workbookTask';

/** What a cell can hold; a file with more in one counts as damaged. */
const LONGEST_CELL = 32_767;

function cellValue(value: unknown): string | number | boolean | null {
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  if (value === null || value === undefined) return null;
  return typeof value === 'string' ? value : JSON.stringify(value);
}

/** Rows as they are stored, under their columns' names. Long texts, such as a drawn signature, go on in further columns. */
export function backupSheet(sheetName: string, rows: readonly object[]): SheetTask {
  const keys = new Map<string, string[]>();
  const records = rows.map(row => {
    const record: SheetTask['rows'][number] = {};
    for (const [column, stored] of Object.entries(row)) {
      const value = cellValue(stored);
      const parts = keys.get(column) ?? [column];
      keys.set(column, parts);
      if (typeof value !== 'string') record[column] = value;
      else
        for (let part = 0, at = 0; at < value.length; part++, at += LONGEST_CELL) {
          parts[part] ??= `${column} (lanjutan ${part + 1})`;
          record[parts[part]!] = value.slice(at, at + LONGEST_CELL);
        }
    }
    return record;
  });
  return { sheetName, columns: [...keys.values()].flat().map(key => ({ key, header: key })), rows: records };
}
