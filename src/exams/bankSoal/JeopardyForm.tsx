/*
 * Draws an editable board of categories, each with its own list of clues, and holds no state. The
 * outer form turns the content into a list and gives each category a card with its place in that
 * list. Edits leave as functions from the old content to the new, passed to `onChange`; changing a
 * clue first rebuilds the clue list, then the category, then the board.
 */
import { Plus } from 'lucide-react';
import { memo } from 'react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { NumberField } from '@/ui/NumberField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { JeopardyCategory, JeopardyClue } from './content';
import { type FormProps, type ItemProps, ListForm, listOf, Remove, replaced, without } from './formParts';

/**
 * Content that is not an array counts as an empty board, so adding to it starts a list of one
 * category. A new category brings one clue worth 100, which gives its card a row to fill in.
 */
export function JeopardyForm({ content, onChange }: FormProps<JeopardyCategory[]>) {
  return (
    <ListForm
      title="Papan Jeopardy"
      add="Tambah Kategori"
      onAdd={() =>
        onChange(old => [
          ...listOf(old),
          { category: '', questions: [{ value: 100, question: '', answer: '' }] },
        ])
      }
      empty="Belum ada kategori. Klik Tambah Kategori atau gunakan AI Generator."
    >
      {listOf<JeopardyCategory>(content).map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: categories are their places on the board
        <CategoryCard key={at} item={item} at={at} onChange={onChange} />
      ))}
    </ListForm>
  );
}

/**
 * Memoised on its props: an edit keeps the other categories as the same objects, so with a steady
 * `onChange` only the changed card draws again.
 */
const CategoryCard = memo(({ item, at, onChange }: ItemProps<JeopardyCategory, JeopardyCategory[]>) => {
  // A category without a question list shows no clues, and the first one added creates the list.
  // An added clue is worth 100 times its place, up to 500: the third gets 300, the seventh 500.
  const clues = listOf<JeopardyClue>(item.questions);
  // `part` is laid over the category as it stands when the edit runs, so fields it does not name
  // are kept. A question list in `part` replaces the whole list.
  const change = (part: Partial<JeopardyCategory>) => onChange(old => replaced(old, at, part));
  return (
    <li>
      <Card className="flex flex-wrap items-end gap-x-2 gap-y-3">
        <TextField
          label={`Nama Kategori ${at + 1}`}
          className="flex-1"
          value={item.category ?? ''}
          onChange={category => change({ category })}
        />
        <div className="order-last basis-full">
          <ol className="divide-y divide-line border-line border-t">
            {clues.map((clue, place) => {
              const edit = (part: Partial<JeopardyClue>) =>
                change({ questions: replaced(clues, place, part) });
              return (
                // biome-ignore lint/suspicious/noArrayIndexKey: clues are their places in the category
                <li key={place} className="grid gap-2 py-3 sm:grid-cols-[5rem_1fr_1fr_auto]">
                  <NumberField
                    label="Poin"
                    whole
                    value={clue.value ?? 0}
                    onChange={value => edit({ value: value ?? 0 })}
                  />
                  <TextArea
                    label="Pertanyaan"
                    rows={2}
                    value={clue.question ?? ''}
                    onChange={question => edit({ question })}
                  />
                  <TextArea
                    label="Jawaban"
                    rows={2}
                    value={clue.answer ?? ''}
                    onChange={answer => edit({ answer })}
                  />
                  <span className="self-end">
                    <Remove
                      label={`Hapus pertanyaan ${place + 1}`}
                      onClick={() => change({ questions: without(clues, place) })}
                    />
                  </span>
                </li>
              );
            })}
          </ol>
          <Button
            size="sm"
            icon={Plus}
            onClick={() =>
              change({
                questions: [
                  ...clues,
                  { value: Math.min(500, 100 * (clues.length + 1)), question: '', answer: '' },
                ],
              })
            }
          >
            Tambah Pertanyaan di Kategori Ini
          </Button>
        </div>
        <Remove label={`Hapus kategori ${at + 1}`} onClick={() => onChange(old => without(old, at))} />
      </Card>
    </li>
  );
});
