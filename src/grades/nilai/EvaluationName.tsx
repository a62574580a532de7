/*
 * Lets the user type the name of an evaluation or pick one from a row of pills. It keeps no state:
 * the text, the names in use and the hidden ones belong to the caller, and a press on a pill only
 * reports the name, so the field changes when a new `value` comes back.
 */
import { Eye, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { TextField } from '@/ui/TextField';

interface EvaluationNameProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /** The name is written, as far as the field can tell. */
  onDone?: () => void;
  /**
   * `offered` is drawn in the order given, and each name is its own React key, so the list must
   * not hold one twice. The button that brings hidden names back appears only while `hiddenCount`
   * is above zero.
   */
  names: {
    offered: readonly string[];
    hideEvaluation: (name: string) => void;
    hiddenCount: number;
    showHidden: () => void;
  };
  onPick: (name: string) => void;
  hint?: ReactNode;
}

/** The name of an evaluation, typed or taken from those in use. */
export function EvaluationName({ label, value, onChange, onDone, names, onPick, hint }: EvaluationNameProps) {
  // A pill is marked when it equals the trimmed text exactly: "UTS " marks "UTS", "uts" doesn't.
  // Enter calls `onDone` without leaving the field, so the later blur calls it again for the same
  // text, and the caller must bear that.
  return (
    <div>
      <TextField
        label={label}
        placeholder="Ketik Baru..."
        autoComplete="off"
        preset
        value={value}
        onChange={onChange}
        onBlur={onDone}
        onKeyDown={event => event.key === 'Enter' && onDone?.()}
        hint={hint}
      />
      <div className="mt-2.5 flex gap-1.5 max-sm:-mx-4 max-sm:overflow-x-auto max-sm:px-4 max-sm:[scrollbar-width:none] sm:flex-wrap">
        {names.offered.map(name => (
          <span
            key={name}
            className={cx(
              'inline-flex shrink-0 items-center rounded-full border text-sm transition-colors',
              name === value.trim()
                ? 'border-accent bg-accent-soft text-accent-strong'
                : 'border-edge/70 bg-card hover:border-edge',
            )}
          >
            <button
              type="button"
              aria-pressed={name === value.trim()}
              onClick={() => onPick(name)}
              className="min-h-8 rounded-full pl-3 font-medium pointer-coarse:min-h-10"
            >
              {name}
            </button>
            <button
              type="button"
              aria-label={`Sembunyikan ${name}`}
              onClick={() => names.hideEvaluation(name)}
              className="grid h-8 w-7 place-items-center rounded-full text-faint hover:text-ink pointer-coarse:h-10 pointer-coarse:w-9"
            >
              <X className="size-3.5" />
            </button>
          </span>
        ))}
        {names.hiddenCount > 0 && (
          <Button size="sm" variant="ghost" icon={Eye} onClick={names.showHidden}>
            Tampilkan lagi ({names.hiddenCount})
          </Button>
        )}
      </div>
    </div>
  );
}
