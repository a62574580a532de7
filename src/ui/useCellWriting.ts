import type { ClipboardEvent, FocusEvent, FormEvent, KeyboardEvent, MouseEvent, RefObject } from 'react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { readBlock, readPasted, showCell, typeCell } from './cellText';
import type { MatrixCell, MatrixColumn, Place } from './MatrixRow';
import { cellBelow, cellBeside, cellFrom } from './matrixMoves';
import { readNumber } from './numbers';
import { deselect } from './replacing';

export interface MatrixEdit<Row> {
  row: Row;
  column: MatrixColumn<Row>;
  /** Empty when the cell was cleared. */
  text: string;
  number: number | null;
}

const isField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && 'cell' in target.dataset;

/** What is typed next takes the place of it all. */
const isWhole = ({ selectionStart, selectionEnd, value }: HTMLInputElement) =>
  selectionStart === 0 && selectionEnd === value.length;

interface Writing<Row> {
  frame: RefObject<HTMLDivElement | null>;
  rows: readonly Row[];
  places: readonly Place<Row>[];
  placeOf: (inside: Element) => { x: number; y: number };
  /** Makes a cell a field, for as long as it is the last one entered. */
  hold: (cell: Element) => void;
  /** Keys look for the next cell in the table itself: one that isn't drawn yet would send them to another row. */
  drawAll: () => void;
  cellOf: (row: Row, column: MatrixColumn<Row>) => MatrixCell | null;
  onEdit?: (edits: MatrixEdit<Row>[]) => void;
}

/**
 * What keys, taps and the clipboard do in a `Matrix`. The handlers belong to its table, one set for all cells: two thousand
 * fields with their own would take as long to draw again.
 */
export function useCellWriting<Row>({
  frame,
  rows,
  places,
  placeOf,
  hold,
  drawAll,
  cellOf,
  onEdit,
}: Writing<Row>) {
  const before = useRef({ entered: '', typed: '', isClicked: false });
  const [note, setNote] = useState('');

  const write = (field: HTMLInputElement, text: string) => {
    field.value = text;
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertReplacementText' }));
  };
  /** Shows a newer value as the old one stood there: selected, unless somebody is typing. */
  const refresh = (field: HTMLInputElement, text: string) => {
    if (field.value === text) return;
    const isEntered = document.activeElement === field;
    const number = readNumber(text);
    // "8," stays alone while somebody is on the way to "8,5".
    if (isEntered && number !== null && readNumber(field.value) === number) return;
    const isSelected = isEntered && isWhole(field);
    field.value = text;
    if (isEntered) before.current.typed = text;
    if (!isSelected) return;
    before.current.entered = text;
    field.select();
  };
  const go = (cell: HTMLTableCellElement | undefined) => {
    if (cell && !cell.querySelector('input')) flushSync(() => hold(cell));
    cell?.querySelector('input')?.focus({ preventScroll: true });
  };

  function markHead(x: number | null) {
    for (const head of frame.current!.querySelectorAll('thead [data-here]'))
      head.removeAttribute('data-here');
    if (x !== null) frame.current!.querySelector(`thead [data-column="${x}"]`)?.setAttribute('data-here', '');
  }

  function enter({ target }: FocusEvent) {
    if (!isField(target)) return;
    hold(target);
    before.current = { entered: target.value, typed: target.value, isClicked: false };
    // Once written to, a field follows `refresh` alone: a new default would show by itself, and nothing selected.
    target.value = before.current.entered;
    target.select();
    // Scrolled clear of the head, whose height the titles decide.
    frame.current!.style.scrollPaddingTop = `${frame.current!.querySelector('thead')!.offsetHeight}px`;
    target.closest('td')!.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    markHead(placeOf(target).x);
  }

  function leave({ target }: FocusEvent) {
    if (!isField(target)) return;
    // What the screen refused, or an unfinished number, gives way to the value that counts.
    const { x, y } = placeOf(target);
    const { column } = places[x]!;
    refresh(target, showCell(column.kind, cellOf(rows[y]!, column)?.value ?? null));
    markHead(null);
  }

  function input(event: FormEvent) {
    const { target } = event;
    if (!isField(target)) return;
    const { x, y } = placeOf(target);
    const { column } = places[x]!;
    const edit = (event.nativeEvent as InputEvent).inputType;
    const typed = typeCell(target, {
      kind: column.kind!,
      letters: column.letters,
      before: before.current.typed,
      edit,
    });
    before.current.typed = target.value;
    if (note) setNote('');
    if (typed) onEdit?.([{ row: rows[y]!, column, ...typed }]);
  }

  function press(event: KeyboardEvent) {
    const { target, key } = event;
    if (!isField(target) || event.nativeEvent.isComposing || event.ctrlKey || event.metaKey || event.altKey)
      return;
    const { column } = places[placeOf(target).x]!;
    if (/^(Enter|Tab|Arrow)/.test(key)) drawAll();
    if (key === 'Enter') go(event.shiftKey ? cellFrom(target, -1, 0) : cellBelow(target));
    else if (key === 'ArrowDown') go(cellFrom(target, 1, 0));
    else if (key === 'ArrowUp') go(cellFrom(target, -1, 0));
    else if (key === 'ArrowRight' && isWhole(target) && !event.shiftKey) go(cellFrom(target, 0, 1));
    else if (key === 'ArrowLeft' && isWhole(target) && !event.shiftKey) go(cellFrom(target, 0, -1));
    else if (key === 'Tab') {
      const next = cellBeside(target, event.shiftKey ? -1 : 1);
      if (!next) return;
      go(next);
    } else if (key === 'Escape') {
      if (target.value !== before.current.entered) write(target, before.current.entered);
      target.select();
    } else if (key === ' ' && column.kind === 'letter') nextLetter(target, column);
    else return;
    event.preventDefault();
  }

  function nextLetter(field: HTMLInputElement, { letters = [] }: MatrixColumn<Row>) {
    write(field, letters[(letters.indexOf(field.value) + 1) % letters.length] ?? '');
  }

  function paste(event: ClipboardEvent) {
    const { target } = event;
    if (!isField(target)) return;
    const block = readBlock(event.clipboardData.getData('text/plain'));
    if (block.length === 0 || (block.length === 1 && block[0]!.length === 1)) return;
    event.preventDefault();
    const { x, y } = placeOf(target);
    const edits: MatrixEdit<Row>[] = [];
    const refused: string[] = [];
    for (const [down, line] of block.entries()) {
      for (const [across, raw] of line.entries()) {
        const [row, place] = [rows[y + down], places[x + across]];
        const kind = place?.column.kind;
        const isOpen = row !== undefined && kind && !cellOf(row, place.column)?.locked;
        const read = isOpen ? readPasted(kind, raw, place.column.letters) : null;
        if (read) edits.push({ row: row!, column: place!.column, ...read });
        else if (raw.trim()) refused.push(raw.trim());
      }
    }
    if (edits.length > 0) onEdit?.(edits);
    setNote(
      refused.length === 0
        ? ''
        : `${edits.length} sel ditempel. ${refused.length} dilewati karena tidak cocok dengan selnya: ${refused.slice(0, 3).join(', ')}${refused.length > 3 ? ', …' : ''}`,
    );
  }

  function pressLetter(letter: string) {
    const field = document.activeElement;
    if (!isField(field) || !frame.current!.contains(field)) return;
    write(field, letter);
    drawAll();
    go(cellBelow(field));
  }

  return {
    /** What a paste has left out. */
    note,
    pressLetter,
    refresh,
    handlers: {
      onFocus: enter,
      onBlur: leave,
      onInput: input,
      onKeyDown: press,
      onPaste: paste,
      onMouseDown: (event: MouseEvent) => {
        // Where the focus was before the first click, typing still replaces; the second one sets the cursor.
        if (event.target !== document.activeElement || !isField(event.target)) return;
        if (before.current.isClicked) deselect(event.target);
        else event.preventDefault();
      },
      onClick: ({ target }: MouseEvent) => {
        const cell = (target as Element).closest<HTMLTableCellElement>('[data-open]');
        if (cell) go(cell);
        before.current.isClicked = true;
      },
    },
  };
}
