import type { KeyboardEvent } from 'react';
import { cx } from '@/ui/cx';
import type { OptionLetter } from '../engine/types';

interface LetterCirclesProps {
  /** The question; read aloud. */
  label: string;
  letters: readonly OptionLetter[];
  chosen: OptionLetter | null | undefined;
  onPress: (letter: OptionLetter) => void;
  /** Of the chosen letter. */
  fill?: string;
  /** Only outlined, so that nobody takes it for the student's answer. */
  right?: OptionLetter | null;
}

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

function walk(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll('button')];
  const at = buttons.indexOf(event.target as HTMLButtonElement);
  const next = buttons[at + (STEPS[event.key] ?? 0)];
  if (!next || next === event.target) return;
  event.preventDefault();
  next.focus();
}

/** The bubbles of a question as they stand on paper. Tab goes from question to question, arrows within one. */
export function LetterCircles({
  label,
  letters,
  chosen,
  onPress,
  fill = 'bg-accent',
  right,
}: LetterCirclesProps) {
  const tabStop = letters.find(letter => letter === chosen) ?? letters[0];
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row by all browsers
    <div role="group" aria-label={label} onKeyDown={walk} className="flex">
      {letters.map(letter => (
        <button
          key={letter}
          type="button"
          aria-pressed={letter === chosen}
          tabIndex={letter === tabStop ? 0 : -1}
          onClick={() => onPress(letter)}
          className="grid size-12 place-items-center outline-offset-[-4px]"
        >
          <span
            className={cx(
              'grid size-10 place-items-center rounded-full border font-semibold text-sm',
              letter === chosen
                ? cx(fill, 'border-transparent text-white')
                : letter === right
                  ? 'border-2 border-good text-good'
                  : 'border-edge/70 text-muted',
            )}
          >
            {letter}
          </span>
        </button>
      ))}
    </div>
  );
}
