/*
 * Offers other reading settings for the sheet under review and has the same picture read again
 * with them. The controls show what the settings object holds and hand each change straight back
 * to it; nothing of them is kept here. No control starts a reading by itself: that is left to the
 * button, so several settings can be changed before one new reading.
 */
import { useState } from 'react';
import { Button } from '@/ui/Button';
import { CountField } from '@/ui/CountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Disclosure } from '@/ui/Disclosure';
import { SegmentedControl } from '@/ui/SegmentedControl';
import type { TemplateMode } from '../engine/types';
import type { Review } from './review';
import type { Scanner } from './useScanner';
import type { ScanSettings } from './useScanSettings';

const SHAPES = ['2×10', '3×10', '4×10', '4×13', '2×25'];

interface RereadProps {
  review: Review;
  scanner: Scanner;
  settings: ScanSettings;
}

/** For a picture that was read wrongly: other settings, another reading. */
export function Reread({ review, scanner, settings }: RereadProps) {
  const { gridConfig, templateMode, questionCount, optionCount } = settings;
  // Corners without a single answer count as unread too. This picks the title, the weight of the
  // button and whether the panel starts open.
  const isUnread = !review.reading.cornersFound || Object.keys(review.answers).length === 0;
  // The start value counts at the first mount alone: a better reading later changes the title but
  // doesn't fold the panel under the teacher's hand.
  const [isOpen, setOpen] = useState(isUnread);
  // Built with the same × as SHAPES, so the Set below can drop the double. A grid of 3×12 isn't in
  // SHAPES and is added at the end, or the dropdown would have no option for its own value.
  const shape = `${gridConfig.columns}×${gridConfig.rowsPerCol}`;
  return (
    <Disclosure
      title={isUnread ? 'LJK belum terbaca?' : 'Hasil kurang pas?'}
      side={
        <span className="text-accent-strong text-sm">{isOpen ? 'Sembunyikan' : 'Ubah & Baca Ulang'}</span>
      }
      open={isOpen}
      onToggle={setOpen}
    >
      <div className="flex flex-wrap items-end gap-2">
        <SegmentedControl<TemplateMode>
          label="Jenis kertas"
          options={[
            { value: 'tavinelo_qr', label: 'TaviNelo' },
            { value: 'external_grid', label: 'LJK Luar' },
          ]}
          value={templateMode}
          onChange={settings.switchTemplateMode}
        />
        <SegmentedControl
          label="Opsi jawaban"
          options={[
            { value: '4', label: 'A–D' },
            { value: '5', label: 'A–E' },
          ]}
          value={String(optionCount)}
          onChange={count => settings.applyOptionCount(Number(count))}
        />
        <CountField
          aria-label="Soal"
          start="Soal"
          className="w-28 [&_input]:pl-14!"
          value={questionCount}
          onChange={settings.applyQuestionCount}
          min={5}
          max={100}
        />
        <CustomDropdown
          aria-label="Susunan kolom LJK"
          className="w-32"
          options={[...new Set([...SHAPES, shape])].map(name => ({ value: name, label: `Grid ${name}` }))}
          value={shape}
          onChange={name => {
            // '4×13' becomes 4 and 13. The separator is the multiplication sign, not the letter x.
            const [columns, rowsPerCol] = name.split('×').map(Number);
            // A part that is zero or no number falls back to 4 columns or 10 rows.
            settings.changeGrid({ columns: columns || 4, rowsPerCol: rowsPerCol || 10 });
          }}
        />
        <Button
          id="ljk-reanalyze-btn"
          variant={isUnread ? 'primary' : 'quiet'}
          busy={scanner.isReading}
          onClick={() => void scanner.readAgain(false)}
        >
          Baca Ulang Foto Ini
        </Button>
      </div>
    </Disclosure>
  );
}
