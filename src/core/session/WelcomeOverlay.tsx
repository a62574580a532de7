/*
 * Draws a full-screen greeting through a portal into document.body, outside the parent's DOM but
 * still part of its React tree, and reports through onDone when the bar's CSS animation ends.
 */
import { createPortal } from 'react-dom';

interface WelcomeOverlayProps {
  name: string;
  logoUrl: string;
  /** Called when the progress bar is full. */
  onDone: () => void;
}

export function WelcomeOverlay({ name, logoUrl, onDone }: WelcomeOverlayProps) {
  // Splits at runs of blanks: " Budi  Santoso " gives "Budi". A blank name gives an empty string,
  // and the heading then drops its comma too.
  const firstName = name.trim().split(/\s+/)[0];
  return createPortal(
    <div className="welcome fixed inset-0 z-curtain grid place-items-center">
      <div className="welcome-content flex flex-col items-center gap-5 px-6 text-center">
        <span className="welcome-logo relative grid size-24 place-items-center overflow-hidden rounded-panel bg-card shadow-float">
          <img src={logoUrl} alt="" className="size-16 object-contain" />
        </span>
        <div className="welcome-text">
          <h1 className="text-2xl">Selamat Datang{firstName ? `, ${firstName}` : ''}</h1>
          <p className="mt-1 text-muted">Menyiapkan Workspace...</p>
        </div>
        <span className="h-1 w-44 overflow-hidden rounded-full bg-accent-line">
          <span className="welcome-bar block h-full rounded-full bg-accent" onAnimationEnd={onDone} />
        </span>
      </div>
    </div>,
    document.body,
  );
}
