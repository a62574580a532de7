import { OVERTAKEN } from '../lib/changes';
import { messageOf } from '../lib/text';
import { dialogService } from './dialogService';

/** Says why something was not done. That a colleague was faster is nobody's error. */
export function tellFailure(error: unknown, title = 'Gagal', text = messageOf(error)): void {
  const isOvertaken = (error as { hint?: unknown } | null)?.hint === OVERTAKEN;
  void dialogService.fire(isOvertaken ? OVERTAKEN : title, text, isOvertaken ? 'warning' : 'error');
}
