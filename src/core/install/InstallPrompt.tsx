/*
 * Holds back the browser's install event and shows a card in its place, until the user installs,
 * postpones or the application turns out to be installed. The kept event is both the sign that the
 * card may show and the handle that opens the browser's own dialog later.
 */
import { Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/ui/Button';
import { useBranding } from '../branding/BrandingProvider';
import { PromptCard } from './PromptCard';
import { isSnoozed, snooze } from './snooze';

interface InstallOffer extends Event {
  prompt(): Promise<void>;
  userChoice: Promise<{ outcome: string }>;
}

const HIDDEN_UNTIL = 'hide_install_prompt_until';

/** The browser's offer to install the application, as a card of our own. */
export function InstallPrompt() {
  const { appName } = useBranding();
  const [offer, setOffer] = useState<InstallOffer | null>(null);

  useEffect(() => {
    // Read once per mount. While snoozed nothing listens, so the browser's default handling of the
    // event stays in force.
    if (isSnoozed(HIDDEN_UNTIL)) return;
    const onOffer = (event: Event) => {
      // Keeps the browser from showing its own offer, so that the saved event can be prompted from
      // the card's button.
      event.preventDefault();
      setOffer(event as InstallOffer);
    };
    const onInstalled = () => {
      setOffer(null);
      console.info('PWA was installed');
    };
    window.addEventListener('beforeinstallprompt', onOffer);
    window.addEventListener('appinstalled', onInstalled);
    return () => {
      window.removeEventListener('beforeinstallprompt', onOffer);
      window.removeEventListener('appinstalled', onInstalled);
    };
  }, []);

  if (!offer) return null;
  const later = () => {
    setOffer(null);
    snooze(HIDDEN_UNTIL, 24);
  };
  const install = async () => {
    // The card goes first, as an event can be prompted only once; this closure still holds it.
    setOffer(null);
    await offer.prompt();
    // Either answer is only logged: declining here does not snooze the card.
    const { outcome } = await offer.userChoice;
    console.info(`User response to the install prompt: ${outcome}`);
  };
  return (
    <PromptCard
      icon={Download}
      title={`Install Aplikasi ${appName}`}
      onClose={later}
      actions={
        <>
          <Button size="sm" variant="primary" onClick={install}>
            Install Sekarang
          </Button>
          <Button size="sm" onClick={later}>
            Nanti Saja
          </Button>
        </>
      }
    >
      Install {appName} di perangkat Anda untuk pengalaman lebih cepat dan akses offline!
    </PromptCard>
  );
}
