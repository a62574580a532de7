/*
 * Shows which student's sheet is expected next and lets the teacher pick another by class, by name
 * or by single steps. The bar keeps no state: it draws what the queue holds and passes each choice
 * to the queue's own methods. The class filter appears only when there are several classes, and
 * its choice decides how the names are labelled.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { ALL_CLASSES } from '../ljk/roster';
import type { ScanQueue } from './useScanQueue';

interface StudentBarProps {
  queue: ScanQueue;
  /** The sheets say themselves whose they are: then the bar steps back. */
  isQuiet: boolean;
  /** Beside a phone's lying picture: the name has a line of its own. */
  isNarrow: boolean;
}

/** Whose sheet is expected, and the way to another one. */
export function StudentBar({ queue, isQuiet, isNarrow }: StudentBarProps) {
  // The index counts from zero and the display from one: index 2 among 30 students reads 3/30. A
  // student found in savedByNis gets a tick behind the name.
  const { queueClasses, queueStudents, classFilter, currentIndex, targetStudent, savedByNis } = queue;
  // The class stands behind each name only while several classes are listed together; once one is
  // chosen it would be the same everywhere.
  const isMixed = queueClasses.length > 1 && classFilter === ALL_CLASSES;
  // Without students the counter reads 0/0 instead of 1/0, and the name list and both arrows are
  // switched off, as there is nobody to go to.
  const isEmpty = queueStudents.length === 0;
  return (
    <div className={cx('flex items-center gap-1.5', isNarrow && 'flex-wrap')}>
      {queueClasses.length > 1 && (
        <CustomDropdown
          aria-label="Filter kelas di antrean scan"
          className="w-21 shrink-0 sm:w-32"
          options={[
            { value: ALL_CLASSES, label: 'Semua' },
            ...queueClasses.map(name => ({ value: name, label: name })),
          ]}
          value={classFilter}
          onChange={queue.selectClassFilter}
        />
      )}
      {/* The names carry their numbers: where there is little room they do alone. */}
      <span
        className={cx('shrink-0 text-xs tabular-nums opacity-75', queueClasses.length > 1 && 'max-sm:hidden')}
      >
        {isQuiet ? 'Target' : `${isEmpty ? 0 : currentIndex + 1}/${queueStudents.length}`}
      </span>
      <CustomDropdown
        aria-label="Pilih target siswa"
        className={cx(
          'min-w-0 flex-1',
          isNarrow && 'order-last basis-full',
          isQuiet ? 'opacity-75' : '[&_button]:font-semibold',
        )}
        placeholder={
          isEmpty ? '-- Tanpa daftar siswa --' : queue.isKnown ? 'Sesuai lembar' : 'Memuat hasil scan...'
        }
        disabled={isEmpty}
        options={queueStudents.map(({ nis, nama, kelas }, at) => ({
          value: nis,
          label: `${at + 1}. ${nama}${isMixed ? ` [${kelas}]` : ''} (${nis}) ${savedByNis.has(nis) ? '✓' : ''}`,
        }))}
        value={targetStudent?.nis ?? null}
        onChange={queue.choose}
      />
      <span className="flex shrink-0">
        <IconButton
          icon={ChevronLeft}
          label="Siswa Sebelumnya"
          className="text-current"
          disabled={isEmpty}
          onClick={() => queue.step(-1)}
        />
        <IconButton
          icon={ChevronRight}
          label="Siswa Berikutnya"
          className="text-current"
          disabled={isEmpty}
          onClick={() => queue.step(1)}
        />
      </span>
    </div>
  );
}
