import '@/ui/theme.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { QRScannerModal } from '@/core/scanner/QRScannerModal';
import { TourLjk } from '@/core/tours/TourLjk';
import { useLjkTour } from '@/core/tours/useFeatureTour';
import { CustomDateTimePicker } from '@/core/widgets/CustomDateTimePicker';
import { CustomDropdown } from '@/core/widgets/CustomDropdown';
import { Button } from '@/ui/Button';

/** Shared pieces that only later screens use, on a page of their own. */
function Widgets() {
  const [isScanning, setScanning] = useState(false);
  const [code, setCode] = useState('');
  const [deadline, setDeadline] = useState('');
  const [level, setLevel] = useState<number | null>(null);
  const tour = useLjkTour();
  return (
    <main className="mx-auto max-w-md space-y-4 p-4">
      <Button id="tour-ljk-hero" onClick={() => setScanning(true)}>
        Pindai
      </Button>
      <output data-testid="code">{code}</output>
      <QRScannerModal isOpen={isScanning} onClose={() => setScanning(false)} onScanSuccess={setCode} />
      <CustomDropdown label="Tingkat" options={[10, 11, 12]} value={level} onChange={setLevel} />
      <CustomDateTimePicker label="Tenggat" value={deadline} onChange={setDeadline} />
      <output data-testid="deadline">{deadline}</output>
      <Button id="tour-ljk-create" onClick={tour.startTour}>
        Panduan
      </Button>
      <output data-testid="tour">{String(tour.isCompleted)}</output>
      <TourLjk isOpen={tour.isOpen} onClose={() => tour.setIsOpen(false)} onComplete={tour.markCompleted} />
    </main>
  );
}

createRoot(document.getElementById('root')!).render(<Widgets />);
