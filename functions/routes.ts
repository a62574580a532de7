/*
 * Serves the functions under one POST route and gives each the same frame: who calls, the account
 * behind it, the body as a record, the caller's address, a limiter and the database. What a
 * function returns is sent as JSON. What it throws is turned by `refusalOf` into a message and a
 * status, which the route then fits to what the function's callers look at. The call counts are
 * shared by all requests to one app.
 */
import { type Context, Hono } from 'hono';
import { ambilNotifikasi } from './ambil-notifikasi.ts';
import { callCounts } from './callCounts.ts';
import { type Caller, TokenRefused } from './caller.ts';
import { cronLaporanNelo } from './cron-laporan-nelo.ts';
import { fetchHariLibur } from './fetch-hari-libur.ts';
import { type Account, type Records, Refused, type ServerFunction } from './frame.ts';
import { gamePortalToken } from './game-portal-token.ts';
import { gatePassAction } from './gate-pass-action.ts';
import { entryOf, isRecord, readJson } from './input.ts';
import { kirimNotifWali } from './kirim-notif-wali.ts';
import { logFailure } from './logFailure.ts';
import { notifyOrtu } from './notify-ortu.ts';
import { qrisMandiri } from './qris-mandiri.ts';
import { savePaymentConfig } from './save-payment-config.ts';
import { semesterArchiver } from './semester-archiver.ts';
import { validasiDokumen } from './validasi-dokumen.ts';

/** The same code answers here and on a hosted project. */
export const OWN_FUNCTIONS: Record<string, ServerFunction> = {
  'ambil-notifikasi': ambilNotifikasi,
  'cron-laporan-nelo': cronLaporanNelo,
  'fetch-hari-libur': fetchHariLibur,
  'game-portal-token': gamePortalToken,
  'gate-pass-action': gatePassAction,
  'kirim-notif-wali': kirimNotifWali,
  'notify-ortu': notifyOrtu,
  'qris-mandiri': qrisMandiri,
  'save-payment-config': savePaymentConfig,
  'semester-archiver': semesterArchiver,
  'validasi-dokumen': validasiDokumen,
};

/** Their callers look at `success` in the reply and not at its status. */
const ALWAYS_OK = new Set([
  'check-payment-status',
  'create-payment',
  'qris-mandiri',
  'save-payment-config',
  'semester-archiver',
]);

/**
 * What a caller is told of a failure. 500 stands for what nobody raised on purpose.
 */
interface Refusal {
  message: string;
  status: Refused['status'] | 500;
  code?: string;
}

/**
 * PostgreSQL's code for a transaction that was picked as the victim of a deadlock and rolled back.
 */
const DEADLOCK = '40P01';

/**
 * Goes from the most deliberate refusal to the least expected failure. Only what none of the cases
 * recognises is logged, and its own message is withheld from the caller.
 */
function refusalOf(name: string, error: unknown): Refusal {
  if (error instanceof Refused) return error;
  if (error instanceof TokenRefused) return { message: error.message, status: 401 };
  const { code, message } = error as { code?: string; message: string };
  // PostgreSQL's code for missing privileges, also raised when a row-level policy forbids a write.
  if (code === '42501') return { message, status: 403 };
  // Raised by a procedure for people to read.
  if (code === 'P0001') return { message, status: 400 };
  // Class 22 holds the data exceptions, such as 22P02 for a text that is no valid UUID or number:
  // the input is at fault, so the answer is 400.
  if (code?.startsWith('22')) return { message: 'Data yang dikirim tidak dapat dibaca.', status: 400 };
  logFailure(name, error);
  // By its code a caller knows what was undone whole and may be sent again.
  return { message: 'Terjadi kesalahan pada server.', status: 500, code };
}

export function functionRoutes(
  db: Records,
  callerOf: (request: Request) => Promise<Caller>,
  addressOf: (context: Context) => string,
  functions: Record<string, ServerFunction>,
): Hono {
  const app = new Hono();
  // Made once for each app, outside the handler; made inside it, every request would start
  // counting anew.
  const calls = callCounts();

  app.post('/:name', async context => {
    const name = context.req.param('name');
    const run = entryOf(functions, name);
    // Answered before the `try`, so an unknown name gets a plain 404 even if it stands in
    // `ALWAYS_OK`.
    if (!run) return context.json({ error: `Fungsi ${name} tidak ditemukan.` }, 404);
    try {
      // Stands inside the `try`, so that a refused token is answered in the form that the
      // function's callers expect.
      const caller = await callerOf(context.req.raw);
      // A missing or unreadable body becomes an empty record, and each function then refuses for
      // lack of the fields it needs.
      const body: unknown = await context.req
        .text()
        .then(readJson)
        .catch(() => ({}));
      // Asked as the caller himself, because the `akses` functions take no argument and answer for
      // whoever the transaction runs as. Other roles have no account to ask for.
      const account =
        caller.role === 'authenticated'
          ? await db.as(caller, tx =>
              tx.query<Account>(
                'select akses.username() as username, akses.sekolah() as id_sekolah, akses.peran() as peran',
              ),
            )
          : undefined;
      const row = account?.rows[0];
      const address = addressOf(context);
      const reply = await run({
        caller,
        account: row?.username ? row : null,
        body: isRecord(body) ? body : {},
        address,
        limit(times, seconds) {
          // Counted by function and address together, so one function's calls don't use up
          // another's. With `limit(30, 60)` a count of 30 passes and 31 is refused.
          if (calls.add(`${name} ${address}`, seconds) > times)
            throw new Refused('Terlalu banyak permintaan. Coba lagi sebentar lagi.', 429);
        },
        db,
      });
      return context.json(reply as object);
    } catch (error) {
      const { message, status, code } = refusalOf(name, error);
      // For the names in `ALWAYS_OK` a refusal travels with status 200 and `success: false`. A
      // deadlock is the exception: it keeps 500 along with its code.
      return ALWAYS_OK.has(name)
        ? context.json({ success: false, error: message, code }, code === DEADLOCK ? 500 : 200)
        : context.json({ error: message, code }, status);
    }
  });

  return app;
}
