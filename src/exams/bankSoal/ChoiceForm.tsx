/*
 * Edits a list of multiple-choice questions, each with four options and one right letter. The form
 * keeps no copy of its own: cards draw what they are given and send updaters through onChange,
 * which work on the content as it is then. Questions are known by their position, so that index
 * addresses both edits and removals.
 */
import { memo, useId } from 'react';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { ChoiceLetter, ChoiceQuestion } from './content';
import { type FormProps, type ItemProps, ListForm, listOf, Remove, replaced, without } from './formParts';

/**
 * The position in this list sets where each option stands in the grid.
 */
const LETTERS: ChoiceLetter[] = ['A', 'B', 'C', 'D'];
/**
 * Shared by new questions and by those without options. Edits spread it into a new object and must
 * never write to it, or one question's text would show up in others.
 */
const NO_OPTIONS = { A: '', B: '', C: '', D: '' };

export function ChoiceForm({ content, onChange }: FormProps<ChoiceQuestion[]>) {
  return (
    <ListForm
      title="Daftar Soal Pilihan Ganda"
      add="Tambah Soal"
      onAdd={() => onChange(old => [...listOf(old), { soal: '', opsi: NO_OPTIONS, jawaban: 'A' }])}
      empty="Belum ada soal. Klik Tambah Soal atau gunakan AI Generator."
    >
      {listOf<ChoiceQuestion>(content).map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: questions are their numbers
        <ChoiceCard key={at} item={item} at={at} onChange={onChange} />
      ))}
    </ListForm>
  );
}

/**
 * Memo skips cards whose props are unchanged. That is why the card gets onChange and its index
 * rather than a closure made for each question, which would differ on every render.
 */
const ChoiceCard = memo(({ item, at, onChange }: ItemProps<ChoiceQuestion, ChoiceQuestion[]>) => {
  const { soal, opsi = NO_OPTIONS, jawaban } = item;
  // Groups the four radio buttons of one card. With a shared name, marking an answer in one
  // question would clear it in another.
  const name = useId();
  const change = (part: Partial<ChoiceQuestion>) => onChange(old => replaced(old, at, part));
  // Order numbers interleave the two lists again: option B, at place 1, has its letter at 2 and
  // its text at 3, so each letter stands before its text.
  return (
    <li>
      <Card className="flex flex-wrap items-end gap-x-2 gap-y-3">
        <TextArea
          label={`Pertanyaan ${at + 1}`}
          rows={2}
          className="flex-1"
          value={soal ?? ''}
          onChange={next => change({ soal: next })}
        />
        {/* Tab goes from text to text; the letters, which a typed blank would press, come behind them. */}
        <div className="order-last grid basis-full grid-cols-[auto_1fr] items-center gap-2 sm:grid-cols-[auto_1fr_auto_1fr]">
          {LETTERS.map((letter, place) => (
            <div key={letter} style={{ order: 2 * place + 1 }}>
              <TextField
                aria-label={`Opsi ${letter} soal ${at + 1}`}
                placeholder={`Opsi ${letter}`}
                className={cx(letter === jawaban && '[&_input]:border-good [&_input]:bg-good-soft')}
                value={opsi[letter] ?? ''}
                onChange={text => change({ opsi: { ...NO_OPTIONS, ...opsi, [letter]: text } })}
              />
            </div>
          ))}
          {LETTERS.map((letter, place) => (
            // As on an answer sheet: the filled letter is the right one.
            <label
              key={letter}
              style={{ order: 2 * place }}
              className={cx(
                'relative grid size-10 place-items-center rounded-full border font-semibold text-sm',
                'has-focus-visible:outline-2 has-focus-visible:outline-accent has-focus-visible:outline-offset-2',
                letter === jawaban ? 'border-good bg-good text-white' : 'border-edge/70 text-muted',
              )}
            >
              <input
                type="radio"
                name={name}
                aria-label={`${letter} jawaban benar soal ${at + 1}`}
                className="absolute inset-0 size-full appearance-none opacity-0"
                checked={letter === jawaban}
                onChange={() => change({ jawaban: letter })}
              />
              {letter}
            </label>
          ))}
        </div>
        <Remove label={`Hapus soal ${at + 1}`} onClick={() => onChange(old => without(old, at))} />
      </Card>
    </li>
  );
});
