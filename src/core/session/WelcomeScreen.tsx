/*
 * Puts the greeting on a cover with a React root of its own, so it outlives a change of route
 * beneath it. The end of the bar's animation calls onDone but doesn't lift the cover: the caller
 * must run the returned function, which fades it over 800 ms.
 */
import { firstName } from '../lib/greeting';
import { coverPage } from './coverPage';

interface Welcome {
  name: string;
  logoUrl: string;
  /** Called when the progress bar is full. */
  onDone: () => void;
}

/** Greets the user while the first screen is fetched; the returned function reveals it. */
export function showWelcome({ name, logoUrl, onDone }: Welcome): () => void {
  // When this is empty, the heading leaves out the comma as well.
  const person = firstName(name, '');
  return coverPage(
    <div className="welcome-content flex flex-col items-center gap-5 px-6 text-center">
      <span className="welcome-logo relative grid size-24 place-items-center overflow-hidden rounded-panel bg-card shadow-float">
        <img src={logoUrl} alt="" className="size-16 object-contain" />
      </span>
      <div className="welcome-text">
        <h1 className="text-2xl">Selamat Datang{person && `, ${person}`}</h1>
        <p className="mt-1 text-muted">Menyiapkan Workspace...</p>
      </div>
      <span className="h-1 w-44 overflow-hidden rounded-full bg-accent-line">
        <span className="welcome-bar block h-full rounded-full bg-accent" onAnimationEnd={onDone} />
      </span>
    </div>,
    'welcome',
    800,
  );
}
