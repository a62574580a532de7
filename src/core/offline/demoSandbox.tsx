/*
 * Keeps the demo account from changing data by wrapping window.fetch, and shows that mode with a
 * badge and a one-time welcome. applyDemoState is the centre: it runs at installation and after
 * session changes in this tab or another, and brings wrapper, welcome and badge in line with the
 * session. The wrapper stays in place once it is set and asks at every request whether the demo is
 * on. Refused requests never leave the page; they get a 403 answer made here. Badge and welcome
 * are undone when the demo ends.
 */
import { Check, LogOut, X } from 'lucide-react';
import { createRoot, type Root } from 'react-dom/client';
import { dialogService } from '../app/dialogService';
import { SUPABASE_URL } from '../backend/address';
import {
  DEMO_REFUSAL,
  isDemoSession,
  removeSessionKeys,
  SESSION_CHANGED,
  SESSION_KEYS,
} from '../session/sessionRecord';

/**
 * Kept in sessionStorage, so the welcome is counted for each tab by itself.
 */
const WELCOMED = 'demo_info_shown';
const WELCOME_DELAY_MS = 2500;

/**
 * Matched by the start of the path. Methods that are not named pass, so a GET on '/rest/v1/' still
 * reads, while a POST to '/rest/v1/rpc/' is refused even if the function only reads.
 */
const REFUSED: readonly (readonly [path: string, methods: readonly string[]])[] = [
  ['/rest/v1/', ['POST', 'PATCH', 'DELETE']],
  ['/storage/v1/object/', ['POST', 'PUT', 'DELETE']],
  ['/auth/v1/user', ['POST', 'PUT']],
  ['/functions/v1/', ['POST', 'PUT', 'DELETE']],
  // The same server functions, as a page served from the local machine reaches them.
  ['/api/supabase-functions/', ['POST', 'PUT', 'DELETE']],
];

/** They change nothing: the assistant's chat, and the pass into the game portal. */
const OPEN_FUNCTIONS = /\/(chat-nelo|game-portal-token)$/;

/** Whether a request would change data, files or the shared demo user. */
export function isRefusedInDemo(address: string, method: string | undefined): boolean {
  // Relative addresses are resolved against the page; absolute ones keep their own origin.
  const url = new URL(address, location.origin);
  // The page's own origin counts too, because server functions can be reached through it under
  // '/api/supabase-functions/'.
  const isBackend = [location.origin, new URL(SUPABASE_URL, location.origin).origin].includes(url.origin);
  // fetch sends a GET when no method is given, so a missing one counts as a read.
  if (!isBackend || !method || OPEN_FUNCTIONS.test(url.pathname)) return false;
  // '/auth/v1/user' does not match '/auth/v1/token' or '/auth/v1/logout', so signing in and out
  // still work in the demo.
  return REFUSED.some(
    ([path, methods]) => url.pathname.startsWith(path) && methods.includes(method.toUpperCase()),
  );
}

const json = (body: unknown, status = 200) =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } });

/**
 * Built anew for each refusal, since the body of a Response can be read only once.
 */
const refusal = () =>
  json(
    {
      code: '42501',
      error: 'Unauthorized',
      details: null,
      hint: null,
      message: DEMO_REFUSAL,
    },
    403,
  );

/**
 * An array, as a query for rows expects. The time is taken at the call, so the notice looks new
 * each time.
 */
const announcement = () =>
  json([
    {
      id: 9991,
      judul: 'Pengumuman Mode Uji Coba',
      isi: 'Ini adalah pengumuman simulasi. Segala aktivitas dalam mode ini akan direset setiap kali Anda keluar.',
      target_level: 'INFO',
      is_for_guru: true,
      is_for_ortu: true,
      is_for_siswa: true,
      status: 'AKTIF',
      created_at: new Date().toISOString(),
    },
  ]);

/**
 * applyDemoState runs again at every session change; without this flag each run would lay another
 * wrapper around the last.
 */
let isWrapped = false;

/** Every request of the page passes here, whatever screen sends it, so that no screen needs a demo case. */
function wrapRequests(): void {
  if (isWrapped) return;
  isWrapped = true;
  // The fetch from before the wrapping is kept here. Calling window.fetch inside the wrapper would
  // lead back into it without end.
  const send = window.fetch.bind(window);
  window.fetch = async (input, init) => {
    // Asked at each request, so the wrapper needs no removal: after the demo ends it just passes
    // everything on.
    if (!isDemoSession()) return send(input, init);
    const isRequest = input instanceof Request;
    // fetch takes a Request, a URL or a string; String() covers the last two.
    const address = isRequest ? input.url : String(input);
    // A method in init goes before the one of the Request, as in fetch itself.
    if (isRefusedInDemo(address, init?.method ?? (isRequest ? input.method : undefined))) {
      dialogService.toast('Mode Sandbox', 'info', 'Perubahan data dan file tidak disimpan ke database.');
      // The promise resolves with a 403 instead of rejecting, so callers handle it like any answer
      // the server refuses.
      return refusal();
    }
    // Writes have been turned away above, so this answers reads alone. Both parts must be in the
    // address; other announcement queries go to the server.
    if (address.includes('/rest/v1/pengumuman') && address.includes('DEMO_99')) return announcement();
    return send(input, init);
  };
  console.info('[Sandbox] Interceptor aktif untuk user demo.');
}

function Welcome() {
  return (
    <div className="space-y-3 text-left text-sm">
      <p className="rounded-card bg-info-soft p-3">
        Selamat datang! Anda saat ini berada di lingkungan <strong>Uji Coba (Sandbox)</strong>.
      </p>
      <p className="flex gap-2.5">
        <Check className="mt-0.5 size-4.5 shrink-0 text-good" aria-hidden />
        <span>
          <strong className="block">Bebas Eksplorasi</strong>
          Akses penuh ke semua modul, laporan, dan grafik dasbor.
        </span>
      </p>
      <p className="flex gap-2.5">
        <X className="mt-0.5 size-4.5 shrink-0 text-trouble" aria-hidden />
        <span>
          <strong className="block">Data Terkunci</strong>
          Fungsi Tambah/Ubah/Hapus, Unggah File, dan Transaksi dinonaktifkan.
        </span>
      </p>
      <p className="text-muted">Silakan jelajahi ekosistem TaviNelo dengan aman.</p>
    </div>
  );
}

function welcomeOnce(): void {
  if (sessionStorage.getItem(WELCOMED)) return;
  // Set before the delay starts, so a second session change within those 2.5 seconds does not plan
  // a second welcome.
  sessionStorage.setItem(WELCOMED, 'true');
  setTimeout(() => {
    // The user may have signed out during the delay.
    if (!isDemoSession()) return;
    void dialogService.fire({
      title: 'Mode Sandbox Aktif',
      html: <Welcome />,
      icon: 'info',
      confirmButtonText: 'Mulai Jelajahi',
    });
  }, WELCOME_DELAY_MS);
}

async function leaveDemo(): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Keluar dari Sistem?',
    text: 'Sesi Anda akan diakhiri dan Anda harus login kembali.',
    icon: 'warning',
    confirmButtonText: 'Ya, Keluar',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  // The change of the record takes the badge and the welcome flag with it.
  removeSessionKeys('user');
  // Loading the page anew also drops whatever state the demo session has left in memory.
  location.assign('/login');
}

/** On phones pages begin below it, see `in-data-demo`. */
function Badge() {
  return (
    <div className="fixed top-20 right-4 z-banner flex items-center gap-2.5 rounded-full border border-line bg-card py-1 pr-1 pl-3.5 shadow-float md:top-auto md:bottom-6">
      <span className="size-2 animate-pulse rounded-full bg-info" />
      <span className="leading-tight">
        <span className="block text-[0.625rem] text-muted uppercase tracking-wide">Mode Sandbox</span>
        <span className="block font-semibold text-xs">Live Demo</span>
      </span>
      <button
        type="button"
        id="demo-logout-btn"
        title="Keluar dari Mode Demo"
        aria-label="Keluar dari Mode Demo"
        onClick={leaveDemo}
        className="relative grid size-8 place-items-center rounded-full bg-sunken text-muted after:absolute after:-inset-1.5 hover:bg-trouble-soft hover:text-trouble"
      >
        <LogOut className="size-4" aria-hidden />
      </button>
    </div>
  );
}

let badge: { element: HTMLElement; root: Root } | null = null;

function showDemoBadge(): void {
  // Session changes within the demo come here again, and one badge is enough.
  if (badge) return;
  const element = document.createElement('div');
  element.id = 'tavinelo-demo-badge';
  document.body.append(element);
  badge = { element, root: createRoot(element) };
  badge.root.render(<Badge />);
  // The empty value still sets the data-demo attribute; styles go by its presence.
  document.documentElement.dataset.demo = '';
}

function removeDemoBadge(): void {
  // React lets go of the tree before its element leaves the page. Without a badge both calls do
  // nothing, so this may run at any session change.
  badge?.root.unmount();
  badge?.element.remove();
  badge = null;
  delete document.documentElement.dataset.demo;
}

function applyDemoState(): void {
  // Runs at installation and as an event handler; a failure is logged here and does not reach the
  // caller.
  try {
    if (isDemoSession()) {
      wrapRequests();
      welcomeOnce();
      showDemoBadge();
    } else {
      removeDemoBadge();
      // Lets the next demo sign-in in this tab be welcomed again.
      sessionStorage.removeItem(WELCOMED);
    }
  } catch (error) {
    console.error('Gagal memuat interceptor sandbox', error);
  }
}

let isInstalled = false;

/** Makes the page read-only while the demo account is signed in, here or in another tab. */
export function installDemoWriteInterceptor(): void {
  // A second call would add the listeners twice.
  if (isInstalled) return;
  isInstalled = true;
  // Run once at the start, because a demo session that already exists sends no event.
  applyDemoState();
  window.addEventListener(SESSION_CHANGED, applyDemoState);
  // The browser sends 'storage' to the other tabs, not to the one that made the change, so both
  // listeners are needed.
  window.addEventListener('storage', event => {
    // The key is null when the whole storage was cleared, which ends the session as well.
    if (event.key === null || event.key === SESSION_KEYS.user) applyDemoState();
  });
}
