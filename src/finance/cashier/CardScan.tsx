/*
 * Turns a scanned card or a typed number into a chosen student. The code is reduced to a key, the
 * key is looked up within the school, and a single match is handed to onChoose. The camera starts
 * switched off and goes off again after each completed lookup.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { CameraView, type ScanAnswer } from '@/core/scanner/CameraView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { onlyStudentMatching, scannedKey } from './counterQueries';
import type { Customer } from './posting';

/** Opens a student's cart by the card held in front of the camera. */
export function CardScan({
  idSekolah,
  onChoose,
}: {
  idSekolah: string;
  onChoose: (siswa: Customer) => void;
}) {
  const [isOn, setOn] = useState(false);

  async function answer(code: string): Promise<ScanAnswer | undefined> {
    const key = scannedKey(code);
    // A code without a usable key ends here with no answer, and the camera stays on for the next
    // try.
    if (!key) return;
    const student = await onlyStudentMatching(idSekolah, key);
    // Runs for a hit and a miss alike, so the camera is no longer active when the cart or the
    // warning appears.
    setOn(false);
    if (student) onChoose(student);
    else void dialogService.fire('Tidak Ditemukan', `Data "${key}" tidak ditemukan.`, 'warning');
    return { tone: student ? 'good' : 'trouble' };
  }

  return (
    <Card title="Scan Kartu Siswa">
      <CameraView
        viewId="reader-kasir"
        active={isOn}
        onScan={answer}
        showsName={false}
        hearsHandScanner={false}
        codeLabel="Ketik NIS"
        idle={
          <p className="text-muted text-sm">
            <b className="block font-semibold text-ink">Kamera Siap</b>
            Arahkan kartu QR ke kamera
          </p>
        }
        frameClass={cx('w-full', isOn ? 'aspect-[4/3]' : 'h-24 lg:aspect-[4/3] lg:h-auto')}
      />
      <Button wide onClick={() => setOn(!isOn)} className="mt-3">
        {isOn ? 'MATIKAN SCANNER' : 'NYALAKAN SCANNER'}
      </Button>
    </Card>
  );
}
