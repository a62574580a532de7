import type { SheetContent, WorkbookTask, WorkerReply, WorkerRequest } from './workbookTask';

export const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

const STOPPED = 'Pemrosesan Excel terhenti. Silakan coba lagi.';

let worker: Worker | null = null;
let abandonRequest: ((reason: Error) => void) | null = null;
/** Ends when the last request made so far has ended: the worker serves one at a time. */
let queue: Promise<unknown> = Promise.resolve();

type Answer = 'result' | 'parse-result';
type AnswerOf<Type extends Answer> = Extract<WorkerReply, { type: Type }>;

function request<Type extends Answer>(
  answer: Type,
  message: WorkerRequest,
  onProgress?: (percent: number) => void,
): Promise<AnswerOf<Type>> {
  const turn = queue.then(() => serve(answer, message, onProgress));
  queue = turn.catch(() => {});
  return turn;
}

async function serve<Type extends Answer>(
  answer: Type,
  message: WorkerRequest,
  onProgress?: (percent: number) => void,
): Promise<AnswerOf<Type>> {
  worker ??= new Worker(new URL('./excel.worker.ts', import.meta.url), { type: 'module' });
  const current = worker;
  const listeners = new AbortController();
  const { signal } = listeners;
  try {
    return await new Promise<AnswerOf<Type>>((resolve, reject) => {
      abandonRequest = reject;
      const hear = ({ data }: MessageEvent<WorkerReply>) => {
        if (data.type === 'progress') onProgress?.(data.percent);
        else if (data.type === 'error') reject(new Error(data.message));
        else if (data.type === answer) resolve(data as AnswerOf<Type>);
      };
      current.addEventListener('message', hear, { signal });
      // A worker that could not start or broke down answers no more.
      current.addEventListener('error', terminateExcelWorker, { signal });
      current.addEventListener('messageerror', terminateExcelWorker, { signal });
      current.postMessage(message);
    });
  } finally {
    abandonRequest = null;
    listeners.abort();
  }
}

/** Builds a styled workbook beside the screen. Fails with a message for the user. */
export async function generateExcelInWorker(
  task: WorkbookTask,
  onProgress?: (percent: number) => void,
): Promise<Blob> {
  const { buffer } = await request('result', { type: 'generate', payload: task }, onProgress);
  return new Blob([buffer], { type: XLSX_TYPE });
}

/** Reads one sheet of a spreadsheet file beside the screen, as `readSheet` does. The bytes stay usable for further sheets. */
export async function parseExcelInWorker(
  buffer: ArrayBuffer | Uint8Array,
  sheetIndex = 0,
  fillsMerged = false,
): Promise<SheetContent> {
  const message: WorkerRequest = { type: 'parse', payload: { buffer, sheetIndex, fillsMerged } };
  const { rows, sheetNames } = await request('parse-result', message);
  return { rows, sheetNames };
}

/** Stops the worker and the request in it; the next request starts a new one. */
export function terminateExcelWorker(): void {
  worker?.terminate();
  worker = null;
  abandonRequest?.(new Error(STOPPED));
}
