/*
 * Edits a single survey question with its ranked answers and their points. Every change passes an
 * updater to onChange: the question field replaces only the question, and the answer rows build a
 * new list that replaces the old one whole.
 */
import { Plus } from 'lucide-react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { NumberField } from '@/ui/NumberField';
import { TextField } from '@/ui/TextField';
import type { Family100 } from './content';
import { type FormProps, listOf, Remove, replaced, without } from './formParts';

/**
 * Limits adding only: at eight answers the button disappears, while a longer list that is already
 * stored is still shown in full.
 */
const MOST_ANSWERS = 8;

export function FamilyForm({ content, onChange }: FormProps<Family100>) {
  // Goes through listOf because content or its answers may be missing; the rows and the length
  // check need a list.
  const answers = listOf<Family100['answers'][number]>(content?.answers);
  // Spreads the current content first, so the question survives a change to the answers. An
  // emptied points field reaches this as 0.
  const change = (next: Family100['answers']) => onChange(old => ({ ...old, answers: next }));
  return (
    <Card>
      <TextField
        label="Pertanyaan Top Survey"
        value={content?.question ?? ''}
        onChange={question => onChange(old => ({ ...old, question }))}
      />
      <h2 className="mt-5 mb-2 font-semibold text-sm">Daftar Jawaban (Max 8)</h2>
      <ol className="space-y-2">
        {answers.map(({ text, points }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: answers are their places on the board
          <li key={at} className="flex gap-2">
            <TextField
              aria-label={`Jawaban ${at + 1}`}
              placeholder="Jawaban..."
              className="flex-1"
              value={text}
              onChange={next => change(replaced(answers, at, { text: next }))}
            />
            <NumberField
              aria-label={`Poin jawaban ${at + 1}`}
              placeholder="Poin"
              whole
              className="w-20"
              value={points ?? 0}
              onChange={next => change(replaced(answers, at, { points: next ?? 0 }))}
            />
            <Remove label={`Hapus jawaban ${at + 1}`} onClick={() => change(without(answers, at))} />
          </li>
        ))}
      </ol>
      {answers.length < MOST_ANSWERS && (
        <Button icon={Plus} className="mt-3" onClick={() => change([...answers, { text: '', points: 0 }])}>
          Tambah Jawaban
        </Button>
      )}
    </Card>
  );
}
