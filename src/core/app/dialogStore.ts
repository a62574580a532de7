import type { ReactNode } from 'react';
import { create } from 'zustand';
import type { Icon } from '@/ui/icon';
import type { look, ReadAnew, RestsOn } from '../backend/readAnew';

export type DialogIcon = 'success' | 'error' | 'warning' | 'info' | 'question';

export const DismissReason = {
  cancel: 'cancel',
  backdrop: 'backdrop',
  esc: 'esc',
  close: 'close',
  timer: 'timer',
} as const;
export type Dismissal = (typeof DismissReason)[keyof typeof DismissReason];

export interface DialogOptions {
  title?: string;
  text?: string;
  /** Rich text, sanitised before it is shown, or elements. */
  html?: ReactNode;
  icon?: DialogIcon;
  /** In pixels, for documents and tables; messages keep their own. */
  width?: number;
  confirmButtonText?: string;
  confirmIcon?: Icon;
  /** The confirm button carries out something that cannot be undone. */
  danger?: boolean;
  /**
   * What the answer to a danger rests on, where that isn't all in sight: nothing (`[]`) where the school's records are
   * left alone, or where what follows says itself what it was decided on, as `deleteRow` does. Any other question holds
   * only if it says so here.
   */
  restsOn?: RestsOn;
  showConfirmButton?: boolean;
  showCancelButton?: boolean;
  cancelButtonText?: string;
  showDenyButton?: boolean;
  denyButtonText?: string;
  input?: 'text' | 'textarea' | 'select' | 'number' | 'password';
  inputLabel?: string;
  inputPlaceholder?: string;
  inputValue?: string;
  inputOptions?: Record<string, string>;
  inputAttributes?: Record<string, string>;
  inputValidator?: (value: string) => string | null | undefined | Promise<string | null | undefined>;
  /** Runs before the dialog closes; its result becomes the value. False, or a validation message, keeps it open. */
  preConfirm?: (value: string) => unknown;
  toast?: boolean;
  position?: 'top' | 'top-end';
  /** Pixels from the top, for a toast whose usual place is that of buttons. */
  top?: number;
  timer?: number;
  timerProgressBar?: boolean;
  allowOutsideClick?: boolean;
  /** Runs once the dialog is open; one that calls `showLoading` makes it the loading screen. */
  didOpen?: () => void;
}

export interface DialogResult<Value = unknown> {
  isConfirmed: boolean;
  isDenied: boolean;
  isDismissed: boolean;
  value?: Value;
  dismiss?: Dismissal;
}

export interface OpenDialog extends DialogOptions {
  id: number;
  isLoading: boolean;
  validationMessage: string | null;
  settle(result: DialogResult): void;
}

interface DialogState {
  dialog: OpenDialog | null;
  toast: OpenDialog | null;
}

export const useDialogStore = create<DialogState>()(() => ({ dialog: null, toast: null }));

/** Asks the school again. The sign-in page has dialogs as well, and nothing to read: whoever brings the queries sets it. */
export const school: { readAnew: ReadAnew; look?: typeof look } = { readAnew: async () => 'same' };
