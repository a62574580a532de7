import { useState } from 'react';
import { messageOf } from '../lib/text';
import { dialogService } from './dialogService';
import { tellFailure } from './tellFailure';

/** Tells a failure in a dialog; resolves to whether the work was done. */
async function attempt(work: () => Promise<unknown>, failure: (message: string) => string): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (error) {
    tellFailure(error, 'Gagal', failure(messageOf(error)));
    return false;
  }
}

/** Carries out what was asked for in a row, behind the busy screen, and tells how it ended. */
export async function carryOut<Result>(
  loading: string,
  work: () => Promise<Result>,
  done: string | ((result: Result) => string),
): Promise<boolean> {
  dialogService.loading(loading);
  let text = '';
  const isDone = await attempt(
    async () => {
      const result = await work();
      text = typeof done === 'string' ? done : done(result);
    },
    message => message,
  );
  if (!isDone) return false;
  dialogService.close();
  dialogService.toast('Berhasil!', 'success', text);
  return true;
}

/** For a form: whether it is being saved, and how to save it, once at a time. A failure leaves the form as it is. */
export function useSaving(failure = (message: string) => message) {
  const [isSaving, setSaving] = useState(false);
  async function save(work: () => Promise<unknown>): Promise<boolean> {
    if (isSaving) return false;
    setSaving(true);
    const isDone = await attempt(work, failure);
    setSaving(false);
    return isDone;
  }
  return [isSaving, save] as const;
}
