/*
 * Runs inside the worker thread: each message is either built into a workbook or read into rows,
 * and the outcome goes back as a result, parse-result or error reply. Building can also report
 * progress on the way.
 */
import { messageOf } from '../lib/text';
import type { WorkerReply, WorkerRequest } from './workbookTask';

const worker = self as unknown as DedicatedWorkerGlobalScope;

const reply = (message: WorkerReply, transfer: Transferable[] = []) => worker.postMessage(message, transfer);

worker.onmessage = async ({ data }: MessageEvent<WorkerRequest>) => {
  try {
    if (data.type === 'generate') {
      const { buildWorkbook } = await import('./buildWorkbook');
      const buffer = await buildWorkbook(data.payload, percent => reply({ type: 'progress', percent }));
      // The buffer is moved to the receiver instead of copied, so it can't be used here
      // afterwards.
      reply({ type: 'result', buffer }, [buffer]);
    } else {
      const { readSheet } = await import('./readSheet');
      const { buffer, sheetIndex, fillsMerged } = data.payload;
      reply({ type: 'parse-result', ...readSheet(buffer, sheetIndex, fillsMerged) });
    }
  } catch (error) {
    reply({ type: 'error', message: messageOf(error) });
  }
};
