import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { WebSocket } from 'ws';
import { findUser, openSession } from '../backend/auth.ts';
import type { Database } from '../backend/database.ts';
import { type Backend, type BackendOptions, startBackend } from '../backend/server.ts';
import type { Delivery } from '../functions/outbox.ts';
import type { Database as Schema } from '../src/core/backend/database.types.ts';
import { settings } from '../src/core/settings.ts';

export type Client = SupabaseClient<Schema>;

export interface TestBackend {
  db: Database;
  backend: Backend;
  /** The official client, signed in as an account. An account without a login gets one. */
  as(username: string): Promise<Client>;
  anonymous(): Client;
  /** What the school's message service is given when it asks, with the receipts of what has gone out. */
  takeNotices(receipts?: readonly string[]): Promise<Delivery[]>;
  /** Has all that waits go out, as "1 Nilai Fisika: ...", by the student's number or the teachers' names. */
  sendNotices(): Promise<string[]>;
  close(): Promise<void>;
}

const loginEmail = (username: string) =>
  `${username.toLowerCase().replace(/[^a-z0-9]/g, '')}@${settings.LOGIN_EMAIL_DOMAIN}`;

/** A backend of its own, in memory. Only realtime and browsers need a port: `{ port: 0 }`. */
export async function startTestBackend(options: BackendOptions = {}): Promise<TestBackend> {
  const backend = await startBackend(options);
  const { db, tokens } = backend;
  const clients: Client[] = [];
  /** Two devices of one account may sign in at once. */
  const logins = new Map<string, Promise<string>>();

  const anonymous = () => {
    const client = createClient<Schema>(backend.url, tokens.keys.publishable, {
      auth: { persistSession: false, autoRefreshToken: false, storageKey: `client-${clients.length}` },
      global: { fetch: (input, init) => backend.fetch(new Request(input, init)) },
      realtime: { transport: WebSocket as never },
    });
    // As in the application: a failed read is told at once.
    (client as unknown as { rest: { retry: boolean } }).rest.retry = false;
    clients.push(client);
    return client;
  };

  async function loginOf(username: string): Promise<string> {
    const { rows } = await db.pg.query<{ auth_id: string | null }>(
      'select auth_id from akun where username = $1',
      [username],
    );
    if (!rows[0]) throw new Error(`No account "${username}"`);
    if (rows[0].auth_id) return rows[0].auth_id;
    const made = await db.pg.query<{ auth_id: string }>(
      `with login as (
         insert into auth.users (email, encrypted_password) values ($2, extensions.crypt(gen_random_uuid()::text, extensions.gen_salt('bf', 4)))
         returning id)
       update akun set auth_id = login.id from login where username = $1 returning auth_id`,
      [username, loginEmail(username)],
    );
    return made.rows[0]!.auth_id;
  }

  async function takeNotices(terkirim: readonly string[] = []): Promise<Delivery[]> {
    process.env.NOTICE_SERVICE_KEY ??= 'rahasia layanan';
    const kunci = process.env.NOTICE_SERVICE_KEY;
    const asked = anonymous().functions.invoke('ambil-notifikasi', { body: { kunci, terkirim } });
    const { data, error } = await asked;
    if (error) throw new Error(await error.context.text());
    return data.notifikasi;
  }

  return {
    db,
    backend,
    anonymous,
    takeNotices,
    async sendNotices() {
      const texts: string[] = [];
      let taken = await takeNotices();
      while (taken.length > 0) {
        for (const { penerima, judul, pesan } of taken)
          texts.push(`${'nis' in penerima ? penerima.nis : penerima.wali.join(', ')} ${judul}: ${pesan}`);
        taken = await takeNotices(taken.map(({ tanda }) => tanda));
      }
      return texts.sort();
    },
    async as(username) {
      const login = logins.get(username) ?? loginOf(username).finally(() => logins.delete(username));
      logins.set(username, login);
      const user = await findUser(db, await login);
      if (!user) throw new Error(`The account "${username}" points to a missing login`);
      const client = anonymous();
      const { error } = await client.auth.setSession(await openSession(db, tokens, user));
      if (error) throw error;
      return client;
    },
    async close() {
      await Promise.all(clients.map(client => client.removeAllChannels()));
      await backend.close();
    },
  };
}
