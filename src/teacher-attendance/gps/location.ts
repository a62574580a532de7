import { type PermissionState, registerPlugin } from '@capacitor/core';
import { isNative, platform } from '@/core/shell/nativeShell';

/** A position as the device reports it: degrees, and its accuracy in metres. */
export interface Fix {
  lat: number;
  lng: number;
  accuracy: number;
}

export interface FixOptions {
  enableHighAccuracy: boolean;
  /** In milliseconds. */
  timeout: number;
  /** How old a remembered position may be, in milliseconds. */
  maximumAge: number;
}

interface ReportedPosition {
  coords: { latitude: number; longitude: number; accuracy: number };
}

const fixOf = ({ coords }: ReportedPosition): Fix => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy: coords.accuracy,
});

const plugin = async () => (await import('@capacitor/geolocation')).Geolocation;

/** Browsers offer it to pages with a secure address alone. */
function browserLocation(): Geolocation {
  if (!navigator.geolocation)
    throw new Error('Browser ini tidak dapat memberikan lokasi. Coba buka dengan browser lain.');
  return navigator.geolocation;
}

export async function currentFix(options: FixOptions): Promise<Fix> {
  if (isNative()) return fixOf(await (await plugin()).getCurrentPosition(options));
  return new Promise((resolve, reject) =>
    browserLocation().getCurrentPosition(position => resolve(fixOf(position)), reject, options),
  );
}

/** Follows the device. Resolves to what ends it. */
export async function watchFixes(
  options: FixOptions,
  onFix: (fix: Fix) => void,
  onFailure: () => void,
): Promise<() => void> {
  if (isNative()) {
    const location = await plugin();
    const id = await location.watchPosition(options, position =>
      position ? onFix(fixOf(position)) : onFailure(),
    );
    return () => void location.clearWatch({ id }).catch(() => undefined);
  }
  const location = browserLocation();
  const id = location.watchPosition(position => onFix(fixOf(position)), onFailure, options);
  return () => location.clearWatch(id);
}

const isUndecided = (state: PermissionState) => state.startsWith('prompt');

async function mayLocateInShell(asksAgain: boolean): Promise<boolean> {
  const location = await plugin();
  let state = await location.checkPermissions();
  if (isUndecided(state.location) || asksAgain) state = await location.requestPermissions();
  if (state.location === 'denied') return false;
  return state.location === 'granted' || state.coarseLocation === 'granted';
}

/** A browser asks its user only when a position is wanted. */
async function mayLocateInBrowser(): Promise<boolean> {
  const known = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => null);
  if (known && known.state !== 'prompt') return known.state === 'granted';
  const quick = { enableHighAccuracy: false, timeout: 3000, maximumAge: 60_000 };
  return currentFix(quick).then(
    () => true,
    // A position that can't be found is another matter.
    (error: GeolocationPositionError) => error.code !== error.PERMISSION_DENIED,
  );
}

/** Whether the application may know where the device is; asks the user when that is open, or when told to ask again. */
export const mayLocate = (asksAgain: boolean): Promise<boolean> =>
  isNative() ? mayLocateInShell(asksAgain) : mayLocateInBrowser();

/** The page of the phone's settings where its positioning is switched on. */
export async function openLocationSettings(): Promise<void> {
  const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings');
  await NativeSettings.open({
    optionAndroid: AndroidSettings.Location,
    optionIOS: IOSSettings.LocationServices,
  });
}

interface MockLocation {
  isMocked: boolean;
  reason?: string;
  fakeAppInstalled: boolean;
  fakeAppPackage?: string;
}

const MockLocationDetector = registerPlugin<{ checkMockLocation(): Promise<MockLocation> }>(
  'MockLocationDetector',
);

/** What Android itself says of invented positions; null elsewhere, and in shells that can't tell. */
export async function checkMockLocation(): Promise<MockLocation | null> {
  if (!isNative() || platform() !== 'android') return null;
  return MockLocationDetector.checkMockLocation().catch(() => null);
}
