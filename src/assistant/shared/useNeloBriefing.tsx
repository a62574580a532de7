import { type ComponentProps, Suspense } from 'react';
import { screen } from '@/core/app/screen';
import { useLateOpen } from '../useLateOpen';

const Briefing = screen(
  async () => ({ NeloBriefingModal: (await import('../dialog/NeloBriefingModal')).default }),
  'NeloBriefingModal',
);

type BriefingProps = Omit<ComponentProps<typeof Briefing>, 'isOpen' | 'onClose'>;

/** The day's briefing for a page that has a button for it: `dialog` belongs anywhere in the page. */
export function useNeloBriefing(props: BriefingProps) {
  const { isOpen, isFetching, open, close } = useLateOpen(Briefing);
  const dialog = isOpen && (
    <Suspense>
      <Briefing isOpen onClose={close} {...props} />
    </Suspense>
  );
  return { open, isFetching, dialog };
}
