/*
 * Serves the account routes that the client library calls: sign-up, sign-in, refresh, reading and
 * changing the user, and sign-out. Handlers check the input, run SQL as the database's owner and
 * throw on refusal; `onError` turns whatever was thrown into one answer format. A session exists
 * as long as `auth.refresh_tokens` has a row with its id, so signing out means deleting rows.
 * `openSession` adds such a row and signs a short-lived access token that carries the session's
 * id. Sign-in and sign-up share a queue and the counters that limit them.
 */
import { createHash, createHmac, randomBytes, randomUUID } from 'node:crypto';
import { type Context, Hono } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { callCounts } from '../functions/callCounts.ts';
import { TokenRefused } from '../functions/caller.ts';
import { isRecord, readJson } from '../functions/input.ts';
import { logFailure } from '../functions/logFailure.ts';
import type { Database } from './database.ts';
import type { Tokens } from './tokens.ts';

/**
 * Lifetime of an access token. The routes for a signed-in user also look up its session, so they
 * refuse it earlier once that has been signed out.
 */
const SESSION_SECONDS = 3600;
const MIN_PASSWORD = 6;
/** Digests ignore whatever comes after this many bytes. */
const MAX_PASSWORD = 72;

/** Guesses and sign-ups within five minutes. A whole school may share one address. */
const SPAN_SECONDS = 300;
/**
 * Failed sign-ins from one address for one name. Since the address is part of the key, guessing
 * elsewhere doesn't lock the owner out.
 */
const MOST_GUESSES_OF_NAME = 10;
/**
 * Failed sign-ins from one address for all names together, which stops trying one password on many
 * accounts.
 */
const MOST_GUESSES = 100;
/**
 * Sign-ups that passed the input checks, including those for a taken address. The 50th still goes
 * through, the 51st is refused.
 */
const MOST_SIGN_UPS = 50;

/**
 * A row as selected by `USER`; the two must be changed together.
 */
interface UserRow {
  id: string;
  email: string;
  raw_app_meta_data: Record<string, unknown>;
  raw_user_meta_data: Record<string, unknown>;
  last_sign_in_at: Date | null;
  created_at: Date;
  updated_at: Date;
}

/**
 * The password hash is not in this list, so it never gets into a `UserRow` or an answer made from
 * one.
 */
const USER = 'id, email, raw_app_meta_data, raw_user_meta_data, last_sign_in_at, created_at, updated_at';

/**
 * A refusal meant for the client. Code at any depth of a route may throw it, and its status, code
 * and message are sent as they are.
 */
class AuthRefused extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

/**
 * Turns anything thrown in a route into an answer. Refusals made here pass unchanged, known
 * database errors are translated by their SQLSTATE, and the rest is logged and hidden behind a
 * general message.
 */
function refusalOf(error: unknown): AuthRefused {
  if (error instanceof AuthRefused) return error;
  if (error instanceof TokenRefused) return new AuthRefused(403, 'bad_jwt', `invalid JWT: ${error.message}`);
  // Text that the database can't hold, such as a null byte.
  const { code, message } = error as { code?: string; message: string };
  // A violated check constraint; the statements in these routes meet it when the stored profile
  // gets too big.
  if (code === '23514') return new AuthRefused(422, 'validation_failed', 'The profile is too large');
  // Class 22 covers data exceptions, so the input is at fault and not the server.
  if (code?.startsWith('22')) return new AuthRefused(400, 'validation_failed', message);
  // Insufficient privilege. The database's message goes to the client, which is how the demo
  // account learns why it can't change its password.
  if (code === '42501') return new AuthRefused(403, code, message);
  logFailure('auth', error);
  return new AuthRefused(500, 'unexpected_failure', 'Unexpected failure');
}

const tooOften = () => new AuthRefused(429, 'over_request_rate_limit', 'Request rate limit reached');

/**
 * Only digests of refresh tokens are stored, so reading the table yields none that could be used.
 * A fast hash without salt is enough because the tokens are long and random, and it allows a
 * lookup by equality.
 */
const digest = (token: string) => createHash('sha256').update(token).digest('hex');

/**
 * The user in the form the client library expects. No confirmation mail is involved: an address
 * counts as confirmed from its creation, and the single identity is derived from the user rather
 * than stored.
 */
function describe(user: UserRow) {
  return {
    id: user.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: user.email,
    email_confirmed_at: user.created_at,
    confirmed_at: user.created_at,
    last_sign_in_at: user.last_sign_in_at,
    app_metadata: user.raw_app_meta_data,
    user_metadata: user.raw_user_meta_data,
    identities: [
      {
        identity_id: user.id,
        id: user.id,
        user_id: user.id,
        provider: 'email',
        identity_data: { email: user.email, sub: user.id },
        created_at: user.created_at,
        updated_at: user.updated_at,
      },
    ],
    created_at: user.created_at,
    updated_at: user.updated_at,
    is_anonymous: false,
  };
}

/** A signed-in session for a user, as the client stores it. */
export async function openSession(
  db: Database,
  tokens: Tokens,
  user: UserRow,
  sessionId: string = randomUUID(),
  refreshToken: string = randomBytes(24).toString('base64url'),
) {
  // The defaults start a new session, while a refresh passes its existing session and a computed
  // token. Two tabs refreshing at once insert the same token twice, and the conflict clause lets
  // the second pass.
  await db.pg.query(
    'insert into auth.refresh_tokens (token, session_id, user_id) values ($1, $2, $3) on conflict do nothing',
    [digest(refreshToken), sessionId, user.id],
  );
  const now = Math.floor(Date.now() / 1000);
  // The access token carries `app_metadata` but not the user's own metadata, which anyone can
  // write for their own account.
  return {
    access_token: await tokens.sign({
      aud: 'authenticated',
      iat: now,
      exp: now + SESSION_SECONDS,
      sub: user.id,
      email: user.email,
      role: 'authenticated',
      app_metadata: user.raw_app_meta_data,
      session_id: sessionId,
    }),
    token_type: 'bearer',
    expires_in: SESSION_SECONDS,
    expires_at: now + SESSION_SECONDS,
    refresh_token: refreshToken,
    user: describe(user),
  };
}

/**
 * Gives undefined when the account is gone, which can happen while a token naming it is still
 * valid.
 */
export async function findUser(db: Database, id: string): Promise<UserRow | undefined> {
  return (await db.pg.query<UserRow>(`select ${USER} from auth.users where id = $1`, [id])).rows[0];
}

/**
 * Anything but a string counts as empty and is refused as too short. The minimum counts characters
 * and the maximum bytes: 40 times `é` has length 40 but takes 80 bytes, and is refused as too
 * long.
 */
function checkPassword(password: unknown): string {
  const text = typeof password === 'string' ? password : '';
  if (text.length < MIN_PASSWORD) {
    throw new AuthRefused(422, 'weak_password', `Password should be at least ${MIN_PASSWORD} characters.`);
  }
  if (Buffer.byteLength(text) > MAX_PASSWORD) {
    throw new AuthRefused(
      400,
      'validation_failed',
      `Password cannot be longer than ${MAX_PASSWORD} characters`,
    );
  }
  return text;
}

/** The first password of new logins: the operator's, else one that only this installation knows. */
export async function keepInitialPassword(db: Database, given?: string): Promise<void> {
  // The condition puts one of two fixed texts into the statement; the password itself is a
  // parameter. A given one overwrites what is stored, while a made-up one stays only if there was
  // none before.
  await db.pg.query(
    `insert into layanan.pengaturan (kunci, nilai) values ('password_awal', $1)
     on conflict (kunci) do ${given ? 'update set nilai = excluded.nilai' : 'nothing'}`,
    [given ? checkPassword(given) : `masuk-${randomBytes(4).toString('hex')}`],
  );
}

async function readBody(context: Context): Promise<Record<string, unknown>> {
  // A body that can't be read or parsed becomes undefined here and gets the same refusal as JSON
  // that is no object.
  const body: unknown = await context.req
    .text()
    .then(readJson)
    .catch(() => undefined);
  if (!isRecord(body)) throw new AuthRefused(400, 'bad_json', 'Could not parse request body as JSON');
  return body;
}

/**
 * Sign-up, sign-in and the guess counter all use this form, so `SARI@` and `sari@` are one account
 * and share one limit.
 */
const emailOf = (body: Record<string, unknown>) =>
  String(body.email ?? '')
    .trim()
    .toLowerCase();

export function authRoutes(db: Database, tokens: Tokens, addressOf: (context: Context) => string): Hono {
  const app = new Hono();
  const counts = callCounts();
  // The end of the queue. It lives as long as these routes, as do the counters.
  let turn: Promise<unknown> = Promise.resolve();

  /** Each password keeps the database busy for a moment: one after another, so that all other requests get between. */
  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    // Starts only when the work before it has finished, whether that succeeded or not.
    const mine = turn.then(work);
    // The caller receives `mine` with its error, while the queue goes on from a copy that can't
    // fail. Otherwise one refused sign-in would reject everybody behind it.
    turn = mine.catch(() => undefined);
    return mine;
  }

  async function signIn(body: Record<string, unknown>, address: string) {
    const email = emailOf(body);
    const guesses = `guess ${address}`;
    const ofName = `${guesses} ${email}`;
    // Checking the limit, comparing the password and counting the failure form one turn. Requests
    // sent in parallel therefore see each other's failures.
    const { rows } = await inTurn(async () => {
      // Thrown before the database is asked and without counting, so refused attempts don't raise
      // the count further.
      if (counts.of(ofName) >= MOST_GUESSES_OF_NAME || counts.of(guesses) >= MOST_GUESSES) throw tooOften();
      // One statement compares the password and records the sign-in: `crypt` hashes the input with
      // the salt of the stored hash, and no row comes back when the address or the password is
      // wrong.
      const found = await db.pg.query<UserRow>(
        `update auth.users set last_sign_in_at = now()
         where email = $1 and encrypted_password = extensions.crypt($2, encrypted_password) returning ${USER}`,
        [email, String(body.password ?? '')],
      );
      // Only failures count. A success neither adds to the counters nor clears them.
      if (!found.rows[0]) for (const key of [guesses, ofName]) counts.add(key, SPAN_SECONDS);
      return found;
    });
    if (!rows[0]) throw new AuthRefused(400, 'invalid_credentials', 'Invalid login credentials');
    return openSession(db, tokens, rows[0]);
  }

  async function refresh(body: Record<string, unknown>) {
    const token = String(body.refresh_token ?? '');
    // Each token has one successor. A spent token gives it out again until it has been used: two tabs refresh at
    // once, and a phone that lost the answer on the way asks with the old one.
    const successor = createHmac('sha256', tokens.keys.signing).update(token).digest('base64url');
    // Usable means that the token is unspent, or that it is spent and its successor is not. With A
    // followed by B, A works again until B is used; after that, or if B has no row, A is refused.
    const { rows } = await db.pg.query<{ user_id: string; session_id: string; usable: boolean }>(
      `select user_id, session_id, revoked_at is null or exists (
         select from auth.refresh_tokens next where next.token = $2 and next.revoked_at is null) as usable
       from auth.refresh_tokens where token = $1`,
      [digest(token), digest(successor)],
    );
    const found = rows[0];
    // The token was never issued, or its session has been signed out.
    if (!found) {
      throw new AuthRefused(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
    }
    // An old token came back after its successor was used, so two parties hold tokens of this
    // session. Which one is genuine can't be told, so the session ends for both.
    if (!found.usable) {
      await db.pg.query('delete from auth.refresh_tokens where session_id = $1', [found.session_id]);
      throw new AuthRefused(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used');
    }
    await db.pg.query('update auth.refresh_tokens set revoked_at = now() where token = $1', [digest(token)]);
    // Read afresh so that the new access token carries the present address and app metadata.
    const user = await findUser(db, found.user_id);
    if (!user) throw new AuthRefused(403, 'user_not_found', 'User from sub claim in JWT does not exist');
    // The session keeps its id. When a spent token is repeated, the successor's row is already
    // there and the insert does nothing.
    return openSession(db, tokens, user, found.session_id, successor);
  }

  /** The signed-in user of a request whose session has not been signed out meanwhile. */
  async function signedIn(context: Context): Promise<{ user: UserRow; sessionId: string }> {
    const { claims, role } = await tokens.callerOf(context.req.raw);
    if (role !== 'authenticated') {
      throw new AuthRefused(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
    }
    const user = await findUser(db, String(claims.sub));
    if (!user) throw new AuthRefused(403, 'user_not_found', 'User from sub claim in JWT does not exist');
    const sessionId = String(claims.session_id);
    // An access token can't be recalled and stays correctly signed until it expires. This lookup
    // is what makes a sign-out or a password change elsewhere take effect at once; spent tokens
    // count too, as the session still exists.
    const { rows } = await db.pg.query('select 1 from auth.refresh_tokens where session_id = $1 limit 1', [
      sessionId,
    ]);
    if (rows.length === 0) {
      throw new AuthRefused(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
    }
    return { user, sessionId };
  }

  app.post('/token', async context => {
    const body = await readBody(context);
    switch (context.req.query('grant_type')) {
      case 'password':
        return context.json(await signIn(body, addressOf(context)));
      case 'refresh_token':
        return context.json(await refresh(body));
      default:
        throw new AuthRefused(400, 'validation_failed', 'unsupported_grant_type');
    }
  });

  app.post('/signup', async context => {
    const body = await readBody(context);
    const email = emailOf(body);
    // Checks the shape only: something, an @, and a domain with a dot, all without spaces.
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
      throw new AuthRefused(400, 'validation_failed', 'Unable to validate email address: invalid format');
    }
    // Checked before counting, so a typing error doesn't use up the sign-ups of a shared address.
    const password = checkPassword(body.password);
    // Counted before joining the queue, so an attempt over the limit costs no hashing.
    if (counts.add(`sign-up ${addressOf(context)}`, SPAN_SECONDS) > MOST_SIGN_UPS) throw tooOften();
    // The conflict clause makes the insert itself the test for a taken address: no row comes back.
    // A separate query beforehand would let two simultaneous sign-ups both find it free.
    const { rows } = await inTurn(() =>
      db.pg.query<UserRow>(
        `insert into auth.users (email, encrypted_password, raw_app_meta_data, raw_user_meta_data, last_sign_in_at)
         values ($1, extensions.crypt($2, extensions.gen_salt('bf', 10)), '{"provider":"email","providers":["email"]}', $3, now())
         on conflict (email) do nothing returning ${USER}`,
        [email, password, isRecord(body.data) ? body.data : {}],
      ),
    );
    if (!rows[0]) throw new AuthRefused(422, 'user_already_exists', 'User already registered');
    return context.json(await openSession(db, tokens, rows[0]));
  });

  app.get('/user', async context => context.json(describe((await signedIn(context)).user)));

  app.put('/user', async context => {
    const { user, sessionId } = await signedIn(context);
    const body = await readBody(context);
    // Everybody knows the demo's password: one visitor must not lock out the next.
    const caller = await tokens.callerOf(context.req.raw);
    // Runs with the caller's role and claims, unlike the owner's statements around it, so the
    // database can judge whose account it is. If it raises an error, nothing has been changed yet.
    await db.as(caller, tx => tx.query('select akses.tuntut_tulis()'));
    // Accounts are found by their login address, so nobody may move to another one.
    if (body.email !== undefined && emailOf(body) !== user.email) {
      throw new AuthRefused(422, 'validation_failed', 'The login address can not be changed');
    }
    if (body.password !== undefined) {
      // Compares and changes in one statement. The new password is hashed with the old salt, and
      // if that gives the stored hash, no row is updated and the request is refused as
      // `same_password`.
      const changed = await db.pg.query(
        `update auth.users set encrypted_password = extensions.crypt($2, extensions.gen_salt('bf', 10)), updated_at = now()
         where id = $1 and encrypted_password <> extensions.crypt($2, encrypted_password) returning id`,
        [user.id, checkPassword(body.password)],
      );
      if (changed.rows.length === 0) {
        throw new AuthRefused(
          422,
          'same_password',
          'New password should be different from the old password.',
        );
      }
      // Whoever knew the old password may still be signed in elsewhere, so the other sessions end.
      // The one that made the change stays.
      await db.pg.query('delete from auth.refresh_tokens where user_id = $1 and session_id <> $2', [
        user.id,
        sessionId,
      ]);
    }
    // Merges at the top level: given keys replace stored ones and the others remain. The size
    // limit applies to the merged result.
    if (isRecord(body.data)) {
      await db.pg.query(
        'update auth.users set raw_user_meta_data = raw_user_meta_data || $2, updated_at = now() where id = $1',
        [user.id, body.data],
      );
    }
    // Read again because either update may have changed the row.
    return context.json(describe((await findUser(db, user.id)) ?? user));
  });

  app.post('/logout', async context => {
    const { user, sessionId } = await signedIn(context);
    const scope = context.req.query('scope') ?? 'global';
    // `local` ends this session and `others` all but this one. Every other value, including the
    // default `global`, ends all sessions of the user.
    await db.pg.query(
      `delete from auth.refresh_tokens where user_id = $1
       and case $3::text when 'local' then session_id = $2 when 'others' then session_id <> $2 else true end`,
      [user.id, sessionId, scope],
    );
    return context.body(null, 204);
  });

  app.onError((error, context) => {
    const { status, code, message } = refusalOf(error);
    // For a weak password the client library looks for a list of reasons beside the code.
    const reasons = code === 'weak_password' ? { weak_password: { reasons: ['length'] } } : {};
    // In this format `code` is the HTTP status as a number, and the name of the error goes in
    // `error_code`.
    return context.json({ code: status, error_code: code, msg: message, ...reasons }, status);
  });

  return app;
}
