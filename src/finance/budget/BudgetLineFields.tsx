/*
 * Draws one budget line of the editor, as a grid row on wide screens and as a folding card on
 * narrow ones, with the same fields in both. It keeps no copy of the amounts or names: values come
 * from the line, and each edit goes up through onChange with the line's id, to return as a new
 * line object. That new identity is what makes the memoised component redraw. Its only own state
 * is whether the card is unfolded.
 */
import { ChevronDown, Trash2 } from 'lucide-react';
import { memo, useState } from 'react';
import { AmountField } from '@/ui/AmountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { TextField } from '@/ui/TextField';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { categoryName } from '../cashbook/ledger';
import { type EditorLine, isFaulty } from './editor';

/** The columns of the editor at a desk. */
export const EDITOR_GRID =
  'grid grid-cols-[minmax(0,2fr)_minmax(0,1.6fr)_5.5rem_minmax(0,2fr)_minmax(0,2fr)_11rem_3.5rem] items-center gap-2';

interface BudgetLineFieldsProps {
  line: EditorLine;
  dompet: readonly string[];
  unitKerja: readonly string[];
  /** A save was tried: what is missing says so. */
  isTried: boolean;
  /** Begins unfolded on phones. */
  isFresh: boolean;
  /**
   * Takes only the changed fields; the parent merges them into the line with that key.
   */
  onChange: (key: string, change: Partial<EditorLine>) => void;
  onDelete: (line: EditorLine) => void;
}

/** A stored name that the school's list has lost stays as it is until another is chosen. */
const withOwn = (names: readonly string[], own: string | null) =>
  own && !names.includes(own) ? [...names, own] : names;

/**
 * The handlers and isFresh are left out: the editor makes its handlers anew on each render, which
 * would defeat the memo. A row may therefore hold older handlers, so these must not rely on values
 * captured from one render, such as the list of lines.
 */
const isSame = (a: BudgetLineFieldsProps, b: BudgetLineFieldsProps) =>
  a.line === b.line && a.dompet === b.dompet && a.unitKerja === b.unitKerja && a.isTried === b.isTried;

/** One ceiling: a row at a desk, a card that folds on phones. */
export const BudgetLineFields = memo(function BudgetLineFields(props: BudgetLineFieldsProps) {
  const { line, dompet, unitKerja, isTried, isFresh, onChange, onDelete } = props;
  const isDesktop = useIsDesktop();
  // Read at the first draw only; later changes of isFresh neither fold nor unfold the card.
  const [isOpen, setOpen] = useState(isFresh);
  const isWrong = isTried && isFaulty(line);
  const change = (part: Partial<EditorLine>) => onChange(line.id, part);
  // At a desk the editor's heading row names the columns, so the field carries its name for screen
  // readers only.
  const label = (text: string) => (isDesktop ? { 'aria-label': text } : { label: text });

  // Built once and placed in either layout. An amount of 0 shows as an empty field, and emptying
  // the field stores 0. The data-category wrapper is how the editor finds the input to focus.
  const fields = (
    <>
      <CustomDropdown
        {...label('Sumber Dana')}
        options={withOwn(dompet, line.sumber_dana)}
        value={line.sumber_dana}
        onChange={sumber_dana => change({ sumber_dana })}
      />
      <CustomDropdown
        {...label('Unit Kerja')}
        options={withOwn(unitKerja, line.unit_kerja)}
        value={line.unit_kerja || 'Umum'}
        onChange={unit_kerja => change({ unit_kerja })}
      />
      <TextField
        {...label('Kode Rekening')}
        placeholder="Cth: 5.1"
        value={line.kode_rekening ?? ''}
        onChange={kode_rekening => change({ kode_rekening })}
      />
      <div data-category className="min-w-0">
        <TextField
          {...label('Kategori Utama')}
          placeholder="Cth: Operasional"
          value={line.kategori_utama}
          onChange={kategori_utama => change({ kategori_utama })}
          className={cx(isWrong && !line.kategori_utama.trim() && '[&_input]:border-trouble')}
        />
      </div>
      <TextField
        {...label('Sub Kategori')}
        placeholder="Cth: ATK / -"
        value={line.sub_kategori ?? ''}
        onChange={sub_kategori => change({ sub_kategori })}
      />
      <AmountField
        {...label('Anggaran (Rp)')}
        placeholder="0"
        value={line.anggaran || null}
        onChange={anggaran => change({ anggaran: anggaran ?? 0 })}
        className={cx(
          '[&_input]:text-right [&_input]:tabular-nums',
          isWrong && line.anggaran <= 0 && '[&_input]:border-trouble',
        )}
      />
    </>
  );
  const bin = <IconButton icon={Trash2} label="Hapus" variant="danger" onClick={() => onDelete(line)} />;

  if (isDesktop)
    return (
      <li data-line={line.id} className={EDITOR_GRID}>
        {fields}
        <span className="text-center">{bin}</span>
      </li>
    );
  // The border marks a faulty line even while the card is folded, when its fields are not in the
  // page at all.
  return (
    <li data-line={line.id} className={cx('rounded-card border', isWrong ? 'border-trouble' : 'border-line')}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-13 w-full items-center gap-3 px-3.5 py-2 text-left text-sm"
      >
        <span className="min-w-0 flex-1">
          <span className="line-clamp-2 font-medium">
            {categoryName(line.kategori_utama, line.sub_kategori) || 'Kategori Utama'}
          </span>
          <span className="block truncate text-muted text-xs">
            {line.sumber_dana} • {line.unit_kerja || 'Umum'}
          </span>
        </span>
        <Money value={line.anggaran} />
        <ChevronDown className={cx('size-4 shrink-0 text-muted', isOpen && 'rotate-180')} aria-hidden />
      </button>
      {isOpen && (
        <div className="grid gap-3 border-line border-t px-3.5 py-3.5">
          {fields}
          <span className="text-right">{bin}</span>
        </div>
      )}
    </li>
  );
}, isSame);
