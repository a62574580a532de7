import { useEffect, useState } from 'react';
import { type GpsPosition, SEARCHING, trackPosition } from './gpsTracker';
import { checkMockLocation } from './location';

async function readMockReason(): Promise<string> {
  const found = await checkMockLocation();
  if (found?.isMocked) return found.reason || 'Mock location provider terdeteksi aktif';
  return found?.fakeAppInstalled ? `Aplikasi Fake GPS terdeteksi: ${found.fakeAppPackage}` : '';
}

export interface LiveGps extends GpsPosition {
  /** Starts anew and asks for the permission again. */
  requestGPS: () => void;
  mockLocationSuspected: boolean;
  mockReason: string;
}

/** Where the device is, for as long as the screen is open. A suspicion stays until the user asks for a new start. */
export function useLiveGps(highAccuracy = true): LiveGps {
  const [position, setPosition] = useState(SEARCHING);
  const [mockReason, setMockReason] = useState('');
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    const stop = trackPosition({
      highAccuracy,
      isRetry: attempt > 0,
      show: setPosition,
      suspect: setMockReason,
    });
    let isAlive = true;
    void readMockReason().then(reason => isAlive && reason && setMockReason(reason));
    return () => {
      isAlive = false;
      stop();
    };
  }, [highAccuracy, attempt]);

  return {
    ...position,
    requestGPS() {
      setPosition(SEARCHING);
      setMockReason('');
      setAttempt(count => count + 1);
    },
    mockLocationSuspected: mockReason !== '',
    mockReason,
  };
}
