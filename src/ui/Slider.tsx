import { Slider as Base } from '@base-ui/react/slider';
import type { ReactNode } from 'react';
import { cx } from './cx';

interface SliderProps {
  label: string;
  value: number;
  onChange: (value: number) => void;
  /** Once the thumb is let go: the moment to store the value. */
  onDone?: (value: number) => void;
  min?: number;
  max?: number;
  step?: number;
  /** At the right of the label; the number by default. */
  figure?: ReactNode;
  disabled?: boolean;
  className?: string;
}

/** A value within a range, set by feel while its effect is in sight. */
export function Slider({
  label,
  value,
  onChange,
  onDone,
  min = 0,
  max = 100,
  step = 1,
  figure = value,
  disabled,
  className,
}: SliderProps) {
  return (
    <Base.Root
      value={value}
      onValueChange={onChange}
      onValueCommitted={onDone}
      min={min}
      max={max}
      step={step}
      disabled={disabled}
      className={cx('data-disabled:opacity-50', className)}
    >
      <div className="flex justify-between gap-3 text-sm">
        <Base.Label>{label}</Base.Label>
        <span className="text-muted tabular-nums">{figure}</span>
      </div>
      {/* High enough for a thumb, thin to look at. */}
      <Base.Control className="flex h-control touch-none select-none items-center">
        <Base.Track className="h-1.5 w-full rounded-full bg-ink/10">
          <Base.Indicator className="rounded-full bg-accent" />
          <Base.Thumb
            aria-label={label}
            className="size-5 rounded-full border border-edge bg-card shadow-float has-focus-visible:outline-2 has-focus-visible:outline-accent"
          />
        </Base.Track>
      </Base.Control>
    </Base.Root>
  );
}
