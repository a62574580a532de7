import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { tellFailure } from '@/core/app/tellFailure';

/**
 * Asks, does it, and says what has become of it; true when it is done. `work` hears what was typed into the question, and
 * may answer with the words for what came out otherwise.
 */
export async function askAndDo(
  question: DialogOptions,
  work: (answer: string) => Promise<unknown>,
  done: { title: string; text?: string },
): Promise<boolean> {
  const { isConfirmed, value } = await dialogService.fire<string>({
    icon: 'question',
    showCancelButton: true,
    ...question,
  });
  if (!isConfirmed) return false;
  try {
    const outcome = await work(value ?? '');
    dialogService.toast(done.title, 'success', typeof outcome === 'string' ? outcome : done.text);
    return true;
  } catch (error) {
    tellFailure(error, 'Error');
    return false;
  }
}
