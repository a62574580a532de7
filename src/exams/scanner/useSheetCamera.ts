import { useEffect, useState } from 'react';

/** Enough for the code of a sheet that fills the picture. */
export const SHEET_PICTURE = { width: 1600, height: 1200 };

const trackOf = (video: HTMLVideoElement | null) =>
  (video?.srcObject as MediaStream | null)?.getVideoTracks()[0];

/** What phones offer beyond the standard's own list. */
type Light = MediaTrackConstraintSet & { torch?: boolean; focusMode?: string; resizeMode?: string };
const asked = (set: Light): MediaTrackConstraints => ({ advanced: [set] });

/** Gives the whole picture, sharp; returns the phone's lamp, or null where it has none. */
export function useSheetCamera(video: HTMLVideoElement | null): { isOn: boolean; toggle: () => void } | null {
  const [isOn, setOn] = useState(false);
  const [isThere, setThere] = useState(false);
  useEffect(() => {
    const track = trackOf(video);
    const abilities = track?.getCapabilities?.() as { torch?: boolean; focusMode?: string[] } | undefined;
    setOn(false);
    setThere(Boolean(abilities?.torch));
    // Some browsers cut the picture to the size asked for, and the sheet's corners with it.
    const whole: Light = { ...SHEET_PICTURE, resizeMode: 'none' };
    track?.applyConstraints(whole).catch(() => undefined);
    if (abilities?.focusMode?.includes('continuous'))
      track!.applyConstraints(asked({ focusMode: 'continuous' })).catch(() => undefined);
  }, [video]);
  if (!isThere) return null;
  return {
    isOn,
    toggle: () => {
      trackOf(video)
        ?.applyConstraints(asked({ torch: !isOn }))
        .then(() => setOn(!isOn))
        .catch(() => setThere(false));
    },
  };
}
