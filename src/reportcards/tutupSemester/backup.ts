import { callFunction, type FunctionReply } from '@/core/backend/functions';
import type { SchoolPeriod } from '../periodReads';

type Rows = Record<string, unknown[]>;

interface BackupPage {
  backup?: Rows;
  /** The moment up to which it holds everything. */
  sejak?: string;
  berikutnya?: { tabel: string; sesudah?: string } | null;
}

/**
 * The rows of a period, page after page: a large school has some hundred megabytes of them. `onBegin` hears the moment by
 * which the wipe knows what came later.
 */
export async function* readBackup(
  period: SchoolPeriod,
  onBegin: (since: string) => void,
): AsyncGenerator<Rows> {
  let isFirst = true;
  let next: BackupPage['berikutnya'] = { tabel: '' };
  while (next) {
    const { data, error }: FunctionReply<BackupPage> = await callFunction('semester-archiver', {
      action: 'export_backup',
      ...period,
      ...next,
    });
    if (error || !data?.backup) throw new Error(error ?? 'Gagal mengunduh backup data mentah');
    if (isFirst) onBegin(data.sejak ?? '');
    isFirst = false;
    yield data.backup;
    next = data.berikutnya;
  }
}

const indented = (row: unknown) => `    ${JSON.stringify(row, null, 2).replaceAll('\n', '\n    ')}`;

/** Joins the pages into one JSON file, which never stands in memory as a single text. */
export async function joinPages(pages: AsyncIterable<Rows>): Promise<Blob> {
  const parts: Blob[] = [];
  let open: string | null = null;
  let isFirstRow = true;
  for await (const page of pages) {
    for (const [table, rows] of Object.entries(page)) {
      let text = '';
      if (table !== open) {
        text = `${open === null ? '{' : '\n  ],'}\n  ${JSON.stringify(table)}: [`;
        open = table;
        isFirstRow = true;
      }
      for (const row of rows) {
        text += `${isFirstRow ? '' : ','}\n${indented(row)}`;
        isFirstRow = false;
      }
      parts.push(new Blob([text]));
    }
  }
  return new Blob([...parts, open === null ? '{}' : '\n  ]\n}'], { type: 'application/json' });
}

export const backupName = ({ idSekolah, tahunAjaran, semester }: SchoolPeriod): string =>
  `Arsip_Mentah_${idSekolah}_${tahunAjaran.replace(/[^\w-]/g, '-')}_${semester}.json`;
