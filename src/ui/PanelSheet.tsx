import { Dialog } from '@base-ui/react/dialog';
import { X } from 'lucide-react';
import { useRef, useState } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import { useClosableLayer } from './layers';
import type { PanelProps } from './Panel';
import { hasRefused } from './refused';
import { UnsavedContext, unsaved, useEntered } from './unsaved';

const WIDTH: Record<NonNullable<PanelProps['size']>, string> = {
  sm: 'sm:max-w-md',
  md: 'sm:max-w-xl',
  lg: 'sm:max-w-3xl',
  xl: 'sm:max-w-6xl',
  full: 'h-full max-w-none',
};

/** Not the hidden ones of a photo or a switch: they take no focus, and what is typed would go to the page behind. */
const FIELD = 'input:enabled:not([type="file"], [aria-hidden]), textarea:enabled, [role="combobox"]';

/** What `Panel` draws. */
export function PanelSheet({
  open,
  onClose,
  title,
  note,
  size = 'md',
  tools,
  footer,
  onSubmit,
  dismissible = true,
  closesByButton,
  flush,
  toFill = !!onSubmit,
  toRead,
  children,
}: PanelProps) {
  const close = () => {
    if (dismissible) onClose();
  };
  // Its own buttons say what they do. Escape, the back button and a tap beside it are soon pressed by mistake.
  const [isEntered, notice] = useEntered(open && toFill);
  const [marks] = useState(() => new Set<symbol>());
  const leave = async () => {
    if (dismissible && ((!isEntered() && marks.size === 0) || (await unsaved.ask()))) onClose();
  };
  useClosableLayer(open, () => void leave(), true);

  const popup = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  // On a touch screen focusing a field would raise the keyboard over a panel that nobody has read yet.
  const firstField = () =>
    (!toRead &&
      matchMedia('(pointer: fine)').matches &&
      content.current?.querySelector<HTMLElement>(FIELD)) ||
    popup.current;

  // In a long form the field that is missing lies far from the button that was pressed. A question in front keeps the focus.
  const showMissing = () => {
    if (popup.current?.contains(document.activeElement))
      content.current?.querySelector<HTMLElement>('[aria-invalid]')?.focus();
  };

  const inner = (
    <>
      <div
        ref={content}
        className={cx(
          'min-h-0 flex-1 overflow-y-auto overscroll-contain',
          !flush && 'px-4 pt-1 sm:px-6',
          !flush && !!footer && 'pb-5',
          !footer && size !== 'full' && 'sm:rounded-b-panel',
          // A till fills the window to its edges.
          !footer &&
            !(flush && size === 'full') &&
            'pb-(--page-end) [--page-end:calc(var(--safe-bottom)+1.25rem)] sm:[--page-end:1.5rem]',
        )}
      >
        <UnsavedContext value={marks}>{children}</UnsavedContext>
      </div>
      {footer && (
        <footer className="flex shrink-0 flex-wrap justify-end gap-2 border-line border-t px-4 pt-3 pb-[calc(var(--safe-bottom)+0.75rem)] max-sm:*:flex-auto sm:px-6 sm:pb-3">
          {footer}
        </footer>
      )}
    </>
  );

  return (
    <Dialog.Root
      open={open}
      disablePointerDismissal={!dismissible || closesByButton}
      onOpenChange={(next, details) => {
        if (details.reason === 'escape-key') {
          // Panels that aren't nested in each other would all answer; the layer registry picks the topmost.
          details.cancel();
          if (!closesByButton) details.allowPropagation();
        } else if (details.reason === 'outside-press') {
          details.cancel();
          void leave();
        } else if (!next) close();
      }}
    >
      <Dialog.Portal>
        <Dialog.Backdrop
          // Also above another panel.
          forceRender
          className="fixed inset-0 z-panel bg-ink/45 transition-opacity duration-200 data-ending-style:opacity-0 data-starting-style:opacity-0"
        />
        <Dialog.Viewport
          className={cx(
            'fixed inset-0 z-panel flex items-end justify-center sm:items-center',
            size === 'full' ? 'pt-safe-top' : 'pt-[calc(var(--safe-top)+1.5rem)] sm:p-6',
          )}
        >
          <Dialog.Popup
            ref={popup}
            initialFocus={firstField}
            {...(toFill && notice)}
            className={cx(
              'flex max-h-full w-full flex-col rounded-t-panel bg-card shadow-panel outline-none',
              size === 'full' ? 'sm:rounded-none' : 'sm:rounded-panel',
              'transition-[transform,opacity] duration-200 ease-out',
              'max-sm:data-ending-style:translate-y-full max-sm:data-starting-style:translate-y-full',
              'sm:data-ending-style:scale-[.98] sm:data-starting-style:scale-[.98] sm:data-ending-style:opacity-0 sm:data-starting-style:opacity-0',
              WIDTH[size],
            )}
          >
            <header className="flex shrink-0 items-start gap-3 py-3 pr-2 pl-4 sm:py-4 sm:pr-4 sm:pl-6">
              <div className="min-w-0 flex-1 pt-1.5">
                <Dialog.Title className="text-lg">{title}</Dialog.Title>
                {note && <Dialog.Description className="text-muted text-sm">{note}</Dialog.Description>}
              </div>
              {tools && <div className="flex shrink-0 items-center gap-1">{tools}</div>}
              {dismissible && <Dialog.Close render={<IconButton icon={X} label="Tutup" />} />}
            </header>
            {onSubmit ? (
              <form
                noValidate
                className="flex min-h-0 flex-1 flex-col"
                onSubmit={event => {
                  event.preventDefault();
                  event.stopPropagation();
                  if (hasRefused(event.currentTarget)) return;
                  onSubmit();
                  requestAnimationFrame(showMissing);
                }}
              >
                {inner}
              </form>
            ) : (
              inner
            )}
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
