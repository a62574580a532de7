import { unsaved } from '@/ui/unsaved';
import type { RestsOn } from '../backend/readAnew';
import { hasMissedCode, openNewestVersion } from './chunkRecovery';
import {
  type DialogIcon,
  type DialogOptions,
  type DialogResult,
  type Dismissal,
  DismissReason,
  type OpenDialog,
  school,
  useDialogStore,
} from './dialogStore';

const dismissed = (dismiss: Dismissal): DialogResult => ({
  isConfirmed: false,
  isDenied: false,
  isDismissed: true,
  dismiss,
});

const TOAST = { toast: true, position: 'top-end', timer: 3000 } as const;

let lastId = 0;
let host: Promise<unknown> | undefined;

/** The drawing code loads beside the first page, not in front of it. */
export function preloadDialogs(): Promise<unknown> {
  host ??= import('./DialogHost')
    .then(module => module.mountDialogHost())
    .catch(error => {
      // Tried again by the next dialog.
      host = undefined;
      throw error;
    });
  return host;
}

function patchDialog(patch: Partial<OpenDialog>): void {
  const { dialog } = useDialogStore.getState();
  if (dialog) useDialogStore.setState({ dialog: { ...dialog, ...patch } });
}

function open<Value>(options: DialogOptions): Promise<DialogResult<Value>> {
  const slot = options.toast ? 'toast' : 'dialog';
  useDialogStore.getState()[slot]?.settle(dismissed(DismissReason.close));
  return new Promise(resolve => {
    const id = ++lastId;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const settle = (result: DialogResult) => {
      clearTimeout(timer);
      if (useDialogStore.getState()[slot]?.id === id) useDialogStore.setState({ [slot]: null });
      resolve(result as DialogResult<Value>);
    };
    if (options.timer) timer = setTimeout(() => settle(dismissed(DismissReason.timer)), options.timer);
    useDialogStore.setState({
      [slot]: { ...options, id, isLoading: false, validationMessage: null, settle },
    });
    options.didOpen?.();
    preloadDialogs().catch(() => {
      // Without a connection the drawing code may be missing: the browser's own box still says what happened.
      const isWaiting = useDialogStore.getState()[slot]?.id === id;
      if (!isWaiting || options.toast || useDialogStore.getState().dialog?.isLoading) return;
      const message = [options.title, options.text].filter(Boolean).join('\n\n');
      // A question with a field or a step of its own cannot be answered there.
      let isConfirmed = !options.input && !options.preConfirm;
      if (isConfirmed && options.showCancelButton) isConfirmed = window.confirm(message);
      else window.alert(message);
      settle(
        isConfirmed ? { isConfirmed, isDenied: false, isDismissed: false } : dismissed(DismissReason.cancel),
      );
    });
  });
}

/** That a file may be old: the word that it is saved would cover it at once. */
let warning: Promise<unknown> | undefined;

function fire<Value = unknown>(options: DialogOptions): Promise<DialogResult<Value>>;
function fire<Value = unknown>(title: string, text?: string, icon?: DialogIcon): Promise<DialogResult<Value>>;
async function fire<Value>(first: DialogOptions | string, text?: string, icon?: DialogIcon) {
  const options = typeof first === 'string' ? { title: first, text, icon } : first;
  if (options.icon === 'error' && hasMissedCode()) return offerNewVersion<Value>();
  if (options.toast && warning) await warning;
  // Who agrees agrees to what the screen said when it asked.
  const isBinding = options.danger || options.restsOn;
  const asked = isBinding ? school.look?.(options.restsOn) : undefined;
  const answer = await open<Value>(options);
  if (!answer.isConfirmed || !isBinding || (await isStillTrue(undefined, asked))) return answer;
  return dismissed(DismissReason.close) as DialogResult<Value>;
}

/** A line that answers at once needs no busy screen. */
const QUICK_MS = 400;

/**
 * Whether what the screen says still holds: asked before something goes on paper or to somebody, and before what can't be
 * taken back. If others have changed it meanwhile, the screen shows the newest, its user is told, and presses once more.
 * `withoutLine` is told where nobody can know, and the work goes on.
 */
export async function isStillTrue(withoutLine?: string, restsOn?: RestsOn): Promise<boolean> {
  let isBusy = false;
  const timer = setTimeout(() => {
    isBusy = !dialogService.isVisible();
    if (isBusy) dialogService.loading('Memeriksa Data Terbaru...');
  }, QUICK_MS);
  const found = await school.readAnew(restsOn, withoutLine !== undefined);
  clearTimeout(timer);
  if (isBusy && dialogService.isLoading()) dialogService.close();
  if (found === 'offline' && withoutLine)
    warning = open({ ...TOAST, icon: 'warning', title: 'Tanpa Koneksi', text: withoutLine });
  if (found === 'same' || found === 'offline') return true;
  void open(
    found === 'changed'
      ? {
          icon: 'info',
          title: 'Data Baru Saja Berubah',
          text: 'Ada yang diperbarui sejak halaman ini dibuka. Yang tampil sekarang adalah data terbaru: periksa kembali, lalu ulangi.',
        }
      : {
          icon: 'warning',
          title: 'Data Terbaru Belum Bisa Dimuat',
          text: 'Mungkin server sedang bermasalah, atau data ini baru saja dihapus atau tidak lagi terbuka untuk akun Anda. Muat ulang halaman untuk memeriksanya.',
        },
  );
  return false;
}

/** After a release a button may ask for code that is gone. What is typed stays until its writer agrees to load the new one. */
async function offerNewVersion<Value>() {
  const answer = await open<Value>({
    icon: 'info',
    title: 'Aplikasi Sudah Diperbarui',
    text: 'Bagian ini hanya ada di versi baru. Muat sekarang? Isian yang belum disimpan akan hilang.',
    confirmButtonText: 'Muat Versi Baru',
    showCancelButton: true,
    cancelButtonText: 'Nanti',
  });
  if (answer.isConfirmed) {
    dialogService.loading('Mengambil Versi Terbaru...');
    await openNewestVersion();
  }
  return answer;
}

/** Every message, question, prompt, toast and busy screen of the system. One dialog is shown at a time. */
export const dialogService = {
  fire,
  close: () => useDialogStore.getState().dialog?.settle(dismissed(DismissReason.close)),
  showLoading: () => patchDialog({ isLoading: true }),
  isLoading: () => useDialogStore.getState().dialog?.isLoading ?? false,
  isVisible: () => useDialogStore.getState().dialog !== null,
  update: (options: DialogOptions) => patchDialog(options),
  showValidationMessage: (validationMessage: string) => patchDialog({ validationMessage }),
  DismissReason,
  /** The busy screen with its caption; stays until `close` or the next dialog. */
  loading: (title?: string) => void fire({ title, didOpen: () => dialogService.showLoading() }),
  toast: (title: string, icon: DialogIcon = 'success', text?: string) =>
    void fire({ ...TOAST, title, text, icon }),
};

unsaved.ask = async () => {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Tutup tanpa menyimpan?',
    text: 'Isian Anda belum disimpan dan akan hilang.',
    danger: true,
    restsOn: [],
    confirmButtonText: 'Ya, Tutup',
    showCancelButton: true,
    cancelButtonText: 'Lanjut Mengisi',
  });
  return isConfirmed;
};
