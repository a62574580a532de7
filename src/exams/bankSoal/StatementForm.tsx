/*
 * Edits a list of true/false statements whose fields may be stored under either of two pairs of
 * names. A card reads `t` and `a` first and falls back to `question` and `isTrue`; an edit writes
 * the field it touches under the short name. Changes go up as functions of the current list.
 */
import { memo } from 'react';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { TextField } from '@/ui/TextField';
import type { Statement } from './content';
import { type FormProps, type ItemProps, ListForm, listOf, Remove, without } from './formParts';

export function StatementForm({ content, onChange }: FormProps<Statement[]>) {
  return (
    <ListForm
      title="Daftar Soal Benar / Salah"
      add="Tambah Pernyataan"
      onAdd={() => onChange(old => [...listOf(old), { t: '', a: true }])}
      empty="Belum ada soal. Klik Tambah Pernyataan atau gunakan AI Generator."
    >
      {listOf<Statement>(content).map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: statements are their numbers
        <StatementCard key={at} item={item} at={at} onChange={onChange} />
      ))}
    </ListForm>
  );
}

const StatementCard = memo(({ item, at, onChange }: ItemProps<Statement, Statement[]>) => {
  // The longer names are split off so that an edit can drop the one it replaces. Typing 'y' into {
  // question: 'x', isTrue: false } gives { isTrue: false, t: 'y' }: the answer keeps its old name
  // until it is chosen anew.
  const { question, isTrue, ...own } = item;
  // Swaps the whole statement, because laying a part over it could not remove an old field name.
  const put = (next: Statement) => onChange(old => old.map((other, place) => (place === at ? next : other)));
  return (
    <li>
      <Card>
        <div className="flex flex-wrap items-end gap-2">
          <TextField
            label={`Pernyataan ${at + 1}`}
            className="min-w-52 flex-1"
            value={own.t ?? question ?? ''}
            onChange={t => put({ ...own, ...(isTrue !== undefined && { isTrue }), t })}
          />
          <CustomDropdown
            label="Jawaban"
            className="w-28"
            options={['Benar', 'Salah']}
            value={(own.a ?? isTrue) ? 'Benar' : 'Salah'}
            onChange={answer =>
              put({ ...own, ...(question !== undefined && { question }), a: answer === 'Benar' })
            }
          />
          <Remove label={`Hapus pernyataan ${at + 1}`} onClick={() => onChange(old => without(old, at))} />
        </div>
      </Card>
    </li>
  );
});
