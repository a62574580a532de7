/*
 * Shows one dimension for the whole class: a sticky strip of buttons picks the dimension, and a
 * numbered list gives each student one cell to mark it in. The pick is the only state held here;
 * marks and project arrive as props, and changes leave through onMark and onNote. Each cell gets
 * its mark by the key built from the student's nis and the picked dimension.
 */
import { useState } from 'react';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { Person } from '@/ui/Person';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { MarkCell } from './MarkCell';
import type { MarksProps } from './MarkGrid';
import { markKey } from './rules/capaian';
import { type DimensionKey, P5_DIMENSIONS } from './rules/reference';

/** One dimension at a time for the whole class: large buttons, and one question in mind for everybody. */
export function MarkList({ students, marks, project, onMark, onNote }: MarksProps) {
  // Lives as long as the list is mounted, so a fresh mount starts at beriman again.
  const [chosen, setChosen] = useState<DimensionKey>('beriman');
  // The assertion relies on P5_DIMENSIONS having an entry for each key that can be chosen, the
  // initial one included. The buttons are drawn from that same list, so a click cannot pick a key
  // outside it.
  const dimension = P5_DIMENSIONS.find(({ key }) => key === chosen)!;
  return (
    <div>
      <div className="sticky -top-4 z-sticky -mx-4 bg-page px-4 pt-[max(0.5rem,var(--safe-top))] pb-2 md:-top-6">
        <ScrollStrip label="Dimensi" current={chosen}>
          {P5_DIMENSIONS.map(({ key, shortLabel, colour }) => (
            <button
              key={key}
              type="button"
              aria-pressed={key === chosen}
              onClick={() => setChosen(key)}
              className={cx(
                'inline-flex min-h-11 items-center gap-2 rounded-full border px-4 font-medium text-sm',
                key === chosen
                  ? 'border-accent bg-accent-soft text-accent-strong'
                  : 'border-edge/70 bg-card text-ink',
              )}
            >
              <span aria-hidden className={cx('size-2.5 rounded-full', colour)} />
              {shortLabel}
            </button>
          ))}
        </ScrollStrip>
      </div>
      <Card flush>
        <ol className="divide-y divide-line">
          {students.map(({ nis, nama }, at) => (
            <li key={nis} className="px-4 pt-3 pb-1.5">
              <Person name={nama} lead={at + 1} note={`NIS: ${nis}`} className="mb-2 gap-2!" />
              <MarkCell
                nis={nis}
                nama={nama}
                dimension={dimension}
                elements={project.target_elemen[chosen]}
                mark={marks[markKey(nis, chosen)]}
                onMark={onMark}
                onNote={onNote}
              />
            </li>
          ))}
        </ol>
      </Card>
    </div>
  );
}
