import { memo, type ReactNode, Suspense } from 'react';
import { latePart, usePopupPart } from './latePart';
import { useClosableLayer } from './layers';

export interface PanelProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  /** One line under the title. */
  note?: ReactNode;
  /** `full` takes the whole window: a till, a grade book. */
  size?: 'sm' | 'md' | 'lg' | 'xl' | 'full';
  /** In the head, beside the closing button: print, a choice that holds for the whole panel. */
  tools?: ReactNode;
  /** Buttons, the primary one last; they stay in sight while the content scrolls. */
  footer?: ReactNode;
  /**
   * Makes the panel a form, so that Enter and a `type="submit"` button in the footer send it, and what was entered
   * isn't thrown away without a question.
   */
  onSubmit?: () => void;
  /** False while something must not be interrupted: neither Escape, the back button nor a tap outside closes it. */
  dismissible?: boolean;
  /** A stray tap outside or Escape closes nothing; the closing button and the phone's back button do. */
  closesByButton?: boolean;
  /** Content to the edges, for tables and lists. */
  flush?: boolean;
  /** Filled in like a form, but with several buttons that each store it in their way. */
  toFill?: boolean;
  /** Opens to be read: none of its fields takes the focus. */
  toRead?: boolean;
  children: ReactNode;
}

const Sheet = latePart(() => import('./PanelSheet'), 'PanelSheet');

/** Until the code is here, Escape and the back button take the opening back. */
function Coming({ open, onClose }: PanelProps) {
  useClosableLayer(open, onClose, true);
  return null;
}

/**
 * A dialog on desktops, a sheet from the bottom on phones. Covers the page and gives the focus back when it closes.
 * While it is closed, the page around it is drawn without it.
 */
export const Panel = memo(
  (props: PanelProps) => {
    const isHere = usePopupPart(Sheet, props.open);
    return (
      isHere && (
        <Suspense fallback={<Coming {...props} />}>
          <Sheet {...props} />
        </Suspense>
      )
    );
  },
  (last, next) => !last.open && !next.open,
);
