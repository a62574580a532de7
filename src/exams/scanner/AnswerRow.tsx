/*
 * Shows one question of a scanned sheet as a row: a warning sign, the number, the key and the
 * letters to press. Colour and sign tell apart a correct answer, a wrong one, and one that is
 * missing or double. A press is only reported upward with the question number; the row holds no
 * state.
 */
import { CircleAlert, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { cx } from '@/ui/cx';
import { getOptionLetters } from '../engine/layout';
import type { OptionLetter, QuestionDetail } from '../engine/types';
import { LetterCircles } from '../ljk/LetterCircles';

interface AnswerRowProps extends Pick<QuestionDetail, 'selected' | 'keyAnswer' | 'isCorrect'> {
  number: number;
  optionCount: number;
  onPress: (question: number, letter: OptionLetter) => void;
}

/**
 * memo skips a row only if its props are unchanged, so onPress must keep its identity between
 * renders. Since it receives the number, one handler can serve all rows.
 */
export const AnswerRow = memo(
  ({ number, selected, keyAnswer, isCorrect, optionCount, onPress }: AnswerRowProps) => {
    // A doubtful answer leaves no circle chosen. The colours test isCorrect first, so a row marked
    // correct stays green even then.
    const isDoubtful = selected === null || selected === 'DOUBLE';
    const Sign = isDoubtful ? TriangleAlert : CircleAlert;
    return (
      <li
        className={cx(
          'flex h-12 items-center gap-1 rounded-control pl-1.5 text-sm',
          isCorrect
            ? 'text-good'
            : isDoubtful
              ? 'bg-attention-soft text-attention'
              : 'bg-trouble-soft text-trouble',
        )}
      >
        <Sign className={cx('size-4 shrink-0', isCorrect && 'invisible')} aria-hidden />
        <span className="w-6 shrink-0 text-right font-semibold tabular-nums">{number}.</span>
        <span className="w-7 shrink-0 text-muted text-xs">K:{keyAnswer ?? '-'}</span>
        <LetterCircles
          label={`Jawaban soal ${number}`}
          letters={getOptionLetters(optionCount)}
          chosen={isDoubtful ? null : selected}
          right={keyAnswer}
          fill={isCorrect ? 'bg-good' : 'bg-trouble'}
          onPress={letter => onPress(number, letter)}
        />
        {selected === 'DOUBLE' && <span className="sr-only">Jawaban ganda</span>}
      </li>
    );
  },
);
