/*
 * Shows the map on which a point is chosen, in a panel that fills the screen on a phone. It keeps
 * no point itself: the map and the location button both report through onMove, and the parent
 * sends the new point back down.
 */
import { LocateFixed } from 'lucide-react';
import { lazy, Suspense } from 'react';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { Skeleton } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { Point } from '../gps/gpsRules';
import { locateCurrentPosition } from './locateCurrentPosition';

/**
 * The map's code is loaded when it is first drawn, not with the settings page. React's lazy
 * expects a default export, hence the renaming.
 */
const SchoolMap = lazy(() => import('./SchoolMap').then(module => ({ default: module.SchoolMap })));

interface MapPanelProps {
  /** Where the marker stands; null while the map is closed. */
  point: Point | null;
  radius: number;
  onMove: (point: Point) => void;
  /**
   * Receives the full coordinates; the six decimals in the footer are for reading only.
   */
  onTake: (point: Point) => void;
  onClose: () => void;
}

/** The school's point, chosen on a map. It counts once it is taken over, and is stored with the other rules. */
export function MapPanel({ point, radius, onMove, onTake, onClose }: MapPanelProps) {
  const isPhone = useIsPhone();
  async function locate() {
    const fix = await locateCurrentPosition();
    // Moves the marker only; the user still has to confirm the position.
    if (fix) onMove({ lat: fix.lat, lng: fix.lng });
  }
  // The map is drawn only while there is a point, so closing the panel removes it and the next
  // opening starts afresh.
  return (
    <Panel
      open={point !== null}
      onClose={onClose}
      title="Pilih Lokasi Absensi"
      size={isPhone ? 'full' : 'lg'}
      closesByButton
      flush
      footer={
        <>
          <p className="mr-auto self-center text-muted text-sm tabular-nums max-sm:basis-full!">
            Lat: {point?.lat.toFixed(6)} · Lng: {point?.lng.toFixed(6)}
          </p>
          <Button variant="primary" onClick={() => point && onTake(point)}>
            Simpan Posisi
          </Button>
        </>
      }
    >
      <div className="relative h-full sm:h-[min(60dvh,520px)]">
        {point && (
          <Suspense fallback={<Skeleton className="size-full rounded-none" />}>
            <SchoolMap point={point} radius={radius} onMove={onMove} />
          </Suspense>
        )}
        <Button
          icon={LocateFixed}
          title="Gunakan Lokasi Saat Ini"
          onClick={() => void locate()}
          className="absolute! inset-x-4 bottom-8 z-sticky mx-auto w-fit shadow-float"
        >
          Dapatkan Lokasi Saat Ini (Akurat)
        </Button>
      </div>
    </Panel>
  );
}
