/*
 * Passes row changes from the database on to WebSocket clients, as far as each caller may see
 * them. A join names published tables with filters and starts listening for their notifications. A
 * notification queues one run of deliver(), which empties realtime.changes and offers the batch to
 * the channels one after another. For each channel the filters choose first, then the database
 * decides under that caller's rights. Channels, listeners and the queue are shared inside
 * startRealtime(), which runs its SQL and reads the published tables before it hands out
 * upgrade().
 */
import { readFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Caller } from '../functions/caller.ts';
import { isRecord } from '../functions/input.ts';
import { logFailure } from '../functions/logFailure.ts';
import type { Database } from './database.ts';
import type { Tokens } from './tokens.ts';

type Row = Record<string, unknown>;

/**
 * A row of realtime.changes. The code below takes a null record as the mark of a deletion, and
 * then old_record alone tells which row it was.
 */
interface Change {
  id: number;
  table: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Row | null;
  old_record: Row | null;
  commit_timestamp: Date;
}

interface PublishedTable {
  name: string;
  columns: { name: string; type: string }[];
  keys: { name: string; type: string }[];
}

/** What a channel asks for, as the client sent it; `id` is how changes name it. */
interface Binding {
  id: number;
  event: string;
  schema?: string;
  table?: string;
  filter?: string;
}

/**
 * One joined topic on one connection. The caller is replaced when the client sends a fresh token,
 * while the bindings stay as they were at the join.
 */
interface Channel {
  socket: WebSocket;
  topic: string;
  joinRef: string | null;
  caller: Caller;
  bindings: Binding[];
}

/** The hosted service cuts rows down to their short values beyond this size; screens must cope with it. */
const MAX_ROW_BYTES = 1024 * 1024;
/**
 * Measured on the JSON form, quotes included: a string of 62 ASCII letters still fits, one of 63
 * does not.
 */
const SHORT_VALUE_BYTES = 64;

/** Of channels on one connection, and of what one of them asks for. A page with all its parts open needs a dozen. */
const MOST_WISHES = 100;

/**
 * Columns carry the bare type name, such as int4, for the client. Keys carry the full SQL
 * spelling, such as integer, because visibleTo() writes it into a statement.
 */
const PUBLISHED = `
  select p.tablename as name,
    (select json_agg(json_build_object('name', a.attname, 'type', t.typname) order by a.attnum)
       from pg_attribute a join pg_type t on t.oid = a.atttypid
       where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    (select json_agg(json_build_object('name', a.attname, 'type', format_type(a.atttypid, a.atttypmod)))
       from pg_index i join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
       where i.indrelid = c.oid and i.indisprimary) as keys
  from pg_publication_tables p join pg_class c on c.oid = format('%I.%I', p.schemaname, p.tablename)::regclass
  where p.pubname = 'supabase_realtime'`;

/**
 * "id_sekolah=eq.A" splits into column, operator and value. Text of another shape leaves the
 * column empty, finds nothing in the row and so lets nothing through. A null value fails neq as
 * well, as it would in SQL.
 */
function passesFilter(filter: string | undefined, row: Row | null): boolean {
  if (!filter) return true;
  const [, column = '', operator, value = ''] = /^(\w+)=(eq|neq|in)\.(.*)$/s.exec(filter) ?? [];
  const stored = row?.[column];
  if (stored === null || stored === undefined) return false;
  // "in.(A,B)" loses its outer brackets and becomes the list A, B, compared as text.
  if (operator === 'in')
    return value
      .replace(/^\(|\)$/g, '')
      .split(',')
      .includes(String(stored));
  // For neq against A, a stored B gives false === false and passes, while a stored A gives true
  // === false and fails.
  return (String(stored) === value) === (operator === 'eq');
}

/**
 * The new row is what counts, and the old one just for deletions: an update that moves a row out
 * of the filter is not reported.
 */
const wants = (binding: Binding, change: Change) =>
  binding.table === change.table &&
  (binding.event === '*' || binding.event === change.type) &&
  passesFilter(binding.filter, change.record ?? change.old_record);

export interface Realtime {
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  close(): void;
}

export async function startRealtime(db: Database, tokens: Tokens): Promise<Realtime> {
  await db.pg.exec(readFileSync(`${import.meta.dirname}/realtime.sql`, 'utf8'));
  // Read once at the start, so a table published later is unknown to join() until the next start.
  // The names also decide what may be listened to.
  const published = new Map(
    (await db.pg.query<PublishedTable>(PUBLISHED)).rows.map(table => [table.name, table]),
  );
  const server = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024 });
  const channels = new Set<Channel>();
  // Holds the promise, not its result, so that joins arriving together share one listener per
  // table.
  const listening = new Map<string, Promise<unknown>>();
  // The tail of a chain: each run starts when the one before has ended, which keeps batches in
  // order.
  let delivery = Promise.resolve();
  let lastBinding = 0;

  const send = (socket: WebSocket, ...message: [string | null, string | null, string, string, unknown]) => {
    if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
  };

  /** The changes that the caller may see: rows through the read policies, deleted ones by their school. */
  async function visibleTo(caller: Caller, changes: Change[]): Promise<Set<Change>> {
    const visible = new Set<Change>();
    await db.as(caller, async tx => {
      for (const [name, { keys }] of published) {
        const rows = changes.filter(change => change.table === name && change.record);
        if (rows.length === 0) continue;
        const quote = (text: string) => `"${text.replaceAll('"', '""')}"`;
        // The keys of the changed rows are joined to the live table, where the caller's read
        // policies hide what is not theirs. The number n travels along and leads back to the
        // change: if rows 0 and 2 come back, change 1 stays unseen. Names cannot be sent as
        // parameters, hence the quoting.
        const found = await tx.query<{ n: number }>(
          `select k.n from jsonb_to_recordset($1::jsonb) as k(n int, ${keys.map(key => `${quote(key.name)} ${key.type}`).join(', ')})
           join public.${quote(name)} using (${keys.map(key => quote(key.name)).join(', ')})`,
          [
            rows.map((change, n) => ({
              ...Object.fromEntries(keys.map(key => [key.name, change.record?.[key.name]])),
              n,
            })),
          ],
        );
        for (const { n } of found.rows) visible.add(rows[n]!);
      }
      // A deleted row can no longer be joined to, so akses.sekolah_ini() is asked about its school
      // instead, once for each distinct school.
      const deleted = changes.filter(change => !change.record);
      const schools = [...new Set(deleted.map(change => String(change.old_record?.id_sekolah)))];
      if (schools.length === 0) return;
      const own = await tx.query<{ school: string }>(
        'select school from unnest($1::text[]) as school where akses.sekolah_ini(school)',
        [schools],
      );
      const reached = new Set(own.rows.map(row => row.school));
      for (const change of deleted) {
        if (reached.has(String(change.old_record?.id_sekolah))) visible.add(change);
      }
    });
    return visible;
  }

  // Beyond the size limit, counted over both rows together, long values are left out and the error
  // says so. A deletion keeps its key columns whatever the size. Fields left undefined vanish in
  // the JSON, so an insert sends no old row.
  function describe(change: Change) {
    const { columns, keys } = published.get(change.table)!;
    const size = Buffer.byteLength(JSON.stringify([change.record, change.old_record]));
    const cut = (row: Row | null, keep: (name: string, value: unknown) => boolean) =>
      row && Object.fromEntries(Object.entries(row).filter(([name, value]) => keep(name, value)));
    const fits = (_: string, value: unknown) =>
      size <= MAX_ROW_BYTES || Buffer.byteLength(JSON.stringify(value)) <= SHORT_VALUE_BYTES;
    return {
      schema: 'public',
      table: change.table,
      type: change.type,
      commit_timestamp: change.commit_timestamp.toISOString(),
      columns,
      record: cut(change.record, fits) ?? undefined,
      old_record:
        cut(change.old_record, change.record ? fits : name => keys.some(key => key.name === name)) ??
        undefined,
      errors: size > MAX_ROW_BYTES ? ['Error 413: Payload Too Large'] : null,
    };
  }

  /** Visitors may read hardly any table. That is an answer too: asked again for each of their channels it held up all others. */
  function nothingIfRefused(error: { code?: string }): Set<Change> {
    // 42501 is PostgreSQL's code for missing privileges. The empty set is remembered in tell()
    // like any other answer, while other errors go on to the log in deliver().
    if (error.code === '42501') return new Set();
    throw error;
  }

  /** `seen` holds what was already found to be visible, and to whom. */
  async function tell(channel: Channel, changes: Change[], seen: Map<string, Set<Change>>) {
    // Filters cost nothing compared with a query, so they come first.
    const matching = changes.filter(change => channel.bindings.some(binding => wants(binding, change)));
    if (matching.length === 0) return;
    const { claims, role } = channel.caller;
    // The claim counts seconds and the clock milliseconds. Expiry is noticed when a matching
    // change comes by, not at the moment itself.
    if (typeof claims.exp === 'number' && claims.exp * 1000 < Date.now()) return expel(channel);
    // Two visitors who both match changes 7 and 8 share the key "anon 7,8", and the second needs
    // no query. A channel that matches 8 alone has another key and asks for itself.
    const who = `${claims.sub ?? role} ${matching.map(change => change.id).join()}`;
    const visible = seen.get(who) ?? (await visibleTo(channel.caller, matching).catch(nothingIfRefused));
    seen.set(who, visible);
    for (const change of matching) {
      if (!visible.has(change)) continue;
      // A change that several bindings want goes out once, with all their ids.
      const ids = channel.bindings.filter(binding => wants(binding, change)).map(binding => binding.id);
      send(channel.socket, channel.joinRef, null, channel.topic, 'postgres_changes', {
        ids,
        data: describe(change),
      });
    }
  }

  async function deliver() {
    // Deleting and reading in one statement means that no change is taken twice or lost in
    // between. The order of returned rows is not guaranteed, hence the sort.
    const { rows } = await db.pg.query<Change>('delete from realtime.changes returning *');
    const changes = rows.sort((a, b) => a.id - b.id);
    const seen = new Map<string, Set<Change>>();
    // A copy, because channels can be added or dropped while tell() waits.
    for (const channel of [...channels]) {
      // One listener's failure is no reason to leave out the others.
      await tell(channel, changes, seen).catch(error => logFailure('realtime', error));
    }
  }

  const listenTo = (table: string) => {
    const known = listening.get(table);
    if (known) return known;
    const started = db.pg.listen(`changes_${table}`, () => {
      // The catch keeps the chain alive: left rejected, it would skip each later delivery.
      delivery = delivery.then(deliver).catch(error => logFailure('realtime', error));
    });
    listening.set(table, started);
    return started;
  };

  const drop = (channel: Channel | undefined) => channel && channels.delete(channel);

  /** Makes the client join again, with the token it holds by then. */
  const expel = (channel: Channel) => {
    drop(channel);
    send(channel.socket, null, null, channel.topic, 'phx_error', {});
  };

  async function join(socket: WebSocket, joinRef: string | null, topic: string, payload: Row) {
    const caller = await tokens.callerOfToken(payload.access_token as string | undefined);
    const config = isRecord(payload.config) ? payload.config : {};
    const asked = Array.isArray(config.postgres_changes) ? config.postgres_changes.filter(isRecord) : [];
    // The id comes after the spread, so an id sent by the client cannot take its place.
    const bindings = asked.map(one => ({ ...one, id: ++lastBinding }) as Binding);
    const unknown = bindings.find(
      ({ schema, table = '', filter = '' }) =>
        schema !== 'public' || !published.has(table) || typeof filter !== 'string',
    );
    // Listening stands before the channel is added and the client gets its answer, so changes
    // after that answer are announced.
    if (!unknown) await Promise.all(bindings.map(one => listenTo(one.table!)));
    // A repeated join replaces the former channel, and dropping it first keeps it out of the count
    // below.
    drop(find(socket, topic));
    // Only here: many may come at once.
    const own = [...channels].filter(channel => channel.socket === socket);
    // No await lies between this count and the add, so joins that run side by side cannot slip
    // past the limit together. With 100 channels standing, the next one is refused.
    if (own.length >= MOST_WISHES || bindings.length > MOST_WISHES) throw new Error('Too many channels');
    // One unusable binding empties the whole list: the channel stands but receives no changes, and
    // the system message gives the reason.
    channels.add({ socket, topic, joinRef, caller, bindings: unknown ? [] : bindings });
    return {
      bindings,
      system: {
        channel: topic.replace(/^realtime:/, ''),
        extension: 'postgres_changes',
        status: unknown ? 'error' : 'ok',
        message: unknown
          ? `Unable to subscribe to changes with given parameters. Please check its filter, and that Realtime is enabled for table ${unknown.table}`
          : 'Subscribed to PostgreSQL',
      },
    };
  }

  const find = (socket: WebSocket, topic: string) =>
    [...channels].find(channel => channel.socket === socket && channel.topic === topic);

  // Messages are arrays of five parts. Text that is no JSON throws, and the connection handler
  // then closes the socket with 1007, the code for invalid data; JSON that is no array is ignored.
  async function receive(socket: WebSocket, text: string) {
    const message: unknown = JSON.parse(text);
    if (!Array.isArray(message)) return;
    const [joinRef, ref, topic, event, payload] = message as [string | null, string, string, string, Row];
    const reply = (status: 'ok' | 'error', response: unknown = {}) =>
      send(socket, joinRef, ref, topic, 'phx_reply', { status, response });
    switch (event) {
      case 'heartbeat':
        return reply('ok');
      case 'phx_join':
        try {
          const { bindings, system } = await join(socket, joinRef, topic, isRecord(payload) ? payload : {});
          reply('ok', { postgres_changes: bindings });
          if (bindings.length > 0) send(socket, joinRef, null, topic, 'system', system);
        } catch (error) {
          reply('error', { reason: (error as Error).message });
        }
        return;
      case 'phx_leave':
        drop(find(socket, topic));
        return reply('ok');
      // Gets no reply. A good token changes whom the next delivery asks for; a bad one ends the
      // channel, so that the old rights do not live on.
      case 'access_token': {
        const channel = find(socket, topic);
        const token = (payload as { access_token?: string } | null)?.access_token;
        if (!channel || !token) return;
        try {
          channel.caller = await tokens.callerOfToken(token);
        } catch {
          expel(channel);
        }
        return;
      }
      default:
        return reply('error', { reason: `unmatched event ${event}` });
    }
  }

  server.on('connection', socket => {
    socket.on('message', data => {
      receive(socket, String(data)).catch(() => socket.close(1007));
    });
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      for (const channel of channels) if (channel.socket === socket) drop(channel);
    });
  });

  return {
    upgrade(request, socket, head) {
      // Taken apart by hand: an address like "//" is no URL, and an error here would end the server.
      const [path, query] = (request.url ?? '').split('?');
      const key = new URLSearchParams(query).get('apikey');
      const allowed = key === tokens.keys.publishable || key === tokens.keys.service;
      // Set before anything is written, because a socket error without a listener would end the
      // process.
      socket.on('error', () => socket.destroy());
      if (path !== '/realtime/v1/websocket' || !allowed) {
        // The key decides first: a wrong key gets 401 even on a wrong path, and 404 needs a right
        // key.
        socket.end(`HTTP/1.1 ${allowed ? '404 Not Found' : '401 Unauthorized'}\r\nConnection: close\r\n\r\n`);
        return;
      }
      server.handleUpgrade(request, socket, head, client => server.emit('connection', client, request));
    },
    close() {
      for (const client of server.clients) client.terminate();
      server.close();
    },
  };
}
