import './core/session/siteData';
import './ui/theme.css';
import './core/app/transition.css';
import { createRoot } from 'react-dom/client';
import { App } from './App';
import { preloadDialogs } from './core/app/dialogService';
import { installDemoWriteInterceptor } from './core/offline/demoSandbox';
import { startOfflineSync } from './core/offline/queue';
import { SESSION_CHANGED } from './core/session/sessionRecord';
import { startSessionUpkeep } from './core/session/upkeep';
import { isNative, liveBundle } from './core/shell/nativeShell';
import { fetchFirstScreen } from './routes';
import { afterFirstPage } from './ui/latePart';

installDemoWriteInterceptor();
window.addEventListener(SESSION_CHANGED, fetchFirstScreen);
if (isNative()) liveBundle.confirmStart().catch(() => undefined);
const firstScreen = fetchFirstScreen();
const root = createRoot(document.getElementById('root')!);
startOfflineSync();
// The page's own loader stays until the first screen can be drawn: another picture before it would take its time.
startSessionUpkeep(userId => void firstScreen.then(() => root.render(<App userId={userId} />)));
// A failure is met again when the first dialog opens.
afterFirstPage.then(preloadDialogs).catch(() => undefined);
