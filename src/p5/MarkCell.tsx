/*
 * Draws the mark of one student in one dimension and reports changes without saving them. With
 * elements there is a row of buttons for each, otherwise a single row for the whole dimension.
 * Both build their change with markCell and send it through onMark; the note button only asks the
 * parent to open the dialog.
 */
import { MessageSquareText } from 'lucide-react';
import { memo } from 'react';
import { cx } from '@/ui/cx';
import { StatusButtons } from '@/ui/StatusButtons';
import type { NotedCell } from './NoteDialog';
import { type CellMark, markCell, NO_MARK, type P5Mark } from './rules/capaian';
import { type Dimension, P5_SCALE } from './rules/reference';

/**
 * Built once for all cells. The button shows just the code, while name carries the code with its
 * meaning.
 */
const OPTIONS = P5_SCALE.map(({ code, name, tone }) => ({
  value: code,
  label: code,
  name: `${code}, ${name}`,
  tone,
}));

/**
 * Stands in for missing elements, so the code below can rely on length and map.
 */
const NO_ELEMENTS: readonly string[] = [];

interface MarkCellProps {
  nis: string;
  nama: string;
  dimension: Dimension;
  /** What is assessed; the dimension as a whole when there are none. */
  elements: readonly string[] | undefined;
  /**
   * Undefined when the map has no entry for this student and dimension; NO_MARK then takes its
   * place.
   */
  mark: P5Mark | undefined;
  onMark: (cell: CellMark) => void;
  onNote: (cell: NotedCell) => void;
  /** In a grid at a desk. */
  compact?: boolean;
}

/** One student in one dimension. A tap draws this cell again and none of the other two hundred. */
export const MarkCell = memo(function MarkCell({
  nis,
  nama,
  dimension,
  elements = NO_ELEMENTS,
  mark = NO_MARK,
  onMark,
  onNote,
  compact,
}: MarkCellProps) {
  const dimensi = dimension.key;
  // Marks per element are looked up by the element's own text, so a reworded element no longer
  // finds its earlier mark.
  return (
    <div className="space-y-1.5">
      {elements.map(element => (
        <div key={element}>
          <p title={element} className={cx('mb-1 line-clamp-2 text-xs', compact && 'min-h-[2lh]')}>
            {element}
          </p>
          <StatusButtons
            label={`${nama}, ${element}`}
            options={OPTIONS}
            value={mark.capaian_detail[element] as (typeof OPTIONS)[number]['value'] | undefined}
            onChange={code => onMark({ nis, dimensi, change: markCell(code, element) })}
            compact={compact}
          />
        </div>
      ))}
      {elements.length === 0 && (
        <div>
          {compact && <p className="mb-1 text-faint text-xs">Asesmen Global Dimensi</p>}
          <StatusButtons
            label={`${nama}, ${dimension.label}`}
            options={OPTIONS}
            value={mark.capaian as (typeof OPTIONS)[number]['value']}
            onChange={code => onMark({ nis, dimensi, change: markCell(code) })}
            compact={compact}
          />
        </div>
      )}
      <button
        type="button"
        title="Tambahkan catatan naratif perkembangan karakter untuk rapor"
        onClick={() => onNote({ nis, nama, dimension })}
        className={cx(
          'inline-flex min-h-7 items-center gap-1.5 rounded-control text-xs hover:text-ink pointer-coarse:min-h-9',
          mark.catatan ? 'font-semibold text-accent-strong' : 'text-muted',
        )}
      >
        {mark.catatan && <MessageSquareText className="size-3.5" />}
        {mark.catatan ? 'Catatan Terisi' : '+ Catatan Naratif'}
      </button>
    </div>
  );
});
