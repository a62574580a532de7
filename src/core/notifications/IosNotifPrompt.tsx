/*
 * Offers push notifications to a signed-in user of the installed iOS application, and renews the
 * subscription without asking where permission was already given. The effect decides once for each
 * username whether the card appears; from then on the buttons move it from asking to working to
 * done, or hide it.
 */
import { BellRing } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/ui/Button';
import { PromptCard } from '../install/PromptCard';
import { isSnoozed, snooze } from '../install/snooze';
import { isIosStandalone } from '../lib/device';
import { useSession } from '../session/useSession';
import { settings } from '../settings';
import { subscribeWebPush, webPushUser } from './webPush';

const DISMISSED_UNTIL = 'ios_notif_prompt_dismissed';

/**
 * `window` is searched for both interfaces because merely naming a missing global would throw.
 */
const isSupported = () =>
  Boolean(settings.WEB_PUSH_PUBLIC_KEY) &&
  isIosStandalone() &&
  'Notification' in window &&
  'PushManager' in window;

export function IosNotifPrompt() {
  const [state, setState] = useState<'hidden' | 'asking' | 'working' | 'done'>('hidden');
  const username = useSession()?.username;

  useEffect(() => {
    // Signing out took this device off the account's list; signing in puts it on the new one's.
    if (!username || !isSupported() || !webPushUser()) return;
    // Nobody pressed anything here, so a failed renewal stays silent and no card appears.
    if (Notification.permission === 'granted') {
      subscribeWebPush().catch(() => undefined);
      return;
    }
    // After a denial the browser would not ask again, so the card could achieve nothing.
    if (Notification.permission === 'denied' || isSnoozed(DISMISSED_UNTIL)) return;
    const timer = setTimeout(() => setState('asking'), 4000);
    // When the username changes, or the component goes, a card still waiting must not open and an
    // open one must not stay.
    return () => {
      clearTimeout(timer);
      setState('hidden');
    };
  }, [username]);

  async function activate() {
    setState('working');
    try {
      // Permission is requested first, directly from the tap, as Safari demands. Without a grant
      // the card returns to asking and nothing is subscribed.
      if ((await Notification.requestPermission()) !== 'granted') return setState('asking');
      await subscribeWebPush();
      setState('done');
      setTimeout(() => setState('hidden'), 2000);
    } catch (error) {
      console.error('iOS Web Push registration failed:', error);
      setState('asking');
    }
  }

  if (state === 'hidden') return null;
  const later = () => {
    setState('hidden');
    snooze(DISMISSED_UNTIL, 72);
  };
  return (
    <PromptCard
      icon={BellRing}
      title="Aktifkan Notifikasi"
      onClose={later}
      actions={
        state !== 'done' && (
          <>
            <Button size="sm" variant="primary" busy={state === 'working'} onClick={activate}>
              {state === 'working' ? 'Mengaktifkan...' : 'Aktifkan'}
            </Button>
            <Button size="sm" onClick={later}>
              Nanti
            </Button>
          </>
        )
      }
    >
      {state === 'done'
        ? 'Notifikasi berhasil diaktifkan!'
        : 'Dapatkan pengingat jadwal mengajar, presensi, dan info penting langsung di iPhone Anda.'}
    </PromptCard>
  );
}
