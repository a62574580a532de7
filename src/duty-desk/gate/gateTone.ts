interface Glide {
  type: OscillatorType;
  from: number;
  start: number;
  /** The pitch at a moment: glided to, or jumped to. */
  to: number;
  at: number;
  jumps?: boolean;
  stop: number;
}

const TONES = {
  success: {
    volume: 0.25,
    end: 0.5,
    glides: [
      { type: 'sine', start: 0, from: 587.33, to: 880, at: 0.15, stop: 0.15 },
      { type: 'sine', start: 0.15, from: 880, to: 1174.66, at: 0.35, stop: 0.5 },
    ],
  },
  warn: {
    volume: 0.3,
    end: 0.35,
    glides: [{ type: 'triangle', start: 0, from: 300, to: 220, at: 0.15, jumps: true, stop: 0.35 }],
  },
} satisfies Record<string, { volume: number; end: number; glides: Glide[] }>;

/** Longer than the tones of other scanners: a guard listens for it from the street. */
export function playGateTone(kind: keyof typeof TONES): void {
  const { volume, end, glides } = TONES[kind];
  try {
    const audio = new AudioContext();
    const now = audio.currentTime;
    const gain = audio.createGain();
    gain.gain.setValueAtTime(volume, now);
    gain.gain.exponentialRampToValueAtTime(0.001, now + end);
    gain.connect(audio.destination);
    for (const { type, start, from, to, at, jumps, stop } of glides as Glide[]) {
      const oscillator = audio.createOscillator();
      oscillator.type = type;
      oscillator.frequency.setValueAtTime(from, now + start);
      if (jumps) oscillator.frequency.setValueAtTime(to, now + at);
      else oscillator.frequency.exponentialRampToValueAtTime(to, now + at);
      oscillator.connect(gain);
      oscillator.start(now + start);
      oscillator.stop(now + stop);
    }
    setTimeout(() => void audio.close(), 1000);
  } catch {
    // A phone without sound still opens the gate.
  }
}
