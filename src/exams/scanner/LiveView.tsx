import { Flashlight, Minimize, Settings2, Smartphone, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { Disclosure } from '@/ui/Disclosure';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { ToggleChip } from '@/ui/ToggleChip';
import { useMediaQuery } from '@/ui/useMediaQuery';
import type { IdentifyMode } from '../engine/attribution';
import type { TemplateMode } from '../engine/types';
import { CameraStage } from './CameraStage';
import { CaptureButtons } from './CaptureButtons';
import { CalibrationDetails, CountSection } from './GridCalibrationPanel';
import { suitsLandscape } from './gridShape';
import { Cover, LandscapeTipBanner, WhoseSheet } from './LiveParts';
import { PositionGuideCard } from './PositionGuideCard';
import { StudentBar } from './StudentBar';
import { useTorch } from './sheetCamera';
import type { Scanner } from './useScanner';
import type { ScanQueue } from './useScanQueue';
import type { ScanSettings } from './useScanSettings';

interface LiveViewProps {
  scanner: Scanner;
  settings: ScanSettings;
  queue: ScanQueue;
  /** A sheet is being looked at. */
  isHidden: boolean;
  isFull: boolean;
  onLeaveFull: () => void;
  onClose: () => void;
  onRetry: (() => void) | null;
  autoLock: boolean;
  onAutoLock: (on: boolean) => void;
  autoSyncNilai: boolean;
  onAutoSyncNilai: (on: boolean) => void;
}

/** A nervous second tap on "Simpan & Lanjut" lands where these buttons appear. */
const DEAF_MS = 400;

/** The camera with what belongs around it: in the dialog, or across the whole screen. */
export function LiveView(props: LiveViewProps) {
  const { scanner, settings, queue, isHidden, isFull, autoLock, onAutoLock } = props;
  const { templateMode, identifyMode, gridConfig } = settings;
  const [isOn, setOn] = useState(!isHidden);
  if (!isOn && !isHidden) setOn(true);
  const [isGuideOpen, setGuideOpen] = useState(templateMode === 'external_grid');
  const [isCalibrating, setCalibrating] = useState(false);
  const torch = useTorch(scanner.video);
  const isLying = useMediaQuery('(orientation: landscape) and (height <= 560px)');

  const shownAt = useRef(0);
  useEffect(() => {
    if (!isHidden) shownAt.current = Date.now();
  }, [isHidden]);
  const awake = (act: () => void) => () => {
    if (Date.now() - shownAt.current > DEAF_MS) act();
  };

  const chooser = useRef<HTMLInputElement>(null);
  const capture = (
    <CaptureButtons
      scanner={scanner}
      isColumn={isFull && isLying}
      onPhoto={awake(() => chooser.current?.click())}
      onSimulate={awake(() => void scanner.runSimulation())}
    />
  );
  const mode = (
    <SegmentedControl<TemplateMode>
      label="Jenis kertas"
      options={[
        { value: 'tavinelo_qr', label: 'TaviNelo' },
        { value: 'external_grid', label: 'LJK Luar' },
      ]}
      value={templateMode}
      onChange={settings.switchTemplateMode}
      className={isFull ? '[&_label:not(:has(:checked))]:text-white/80 bg-white/15' : undefined}
    />
  );
  const students = (
    <StudentBar queue={queue} isQuiet={identifyMode === 'qr_auto'} isNarrow={isFull && isLying} />
  );
  const saved = scanner.live.isUnclear ? (
    <WhoseSheet scanner={scanner} next={queue.targetStudent} />
  ) : scanner.lastSaveMessage ? (
    <Notice tone="good" className="py-2! text-ink">
      <span className="line-clamp-2">{scanner.lastSaveMessage}</span>
    </Notice>
  ) : null;
  const smart = (
    <ToggleChip
      pressed={gridConfig.smartDetect}
      onChange={smartDetect => settings.changeGrid({ smartDetect }, false)}
    >
      Pintar
    </ToggleChip>
  );
  const lock = (
    <ToggleChip pressed={autoLock} onChange={onAutoLock}>
      {isFull ? 'Auto' : 'Auto-Lock'}
    </ToggleChip>
  );
  const light = torch && (
    <IconButton
      icon={Flashlight}
      label="Senter / Flash Kamera"
      aria-pressed={torch.isOn}
      onClick={torch.toggle}
      className={torch.isOn ? 'bg-attention-soft text-attention' : 'text-current'}
    />
  );

  return (
    <div
      className={cx(
        isHidden && 'pointer-events-none invisible absolute inset-x-0 top-0 h-px overflow-hidden',
        isFull
          ? 'fixed inset-0 z-sticky flex bg-ink pt-safe-top pr-safe-right pb-safe-bottom pl-safe-left text-white'
          : 'mx-auto grid max-w-5xl gap-3 px-4 pb-6 lg:grid-cols-12 lg:gap-x-5',
        isFull && !isLying && 'flex-col',
      )}
      inert={isHidden}
    >
      <input
        ref={chooser}
        id="ljk-upload-file-input"
        type="file"
        accept="image/*"
        hidden
        aria-label="Foto LJK"
        onChange={event => {
          const photo = event.target.files?.[0];
          event.target.value = '';
          if (photo) void scanner.readUploadedPhoto(photo);
        }}
      />
      <div
        className={cx(
          'min-w-0 space-y-2.5',
          isFull ? 'px-3 pt-2' : 'lg:col-span-12',
          isFull && isLying && 'order-1 w-44 overflow-y-auto px-0! pb-2',
        )}
      >
        <div className="flex flex-wrap items-center justify-between gap-2">
          {mode}
          {isFull ? (
            <span className="flex">
              <IconButton
                icon={Minimize}
                label="Mode Ringkas & Pengaturan Detail"
                className="text-white"
                onClick={props.onLeaveFull}
              />
              <IconButton icon={X} label="Tutup scanner" className="text-white" onClick={props.onClose} />
            </span>
          ) : (
            <CustomDropdown<IdentifyMode>
              aria-label="Cara pengenalan identitas siswa"
              className="min-w-36 flex-1 sm:max-w-52"
              options={[
                ...(templateMode === 'tavinelo_qr'
                  ? [{ value: 'qr_auto' as const, label: 'QR Otomatis' }]
                  : []),
                { value: 'auto_next' as const, label: 'Urut Absen' },
                { value: 'nis_bubbles' as const, label: 'Bulatan NIS' },
              ]}
              value={identifyMode}
              onChange={settings.chooseIdentifyMode}
            />
          )}
          {!isFull && (
            <div className="flex flex-wrap gap-1.5">
              {smart}
              <ToggleChip pressed={props.autoSyncNilai} onChange={props.onAutoSyncNilai}>
                <span className="sm:hidden">Auto-Nilai</span>
                <span className="max-sm:hidden">Auto-Masuk Nilai</span>
              </ToggleChip>
              {lock}
            </div>
          )}
        </div>
        {students}
        {props.onRetry && (
          <Notice
            tone="attention"
            className="text-ink"
            action={
              <Button size="sm" onClick={props.onRetry}>
                Coba lagi
              </Button>
            }
          >
            Daftar siswa dan hasil scan belum bisa dimuat.
          </Notice>
        )}
        {saved}
        {scanner.isCodeless && identifyMode === 'qr_auto' && (
          <Notice
            tone="attention"
            className="text-ink"
            action={
              <Button size="sm" onClick={() => settings.chooseIdentifyMode('auto_next')}>
                Urut Absen
              </Button>
            }
          >
            Pembaca QR belum ada di perangkat ini. Sambungkan internet sebentar, atau pindai urut absen.
          </Notice>
        )}
      </div>

      <div
        className={cx(
          'min-w-0',
          isFull ? 'flex min-h-0 flex-1 flex-col' : 'lg:col-span-8',
          !isFull && isCalibrating && 'sticky top-0 z-sticky lg:static',
        )}
      >
        <CameraStage
          scanner={scanner}
          isOn={isOn}
          isFull={isFull}
          heightClass={
            isFull ? 'h-full flex-1' : isCalibrating ? 'h-[30dvh] lg:h-[56dvh]' : 'h-[44dvh] lg:h-[56dvh]'
          }
        />
        {!isFull && <div className="mt-2.5">{capture}</div>}
      </div>

      {isFull ? (
        <div
          className={cx(
            'flex gap-2 p-3',
            isLying ? 'order-2 flex-col items-center justify-center' : 'mx-auto w-full max-w-2xl flex-col',
          )}
        >
          {capture}
          <div className={cx('flex items-center gap-1.5', isLying ? 'flex-col' : 'justify-center')}>
            {smart}
            {lock}
            {light}
            <IconButton
              icon={Smartphone}
              label="Contoh Posisi HP yang Pas"
              className="text-white"
              onClick={() => setGuideOpen(true)}
            />
            <IconButton
              icon={Settings2}
              label="Pengaturan Grid & Sensitivitas"
              className="text-white"
              onClick={() => setCalibrating(true)}
            />
          </div>
          {isGuideOpen && (
            <Cover onClose={() => setGuideOpen(false)} label="Contoh Posisi HP yang Pas">
              <PositionGuideCard settings={settings} />
              <Button variant="primary" wide className="mt-3" onClick={() => setGuideOpen(false)}>
                Mengerti, Lanjut Scan
              </Button>
            </Cover>
          )}
          {isCalibrating && (
            <Cover onClose={() => setCalibrating(false)} label="Kalibrasi & Grid LJK" isSeeThrough>
              <CountSection settings={settings} />
              <CalibrationDetails settings={settings} />
            </Cover>
          )}
        </div>
      ) : (
        <div className="min-w-0 space-y-3 lg:col-span-4">
          {suitsLandscape(templateMode, gridConfig) && <LandscapeTipBanner />}
          <Disclosure
            title={`Panduan Posisi HP (${gridConfig.columns}×${gridConfig.rowsPerCol})`}
            open={isGuideOpen}
            onToggle={setGuideOpen}
          >
            <PositionGuideCard settings={settings} />
          </Disclosure>
          <Disclosure
            title="Atur Soal & Grid"
            note={`Grid ${gridConfig.columns}×${gridConfig.rowsPerCol} • Sensitivitas ${Math.round(gridConfig.threshold * 100)}%`}
            open={isCalibrating}
            onToggle={setCalibrating}
          >
            <CountSection settings={settings} />
            <CalibrationDetails settings={settings} />
          </Disclosure>
          {light && <div className="flex items-center gap-2 text-sm">{light} Senter</div>}
        </div>
      )}
    </div>
  );
}
