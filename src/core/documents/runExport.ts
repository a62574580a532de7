import { dialogService } from '../app/dialogService';
import { messageOf } from '../lib/text';

interface Export<Result> {
  /** Caption of the busy screen. */
  loading: string;
  build(showProgress: (percent: number) => void): Promise<Result>;
  /** Hands the result on, once the busy screen is gone. False when that was refused. */
  deliver(result: Result): unknown;
  failure: { title: string; text: string };
}

/**
 * Makes a file behind the busy screen and hands it on. The busy screen never outlives the work, and a failure ends in
 * a dialog: `failure.text` followed by its message. Resolves to whether all went well.
 */
export async function runExport<Result>({
  loading,
  build,
  deliver,
  failure,
}: Export<Result>): Promise<boolean> {
  dialogService.loading(loading);
  try {
    const result = await build(percent =>
      dialogService.update({ title: `${loading} ${Math.round(percent)}%` }),
    );
    dialogService.close();
    return (await deliver(result)) !== false;
  } catch (error) {
    console.error(failure.text, error);
    void dialogService.fire({ title: failure.title, text: failure.text + messageOf(error), icon: 'error' });
    return false;
  }
}
