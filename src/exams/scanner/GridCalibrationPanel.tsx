import { useState } from 'react';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { CountField } from '@/ui/CountField';
import { Disclosure } from '@/ui/Disclosure';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Slider } from '@/ui/Slider';
import { Switch } from '@/ui/Switch';
import { ToggleChip } from '@/ui/ToggleChip';
import { DEFAULT_GRID_CONFIG } from '../engine/layout';
import { questionMap } from './gridShape';
import type { ScanSettings } from './useScanSettings';

const COUNTS = [10, 20, 25, 40, 50];

/** How many questions and options the sheets have. */
export function CountSection({ settings }: { settings: ScanSettings }) {
  const { questionCount, optionCount, applyQuestionCount, applyOptionCount } = settings;
  return (
    <div className="space-y-3">
      <CountField
        label="Jumlah Soal"
        value={questionCount}
        onChange={applyQuestionCount}
        min={5}
        max={100}
        empty={20}
      />
      <div className="flex flex-wrap gap-1.5">
        {COUNTS.map(count => (
          <ToggleChip
            key={count}
            pressed={count === questionCount}
            onChange={() => applyQuestionCount(count)}
          >
            {count}
          </ToggleChip>
        ))}
      </div>
      <SegmentedControl
        label="Opsi Jawaban"
        wide
        options={[
          { value: '4', label: 'A–D (4)' },
          { value: '5', label: 'A–E (5)' },
        ]}
        value={String(optionCount)}
        onChange={count => applyOptionCount(Number(count))}
      />
    </div>
  );
}

const SHAPES = [
  { label: '2×10', columns: 2, rowsPerCol: 10 },
  { label: '3×10', columns: 3, rowsPerCol: 10 },
  { label: '4×10 (40 No.)', columns: 4, rowsPerCol: 10 },
  { label: '4×13 (Format 50 No.)', columns: 4, rowsPerCol: 13 },
  { label: '2×25', columns: 2, rowsPerCol: 25 },
];
const THRESHOLDS = [
  { label: 'Tipis (12%)', threshold: 0.12 },
  { label: 'Normal (16%)', threshold: 0.16 },
  { label: 'Tebal (22%)', threshold: 0.22 },
];
const FRAME = [
  { field: 'roiLeft', label: 'Posisi Kiri ROI', min: 0.02, max: 0.4 },
  { field: 'roiTop', label: 'Posisi Atas ROI', min: 0.02, max: 0.45 },
  { field: 'roiWidth', label: 'Lebar ROI', min: 0.3, max: 0.94 },
  { field: 'roiHeight', label: 'Tinggi ROI', min: 0.3, max: 0.92 },
] as const;

const percent = (share: number) => `${Math.round(share * 100)}%`;
const heading = 'mb-2 flex justify-between gap-3 font-semibold text-sm';

/** How the answers are arranged, how dark a mark has to be, and where the picture shows them. */
export function CalibrationDetails({ settings }: { settings: ScanSettings }) {
  const { gridConfig, questionCount, changeGrid } = settings;
  const { columns, rowsPerCol, threshold } = gridConfig;
  const [isAreaOpen, setAreaOpen] = useState(false);
  const map = questionMap(gridConfig, questionCount);
  return (
    <div className="mt-4 space-y-5">
      <Switch
        label="Deteksi Pintar (Auto-Grid & Miring)"
        hint="Otomatis menemukan kotak jawaban meski miring ±17° atau berbayang."
        checked={gridConfig.smartDetect}
        onChange={smartDetect => changeGrid({ smartDetect }, false)}
      />
      <section>
        <h3 className={heading}>
          Susunan Kolom LJK
          <span className="font-normal text-muted">
            {columns} Kolom × {rowsPerCol} Baris
          </span>
        </h3>
        <div className="flex flex-wrap gap-1.5">
          {SHAPES.map(({ label, ...shape }) => (
            <ToggleChip
              key={label}
              pressed={shape.columns === columns && shape.rowsPerCol === rowsPerCol}
              onChange={() => changeGrid(shape)}
            >
              {label}
            </ToggleChip>
          ))}
        </div>
        <div className="mt-3 grid grid-cols-2 gap-2">
          <CountField
            label="Jumlah Kolom"
            value={columns}
            onChange={next => changeGrid({ columns: next, rowsPerCol: Math.ceil(questionCount / next) })}
            min={1}
            max={5}
          />
          <CountField
            label="Soal / Kolom"
            value={rowsPerCol}
            onChange={next => changeGrid({ rowsPerCol: next })}
            min={1}
            max={50}
          />
        </div>
        <p className={map.isShort ? 'mt-2 font-semibold text-attention text-sm' : 'mt-2 text-sm'}>
          {map.heading}{' '}
          {map.isShort && (
            <Button size="sm" onClick={() => changeGrid({ rowsPerCol: map.fittingRows })}>
              Sesuaikan
            </Button>
          )}
        </p>
        <p className="text-muted text-sm tabular-nums">{map.columns}</p>
      </section>
      <section>
        <h3 className={heading}>
          Sensitivitas Arsiran <span className="font-normal text-muted">{percent(threshold)}</span>
        </h3>
        <div className="flex flex-wrap gap-1.5">
          {THRESHOLDS.map(({ label, threshold: value }) => (
            <ToggleChip
              key={label}
              pressed={Math.abs(threshold - value) < 0.015}
              onChange={() => changeGrid({ threshold: value })}
            >
              {label}
            </ToggleChip>
          ))}
        </div>
        <Slider
          label="Sensitivitas"
          min={0.1}
          max={0.45}
          step={0.02}
          value={threshold}
          figure={percent(threshold)}
          onChange={value => changeGrid({ threshold: value }, false)}
          className="mt-2"
        />
      </section>
      <Disclosure title="Penyesuaian Area Manual (Lanjutan)" open={isAreaOpen} onToggle={setAreaOpen}>
        <Button
          size="sm"
          onClick={() => {
            const { roiLeft, roiTop, roiWidth, roiHeight } = DEFAULT_GRID_CONFIG;
            changeGrid({ roiLeft, roiTop, roiWidth, roiHeight, smartDetect: true }, false);
          }}
        >
          Reset Area Frame Standar
        </Button>
        {FRAME.map(({ field, label, min, max }) => (
          <Slider
            key={field}
            label={label}
            min={min}
            max={max}
            step={0.02}
            value={gridConfig[field]}
            figure={percent(gridConfig[field])}
            onChange={value => changeGrid({ [field]: value }, false)}
          />
        ))}
        <Checkbox
          label="Aktifkan Pembacaan Bulatan NIS"
          checked={gridConfig.enableNisBubbles}
          onChange={enableNisBubbles => changeGrid({ enableNisBubbles }, false)}
        />
      </Disclosure>
    </div>
  );
}
