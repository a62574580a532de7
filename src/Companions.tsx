import { IosInstallHint } from './core/install/IosInstallHint';
import { IosNotifPrompt } from './core/notifications/IosNotifPrompt';
import { usePushNotifications } from './core/notifications/usePushNotifications';
import { ReleaseNotesOpener } from './home/changelog/ReleaseNotesOpener';

/** What goes along with every page, but has no part in its first picture. */
export function Companions() {
  usePushNotifications();
  return (
    <>
      <ReleaseNotesOpener />
      <IosInstallHint />
      <IosNotifPrompt />
    </>
  );
}
