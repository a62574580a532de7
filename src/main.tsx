import './core/session/siteData';
import './ui/theme.css';
import './core/app/transition.css';
import { createRoot } from 'react-dom/client';
import { App } from './App';
import { preloadDialogs } from './core/app/dialogService';
import { installDemoWriteInterceptor } from './core/offline/demoSandbox';
import { SESSION_CHANGED } from './core/session/sessionRecord';
import { isNative, liveBundle } from './core/shell/nativeShell';
import { fetchFirstScreen } from './routes';
import { afterFirstPage } from './ui/latePart';

installDemoWriteInterceptor();
window.addEventListener(SESSION_CHANGED, fetchFirstScreen);
if (isNative()) liveBundle.confirmStart().catch(() => undefined);
createRoot(document.getElementById('root')!).render(<App firstScreen={fetchFirstScreen()} />);
// A failure is met again when the first dialog opens.
afterFirstPage.then(preloadDialogs).catch(() => undefined);
