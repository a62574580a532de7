/*
 * Edits the answer key of an exam without holding any of it: the key and the state of the two
 * entry panels both belong to the caller. A tapped letter, a paste, a bank package and the pattern
 * all end in onChange with a function from the old key to the new one. The first three merge into
 * the key, while the pattern replaces it. The bank packages are queried by a component that is
 * mounted only while its panel is open.
 */
import { useQuery } from '@tanstack/react-query';
import { Archive, ClipboardPaste, WandSparkles } from 'lucide-react';
import { memo } from 'react';
import { useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Progress } from '@/ui/Progress';
import { SkeletonList } from '@/ui/Skeleton';
import { TextArea } from '@/ui/TextArea';
import { unsaved } from '@/ui/unsaved';
import { gameTypeLabel } from '../bankSoal/content';
import { getOptionLetters } from '../engine/layout';
import type { OptionLetter } from '../engine/types';
import { type AnswerKey, buildKunciFromBankSoal, patternKey, readPastedKey, usableKey } from './answerKey';
import { LetterCircles } from './LetterCircles';
import { fetchBankSoalKeySources } from './queries';

/** How a key comes in at once. */
export interface KeyEntry {
  /**
   * A single value, so the two panels can't be open together; null closes both.
   */
  open: 'paste' | 'bank' | null;
  /** Pasted, and not applied yet. */
  text: string;
}

interface KeySectionProps {
  idSekolah: string;
  username: string;
  count: number;
  optionCount: number;
  value: AnswerKey;
  /**
   * Takes a change instead of a finished key. A caller that applies it to its latest key loses no
   * letter, even when two changes come from the same render.
   */
  onChange: (change: (key: AnswerKey) => AnswerKey) => void;
  entry: KeyEntry;
  onEntry: (entry: KeyEntry) => void;
}

/** The letters that were pasted; null, with a message, when there are none. */
export function pastedKey(text: string, count: number, optionCount: number): AnswerKey | null {
  // Questions without a readable letter are simply absent from the result, so an object without
  // entries means that nothing could be used.
  const pasted = readPastedKey(text, count, optionCount);
  if (Object.keys(pasted).length > 0) return pasted;
  const letters = getOptionLetters(optionCount).join('/');
  void dialogService.fire(
    'Format Kunci Kosong',
    `Ketik urutan huruf ${letters} (misal: A B C D A...)`,
    'warning',
  );
  // The dialog isn't awaited: the caller has its null while the message is still on screen.
  return null;
}

/** The right answers: tapped in, pasted, taken from the question bank or filled with a pattern. */
export function KeySection({
  idSekolah,
  username,
  count,
  optionCount,
  value,
  onChange,
  entry,
  onEntry,
}: KeySectionProps) {
  const { open, text } = entry;
  const letters = getOptionLetters(optionCount);
  // Counted on what usableKey leaves for the present number of questions and options, not on the
  // raw value. Badge and bar turn to "good" only when this equals count: 38 of 40 still asks for
  // attention.
  const filled = Object.keys(usableKey(value, count, optionCount)).length;
  // Pressing the button of the open panel closes it, the other one switches over. The typed text
  // is carried along, so that closing the panel doesn't throw it away.
  const toggle = (panel: 'paste' | 'bank') => onEntry({ ...entry, open: open === panel ? null : panel });

  function paste() {
    const pasted = pastedKey(text, count, optionCount);
    // pastedKey has already told the teacher why; the panel stays open with the text, ready to be
    // corrected.
    if (!pasted) return;
    // Pasted letters win, and questions the paste doesn't reach keep theirs: 1A 2B 3C with a paste
    // of 1D 2D becomes 1D 2D 3C.
    onChange(key => ({ ...key, ...pasted }));
    // Clearing the text matters as much as closing: text that stays in the entry counts as not
    // applied yet.
    onEntry({ open: null, text: '' });
  }

  function take(title: string, content: unknown) {
    const found = buildKunciFromBankSoal(content, count, optionCount);
    const taken = Object.keys(found).length;
    // The key is untouched and the panel stays open, so another package can be picked straight
    // away.
    if (taken === 0) {
      void dialogService.fire(
        'Tidak Ditemukan',
        'Paket bank soal ini belum memiliki format kunci pilihan ganda A–E.',
        'info',
      );
      return;
    }
    // Merged like a paste: what the package has no letter for keeps the letter it had.
    onChange(key => ({ ...key, ...found }));
    // Unlike after a paste, the text survives here, since it may hold letters that haven't been
    // applied.
    onEntry({ ...entry, open: null });
    // The number is that of the letters found, including those the key already had.
    dialogService.toast(
      'Kunci Diimpor',
      'success',
      `${taken} kunci jawaban berhasil dimuat dari "${title}".`,
    );
  }

  // Questions are numbered from 1 while the array index starts at 0: with a count of 40 the rows
  // read and write the keys 1 to 40. The pattern button ignores the old key and overwrites it
  // without asking.
  return (
    <section id="ljk-kunci" className="border-line border-t pt-4">
      <div className="sticky top-0 z-sticky -mx-4 bg-card px-4 pb-3 sm:-mx-6 sm:px-6">
        <h3 className="flex items-center justify-between gap-3 font-semibold text-sm">
          Kunci Jawaban
          <Badge tone={filled === count ? 'good' : 'attention'}>
            {filled}/{count}
          </Badge>
        </h3>
        <Progress
          bare
          label="Kunci terisi"
          value={filled}
          max={count}
          tone={filled === count ? 'good' : 'accent'}
          className="mt-2"
        />
      </div>
      <div className="mb-3 flex flex-wrap gap-2">
        <Button
          icon={ClipboardPaste}
          aria-expanded={open === 'paste'}
          onClick={() => toggle('paste')}
          className="border-accent text-accent-strong"
        >
          Tempel Cepat
        </Button>
        <Button icon={Archive} aria-expanded={open === 'bank'} onClick={() => toggle('bank')}>
          Bank Soal
        </Button>
        <Button
          variant="ghost"
          icon={WandSparkles}
          onClick={() => onChange(() => patternKey(count, optionCount))}
        >
          Isi Pola Otomatis
        </Button>
      </div>
      {open === 'paste' && (
        <div className="mb-4 rounded-card bg-sunken p-3">
          <TextArea
            label="Tempel deretan huruf jawaban (contoh: A B C D A B C D atau ABCDABCD):"
            placeholder={`Ketik ${count} huruf ${letters.join('')}...`}
            rows={2}
            value={text}
            onChange={text => onEntry({ ...entry, text })}
          />
          <Button variant="primary" className="mt-2" onClick={paste}>
            Terapkan
          </Button>
        </div>
      )}
      {open === 'bank' && <BankSoalSources idSekolah={idSekolah} username={username} onTake={take} />}
      <ul className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
        {Array.from({ length: count }, (_, at) => (
          <KeyRow
            // biome-ignore lint/suspicious/noArrayIndexKey: questions are their numbers
            key={at}
            number={at + 1}
            optionCount={optionCount}
            chosen={value[at + 1]}
            onChange={onChange}
          />
        ))}
      </ul>
    </section>
  );
}

interface KeyRowProps extends Pick<KeySectionProps, 'optionCount' | 'onChange'> {
  /**
   * Both the label of the row and the property of the key that a tap writes.
   */
  number: number;
  chosen: OptionLetter | undefined;
}

/**
 * Memoized because an exam has many rows: after a tap only the row whose letter changed renders
 * again, provided the caller passes the same onChange each time. A new function on each render
 * would undo that. Pressing the chosen letter sets it once more, so a row can't be emptied from
 * here.
 */
const KeyRow = memo(({ number, optionCount, chosen, onChange }: KeyRowProps) => (
  <li className="flex items-center gap-2">
    <span className="w-7 text-right font-semibold text-sm tabular-nums">{number}.</span>
    <LetterCircles
      label={`Kunci soal ${number}`}
      letters={getOptionLetters(optionCount)}
      chosen={chosen}
      onPress={letter => onChange(key => ({ ...key, [number]: letter }))}
    />
  </li>
));

interface BankSoalSourcesProps extends Pick<KeySectionProps, 'idSekolah' | 'username'> {
  /**
   * Content is handed on as unknown; making sense of it is left to buildKunciFromBankSoal in the
   * parent.
   */
  onTake: (title: string, content: unknown) => void;
}

function BankSoalSources({ idSekolah, username, onTake }: BankSoalSourcesProps) {
  const sources = useQuery(fetchBankSoalKeySources(idSekolah, username));
  const user = useSession();
  const navigate = useNavigate();
  // Going to the bank leaves this form, so unsaved work is asked about first; a refusal ends the
  // expression before navigate is reached.
  const openBank = async () => (await unsaved.ask()) && navigate('/bank-soal');
  // The button that leads to the bank appears only for a user whose role may open that path; the
  // packages themselves are listed regardless.
  return (
    <div className="mb-4 rounded-card bg-sunken p-3">
      <p className="mb-2 font-medium text-sm">Pilih Paket dari Bank Soal:</p>
      <AsyncView
        query={sources}
        loading={<SkeletonList rows={2} />}
        errorTitle="Bank soal belum bisa dimuat"
        empty={<p className="text-muted text-sm">Belum ada paket soal tersimpan di sekolah ini.</p>}
      >
        {packages => (
          <ul className="max-h-60 space-y-1.5 overflow-y-auto">
            {packages.map(({ id, title, game_type, content }) => (
              <li key={id}>
                <Button wide className="justify-between text-left" onClick={() => onTake(title, content)}>
                  <span className="truncate">{title}</span>
                  <span className="shrink-0 text-muted text-xs">{gameTypeLabel(game_type)}</span>
                </Button>
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
      {user && mayOpenPath(user, '/bank-soal') && (
        <Button variant="ghost" className="mt-2" onClick={openBank}>
          Buka Bank Soal
        </Button>
      )}
    </div>
  );
}
