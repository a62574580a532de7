import { groupBy } from '@/core/lib/groupBy';
import { plain } from '@/core/lib/text';
import { recordsBelow, type SheetRecord } from '@/core/spreadsheet/importSheet';
import type { SheetContent } from '@/core/spreadsheet/workbookTask';
import type { ConductKind } from '../../shared/points';

/** Columns that may hold a rule's name, the first one filled counts. */
const NAMES = [
  'Bentuk Perilaku / Pelanggaran',
  'Bentuk Pelanggaran / Perilaku',
  'Bentuk Pelanggaran',
  'Jenis Pelanggaran',
  'Bentuk Apresiasi / Prestasi',
  'Bentuk Aksi Restitusi / Pemulihan',
  'Bentuk Aksi Restitusi',
  'Bentuk Perilaku',
  'jenis_pelanggaran',
  'Pelanggaran',
  'Perilaku',
].map(name => name.toLowerCase());
const POINTS = ['poin', 'skor', 'bobot poin'];

export interface SheetRule {
  kategori: string;
  jenis_pelanggaran: string;
  /** Null when neither the row nor its sheet says what kind it is. */
  tipe: ConductKind | null;
  poin: number;
}

function kindIn(text: string, awards: RegExp): ConductKind | null {
  const words = text.toLowerCase();
  if (awards.test(words)) return 'penghargaan';
  if (/restitusi|pemulihan/.test(words)) return 'restitusi';
  return /pelanggaran|binaan/.test(words) ? 'pelanggaran' : null;
}

const headOf = (value: unknown) => String(value).trim().toLowerCase();

const isName = (value: unknown) => NAMES.includes(headOf(value));
const isMeasure = (value: unknown) => headOf(value) === 'kategori' || POINTS.includes(headOf(value));

/** Sheets have a title block above their heads, and a title may read like the name of a column. */
function headRowOf(rows: SheetContent['rows']): number {
  const found = rows.findIndex(row => row.some(isName) && row.some(isMeasure));
  return found < 0 ? 1 : found + 1;
}

/** The leading whole number of the first cell that holds one other than zero: "15 poin" gives 15. */
function pointsOf(cell: (name: string) => string): number {
  const filled = POINTS.map(cell).find(text => text && text !== '0') ?? '0';
  return Number.parseInt(filled, 10) || 0;
}

/** The rules on one sheet; null for a sheet without any row. */
export function rulesOnSheet(sheetName: string, rows: SheetContent['rows']): SheetRule[] | null {
  const records = recordsBelow(rows, headRowOf(rows));
  if (records.length === 0) return null;
  const sheetKind = kindIn(sheetName, /penghargaan|prestasi|apresiasi|kebaikan/);
  return records.flatMap(({ cells }: SheetRecord) => {
    const byHead = new Map(
      Object.entries(cells).map(([head, value]) => [headOf(head), String(value).trim()]),
    );
    const cell = (name: string) => byHead.get(name) ?? '';
    const jenis_pelanggaran = NAMES.map(cell).find(Boolean);
    if (!jenis_pelanggaran) return [];
    return {
      kategori: cell('kategori') || sheetName.trim(),
      jenis_pelanggaran,
      tipe: kindIn(cell('tipe'), /penghargaan|prestasi|apresiasi/) ?? sheetKind,
      poin: pointsOf(cell),
    };
  });
}

interface StoredRule {
  id: string;
  kategori: string | null;
  jenis_pelanggaran: string;
  tipe: string | null;
}

type Named = Pick<StoredRule, 'kategori' | 'jenis_pelanggaran'>;

const nameKey = ({ jenis_pelanggaran }: Named) => plain(jenis_pelanggaran);
const ruleKey = (rule: Named) => JSON.stringify([plain(rule.kategori), nameKey(rule)]);

/**
 * What a file changes and adds. Its rule is, capitals or not,
 * - the stored one of that name in its category
 * - else the one of that name in another category, which it leaves, if school and file have the name only once
 * - else a new one
 *
 * Of one rule in a file the last row holds.
 */
export function planImport(rules: readonly SheetRule[], stored: readonly StoredRule[]) {
  const wanted = new Map(rules.map(rule => [ruleKey(rule), rule]));
  const known = new Map(stored.toReversed().map(rule => [ruleKey(rule), rule]));
  const [storedOf, wantedOf] = [groupBy(stored, nameKey), groupBy([...wanted.values()], nameKey)];
  const changed: { id: string; kategori: string; poin: number; tipe: string }[] = [];
  const added: (SheetRule & { tipe: ConductKind })[] = [];
  for (const [key, rule] of wanted) {
    const namesakes = storedOf.get(nameKey(rule)) ?? [];
    const isOnly = namesakes.length === 1 && wantedOf.get(nameKey(rule))!.length === 1;
    const old = known.get(key) ?? (isOnly ? namesakes[0] : undefined);
    const { kategori, poin } = rule;
    // A sheet named after a category says nothing about the kind: what is stored stays.
    if (old) changed.push({ id: old.id, kategori, poin, tipe: rule.tipe ?? old.tipe ?? 'pelanggaran' });
    else added.push({ ...rule, tipe: rule.tipe ?? 'pelanggaran' });
  }
  return { changed, added };
}
