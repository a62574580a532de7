/*
 * Checks on a faked clock that a success toast waits for the offline warning to end, as both share
 * one slot and the later would replace the earlier.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { dialogService, isStillTrue } from './dialogService';
import { school, useDialogStore } from './dialogStore';

vi.mock('./DialogHost', () => ({ mountDialogHost: () => undefined }));
beforeEach(() => vi.useFakeTimers());

test('that a file may be old is said before the word that it is saved', async () => {
  school.readAnew = async () => 'offline';
  const shown = () => useDialogStore.getState().toast?.title;
  expect(await isStillTrue('Data lama')).toBe(true);
  dialogService.toast('Tersimpan');
  // The warning lasts 3000 ms: still up at 2900, gone at 3100.
  await vi.advanceTimersByTimeAsync(2900);
  expect(shown()).toBe('Tanpa Koneksi');
  await vi.advanceTimersByTimeAsync(200);
  expect(shown()).toBe('Tersimpan');
});
