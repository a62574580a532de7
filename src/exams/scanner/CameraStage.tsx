import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { CameraView } from '@/core/scanner/CameraView';
import { cx } from '@/ui/cx';
import { SHEET_PICTURE } from './sheetCamera';
import type { Scanner } from './useScanner';

const REFUSAL = {
  text: 'Kamera tidak tersedia di perangkat ini. Anda tetap bisa memakai Unggah Foto LJK atau Uji Simulasi Scan.',
  deniedText: 'Izin kamera ditolak. Berikan izin kamera atau gunakan Unggah Foto LJK.',
};

interface CameraStageProps {
  scanner: Scanner;
  /** The camera stays off until the first sheet is looked for. */
  isOn: boolean;
  isFull: boolean;
  /** Height of the picture in its box. */
  heightClass: string;
  children?: ReactNode;
}

/**
 * The camera in a ring that can be read from the corner of the eye: grey while it looks, amber when it almost has the
 * sheet, green and filling while the sheet lies still. Nothing covers the picture; the line below says what is missing.
 */
export function CameraStage({ scanner, isOn, isFull, heightClass, children }: CameraStageProps) {
  const { live, video, overlay } = scanner;
  const { text, progress, isForeign } = live;
  const isGood = progress > 25;
  const ring = isForeign || progress === 25 ? 'border-chart-3' : 'border-white/25';
  return (
    <div
      className={cx(
        'relative flex min-h-0 flex-col bg-ink text-white',
        isFull ? 'flex-1' : 'overflow-hidden rounded-card',
      )}
    >
      <CameraView
        active={isOn}
        onVideo={picture => void scanner.takeVideo(picture)}
        onPhoto={photo => void scanner.readUploadedPhoto(photo)}
        refusal={REFUSAL}
        showsName={false}
        resolution={SHEET_PICTURE}
        className="min-h-0 flex-1 text-ink [&_output]:text-white/80"
        frameClass={cx('w-full rounded-none! bg-ink! [&_video]:object-contain', heightClass)}
      >
        <canvas ref={overlay} className="pointer-events-none absolute inset-0 size-full object-contain" />
        {children}
      </CameraView>
      {video && (
        <>
          <span
            aria-hidden
            className={cx('pointer-events-none absolute inset-0 border-4', !isFull && 'rounded-card', ring)}
          />
          {isGood && (
            <svg aria-hidden className="pointer-events-none absolute inset-0 size-full">
              <rect
                x="2"
                y="2"
                rx={isFull ? 0 : 12}
                pathLength={100}
                className="fill-none stroke-[#34d399] stroke-4 transition-[stroke-dashoffset]"
                style={{ width: 'calc(100% - 4px)', height: 'calc(100% - 4px)' }}
                strokeDasharray="100"
                strokeDashoffset={100 - progress}
              />
            </svg>
          )}
        </>
      )}
      {isOn && (
        <p
          className={cx(
            'relative flex h-9 shrink-0 items-center justify-center gap-2 px-4 text-sm tabular-nums',
            isForeign && 'mx-1 mb-1 bg-chart-3 font-semibold text-ink',
          )}
        >
          {isForeign ? (
            <TriangleAlert className="size-4 shrink-0" aria-hidden />
          ) : (
            <span
              aria-hidden
              hidden={!video}
              className={cx('size-2 shrink-0 rounded-full', isGood ? 'bg-[#34d399]' : 'bg-chart-3')}
            />
          )}
          <span className="truncate">{video && text}</span>
          <output className="sr-only">
            {isForeign
              ? 'Lembar dari ujian lain'
              : isGood
                ? 'Lembar terbaca, tahan sebentar'
                : 'Mencari lembar'}
          </output>
        </p>
      )}
    </div>
  );
}
