/*
 * Holds the settings a scan runs on: template, way of identifying the student, question and option
 * counts, and the grid. Each is taken from the exam when the hook first runs and then lives in
 * local state, so a change counts at once without waiting for storage. Setters that touch the
 * paper's form also pass a patch to onUpdateUjianConfig. workingUjian lays the local values over
 * the current exam, for callers that need one consistent object.
 */
import { useMemo, useState } from 'react';
import type { IdentifyMode } from '../engine/attribution';
import { clamp } from '../engine/layout';
import type { GridConfig, TemplateMode } from '../engine/types';
import { setLastTemplateMode } from '../ljk/deviceCopies';
import { type AnswerSheetExam, type ExamChange, gridOf, templateModeOf } from '../ljk/exam';
import { relaidGrid } from './gridShape';

/** What the scanner expects on a sheet. Changes hold from the next frame on; those of the paper's form are stored. */
export function useScanSettings(
  ujian: AnswerSheetExam,
  username: string,
  onUpdateUjianConfig: (change: ExamChange) => void,
) {
  const [templateMode, setTemplateMode] = useState<TemplateMode>(() => templateModeOf(ujian));
  const [identifyMode, setIdentifyMode] = useState<IdentifyMode>(
    templateMode === 'external_grid' ? 'auto_next' : 'qr_auto',
  );
  const [questionCount, setQuestionCount] = useState(ujian.jumlah_soal || 20);
  const [optionCount, setOptionCount] = useState(ujian.opsi_jawaban || 4);
  // Taken once, so a later ujian prop leaves the grid in use as it is; only gridChanges moves it.
  const [opened] = useState(() => gridOf(ujian));
  /** All that was changed here, and only that: the exam's other settings may change on another device meanwhile. */
  const [gridChanges, setGridChanges] = useState<Partial<GridConfig>>({});
  const gridConfig = useMemo<GridConfig>(() => ({ ...opened, ...gridChanges }), [opened, gridChanges]);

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

  // Sends all gridChanges so far, not just the patch. What was set with stores = false, such as
  // enableNisBubbles, therefore goes out with the next stored change.
  function changeGrid(patch: Partial<GridConfig>, stores = true, change: ExamChange = {}) {
    const grid_config = { ...gridChanges, ...patch };
    setGridChanges(grid_config);
    if (stores) onUpdateUjianConfig({ ...change, grid_config });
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
      // qr_auto belongs to tavinelo_qr alone: entering that template forces it, leaving it falls
      // back to auto_next, and other choices survive.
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
      // NaN and 0 become 20, 3 becomes 5 and 140 becomes 100.
      const count = clamp(Math.round(value) || 20, 5, 100);
      setQuestionCount(count);
      changeGrid(relaidGrid(gridConfig, count), true, { jumlah_soal: count });
    },
    applyOptionCount(count: number) {
      setOptionCount(count);
      changeGrid({ optionCount: count }, true, { opsi_jawaban: count });
    },
  };
}

export type ScanSettings = ReturnType<typeof useScanSettings>;
