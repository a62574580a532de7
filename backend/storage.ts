/*
 * Takes uploads, serves public files and deletes them over HTTP. Each file has a row in
 * `storage.objects`, and its bytes lie apart, under the version that the row names. An upload is
 * held against its bucket's limits, then writes its bytes under a new version, then the row, and
 * last drops the bytes it replaced. Rows are written and deleted as the caller; buckets and public
 * files are looked up without one. Failures are thrown, and one handler at the end turns them into
 * JSON answers.
 */
import { createHash, randomUUID } from 'node:crypto';
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { type Context, Hono } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { type Caller, TokenRefused } from '../functions/caller.ts';
import { logFailure } from '../functions/logFailure.ts';
import type { Database } from './database.ts';
import type { Tokens } from './tokens.ts';

/**
 * A failure that carries its own answer: status, `error` and message reach the client as they
 * stand, so the message must hold nothing internal.
 */
class StorageRefused extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly error: string,
    message: string,
  ) {
    super(message);
  }
}

/** File contents by version. A version is written once and never changed, so a reader never sees half of one. */
interface Contents {
  write(version: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  /**
   * Undefined stands for a version that isn't there; the download route answers it with 404.
   */
  read(version: string): Promise<Uint8Array<ArrayBuffer> | undefined>;
  remove(version: string): Promise<void>;
}

/**
 * Keeps the very array it is given and hands the same one to each reader, so nobody may change it
 * afterwards. All of it ends with the process.
 */
function contentsInMemory(): Contents {
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  return {
    write: async (version, bytes) => void files.set(version, bytes),
    read: async version => files.get(version),
    remove: async version => void files.delete(version),
  };
}

function contentsOnDisk(folder: string): Contents {
  return {
    async write(version, bytes) {
      await mkdir(folder, { recursive: true });
      await writeFile(`${folder}/${version}.part`, bytes);
      // The final name appears only once all bytes are written. A write that breaks off leaves a
      // `.part`, which no reader asks for.
      await rename(`${folder}/${version}.part`, `${folder}/${version}`);
    },
    // Any failure to read counts as absent, not only a missing file.
    read: version => readFile(`${folder}/${version}`).catch(() => undefined),
    remove: version => rm(`${folder}/${version}`, { force: true }),
  };
}

interface Stored {
  id: string;
  version: string;
  metadata: { mimetype: string; cacheControl: string; eTag: string };
}

/**
 * Without the `u` flag `\w` is ASCII alone, so "é" is refused, as are "%", "#" and the backslash.
 * Slashes pass here; `checkName` looks at what stands between them.
 */
const ALLOWED_NAME = /^[\w/!\-.*'() &$@=;:+,?]+$/;
/** What a browser may open in place. Anything else could run scripts on the application's own origin. */
const SHOWN_IN_PLACE = /^(image\/(?!svg)|application\/pdf$)/;

function checkName(name: string): string {
  // The name is judged part by part: "a/b.pdf" passes, while "/a", "a//b" and "a/" each have an
  // empty part, and "a/../b" has one that climbs.
  const parts = name.split('/');
  if (!ALLOWED_NAME.test(name) || parts.some(part => part === '' || part === '.' || part === '..')) {
    throw new StorageRefused(400, 'InvalidKey', `Invalid key: ${name}`);
  }
  return name;
}

const typeMatches = (type: string, allowed: readonly string[]) =>
  allowed.some(one => one === type || (one.endsWith('/*') && type.startsWith(one.slice(0, -1))));

/** The file of an upload: form data from a browser's File, or the bare bytes. */
async function readUpload(context: Context): Promise<Upload> {
  const header = context.req.header('content-type') ?? 'application/octet-stream';
  if (!header.startsWith('multipart/form-data')) {
    return {
      bytes: new Uint8Array(await context.req.arrayBuffer()),
      type: header,
      cacheControl: context.req.header('cache-control') ?? 'no-cache',
    };
  }
  const form = await context.req.raw.formData();
  // The first value that isn't text is taken, whatever its field is called.
  const file = [...form.values()].find(value => typeof value !== 'string');
  if (!file) throw new StorageRefused(400, 'InvalidRequest', 'The form holds no file');
  return {
    bytes: new Uint8Array(await file.arrayBuffer()),
    type: file.type || 'application/octet-stream',
    cacheControl: `max-age=${Number(form.get('cacheControl')) || 3600}`,
  };
}

interface Upload {
  bytes: Uint8Array<ArrayBuffer>;
  type: string;
  cacheControl: string;
}

function openStorage(db: Database, dataDir?: string) {
  // Without a data folder nothing outlives the process.
  const contents = dataDir ? contentsOnDisk(`${dataDir}/files`) : contentsInMemory();

  const find = async (bucket: string, name: string) =>
    (
      await db.pg.query<Stored>(
        'select id, version, metadata from storage.objects where bucket_id = $1 and name = $2',
        [bucket, name],
      )
    ).rows[0];

  /** Keeps a file, once its bucket takes it; `length` is what the sender announces. */
  async function store(
    caller: Caller,
    bucket: string,
    name: string,
    replace: boolean,
    length: number,
    read: () => Promise<Upload>,
  ): Promise<string> {
    checkName(name);
    const { rows } = await db.pg.query<{ limit: number | null; types: string[] | null }>(
      'select file_size_limit as limit, allowed_mime_types as types from storage.buckets where id = $1',
      [bucket],
    );
    if (!rows[0]) throw new StorageRefused(404, 'Bucket not found', 'Bucket not found');
    // A null limit or a null list sets no bound; an empty list lets no type through.
    const { limit, types } = rows[0];
    const tooLarge = new StorageRefused(
      413,
      'Payload too large',
      'The object exceeded the maximum allowed size',
    );
    // The form around a file takes a few hundred bytes.
    if (limit && length > limit + 4096) throw tooLarge;
    // The body is read only after the announced length has passed. With a limit of 1,000,000, an
    // announced 1,004,096 still gets here and 1,004,097 doesn't. A missing length counts as 0, so
    // the bytes themselves are measured again below.
    const { bytes, type, cacheControl } = await read();
    // "Image/PNG; x=1" becomes "image/png", the form that the bucket's list and `SHOWN_IN_PLACE`
    // are compared with.
    const mimetype = (type.split(';')[0] ?? '').trim().toLowerCase();
    if (limit && bytes.length > limit) throw tooLarge;
    if (types && !typeMatches(mimetype, types)) {
      throw new StorageRefused(415, 'invalid_mime_type', `mime type ${mimetype} is not supported`);
    }

    // A replaced file keeps its id, since the update leaves that column alone; this is the id to
    // return.
    const before = await find(bucket, name);
    const id = before?.id ?? randomUUID();
    const version = randomUUID();
    // Made from the bytes, so the same content keeps its tag under a new version. The quotes
    // belong to the header's syntax.
    const eTag = `"${createHash('sha256').update(bytes).digest('base64url').slice(0, 27)}"`;
    // Before the row, or a reader could find a row whose bytes aren't there yet.
    await contents.write(version, bytes);
    try {
      await db.as(caller, tx =>
        tx.query(
          `insert into storage.objects (id, bucket_id, name, owner_id, version, metadata) values ($1, $2, $3, $4, $5, $6)
           ${replace ? 'on conflict (bucket_id, name) do update set version = excluded.version, metadata = excluded.metadata, updated_at = now()' : ''}`,
          [
            id,
            bucket,
            name,
            caller.claims.sub ?? null,
            version,
            { mimetype, cacheControl, eTag, size: bytes.length },
          ],
        ),
      );
    } catch (error) {
      // No row names these bytes, so nothing would ever remove them later.
      await contents.remove(version);
      throw error;
    }
    // Only now does the row name the new version; earlier, a failed insert would have cost the old
    // file.
    if (before) await contents.remove(before.version);
    return id;
  }

  return { contents, store };
}

export function storageRoutes(db: Database, tokens: Tokens, dataDir?: string): Hono {
  const { contents, store } = openStorage(db, dataDir);
  const app = new Hono();

  async function upload(context: Context, bucket: string, name: string, replace: boolean) {
    const caller = await tokens.callerOf(context.req.raw);
    const length = Number(context.req.header('content-length') ?? 0);
    // The body is handed over as a function, so `store` can refuse without reading it.
    const id = await store(caller, bucket, name, replace, length, () => readUpload(context));
    return context.json({ Id: id, Key: `${bucket}/${name}` });
  }

  app.get('/object/public/:bucket/:name{.+}', async context => {
    const { bucket, name } = context.req.param();
    const { rows } = await db.pg.query<Stored>(
      `select o.id, o.version, o.metadata from storage.objects o join storage.buckets b on b.id = o.bucket_id
       where b.public and o.bucket_id = $1 and o.name = $2`,
      [bucket, name],
    );
    const found = rows[0];
    const headers = { 'Access-Control-Allow-Origin': '*', 'X-Content-Type-Options': 'nosniff' };
    // A private bucket, an unknown name and a row without bytes all get the same 404.
    const bytes = found && (await contents.read(found.version));
    if (!found || !bytes) {
      return context.json(
        { statusCode: '404', error: 'not_found', message: 'Object not found' },
        404,
        headers,
      );
    }
    const { mimetype, cacheControl, eTag } = found.metadata;
    const download = context.req.query('download');
    // An empty `download` still forces a download, under the file's own name: "a/b/c.pdf" gives
    // "c.pdf".
    const fileName = download || name.slice(name.lastIndexOf('/') + 1);
    const caching = { ...headers, ETag: eTag, 'Cache-Control': cacheControl };
    if (context.req.header('if-none-match') === eTag) return context.body(null, 304, caching);
    return context.body(bytes, 200, {
      ...caching,
      'Content-Type': mimetype,
      'Content-Disposition':
        download === undefined && SHOWN_IN_PLACE.test(mimetype)
          ? 'inline'
          : `attachment; filename*=UTF-8''${encodeURIComponent(fileName)}`,
    });
  });

  app.post('/object/:bucket/:name{.+}', context => {
    const { bucket, name } = context.req.param();
    return upload(context, bucket, name, context.req.header('x-upsert') === 'true');
  });

  app.put('/object/:bucket/:name{.+}', context => {
    const { bucket, name } = context.req.param();
    return upload(context, bucket, name, true);
  });

  app.delete('/object/:bucket', async context => {
    const caller = await tokens.callerOf(context.req.raw);
    const body = (await context.req.json().catch(() => ({}))) as { prefixes?: unknown };
    // A body that isn't JSON, or has no list, names nothing and deletes nothing.
    const names = Array.isArray(body.prefixes) ? body.prefixes.map(String) : [];
    const { rows } = await db.as(caller, tx =>
      tx.query<Stored>(
        'delete from storage.objects where bucket_id = $1 and name = any ($2) returning id, bucket_id, name, version, metadata, created_at, updated_at',
        [context.req.param('bucket'), names],
      ),
    );
    // Only versions of rows that were really deleted, and only after the database has let them go.
    await Promise.all(rows.map(row => contents.remove(row.version)));
    return context.json(rows);
  });

  app.onError((error, context) => {
    const { status, error: name, message } = refusalOf(error);
    return context.json({ statusCode: String(status), error: name, message }, status);
  });

  return app;
}

/**
 * The codes are PostgreSQL's: 23505 is a broken unique constraint, as when a POST without
 * `x-upsert` meets an existing name; 42501 is a missing right; class 22 is unfit data. Whatever is
 * left is logged, and its message kept from the client.
 */
function refusalOf(error: unknown): StorageRefused {
  if (error instanceof StorageRefused) return error;
  if (error instanceof TokenRefused) return new StorageRefused(401, 'Unauthorized', error.message);
  const { code, message } = error as { code?: string; message: string };
  if (code === '23505') return new StorageRefused(409, 'Duplicate', 'The resource already exists');
  if (code === '42501') return new StorageRefused(403, 'Unauthorized', message);
  if (code?.startsWith('22')) return new StorageRefused(400, 'InvalidRequest', message);
  logFailure('storage', error);
  return new StorageRefused(500, 'Internal', 'Internal server error');
}
