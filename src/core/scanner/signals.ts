let context: AudioContext | undefined;

function wakeContext(): AudioContext {
  if (!context || context.state === 'closed') context = new AudioContext();
  if (context.state === 'suspended') context.resume().catch(() => undefined);
  return context;
}

/** Browsers let a page sound only from a tap on; called in one, the first answer is heard too. */
export function unlockSound(): void {
  try {
    wakeContext();
  } catch {
    // A device without sound still scans.
  }
}

interface Tone {
  type: OscillatorType;
  volume: number;
  seconds: number;
  /** Sets the pitch over time. */
  pitch: (frequency: AudioParam, now: number) => void;
}

function play({ type, volume, seconds, pitch }: Tone): void {
  try {
    const audio = wakeContext();
    const now = audio.currentTime;
    const oscillator = audio.createOscillator();
    const gain = audio.createGain();
    oscillator.type = type;
    pitch(oscillator.frequency, now);
    gain.gain.setValueAtTime(volume, now);
    gain.gain.exponentialRampToValueAtTime(0.01, now + seconds);
    oscillator.connect(gain).connect(audio.destination);
    oscillator.start(now);
    oscillator.stop(now + seconds);
  } catch {
    // A device without sound still scans.
  }
}

export const playSuccessChime = () =>
  play({
    type: 'sine',
    volume: 0.3,
    seconds: 0.25,
    pitch: (frequency, now) => {
      frequency.setValueAtTime(880, now);
      frequency.exponentialRampToValueAtTime(1760, now + 0.12);
    },
  });

export const playWarningBuzz = () =>
  play({
    type: 'sawtooth',
    volume: 0.25,
    seconds: 0.3,
    pitch: (frequency, now) => {
      frequency.setValueAtTime(300, now);
      frequency.setValueAtTime(180, now + 0.15);
    },
  });

/** @public */
export const playScanBeep = () =>
  play({
    type: 'sine',
    volume: 0.2,
    seconds: 0.1,
    pitch: (frequency, now) => frequency.setValueAtTime(1200, now),
  });

const VIBRATIONS: Record<string, number[]> = { success: [40, 60, 40], warning: [100, 50, 100] };

export function triggerHaptic(kind = 'success'): void {
  navigator.vibrate?.(VIBRATIONS[kind] ?? [30]);
}

/** For piles of paper, forty times in a row: short and soft, high for a sheet that is taken, low for "look at this one". */
export function playScanTone(isGood: boolean): void {
  play({
    type: isGood ? 'sine' : 'triangle',
    volume: 0.08,
    seconds: 0.16,
    pitch: (frequency, now) => frequency.setValueAtTime(isGood ? 1046.5 : 440, now),
  });
  navigator.vibrate?.(isGood ? 60 : [40, 40, 40]);
}
