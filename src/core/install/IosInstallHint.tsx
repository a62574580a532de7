/*
 * Shows installation steps in Safari on iOS a few seconds after mounting, unless the application
 * already runs from the home screen or the hint was closed before. A flag in local storage carries
 * that memory across visits.
 */
import { Share } from 'lucide-react';
import { useEffect, useState } from 'react';
import { isHomeScreenInstall, isIosSafari } from '../lib/device';
import { PromptCard } from './PromptCard';

const SEEN = 'ios_install_prompt_seen';

/** Safari on iPhone and iPad offers no installation by itself: the hint shows the way, once. */
export function IosInstallHint() {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    if (!isIosSafari() || isHomeScreenInstall() || localStorage.getItem(SEEN)) return;
    const timer = setTimeout(() => setShown(true), 3000);
    // Leaving before the three seconds are over cancels the hint.
    return () => clearTimeout(timer);
  }, []);
  if (!isShown) return null;
  return (
    <PromptCard
      icon={Share}
      title="Install di iPhone/iPad"
      onClose={() => {
        setShown(false);
        // Written on closing, not on showing: a hint that was never closed comes back at the next
        // start.
        localStorage.setItem(SEEN, 'true');
      }}
    >
      Untuk menginstal aplikasi ini, ketuk ikon <strong>Bagikan</strong> di bawah, lalu pilih{' '}
      <strong>"Add to Home Screen"</strong>.
    </PromptCard>
  );
}
