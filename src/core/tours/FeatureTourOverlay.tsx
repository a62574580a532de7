/*
 * Shows a guided tour as a spotlight on one element at a time, and a completion card after the
 * last step. The outer component only decides whether a tour is mounted; the inner one holds the
 * step index, the autoplay progress, and whether it is playing or done. Buttons, dots and arrow
 * keys move through `goTo`, and so does the autoplay timer until the last step. Entering a step
 * first runs its own callback and then scrolls to its element. Leaving early calls both of the
 * host's callbacks, finishing only `onComplete`.
 */
import { ArrowRight, PartyPopper, Pause, Play, X } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { useClosableLayer } from '@/ui/layers';
import { Spotlight, scrollToTarget, type Target } from './Spotlight';
import { TourDialog } from './TourDialog';
import type { TourLayout } from './tourLayout';

/**
 * `targetId` is also the React key of the step's dot, so two steps of one tour shouldn't share it.
 */
export interface TourStep extends Target {
  badge?: string;
  title: string;
  description: string;
  icon?: ReactNode;
  /** Runs each time the step becomes the current one, before its element is looked up. */
  onEnterStep?: () => void;
}

/**
 * `outline` colours the spotlight and the pulse of its marker, `strong` the texts, bar and buttons
 * through the accent variables, and `soft` the pale backgrounds behind icons and badges.
 */
const THEMES = {
  amber: { outline: '#f59e0b', strong: '#b45309', soft: '#fef3c7' },
  violet: { outline: '#a78bfa', strong: '#6d28d9', soft: '#ede9fe' },
  indigo: { outline: '#38bdf8', strong: '#4338ca', soft: '#e0e7ff' },
};

interface FeatureTourOverlayProps {
  isOpen: boolean;
  steps: readonly TourStep[];
  onClose: () => void;
  /** Called when the tour is finished, and after `onClose` when it is skipped. */
  onComplete: () => void;
  theme?: keyof typeof THEMES;
  /**
   * Time for one step in milliseconds before the next comes by itself.
   */
  autoPlayMs?: number;
  layout?: TourLayout;
  /** Shown on the button that leaves the tour. */
  closeTitle?: string;
  completionBadge?: string;
  /**
   * Also serves as the label of the completion dialog.
   */
  completionTitle?: string;
  completionDescription?: string;
  completionCtaLabel?: string;
  completionIcon?: ReactNode;
}

const TICK_MS = 60;
/**
 * Wait between entering a step and scrolling to it, so that whatever `onEnterStep` changed on the
 * screen has time to render.
 */
const SETTLE_MS = 65;

/** Walks a user through the parts of a screen, one element at a time. Opening always starts at the first step. */
export function FeatureTourOverlay({ isOpen, ...tour }: FeatureTourOverlayProps) {
  // Closing unmounts the running tour and drops its state, which is why a reopened tour begins at
  // step one. An empty list shows nothing and calls no callback.
  return isOpen && tour.steps.length > 0 ? <RunningTour {...tour} /> : null;
}

function RunningTour({
  steps,
  onClose,
  onComplete,
  theme = 'amber',
  autoPlayMs = 6000,
  layout,
  closeTitle = 'Lewati Panduan',
  completionBadge = 'Panduan Selesai',
  completionTitle,
  completionDescription,
  completionCtaLabel = 'Mulai Gunakan Fitur',
  completionIcon,
}: Omit<FeatureTourOverlayProps, 'isOpen'>) {
  const [index, setIndex] = useState(0);
  const [progress, setProgress] = useState(0);
  const [isPlaying, setPlaying] = useState(true);
  const [isDone, setDone] = useState(false);
  const step = steps[index];
  const isLast = index === steps.length - 1;

  // Going past the last step finishes the tour. Going back from the first keeps the step and only
  // restarts its time.
  const goTo = (next: number) => {
    setProgress(0);
    if (next >= steps.length) setDone(true);
    else if (next >= 0) setIndex(next);
  };
  const skip = () => {
    setDone(false);
    onClose();
    onComplete();
  };
  // This stays in force on the completion card too: closing the layer there runs `skip` and so
  // calls both callbacks, unlike the card's own button.
  useClosableLayer(true, skip);

  // A host may build its list anew on each render; only another step counts as entering it.
  const enter = useEffectEvent((at: number) => steps[at]?.onEnterStep?.());
  const scroll = useEffectEvent((at: number) => steps[at] && scrollToTarget(steps[at]));
  // The order matters, as `onEnterStep` may bring up the element that the scroll looks for. Moving
  // on within the delay cancels the pending scroll, so quick clicks don't scroll to steps already
  // left.
  useEffect(() => {
    if (isDone) return;
    enter(index);
    const timer = setTimeout(() => scroll(index), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [index, isDone]);

  // With 6000 ms a tick adds 60 / 6000 * 100 = 1 point. After 100 ticks the bar is full, and the
  // tick after that moves on, so the full bar is seen for a moment.
  const tick = useEffectEvent(() => {
    if (progress < 100) setProgress(progress + (TICK_MS / autoPlayMs) * 100);
    else if (isLast) setDone(true);
    else goTo(index + 1);
  });
  // The interval doesn't depend on the step or the progress, because `tick` reads their latest
  // values. Pausing stops the interval but keeps the progress, and playing goes on from there.
  useEffect(() => {
    if (!isPlaying || isDone) return;
    const timer = setInterval(() => tick(), TICK_MS);
    return () => clearInterval(timer);
  }, [isPlaying, isDone]);

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    // The listener stays on the window while the completion card shows, where the arrows must not
    // change the step behind it.
    if (isDone) return;
    if (event.key === 'ArrowRight') goTo(index + 1);
    if (event.key === 'ArrowLeft') goTo(index - 1);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKey(event);
    // Before the dialog, which keeps the arrow keys to itself.
    window.addEventListener('keydown', listen, true);
    // The capture flag has to match the one used for adding, or the listener would stay behind.
    return () => window.removeEventListener('keydown', listen, true);
  }, []);

  // The host may pass a shorter list while the tour runs, leaving the index beyond its end. This
  // return must stay below the hooks, which have to run on each render.
  if (!step) return null;
  const { outline, strong, soft } = THEMES[theme];
  // Overriding the accent variables here recolours whatever inside the card uses them, without
  // passing the theme on.
  const colours = {
    '--color-accent': strong,
    '--color-accent-strong': strong,
    '--color-accent-soft': soft,
  } as CSSProperties;

  if (isDone) {
    return (
      <TourDialog
        label={completionTitle}
        layerClass="grid place-items-center bg-ink/80 p-4 backdrop-blur-sm"
        className="w-full max-w-sm animate-rise rounded-panel bg-card p-6 text-center shadow-panel"
        style={colours}
      >
        <span className="mx-auto grid size-14 place-items-center rounded-full bg-accent-soft text-accent">
          {completionIcon ?? <PartyPopper className="size-7 animate-bounce" aria-hidden />}
        </span>
        <span className="mt-4 inline-block rounded-full bg-accent-soft px-3 py-1 font-semibold text-accent text-xs">
          {completionBadge}
        </span>
        <h2 className="mt-2 text-lg">{completionTitle}</h2>
        <p className="mt-2 text-muted text-sm">{completionDescription}</p>
        <Button
          variant="primary"
          wide
          autoFocus
          className="mt-5"
          onClick={() => {
            // Only `onComplete` is called, so the host has to set `isOpen` to false in it;
            // otherwise the last step appears again.
            setDone(false);
            onComplete();
          }}
        >
          {completionCtaLabel}
          <ArrowRight className="size-4.5" aria-hidden />
        </Button>
      </TourDialog>
    );
  }

  // Hovering pauses the autoplay for a mouse only, since a touch also sends enter and leave
  // events. The bar is capped at 100% because the last tick can overshoot: at 7000 ms, 117 ticks
  // add up to about 100.3.
  return (
    <Spotlight
      target={step}
      title={step.title}
      outline={outline}
      layout={layout}
      onBackdropPress={skip}
      marker={
        <span
          className="grid size-6 place-items-center rounded-full font-bold text-white text-xs"
          style={{ background: strong }}
        >
          <span
            className="absolute inset-0 animate-ping rounded-full opacity-60"
            style={{ background: outline }}
            aria-hidden
          />
          <span className="relative">{index + 1}</span>
        </span>
      }
    >
      <section
        style={colours}
        className="overflow-hidden rounded-panel bg-card shadow-panel"
        onPointerEnter={event => event.pointerType === 'mouse' && setPlaying(false)}
        onPointerLeave={event => event.pointerType === 'mouse' && setPlaying(true)}
      >
        <span className="block h-1 bg-accent" style={{ width: `${Math.min(progress, 100)}%` }} aria-hidden />
        <div className="p-4">
          <header className="flex items-start gap-3">
            {step.icon && (
              <span className="grid size-10 shrink-0 place-items-center rounded-card bg-accent-soft text-accent">
                {step.icon}
              </span>
            )}
            <div className="min-w-0 flex-1">
              <p className="font-bold text-accent text-xs uppercase tracking-wide">{step.badge}</p>
              <p className="text-muted text-xs">
                Langkah {index + 1} dari {steps.length}
              </p>
            </div>
            <div className="-mx-2 -mt-1.5 flex shrink-0">
              <IconButton
                icon={isPlaying ? Pause : Play}
                label={isPlaying ? 'Jeda Otomatis' : 'Jalankan Otomatis'}
                onClick={() => setPlaying(!isPlaying)}
              />
              <IconButton icon={X} label="Tutup panduan" title={closeTitle} onClick={skip} />
            </div>
          </header>
          <h2 className="mt-2 text-base" aria-live="polite">
            {step.title}
          </h2>
          <p className="mt-1 text-muted text-sm">{step.description}</p>
          <footer className="mt-4 flex items-center gap-2">
            <div className="flex flex-1 items-center gap-1.5">
              {steps.map((other, at) => (
                <button
                  key={other.targetId}
                  type="button"
                  aria-label={`Ke langkah ${at + 1}`}
                  aria-current={at === index ? 'step' : undefined}
                  onClick={() => goTo(at)}
                  className={cx(
                    'relative h-2 rounded-full after:absolute after:-inset-x-0.75 after:-inset-y-4',
                    at === index ? 'w-5 bg-accent' : 'w-2 bg-edge',
                  )}
                />
              ))}
            </div>
            {index > 0 && (
              <Button size="sm" variant="ghost" onClick={() => goTo(index - 1)}>
                Kembali
              </Button>
            )}
            <Button size="sm" variant="primary" autoFocus onClick={() => goTo(index + 1)}>
              {isLast ? 'Selesai' : 'Lanjut'}
            </Button>
          </footer>
        </div>
      </section>
    </Spotlight>
  );
}
