import { VitePWA } from 'vite-plugin-pwa';

/**
 * While a version is being published, or after it was taken back, a file may be missing. Neither that answer nor a page
 * in its place is kept, and the browser's own copy of it is asked for anew.
 */
const ONLY_WHOLE_FILES = {
  fetchDidSucceed: async ({ request, response }: { request: Request; response: Response }) =>
    response.ok && !response.headers.get('Content-Type')?.includes('text/html')
      ? response
      : fetch(request, { cache: 'reload' }),
  cacheWillUpdate: async ({ response }: { response: Response }) =>
    response.ok && !response.headers.get('Content-Type')?.includes('text/html') ? response : null,
};

/** What a new version has brought along lies in a place of its own: see `public/bring-along.js`. */
const OR_BROUGHT_ALONG = {
  cachedResponseWillBeUsed: async ({
    request,
    cachedResponse,
  }: {
    request: Request;
    cachedResponse?: Response;
  }) => cachedResponse ?? caches.match(request),
};

/**
 * What a worker still fetches, it drops for the next version: see `public/hand-over.js`. A page that was opened past this
 * worker needs its files all the same.
 */
const UNTIL_HANDED_OVER = {
  requestWillFetch: async ({ request, event }: { request: Request; event: object }) => {
    const { clients, handOver } = self as unknown as {
      clients: { get(id: string): Promise<{ url: string } | undefined> };
      handOver: AbortController;
    };
    const page = await clients.get((event as { clientId?: string }).clientId ?? '');
    return page?.url.includes('terbaru=') ? request : new Request(request, { signal: handOver.signal });
  },
};

/** Keeps the application on the device: of its scripts and styles those of the first visit, and others once used. */
export const serviceWorker = (first: ReadonlySet<string>, backendPaths: string[]) =>
  VitePWA({
    // A new version waits for the user: a reload in the middle of a lesson would lose marks.
    registerType: 'prompt',
    injectRegister: null,
    manifest: false,
    workbox: {
      // Phones show a lesson's notice through this worker: a tap has to lead back into the application.
      importScripts: [
        '/notice-click.js',
        '/file-names.js',
        '/direct-requests.js',
        '/hand-over.js',
        '/bring-along.js',
      ],
      globPatterns: ['**/*.{js,css,html}', 'assets/inter-latin-wght-*.woff2', 'pwa-*.png'],
      globIgnores: [
        'installation.js',
        '*-sw.js',
        'game-backend.js',
        'notice-click.js',
        'direct-requests.js',
        'file-names.js',
        'hand-over.js',
        'bring-along.js',
        'GAME/**',
      ],
      manifestTransforms: [
        entries => ({
          manifest: entries.filter(({ url }) => !/^assets\/.*\.(js|css)$/.test(url) || first.has(url)),
          warnings: [],
        }),
      ],
      // The very first visit is already served from the device, so that it may lose its connection.
      clientsClaim: true,
      // What isn't fetched with the first visit stays on the device from its first use on.
      runtimeCaching: [
        {
          urlPattern: /\/assets\/[^/]+$/,
          handler: 'CacheFirst',
          options: {
            cacheName: 'on-first-use',
            expiration: { maxEntries: 600 },
            plugins: [OR_BROUGHT_ALONG, UNTIL_HANDED_OVER, ONLY_WHOLE_FILES],
          },
        },
      ],
      navigateFallbackDenylist: [
        /[?&]terbaru=/,
        ...[...backendPaths, '/GAME'].map(path => new RegExp(`^${path}/`)),
      ],
    },
  });
