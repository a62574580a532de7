/*
 * Checks how requests queue for the worker, without starting a real one. A fake class takes the
 * place of the global `Worker` and records what is posted to it, while the test plays the other
 * side by making it answer or fail. Started fakes are kept in a static list, which shows whether a
 * worker was reused or replaced.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { generateExcelInWorker, parseExcelInWorker, terminateExcelWorker } from './excelWorker';
import type { WorkerReply, WorkerRequest } from './workbookTask';

/** Stands in for the browser's worker: answers when the test says so. */
class FakeWorker extends EventTarget {
  static started: FakeWorker[] = [];
  requests: WorkerRequest[] = [];
  terminate = vi.fn();
  constructor() {
    super();
    FakeWorker.started.push(this);
  }
  postMessage(request: WorkerRequest) {
    this.requests.push(structuredClone(request));
  }
  answer(data: WorkerReply) {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}

vi.stubGlobal('Worker', FakeWorker);

const task = { sheetName: 'A', columns: [], rows: [] };
/**
 * Requests are posted from promise callbacks, not at the call itself. A timer fires after those
 * callbacks have run, so the fake has its request by then.
 */
const settle = () => new Promise(resolve => setTimeout(resolve));
const lastWorker = () => FakeWorker.started.at(-1)!;

beforeEach(() => {
  // The module under test keeps its worker between tests. Without this the next test would talk to
  // an old fake that is no longer in the emptied list, and `lastWorker()` would find nothing.
  terminateExcelWorker();
  FakeWorker.started = [];
});

test('requests wait their turn in one worker, and a failed one does not stop the next', async () => {
  const progress: number[] = [];
  const first = generateExcelInWorker(task, percent => progress.push(percent));
  const second = parseExcelInWorker(new ArrayBuffer(4), 1);
  await settle();
  expect(lastWorker().requests).toHaveLength(1);

  lastWorker().answer({ type: 'progress', percent: 40 });
  lastWorker().answer({ type: 'error', message: 'Kolom tidak dikenal' });
  await expect(first).rejects.toThrow('Kolom tidak dikenal');
  expect(progress).toEqual([40]);

  await settle();
  expect(lastWorker().requests[1]).toMatchObject({ type: 'parse', payload: { sheetIndex: 1 } });
  lastWorker().answer({ type: 'parse-result', rows: [['NIS']], sheetNames: ['A', 'B'] });
  expect(await second).toEqual({ rows: [['NIS']], sheetNames: ['A', 'B'] });
  expect(FakeWorker.started).toHaveLength(1);
});

test('a worker that dies settles its request, and the waiting one starts a new worker', async () => {
  const first = generateExcelInWorker(task);
  const second = generateExcelInWorker(task);
  await settle();
  const broken = lastWorker();
  broken.dispatchEvent(new Event('error'));
  await expect(first).rejects.toThrow('Pemrosesan Excel terhenti');
  expect(broken.terminate).toHaveBeenCalled();

  await settle();
  expect(lastWorker()).not.toBe(broken);
  lastWorker().answer({ type: 'result', buffer: new ArrayBuffer(8) });
  expect((await second).size).toBe(8);
});
