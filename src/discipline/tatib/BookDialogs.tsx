/*
 * Maps the one open value to the dialog that is mounted over the book, and null to none. A dialog
 * is mounted only while its name is set, so its state starts anew at each opening.
 */
import { Suspense } from 'react';
import { screen } from '@/core/app/screen';
import type { SessionUser } from '@/core/session/sessionRecord';
import { GateLatenessScanner } from './gate/GateLatenessScanner';
import { IdCardScanDialog } from './IdCardScanDialog';
import type { Paradigm } from './paradigm';
import { StudentDisciplineReport } from './StudentDisciplineReport';

/**
 * The import sits inside a function, so the module is requested when screen calls it, not when the
 * book loads. The Suspense below has no fallback: nothing shows while such a part suspends.
 */
const CetakKelasModal = screen(() => import('./reports/CetakKelasModal'), 'CetakKelasModal');
const LaporanHarianModal = screen(() => import('./reports/LaporanHarianModal'), 'LaporanHarianModal');
const MasterTatibModal = screen(() => import('./rules/MasterTatibModal'), 'MasterTatibModal');

export type OpenDialog = 'gate' | 'card' | 'daily' | 'student' | 'class' | 'rules';

interface BookDialogsProps {
  user: SessionUser;
  paradigm: Paradigm;
  today: string;
  open: OpenDialog | null;
  onClose: () => void;
  onScanned: (text: string) => void;
}

/** What opens over the book, one at a time. */
export function BookDialogs({ user, paradigm, today, open, onClose, onScanned }: BookDialogsProps) {
  // What most of the dialogs need; the card dialog takes no user and gets its props by name.
  const shared = { user, onClose };
  return (
    <Suspense>
      {open === 'gate' && <GateLatenessScanner {...shared} />}
      {open === 'card' && <IdCardScanDialog onClose={onClose} onScanSuccess={onScanned} />}
      {open === 'student' && <StudentDisciplineReport {...shared} />}
      {open === 'daily' && <LaporanHarianModal {...shared} today={today} />}
      {open === 'class' && <CetakKelasModal {...shared} />}
      {open === 'rules' && <MasterTatibModal {...shared} paradigmMode={paradigm} />}
    </Suspense>
  );
}
