import { useEffect, useState } from 'react';

/** Enough for the code of a sheet that fills the picture. */
export const SHEET_PICTURE = { width: 1600, height: 1200 };

/** What phones offer beyond the standard's own list. */
type Light = MediaTrackConstraintSet & { torch?: boolean; focusMode?: string; resizeMode?: string };

const trackOf = (video: HTMLVideoElement | null) =>
  (video?.srcObject as MediaStream | null)?.getVideoTracks()[0];

const abilitiesOf = (track: MediaStreamTrack | undefined) =>
  (track?.getCapabilities?.() ?? {}) as { torch?: boolean; focusMode?: string[] };

/** Some browsers cut the picture to the size asked for, and the sheet's corners with it. Also lets the lens follow. */
export async function showWholePicture(video: HTMLVideoElement): Promise<void> {
  const track = trackOf(video);
  const whole: Light = { ...SHEET_PICTURE, resizeMode: 'none' };
  const focus: Light = { focusMode: 'continuous' };
  const follows = abilitiesOf(track).focusMode?.includes('continuous');
  // A camera that refuses still shows something.
  await track?.applyConstraints({ ...whole, advanced: follows ? [focus] : [] }).catch(() => undefined);
}

/** The phone's lamp; null where it has none. */
export function useTorch(video: HTMLVideoElement | null): { isOn: boolean; toggle: () => void } | null {
  const [isOn, setOn] = useState(false);
  const [isThere, setThere] = useState(false);
  useEffect(() => {
    setOn(false);
    setThere(Boolean(abilitiesOf(trackOf(video)).torch));
  }, [video]);
  if (!isThere) return null;
  const light: Light = { torch: !isOn };
  return {
    isOn,
    toggle: () => {
      trackOf(video)
        ?.applyConstraints({ advanced: [light] })
        .then(() => setOn(!isOn))
        .catch(() => setThere(false));
    },
  };
}
