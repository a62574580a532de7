import { Capacitor, registerPlugin } from '@capacitor/core';

/**
 * All that the application asks of the phone's native shell. The plug-ins behind it load on first use, and nothing
 * outside this folder imports them: in a browser `isNative` is false and the rest is never called.
 */
export const isNative = (): boolean => Capacitor.isNativePlatform();

export const platform = (): 'web' | 'android' | 'ios' => Capacitor.getPlatform() as 'web' | 'android' | 'ios';

/**
 * A path that stays inside the folder it is written to: file names are built from names of students and classes.
 * Subfolders may stay.
 */
export function containedPath(name: string): string {
  const segments = name.split('/').filter(segment => !/^(\s*|\.{1,2})$/.test(segment));
  return segments.join('/') || 'berkas';
}

/** Writes a file into the application's cache, in place of one of the same name, and returns its address. */
export async function writeCacheFile(name: string, base64: string): Promise<string> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem');
  const path = containedPath(name);
  const { uri } = await Filesystem.writeFile({
    path,
    data: base64,
    directory: Directory.Cache,
    recursive: true,
  });
  return uri;
}

export interface SharedFile {
  title: string;
  text: string;
  /** Address of the file, as `writeCacheFile` returns it. */
  url: string;
  dialogTitle: string;
}

/** Opens the share sheet and waits until it closes. Closing it without a choice is no failure. */
export async function shareFile(file: SharedFile): Promise<void> {
  const { Share } = await import('@capacitor/share');
  try {
    await Share.share(file);
  } catch (error) {
    if (!/cancel/i.test(String((error as Error)?.message))) throw error;
  }
}

/** Opens an address in the browser inside the application. */
export async function openInAppBrowser(url: string): Promise<void> {
  const { Browser } = await import('@capacitor/browser');
  await Browser.open({ url, presentationStyle: 'popover' });
}

/** A listener that may be taken away before the plug-in behind it has loaded. */
function subscription(start: () => Promise<{ remove(): Promise<void> }>): () => void {
  const handle = start();
  handle.catch(error => console.error('[Shell] Listener gagal dipasang:', error));
  return () => void handle.then(({ remove }) => remove()).catch(() => undefined);
}

export function onBackButton(press: (canGoBack: boolean) => void): () => void {
  return subscription(async () => {
    const { App } = await import('@capacitor/app');
    return App.addListener('backButton', ({ canGoBack }) => press(canGoBack));
  });
}

/** The application came back to the foreground. */
export function onResume(resume: () => void): () => void {
  return subscription(async () => {
    const { App } = await import('@capacitor/app');
    return App.addListener('appStateChange', ({ isActive }) => isActive && resume());
  });
}

export async function exitApp(): Promise<void> {
  const { App } = await import('@capacitor/app');
  await App.exitApp();
}

/** Version name and build number of the installed package. */
export async function appInfo(): Promise<{ build: string; version: string }> {
  const { App } = await import('@capacitor/app');
  return App.getInfo();
}

export async function hideSplash(): Promise<void> {
  const { SplashScreen } = await import('@capacitor/splash-screen');
  await SplashScreen.hide();
}

/** Opens an address outside the application. */
export async function openSystemBrowser(url: string): Promise<void> {
  const { Browser } = await import('@capacitor/browser');
  await Browser.open({ url, windowName: '_system' });
}

export async function successHaptic(): Promise<void> {
  const { Haptics, NotificationType } = await import('@capacitor/haptics');
  await Haptics.notification({ type: NotificationType.Success });
}

const AppShortcuts = registerPlugin<{ clear(): Promise<void> }>('AppShortcuts');

export const clearAppShortcuts = (): Promise<void> => AppShortcuts.clear();

/** The newer web bundle that the shell starts next time. */
export const liveBundle = {
  /** Tells the shell that this bundle works; without it the next start falls back to the one before. */
  async confirmStart(): Promise<void> {
    const { CapacitorUpdater } = await import('@capgo/capacitor-updater');
    await CapacitorUpdater.notifyAppReady();
  },
  async runningVersion(): Promise<string | null> {
    const { CapacitorUpdater } = await import('@capgo/capacitor-updater');
    const { bundle } = await CapacitorUpdater.current();
    return bundle.version && bundle.version !== 'builtin' ? bundle.version : null;
  },
  async prepare(url: string, version: string): Promise<void> {
    const { CapacitorUpdater } = await import('@capgo/capacitor-updater');
    const { id } = await CapacitorUpdater.download({ url, version });
    await CapacitorUpdater.next({ id });
  },
};
