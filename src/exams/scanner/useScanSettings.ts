import { useMemo, useState } from 'react';
import type { IdentifyMode } from '../engine/attribution';
import { clamp } from '../engine/layout';
import type { GridConfig, TemplateMode } from '../engine/types';
import { setLastTemplateMode } from '../ljk/deviceCopies';
import { type AnswerSheetExam, gridOf, templateModeOf } from '../ljk/exam';
import { relaidGrid } from './gridShape';

export type ExamPatch = Partial<
  Pick<AnswerSheetExam, 'template_mode' | 'jumlah_soal' | 'opsi_jawaban' | 'grid_config'>
>;

/** What the scanner expects on a sheet. Changes hold from the next frame on; those of the paper's form are stored. */
export function useScanSettings(
  ujian: AnswerSheetExam,
  username: string,
  onUpdateUjianConfig: (patch: ExamPatch) => void,
) {
  const [templateMode, setTemplateMode] = useState<TemplateMode>(() => templateModeOf(ujian));
  const [identifyMode, setIdentifyMode] = useState<IdentifyMode>(
    templateMode === 'external_grid' ? 'auto_next' : 'qr_auto',
  );
  const [questionCount, setQuestionCount] = useState(ujian.jumlah_soal || 20);
  const [optionCount, setOptionCount] = useState(ujian.opsi_jawaban || 4);
  const [gridConfig, setGridConfig] = useState<GridConfig>(() => gridOf(ujian));

  const workingUjian = useMemo<AnswerSheetExam>(
    () => ({
      ...ujian,
      template_mode: templateMode,
      jumlah_soal: questionCount,
      opsi_jawaban: optionCount,
      grid_config: { ...(ujian.grid_config as object | null), ...gridConfig, optionCount },
    }),
    [ujian, templateMode, questionCount, optionCount, gridConfig],
  );

  /** The classes that sit the exam lie in the same record. */
  const stored = (grid: GridConfig) => ({ ...(ujian.grid_config as object | null), ...grid });

  function changeGrid(patch: Partial<GridConfig>, stores = true) {
    const grid = { ...gridConfig, ...patch };
    setGridConfig(grid);
    if (stores) onUpdateUjianConfig({ grid_config: stored(grid) });
  }

  return {
    templateMode,
    identifyMode,
    questionCount,
    optionCount,
    gridConfig,
    workingUjian,
    changeGrid,
    switchTemplateMode(mode: TemplateMode) {
      setTemplateMode(mode);
      setIdentifyMode(current =>
        mode === 'tavinelo_qr' ? 'qr_auto' : current === 'qr_auto' ? 'auto_next' : current,
      );
      setLastTemplateMode(mode, username);
      onUpdateUjianConfig({ template_mode: mode });
    },
    chooseIdentifyMode(mode: IdentifyMode) {
      setIdentifyMode(mode);
      if (mode === 'nis_bubbles') changeGrid({ enableNisBubbles: true }, false);
    },
    applyQuestionCount(value: number) {
      const count = clamp(Math.round(value) || 20, 5, 100);
      const grid = relaidGrid(gridConfig, count);
      setQuestionCount(count);
      setGridConfig(grid);
      onUpdateUjianConfig({ jumlah_soal: count, grid_config: stored(grid) });
    },
    applyOptionCount(count: number) {
      const grid = { ...gridConfig, optionCount: count };
      setOptionCount(count);
      setGridConfig(grid);
      onUpdateUjianConfig({ opsi_jawaban: count, grid_config: stored(grid) });
    },
  };
}

export type ScanSettings = ReturnType<typeof useScanSettings>;
