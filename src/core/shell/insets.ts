declare global {
  interface Window {
    /** Injected by the phone shell, which draws the system bars over the page. */
    AndroidInsets?: { getSafeInsetsJson(): string };
  }
}

/** Takes over the room that the system bars need; what cannot be read leaves the values as they were. */
export function applySafeInsets(): void {
  try {
    const insets = JSON.parse(window.AndroidInsets?.getSafeInsetsJson() ?? '{}') as Record<string, unknown>;
    for (const side of ['top', 'bottom', 'left', 'right']) {
      const value = insets[side];
      if (typeof value !== 'number') continue;
      document.documentElement.style.setProperty(`--app-inset-${side}`, `${Math.max(0, value)}px`);
    }
  } catch {
    // The style sheet has values of its own.
  }
}
