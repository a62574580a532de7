import { Camera } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { cx } from '@/ui/cx';
import { noticeIcons } from '@/ui/Notice';
import { Spinner } from '@/ui/Spinner';
import { type CameraRefusal, NoCamera } from './NoCamera';
import { playSuccessChime, playWarningBuzz, triggerHaptic, unlockSound } from './signals';
import { useAwakeScreen, useIsShown } from './useCameraLife';
import { useHandScanner } from './useHandScanner';
import { type ScannerOptions, useTaviScanner } from './useTaviScanner';

const FRAME_MS = 600;
const AFTER_TAP_MS = 100;

/** What a screen says to a code: heard, felt, seen in the corner of the eye, and read. */
export interface ScanAnswer {
  /** "attention" is for what needs no hurry, such as a card that was read before. */
  tone: 'good' | 'attention' | 'trouble';
  /** Who or what was read. Without it the last name stays. */
  name?: ReactNode;
  detail?: ReactNode;
  /** At the right of the name, such as "+5 Poin". */
  figure?: ReactNode;
}

interface CameraViewProps
  extends Pick<ScannerOptions, 'mode' | 'cooldownMs' | 'renewsCooldown' | 'resolution'> {
  /** Answers each code, at once or when the answer is known. Left out, the screen reads the pictures itself. */
  onScan?: (code: string) => ScanAnswer | undefined | Promise<ScanAnswer | undefined>;
  /** The running picture, for screens that read it themselves; null once it has stopped. */
  onVideo?: (video: HTMLVideoElement | null) => void;
  /** Takes a photo that is uploaded for want of a camera; left out, a code is looked for on it. */
  onPhoto?: (photo: File) => void;
  /** False: the camera is off, and `idle` stands in its place. */
  active?: boolean;
  idle?: ReactNode;
  /** Where the name will stand, until there is one. */
  hint?: ReactNode;
  /** False: the screen itself says what was read. */
  showsName?: boolean;
  /** What is typed for want of a camera. */
  codeLabel?: string;
  /** False where another part of the screen takes what a hand scanner types. */
  hearsHandScanner?: boolean;
  /** Own words for a camera that is missing or refused. */
  refusal?: CameraRefusal;
  /** The id of the element that holds the picture. */
  viewId?: string;
  /** Size and shape of the picture in place of the usual square; `[&_video]:object-contain` shows it whole. */
  frameClass?: string;
  className?: string;
  /** Drawn over the picture. */
  children?: ReactNode;
}

const FRAME = { good: 'border-good', attention: 'border-attention', trouble: 'border-trouble' };
const SURFACE = {
  good: 'bg-good-soft text-good',
  attention: 'bg-attention-soft text-attention',
  trouble: 'bg-trouble-soft text-trouble',
};

/**
 * The camera of every screen that scans, in a page or a panel. It runs only while it can be seen. Without a camera the
 * code can be typed or photographed, and a hand scanner may be used beside it.
 */
export function CameraView({
  onScan,
  onVideo,
  onPhoto,
  active = true,
  idle,
  hint,
  showsName = true,
  codeLabel = 'Ketik kode',
  hearsHandScanner = true,
  refusal,
  viewId,
  frameClass = 'aspect-square h-[clamp(280px,38dvh,340px)]',
  className,
  children,
  ...options
}: CameraViewProps) {
  const box = useRef<HTMLDivElement>(null);
  const ownId = useId();
  const id = viewId ?? ownId;
  const isOn = useIsShown(box) && active;

  const [named, setNamed] = useState<ScanAnswer | null>(null);
  const [frame, setFrame] = useState<{ tone: ScanAnswer['tone'] } | null>(null);
  useEffect(() => {
    const timer = frame ? setTimeout(() => setFrame(null), FRAME_MS) : undefined;
    return () => clearTimeout(timer);
  }, [frame]);

  function show(answer: ScanAnswer | undefined) {
    if (!answer) return;
    const isGood = answer.tone === 'good';
    (isGood ? playSuccessChime : playWarningBuzz)();
    triggerHaptic(isGood ? 'success' : 'warning');
    setFrame({ tone: answer.tone });
    if (answer.name) setNamed(answer);
  }

  const scanner = useTaviScanner({
    ...options,
    decodes: Boolean(onScan),
    autoStartElementId: isOn ? id : undefined,
    onScan: code => {
      const answer = onScan?.(code);
      if (!(answer instanceof Promise)) return show(answer);
      answer.then(show).catch(error => {
        console.error('A scanned code got no answer', error);
        show({ tone: 'trouble' });
      });
    },
  });
  const { takeCode, resetCooldown, video } = scanner;
  useHandScanner(isOn && hearsHandScanner && Boolean(onScan), takeCode);
  useAwakeScreen(scanner.isScanning);

  const handOut = useEffectEvent((picture: HTMLVideoElement | null) => onVideo?.(picture));
  useEffect(() => {
    if (!video) return;
    handOut(video);
    return () => handOut(null);
  }, [video]);

  useEffect(() => {
    // Opening the sound can take a second, and whoever tapped must see the camera's place before.
    const timer = setTimeout(unlockSound, AFTER_TAP_MS);
    window.addEventListener('pointerdown', unlockSound);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('pointerdown', unlockSound);
    };
  }, []);

  return (
    <div className={className}>
      <div
        ref={box}
        className={cx('relative mx-auto max-w-full overflow-hidden rounded-card bg-sunken', frameClass)}
      >
        <div id={id} className="size-full" />
        {scanner.isScanning && (
          <>
            {onScan && (
              <span
                aria-hidden
                className="pointer-events-none absolute inset-5 rounded-card border-2 border-white/80"
              />
            )}
            {children}
          </>
        )}
        {!active && <div className="absolute inset-0 grid place-items-center p-4 text-center">{idle}</div>}
        {isOn && scanner.hasCamera && !scanner.isScanning && (
          <output className="absolute inset-0 flex items-center justify-center gap-2 text-muted text-sm">
            <Spinner className="size-5" />
            Menyalakan kamera…
          </output>
        )}
        {active && !scanner.hasCamera && (
          <NoCamera
            reason={scanner.errorMessage}
            refusal={refusal}
            codeLabel={onScan && codeLabel}
            onCode={code => {
              // Whoever types a code again means it.
              resetCooldown(code);
              takeCode(code);
            }}
            onPhoto={onPhoto}
            onRetry={() => void scanner.startScanner(id)}
          />
        )}
        {frame && (
          <span
            aria-hidden
            className={cx('pointer-events-none absolute inset-0 rounded-card border-4', FRAME[frame.tone])}
          />
        )}
      </div>
      {showsName && <ReadName answer={named} hint={hint} />}
    </div>
  );
}

/** The last name in letters for an arm's length. Its room is there from the start, or the list below would jump. */
function ReadName({ answer, hint }: { answer: ScanAnswer | null; hint: ReactNode }) {
  const Sign = answer ? noticeIcons[answer.tone] : Camera;
  return (
    <output
      className={cx(
        'mt-3 flex min-h-24 items-center gap-3 rounded-card px-3.5 py-2',
        answer ? SURFACE[answer.tone] : 'justify-center text-muted',
      )}
    >
      <Sign className="size-6 shrink-0" aria-hidden />
      {answer ? (
        <span className="min-w-0 flex-1">
          <span className="line-clamp-2 font-semibold text-ink text-lg">{answer.name}</span>
          {answer.detail && <span className="block text-ink/75 text-sm tabular-nums">{answer.detail}</span>}
        </span>
      ) : (
        <span className="text-balance text-sm">{hint ?? 'Posisikan kode di dalam kotak'}</span>
      )}
      {answer?.figure && <span className="shrink-0 font-semibold tabular-nums">{answer.figure}</span>}
    </output>
  );
}
