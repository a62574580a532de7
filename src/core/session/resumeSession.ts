import { dialogService } from '../app/dialogService';
import { type DialogResult, DismissReason, useDialogStore } from '../app/dialogStore';
import { storedSession, supabase } from '../backend/client';
import { isNetworkError } from '../backend/filters';
import { LINE_LOST } from './accountRecord';

async function resume(email: string, password: string): Promise<boolean> {
  const { error } = await supabase.auth.signInWithPassword({ email, password });
  if (error) dialogService.showValidationMessage(isNetworkError(error) ? LINE_LOST : 'Kata sandi salah.');
  return !error;
}

/** Until the message is read that has taken the question's place. */
const untilRead = () =>
  new Promise<void>(resolve => {
    const look = () => {
      if (useDialogStore.getState().dialog) return;
      stop();
      resolve();
    };
    const stop = useDialogStore.subscribe(look);
    look();
  });

/**
 * Asks for the password over the open page when the school has ended the session of somebody who is typing there: the
 * sign-in page would throw the form away. Resolves to whether the same person goes on.
 */
export async function resumeSession(email: string): Promise<boolean> {
  while (!storedSession()) {
    const { isConfirmed, dismiss }: DialogResult = await dialogService.fire({
      icon: 'warning',
      title: 'Sesi Berakhir',
      text: 'Masukkan kata sandi Anda untuk melanjutkan. Isian di halaman ini tetap ada.',
      input: 'password',
      inputLabel: 'Kata Sandi',
      inputAttributes: { autoComplete: 'current-password' },
      allowOutsideClick: false,
      confirmButtonText: 'Lanjutkan',
      showCancelButton: true,
      cancelButtonText: 'Keluar',
      preConfirm: password => resume(email, password),
    });
    if (isConfirmed) return true;
    if (dismiss === DismissReason.cancel) return false;
    await untilRead();
  }
  return true;
}
