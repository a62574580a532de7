/*
 * Draws what the dialog store holds, one dialog and one toast at a time, in a React root of its
 * own. A message keeps the typed text itself, while its validation message lives in the store and
 * comes back as a prop. Confirming runs the validator, then preConfirm, and hands the result to
 * the dialog's settle. Cancelling, Escape, the backdrop and the buttons of a toast end in settle
 * as well, so the answer has one shape.
 */
import { Dialog } from '@base-ui/react/dialog';
import { CircleCheck, CircleHelp, CircleX, Info, TriangleAlert } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { controlClass } from '@/ui/Field';
import { isTyping } from '@/ui/hurriedPress';
import { useClosableLayer } from '@/ui/layers';
import type { NoticeTone } from '@/ui/Notice';
import { readNumber } from '@/ui/numbers';
import { hasRefused } from '@/ui/refused';
import { replacing } from '@/ui/replacing';
import { Toast, ToastStack } from '@/ui/Toast';
import { sanitizeHtml } from '../lib/html';
import { messageOf } from '../lib/text';
import { BookLoader } from './BookLoader';
import {
  type DialogIcon,
  type DialogResult,
  type Dismissal,
  type OpenDialog,
  useDialogStore,
} from './dialogStore';

const ICONS: Record<DialogIcon, { Icon: typeof Info; look: string }> = {
  success: { Icon: CircleCheck, look: 'bg-good-soft text-good' },
  error: { Icon: CircleX, look: 'bg-trouble-soft text-trouble' },
  warning: { Icon: TriangleAlert, look: 'bg-attention-soft text-attention' },
  info: { Icon: Info, look: 'bg-info-soft text-info' },
  question: { Icon: CircleHelp, look: 'bg-info-soft text-info' },
};

function RichText({ children }: { children: ReactNode }) {
  if (typeof children !== 'string') return <div className="mt-2 text-muted text-sm">{children}</div>;
  return (
    <div
      className="mt-2 text-muted text-sm"
      // biome-ignore lint/security/noDangerouslySetInnerHtml: rebuilt from the allow-list first
      dangerouslySetInnerHTML={{ __html: sanitizeHtml(children) }}
    />
  );
}

/**
 * The computed key stands last and so overrides one of the three false flags: answer('isDenied',
 * false) gives isDenied true and value false.
 */
const answer = (kind: 'isConfirmed' | 'isDenied', value?: unknown): DialogResult => ({
  isConfirmed: false,
  isDenied: false,
  isDismissed: false,
  value,
  [kind]: true,
});

interface PromptProps {
  dialog: OpenDialog;
  value: string;
  onChange(value: string): void;
}

function Prompt(props: PromptProps) {
  const id = useId();
  const { inputLabel } = props.dialog;
  return (
    <div className="mt-4 text-left">
      {inputLabel && (
        <label htmlFor={id} className="mb-1.5 block font-medium text-sm">
          {inputLabel}
        </label>
      )}
      <PromptControl {...props} id={id} />
    </div>
  );
}

function PromptControl({ dialog, value, onChange, id }: PromptProps & { id: string }) {
  // The caller's inputAttributes are spread last and can replace what stands above them, even
  // value and onChange.
  const shared = {
    id,
    value,
    'aria-label': dialog.inputLabel ? undefined : (dialog.inputPlaceholder ?? dialog.title),
    'aria-invalid': dialog.validationMessage ? (true as const) : undefined,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
    ...dialog.inputAttributes,
  };
  if (dialog.input === 'select') {
    return (
      <select {...shared} className={cx(controlClass, 'h-control')}>
        {dialog.inputPlaceholder && <option value="">{dialog.inputPlaceholder}</option>}
        {Object.entries(dialog.inputOptions ?? {}).map(([key, label]) => (
          <option key={key} value={key}>
            {label}
          </option>
        ))}
      </select>
    );
  }
  if (dialog.input === 'textarea') {
    return (
      <textarea
        {...shared}
        rows={4}
        placeholder={dialog.inputPlaceholder}
        className={cx(controlClass, 'py-2')}
      />
    );
  }
  // type and placeholder come after the spreads, so inputAttributes cannot change them; inputMode
  // comes before and can be overridden.
  return (
    <input
      // A browser's own number field drops the comma of "87,5" where it speaks English.
      inputMode={dialog.input === 'number' ? 'decimal' : undefined}
      {...shared}
      {...replacing}
      type={dialog.input === 'number' ? 'text' : dialog.input}
      placeholder={dialog.inputPlaceholder}
      className={cx(controlClass, 'h-control')}
    />
  );
}

/** What the field shows at first; a list without an empty entry shows one of its choices from the start. */
function firstValue({ input, inputValue = '', inputPlaceholder, inputOptions = {} }: OpenDialog): string {
  // Without this the state would be '' while the browser already shows the first choice. With
  // options { a: 'A', b: 'B' }, no placeholder and no inputValue, '' is no key, so the field
  // starts at 'a'; an empty list gives ''.
  if (input !== 'select' || inputPlaceholder || inputValue in inputOptions) return inputValue;
  return Object.keys(inputOptions)[0] ?? '';
}

function Message({ dialog }: { dialog: OpenDialog }) {
  // Read once: the host keys this component by the dialog's id, so a new validation message keeps
  // the typed text and a new dialog starts afresh.
  const [typed, setTyped] = useState(() => firstValue(dialog));
  // The field goes on showing the typed text; what readNumber cannot read is passed on as typed,
  // so the validator can answer to it.
  const value = dialog.input === 'number' ? String(readNumber(typed) ?? typed) : typed;
  const [isChecking, setChecking] = useState(false);
  const popup = useRef<HTMLDivElement>(null);
  const [cancelButton, confirmButton] = [useRef<HTMLButtonElement>(null), useRef<HTMLButtonElement>(null)];
  const { title, text, html, icon, validationMessage } = dialog;
  // An absent allowOutsideClick counts as allowed. It governs Escape as well as the backdrop, but
  // not the cancel button, which is merely disabled during a check.
  const canDismiss = dialog.allowOutsideClick !== false && !isChecking;
  const dismiss = (reason: Dismissal) =>
    dialog.settle({ isConfirmed: false, isDenied: false, isDismissed: true, dismiss: reason });
  useClosableLayer(
    true,
    () => {
      if (canDismiss) dismiss('esc');
    },
    true,
  );

  async function confirm(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    // currentTarget is set only while the event is being handled, so it must be read before the
    // first await.
    if (isChecking || hasRefused(event.currentTarget as Element)) return;
    setChecking(true);
    // A check can outlast its dialog. The message is written only while the store still holds the
    // same id, and onto the current record, so that other changes made meanwhile stay.
    const patch = (message: string | null) => {
      const current = useDialogStore.getState().dialog;
      if (current?.id === dialog.id)
        useDialogStore.setState({ dialog: { ...current, validationMessage: message } });
    };
    try {
      // The message of the last try must go first: further down, one left in the store counts as a
      // refusal.
      patch(null);
      const problem = dialog.input && (await dialog.inputValidator?.(value));
      if (problem) return patch(problem);
      // preConfirm can refuse in three ways: by returning false, by leaving a validation message
      // in the store, or by throwing. The store is read anew afterwards because dialog is still
      // the record of this render.
      const prepared = await dialog.preConfirm?.(value);
      const isRefused = prepared === false || useDialogStore.getState().dialog?.validationMessage;
      if (isRefused) return;
      // Only null and undefined fall back, so a prepared 0 or '' is kept. Without preConfirm a
      // text field settles with what was typed, and a plain question with true.
      dialog.settle(answer('isConfirmed', prepared ?? (dialog.input ? value : true)));
    } catch (error) {
      patch(messageOf(error));
    } finally {
      setChecking(false);
    }
  }

  /**
   * What cannot be undone takes more than an Enter, and what opens while somebody types, such as an alarm, more than a
   * blank. A long message is still shown from its beginning.
   */
  function focusAnswer() {
    const button = dialog.danger && dialog.showCancelButton ? cancelButton : confirmButton;
    // A field takes the focus even while somebody types elsewhere; without one, typing sends it to
    // the popup itself, where Enter or a blank presses no button.
    const first = dialog.input
      ? popup.current?.querySelector<HTMLElement>('input, textarea, select')
      : (isTyping() ? popup : button).current;
    first?.focus({ preventScroll: !dialog.input });
    // False tells the dialog that the focus is already set; true, as when the confirm button is
    // hidden, leaves the choice to its default.
    return !first;
  }

  // The proposed action stands last, as in every panel: the thumb finds it without reading.
  const buttons = [
    dialog.showCancelButton && (
      <Button key="cancel" ref={cancelButton} disabled={isChecking} onClick={() => dismiss('cancel')}>
        {dialog.cancelButtonText ?? 'Batal'}
      </Button>
    ),
    dialog.showDenyButton && (
      <Button
        key="deny"
        variant="quiet"
        disabled={isChecking}
        onClick={() => dialog.settle(answer('isDenied', false))}
      >
        {dialog.denyButtonText ?? 'Tidak'}
      </Button>
    ),
    dialog.showConfirmButton !== false && (
      <Button
        key="confirm"
        ref={confirmButton}
        type="submit"
        variant={dialog.danger ? 'danger' : 'primary'}
        icon={dialog.confirmIcon}
        busy={isChecking || dialog.isLoading}
      >
        {dialog.confirmButtonText ?? 'OK'}
      </Button>
    ),
  ].filter(Boolean);

  const look = icon && ICONS[icon];
  return (
    <Dialog.Root
      open
      disablePointerDismissal={!canDismiss}
      onOpenChange={(_, details) => {
        // Escape must propagate to reach the layer registered above, which dismisses with 'esc';
        // another reason counts as the backdrop. Each request is then cancelled, since open is
        // fixed: the dialog goes when the store no longer holds it.
        if (details.reason === 'escape-key') details.allowPropagation();
        else if (canDismiss) dismiss('backdrop');
        details.cancel();
      }}
    >
      <Dialog.Portal>
        <Dialog.Backdrop className="fixed inset-0 z-dialog animate-fade bg-ink/45" />
        <Dialog.Viewport className="fixed inset-0 z-dialog grid place-items-center overflow-y-auto p-4">
          <Dialog.Popup
            ref={popup}
            initialFocus={focusAnswer}
            style={{ maxWidth: dialog.width }}
            className="w-full max-w-sm animate-rise rounded-panel bg-card p-6 text-center shadow-panel outline-none"
          >
            <form onSubmit={confirm} noValidate>
              {look && (
                <span className={cx('mx-auto mb-4 grid size-12 place-items-center rounded-full', look.look)}>
                  <look.Icon className="size-6" aria-hidden />
                </span>
              )}
              {title && <Dialog.Title className="text-lg">{title}</Dialog.Title>}
              {text && (
                <Dialog.Description className="mt-2 whitespace-pre-line text-muted text-sm">
                  {text}
                </Dialog.Description>
              )}
              {html && <RichText>{html}</RichText>}
              {dialog.input && <Prompt dialog={dialog} value={typed} onChange={setTyped} />}
              {validationMessage && (
                <p role="alert" className="mt-2 text-left text-sm text-trouble">
                  {validationMessage}
                </p>
              )}
              {buttons.length > 0 && <div className="mt-6 flex flex-wrap gap-2 *:flex-1">{buttons}</div>}
            </form>
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

const TONES: Record<DialogIcon, NoticeTone> = {
  success: 'good',
  error: 'trouble',
  warning: 'attention',
  info: 'info',
  question: 'info',
};

function Report({ toast }: { toast: OpenDialog }) {
  // A toast has a button only if asked for: confirmButtonText 'Buka' alone brings one, neither
  // option brings none, and showConfirmButton false hides it despite the text. A message shows its
  // button unless refused.
  const { confirmButtonText, showConfirmButton = !!confirmButtonText } = toast;
  return (
    <ToastStack centered={toast.position !== 'top-end'} top={toast.top}>
      <Toast
        tone={toast.icon && TONES[toast.icon]}
        title={toast.title}
        text={toast.text}
        action={
          showConfirmButton
            ? { label: confirmButtonText ?? 'OK', onClick: () => toast.settle(answer('isConfirmed', true)) }
            : undefined
        }
        onClose={() =>
          toast.settle({
            isConfirmed: false,
            isDenied: false,
            isDismissed: true,
            dismiss: 'close',
          })
        }
        lifetime={toast.timerProgressBar ? toast.timer : undefined}
      />
    </ToastStack>
  );
}

/** A dialog that only the screen can close: until then neither a tap nor a key reaches what lies beneath. */
function Busy({ caption }: { caption: string }) {
  useClosableLayer(true, () => undefined, true);
  return (
    <Dialog.Root open onOpenChange={(_, details) => details.cancel()}>
      <Dialog.Portal>
        <Dialog.Popup className="fixed inset-0 z-dialog grid place-items-center bg-white/85 outline-none">
          <BookLoader caption={caption} />
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

function DialogHost() {
  const { dialog, toast } = useDialogStore();
  // Loading with didOpen covers the screen; loading without it keeps the message and makes its
  // confirm button busy. The ids as keys give a new dialog or toast fresh state.
  return (
    <>
      {dialog?.isLoading && dialog.didOpen ? (
        <Busy caption={dialog.title || dialog.text || 'Memproses...'} />
      ) : (
        dialog && <Message key={dialog.id} dialog={dialog} />
      )}
      {toast && <Report key={toast.id} toast={toast} />}
    </>
  );
}

/**
 * To be called once: a second call would add another root that draws the same dialogs again.
 * Rendering is scheduled, so the host may not be on the page yet when this returns.
 */
export function mountDialogHost(): void {
  const layer = document.createElement('div');
  document.body.append(layer);
  createRoot(layer).render(<DialogHost />);
}
