import { useQuery } from '@tanstack/react-query';
import { Maximize } from 'lucide-react';
import { useState } from 'react';
import { isDemoSession } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetExam, type AnswerSheetResult, type ExamChange, uniqueNames } from '../ljk/exam';
import { examMarks } from '../ljk/queries';
import { LiveView } from './LiveView';
import { FIRST_LOOK, ReviewFooter, ReviewPanel } from './ReviewPanel';
import { useScanner } from './useScanner';
import { useScanQueue } from './useScanQueue';
import { useScanSettings } from './useScanSettings';

interface LjkLiveScannerModalProps {
  onClose: () => void;
  ujian: AnswerSheetExam;
  students: readonly SheetStudent[];
  existingHasil: readonly AnswerSheetResult[];
  /** Students and results have been read. */
  isKnown: boolean;
  /** Reads them again; null unless that has failed. */
  onRetry: (() => void) | null;
  /** The student to begin with; one with a result opens for correction. */
  startNis: string | null;
  classOptions: readonly string[];
  initialClassFilter: string;
  namaGuru: string;
  usernameGuru: string;
  onUpdateUjianConfig: (change: ExamChange) => void;
  onResultSaved: () => void;
}

/** Corrects a pile of answer sheets with the camera: slide, tone, glance, tap. */
export function LjkLiveScannerModal(props: LjkLiveScannerModalProps) {
  const { ujian, existingHasil: results } = props;
  const [autoLock, setAutoLock] = useState(true);
  const [autoSyncNilai, setAutoSyncNilai] = useState(true);
  const [isFull, setFull] = useState(false);
  const [look, setLook] = useState(FIRST_LOOK);
  const settings = useScanSettings(ujian, props.usernameGuru, props.onUpdateUjianConfig);
  const queue = useScanQueue({ ...props, results, isInOrder: settings.identifyMode === 'auto_next' });
  const marks = examMarks(ujian, uniqueNames([...props.students, ...results].map(({ nis }) => nis)));
  const hasMarks = autoSyncNilai && !isDemoSession();
  // Read ahead: the first sheet needn't wait for them.
  useQuery({ ...marks, enabled: hasMarks });
  const scanner = useScanner({
    ...props,
    results,
    settings,
    queue,
    autoLock,
    autoSyncNilai,
    marks: hasMarks ? marks : null,
  });
  const { review, savedCount } = scanner;
  const { questionCount, optionCount } = settings;

  return (
    <Panel
      open
      onClose={props.onClose}
      size="full"
      flush
      closesByButton
      title={review ? 'Cek & Koreksi Hasil Scan' : 'Scanner LJK Live'}
      note={
        <span className="flex gap-1 whitespace-nowrap tabular-nums">
          {questionCount} Soal <span className="max-sm:hidden">({optionCount} Opsi)</span> •
          <span className="truncate">{ujian.judul}</span>• {savedCount} terscan
        </span>
      }
      tools={
        !review && (
          <Button variant="ghost" icon={Maximize} title="Tampilkan Full Kamera" onClick={() => setFull(true)}>
            Penuh
          </Button>
        )
      }
      footer={review && <ReviewFooter scanner={scanner} autoSyncNilai={autoSyncNilai} />}
    >
      {review && (
        <ReviewPanel
          review={review}
          scanner={scanner}
          settings={settings}
          queue={queue}
          look={look}
          onLook={setLook}
        />
      )}
      {/* Kept while a sheet is looked at: a camera takes a second to start, forty times a minute in all. */}
      <LiveView
        scanner={scanner}
        settings={settings}
        queue={queue}
        isHidden={review !== null}
        isFull={isFull && !review}
        onLeaveFull={() => setFull(false)}
        onClose={props.onClose}
        onRetry={props.onRetry}
        autoLock={autoLock}
        onAutoLock={setAutoLock}
        autoSyncNilai={autoSyncNilai}
        onAutoSyncNilai={setAutoSyncNilai}
      />
    </Panel>
  );
}
