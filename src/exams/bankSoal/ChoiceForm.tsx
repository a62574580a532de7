import { memo } from 'react';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { ChoiceLetter, ChoiceQuestion } from './content';
import { type FormProps, type ItemProps, ListForm, listOf, Remove, replaced, without } from './formParts';

const LETTERS: ChoiceLetter[] = ['A', 'B', 'C', 'D'];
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

const ChoiceCard = memo(({ item, at, onChange }: ItemProps<ChoiceQuestion, ChoiceQuestion[]>) => {
  const { soal, opsi = NO_OPTIONS, jawaban } = item;
  const change = (part: Partial<ChoiceQuestion>) => onChange(old => replaced(old, at, part));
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
        <div className="order-last grid basis-full gap-2 sm:grid-cols-2">
          {LETTERS.map(letter => (
            <div key={letter} className="flex items-center gap-2">
              {/* As on an answer sheet: the filled letter is the right one. */}
              <button
                type="button"
                aria-label={`${letter} jawaban benar soal ${at + 1}`}
                aria-pressed={letter === jawaban}
                onClick={() => change({ jawaban: letter })}
                className={cx(
                  'grid size-10 shrink-0 place-items-center rounded-full border font-semibold text-sm',
                  letter === jawaban ? 'border-good bg-good text-white' : 'border-edge/70 text-muted',
                )}
              >
                {letter}
              </button>
              <TextField
                aria-label={`Opsi ${letter} soal ${at + 1}`}
                placeholder={`Opsi ${letter}`}
                className={cx('flex-1', letter === jawaban && '[&_input]:border-good [&_input]:bg-good-soft')}
                value={opsi[letter] ?? ''}
                onChange={text => change({ opsi: { ...NO_OPTIONS, ...opsi, [letter]: text } })}
              />
            </div>
          ))}
        </div>
        <Remove label={`Hapus soal ${at + 1}`} onClick={() => onChange(old => without(old, at))} />
      </Card>
    </li>
  );
});
