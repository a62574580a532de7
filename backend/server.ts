import { randomUUID } from 'node:crypto';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { type Context, Hono, type MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { callCounts } from '../functions/callCounts.ts';
import { TokenRefused } from '../functions/caller.ts';
import { logFailure } from '../functions/logFailure.ts';
import { functionRoutes, OWN_FUNCTIONS } from '../functions/routes.ts';
import { authRoutes } from './auth.ts';
import { compression } from './compression.ts';
import { type Database, type DatabaseOptions, openDatabase } from './database.ts';
import { LOCK_PATH, lockFolder } from './folderLock.ts';
import { startRealtime } from './realtime.ts';
import { restRoutes } from './rest/routes.ts';
import { chatNelo } from './stand-ins/chat-nelo.ts';
import { checkPaymentStatus } from './stand-ins/check-payment-status.ts';
import { createPayment } from './stand-ins/create-payment.ts';
import { GAME_PORTAL_PAGE, gamePortalPage } from './stand-ins/game-portal-page.ts';
import { PAYMENT_PAGE, paymentPage } from './stand-ins/payment-page.ts';
import { staticFiles } from './static.ts';
import { storageRoutes } from './storage.ts';
import { createTokens, type Keys, loadKeys, type Tokens } from './tokens.ts';
import { adviceOnRoom, hasRoom } from './trouble.ts';

export interface BackendOptions {
  /** Everything the installation keeps: database, files, keys. In memory when left out. */
  dataDir?: string;
  /** 0 takes any free port. Without a port nothing listens: `fetch` answers, and there are no live updates. */
  port?: number;
  host?: string;
  /** A built application to serve beside the backend. */
  staticDir?: string;
  prepare?: DatabaseOptions['prepare'];
  keys?: Partial<Keys>;
}

export interface Backend {
  url: string;
  db: Database;
  tokens: Tokens;
  fetch: (request: Request) => Promise<Response>;
  close(): Promise<void>;
}

const MAX_BODY = 50 * 1024 * 1024;
/** Everybody may sign up, and nobody has more to say there than a name and a password. */
const MAX_LOGIN_BODY = 16 * 1024;
/**
 * What visitors without an account may ask from one address: everybody else waits behind them for the one database. A
 * whole school that opens the sign-in page at seven stays far below.
 */
const MOST_VISITS = 300;
const VISIT_SECONDS = 10;
/** Filters with long lists of ids make long addresses. */
const MAX_HEADER = 64 * 1024;

const SERVICES = ['/rest/v1', '/auth/v1', '/storage/v1', '/functions/v1', '/api/supabase-functions'];
const PUBLIC_FILES = '/storage/v1/object/public/';

/** They play a payment gateway and a language model, which a hosted project has to connect. */
const STAND_INS = {
  'chat-nelo': chatNelo,
  'check-payment-status': checkPaymentStatus,
  'create-payment': createPayment,
};

/** With the connection's own address, not a header that anybody can write. */
const addressOf = (context: Context) =>
  (context.env as { incoming?: { socket: { remoteAddress?: string } } } | undefined)?.incoming?.socket
    .remoteAddress ?? 'local';

const FULL =
  'Penyimpanan server penuh, jadi data belum tersimpan. Hubungi pengelola TaviNelo di sekolah Anda.';

/** On a disk that is nearly full the school can still be read. Filled to the end, it would stop the database. */
function refuseWithoutRoom(dataDir: string): MiddlewareHandler {
  let wasFull = false;
  return async (context, next) => {
    if (context.req.method === 'GET' || context.req.method === 'HEAD') return next();
    const isFull = !hasRoom(dataDir);
    if (isFull && !wasFull) console.error(adviceOnRoom(dataDir));
    wasFull = isFull;
    // Each service names its message differently.
    return isFull ? context.json({ code: '53100', message: FULL, msg: FULL, error: FULL }, 503) : next();
  };
}

function createApp(db: Database, tokens: Tokens, dataDir: string | undefined): Hono {
  const app = new Hono();
  const { publishable, service } = tokens.keys;

  const limited = (maxSize: number) =>
    bodyLimit({ maxSize, onError: context => context.json({ message: 'The request is too large' }, 413) });
  const limitBody = limited(MAX_BODY);
  const limitLogin = limited(MAX_LOGIN_BODY);
  app.use((context, next) => {
    // Node shows a body on every request, also where a DELETE sends none.
    const hasBody = context.req.header('content-length') ?? context.req.header('transfer-encoding');
    if (!hasBody) return next();
    return (context.req.path.startsWith('/auth/') ? limitLogin : limitBody)(context, next);
  });
  for (const base of SERVICES) {
    app.use(`${base}/*`, cors({ origin: '*', exposeHeaders: ['Content-Range', 'Preference-Applied'] }));
    app.use(`${base}/*`, async (context, next) => {
      const key = context.req.header('apikey') ?? context.req.query('apikey');
      if (context.req.path.startsWith(PUBLIC_FILES) || key === publishable || key === service) return next();
      const message = key ? 'Invalid API key' : 'No API key found in request';
      return context.json({ message, hint: 'Send the publishable key in the header `apikey`.' }, 401);
    });
    if (dataDir) app.use(`${base}/*`, refuseWithoutRoom(dataDir));
  }
  const visits = callCounts();
  app.use('/rest/v1/*', async (context, next) => {
    const { role } = await tokens.callerOf(context.req.raw);
    if (role === 'anon' && visits.add(addressOf(context), VISIT_SECONDS) > MOST_VISITS)
      return context.json({ code: '429', message: 'Too many requests', details: null, hint: null }, 429);
    return next();
  });

  app.route('/rest/v1', restRoutes(db, tokens.callerOf, addressOf));
  app.route('/auth/v1', authRoutes(db, tokens, addressOf));
  app.route('/storage/v1', storageRoutes(db, tokens, dataDir));
  const functions = functionRoutes(db, tokens.callerOf, addressOf, { ...OWN_FUNCTIONS, ...STAND_INS });
  app.route('/functions/v1', functions);
  app.route('/api/supabase-functions', functions);
  app.route(GAME_PORTAL_PAGE, gamePortalPage());
  app.route(PAYMENT_PAGE, paymentPage(db));
  // The check itself belongs to the web host in production; here any answer of the widget will do.
  app.post('/api/verify-turnstile', async context => {
    const body = (await context.req.json().catch(() => null)) as { token?: unknown } | null;
    return context.json({ success: typeof body?.token === 'string' && body.token !== '' });
  });
  for (const base of [...SERVICES, '/api', '/realtime']) {
    app.all(`${base}/*`, context => context.json({ message: `No such address: ${context.req.path}` }, 404));
  }

  app.onError((error, context) => {
    if (error instanceof TokenRefused) {
      const code = error.expired ? 'PGRST303' : 'PGRST301';
      return context.json({ code, message: error.message, details: null, hint: null }, 401);
    }
    logFailure('server', error);
    return context.json({ message: 'Internal server error' }, 500);
  });
  return app;
}

const listen = (server: Server, port: number, host: string) =>
  new Promise<string>((ready, fail) => {
    server.once('error', fail);
    server.listen(port, host, () => {
      server.off('error', fail);
      const name = host.includes(':') ? `[${host}]` : host;
      ready(`http://${name}:${(server.address() as AddressInfo).port}`);
    });
  });

export async function startBackend(options: BackendOptions = {}): Promise<Backend> {
  const { dataDir, port, host = '127.0.0.1', staticDir } = options;
  const tokens = createTokens(loadKeys(dataDir, options.keys));

  const open = async () => {
    const db = await openDatabase({ dataDir, prepare: options.prepare });
    const app = createApp(db, tokens, dataDir);
    if (staticDir) {
      const files = await staticFiles(staticDir);
      app.get('*', context => files(context.req.raw));
    }
    return { db, app };
  };

  if (port === undefined) {
    const { db, app } = await open();
    const fetch = async (request: Request) => app.fetch(request);
    return { url: 'http://backend.test', db, tokens, fetch, close: () => db.close() };
  }

  // Port and folder are taken before the data is touched: a second start must not open the same files.
  let opened: ReturnType<typeof open> | undefined;
  let release: (() => void) | undefined;
  const key = randomUUID();
  let isClosing = false;
  const compressed = compression();
  const server = createAdaptorServer({
    fetch: async (request, env) => {
      // Also while the database starts or closes, and at once: the next start waits for it.
      if (new URL(request.url).pathname === LOCK_PATH) return new Response(key);
      if (isClosing) return new Response(null, { status: 503 });
      return compressed(request, await (await opened!).app.fetch(request, env));
    },
    overrideGlobalObjects: false,
    serverOptions: { maxHeaderSize: MAX_HEADER },
  }) as Server;
  const url = await listen(server, port, host);
  const stop = async () => {
    // As long as it answers: a lock that nobody answers for is the next start's.
    release?.();
    server.closeAllConnections();
    await new Promise(done => server.close(done));
  };
  try {
    opened = (async () => {
      if (dataDir) release = await lockFolder(dataDir, url, key);
      return open();
    })();
    const { db, app } = await opened;
    const realtime = await startRealtime(db, tokens);
    server.on('upgrade', realtime.upgrade);
    return {
      url,
      db,
      tokens,
      fetch: async request => app.fetch(request),
      async close() {
        realtime.close();
        isClosing = true;
        server.closeAllConnections();
        // The folder is free when its last write is done.
        await db.close().finally(stop);
      },
    };
  } catch (error) {
    await stop();
    throw error;
  }
}
