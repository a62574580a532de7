/*
 * Wraps a drawing canvas in a form field and hands its content to the caller as a PNG address. The
 * pad lives in a ref for as long as the control is mounted; the end of a stroke and the wipe
 * button both go through `report`, which updates the placeholder and calls `onChange`. A resize
 * redraws the strokes without reporting, so the caller keeps the picture of the last stroke.
 */
import { Eraser } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import Pad, { type PointGroup } from 'signature_pad';
import { Button } from './Button';
import { cx } from './cx';
import { Field, type FieldProps, useFieldLink } from './Field';

interface SignaturePadProps extends FieldProps {
  /** The signature after each stroke: a PNG without background as a data address; null when it was wiped. */
  onChange: (png: string | null) => void;
  /** The words on the button that wipes it. */
  wipe?: string;
}

/** A signature by finger, pen or mouse, as wide as its form. A new `key` empties it. */
export function SignaturePad({ onChange, wipe, ...field }: SignaturePadProps) {
  return (
    <Field {...field}>
      <PadControl onChange={onChange} wipe={wipe} label={field['aria-label']} disabled={field.disabled} />
    </Field>
  );
}

interface PadControlProps extends Pick<SignaturePadProps, 'onChange' | 'wipe' | 'disabled'> {
  label?: string;
}

function PadControl({ onChange, wipe = 'Ulangi', label, disabled }: PadControlProps) {
  const link = useFieldLink();
  const canvas = useRef<HTMLCanvasElement>(null);
  const pad = useRef<Pad>(null);
  const [isEmpty, setEmpty] = useState(true);

  // An effect event sees the latest `onChange`, so the effect that builds the pad can run once;
  // building it anew on each render would lose the strokes.
  const report = useEffectEvent(() => {
    setEmpty(pad.current!.isEmpty());
    onChange(pad.current!.isEmpty() ? null : canvas.current!.toDataURL('image/png'));
  });

  useEffect(() => {
    const surface = canvas.current!;
    const own = new Pad(surface, { penColor: '#0f172a', minWidth: 0.8, maxWidth: 2.6 });
    pad.current = own;
    own.addEventListener('endStroke', () => report());
    let width = 0;
    // A canvas that changes its size is blank: the strokes are drawn again, smaller where they would be cut off.
    const watcher = new ResizeObserver(() => {
      const next = surface.clientWidth;
      // Zero means the canvas isn't laid out. A change of height alone is ignored too.
      if (next === 0 || next === width) return;
      const strokes = own.toData();
      // The rightmost point decides the scale: strokes reaching 300 on a canvas now 240 wide
      // shrink by 0.8, while at 400 they keep their size. Without strokes this is 0, the division
      // gives Infinity and the factor stays 1.
      const right = Math.max(0, ...strokes.flatMap(({ points }) => points.map(({ x }) => x)));
      width = next;
      const density = Math.max(2, devicePixelRatio);
      surface.width = next * density;
      surface.height = surface.clientHeight * density;
      // Setting the canvas size also resets its transform, so this scale never adds to an earlier
      // one.
      surface.getContext('2d')!.scale(density, density);
      own.fromData(scaleStrokes(strokes, Math.min(1, next / right)));
    });
    watcher.observe(surface);
    return () => {
      watcher.disconnect();
      own.off();
    };
  }, []);

  // Stands after the effect that creates the pad, so the first run already finds it.
  useEffect(() => {
    if (disabled) pad.current?.off();
    else pad.current?.on();
  }, [disabled]);

  return (
    <div className={cx(disabled && 'opacity-50')}>
      <div className="relative">
        <canvas
          {...link}
          ref={canvas}
          aria-label={label ?? 'Bidang tanda tangan'}
          className={cx(
            'block h-41.25 w-full touch-none rounded-control border border-edge bg-white',
            link?.['aria-invalid'] && 'border-trouble',
          )}
        />
        <span
          aria-hidden
          className="pointer-events-none absolute inset-x-6 bottom-[22%] border-line border-b text-center text-faint text-sm"
        >
          {isEmpty && 'Tanda tangan di sini'}
        </span>
      </div>
      <div className="mt-1 flex justify-end">
        <Button
          variant="ghost"
          size="sm"
          icon={Eraser}
          disabled={isEmpty || disabled}
          onClick={() => {
            // Clearing fires no `endStroke`, so the report has to follow by hand.
            pad.current?.clear();
            report();
          }}
        >
          {wipe}
        </Button>
      </div>
    </div>
  );
}

/**
 * Widths shrink along with the points, which keeps the signature's proportions.
 */
const scaleStrokes = (strokes: PointGroup[], by: number): PointGroup[] =>
  strokes.map(stroke => ({
    ...stroke,
    dotSize: stroke.dotSize * by,
    minWidth: stroke.minWidth * by,
    maxWidth: stroke.maxWidth * by,
    points: stroke.points.map(point => ({ ...point, x: point.x * by, y: point.y * by })),
  }));
