import { Camera, FlaskConical, ImageUp } from 'lucide-react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import type { Scanner } from './useScanner';

interface CaptureButtonsProps {
  scanner: Scanner;
  /** A rail for the right thumb, beside a phone's wide picture. */
  isColumn: boolean;
  onPhoto: () => void;
  onSimulate: () => void;
}

export function CaptureButtons({ scanner, isColumn, onPhoto, onSimulate }: CaptureButtonsProps) {
  const { video, isReading } = scanner;
  return (
    <div
      className={cx(
        'flex gap-2 *:whitespace-nowrap',
        isColumn ? 'flex-col items-stretch' : '*:flex-1 *:px-2',
      )}
    >
      <Button
        variant="primary"
        icon={Camera}
        busy={isReading}
        disabled={!video}
        onClick={() => void scanner.captureNow()}
        className={isColumn ? 'min-h-14' : undefined}
      >
        <span className={cx(!isColumn && 'sm:hidden')}>Jepret</span>
        {!isColumn && <span className="max-sm:hidden">Scan Sekarang</span>}
      </Button>
      <Button icon={ImageUp} disabled={isReading} onClick={onPhoto}>
        <span className={cx(!isColumn && 'sm:hidden')}>{isColumn ? 'Foto' : 'Foto LJK'}</span>
        {!isColumn && <span className="max-sm:hidden">Unggah Foto LJK</span>}
      </Button>
      <Button
        id="ljk-simulate-scan-btn"
        variant="ghost"
        icon={FlaskConical}
        disabled={isReading}
        onClick={onSimulate}
        className="text-current! opacity-75"
      >
        <span className={cx(!isColumn && 'sm:hidden')}>Simulasi</span>
        {!isColumn && <span className="max-sm:hidden">Uji Simulasi Scan</span>}
      </Button>
    </div>
  );
}
