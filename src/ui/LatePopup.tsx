import { type ComponentProps, cloneElement, type ReactElement, type ReactNode, Suspense } from 'react';
import { type Late, usePopupPart } from './latePart';
import type { usePopup } from './layers';

export type PopupTrigger = ReactElement<ComponentProps<'button'>>;

interface LatePopupProps {
  popup: ReturnType<typeof usePopup>;
  /** The button; it stands alone until the code of what it opens has come. */
  trigger: PopupTrigger;
  part: Late;
  /** The part, with the same button in it. */
  children: ReactNode;
}

/** A button of a page's frame whose menu comes behind the page. An earlier tap opens it once it is here. */
export function LatePopup({ popup, trigger, part, children }: LatePopupProps) {
  const isHere = usePopupPart(part, popup.open);
  if (!isHere) return cloneElement(trigger, { onClick: () => popup.onOpenChange(true) });
  return <Suspense fallback={trigger}>{children}</Suspense>;
}
