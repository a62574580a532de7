import { readFile, stat } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { getMimeType } from 'hono/utils/mime';

type Bytes = Uint8Array<ArrayBuffer>;

const COMPRESSIBLE = /^(text\/|application\/(json|javascript|manifest\+json|wasm)|image\/svg)/;

const ENCODERS: Record<string, (bytes: Bytes) => Promise<Buffer>> = {
  br: bytes => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: bytes => promisify(gzip)(bytes),
};

interface HeaderRule {
  path: RegExp;
  headers: [string, string][];
}

interface RewriteRule {
  path: RegExp;
  target: string;
}

/** "/assets/*" as a pattern; the star's part is what ":splat" stands for in a target. */
const pattern = (path: string) =>
  new RegExp(`^${path.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replace('*', '(.*)')}$`);

const readRules = (file: string) => readFile(file, 'utf8').catch(() => '');

async function headerRules(folder: string): Promise<HeaderRule[]> {
  const rules: HeaderRule[] = [];
  for (const line of (await readRules(`${folder}/_headers`)).split('\n')) {
    if (!line.trim() || line.startsWith('#')) continue;
    const header = /^\s+([\w-]+):\s*(.+?)\s*$/.exec(line);
    if (header) rules.at(-1)?.headers.push([header[1]!, header[2]!]);
    else rules.push({ path: pattern(line.trim()), headers: [] });
  }
  return rules;
}

async function rewriteRules(folder: string): Promise<RewriteRule[]> {
  const lines = (await readRules(`${folder}/_redirects`)).split('\n').map(line => line.trim().split(/\s+/));
  const rules = lines.filter(([from]) => from?.startsWith('/'));
  return rules.length > 0
    ? rules.map(([from = '', target = '']) => ({ path: pattern(from), target }))
    : [{ path: /^/, target: '/index.html' }];
}

/** Serves a built application as its web host would, by the host's own rule files. */
export async function staticFiles(root: string): Promise<(request: Request) => Promise<Response>> {
  const folder = resolve(root);
  const headers = await headerRules(folder);
  const rewrites = await rewriteRules(folder);
  const compressed = new Map<string, { tag: string; bytes: Promise<Buffer> }>();

  async function find(path: string): Promise<{ file: string; tag: string } | undefined> {
    const file = resolve(folder, `.${path.endsWith('/') ? `${path}index.html` : path}`);
    if (!file.startsWith(folder + sep) || path.includes('\0') || /^\/_(headers|redirects)$/.test(path))
      return;
    const found = await stat(file).catch(() => undefined);
    if (found?.isFile()) return { file, tag: `W/"${found.mtimeMs.toString(36)}-${found.size.toString(36)}"` };
  }

  async function rewritten(path: string) {
    for (const rule of rewrites) {
      const match = rule.path.exec(path);
      if (match) return find(rule.target.replace(':splat', () => match[1] ?? ''));
    }
  }

  function encode(file: string, tag: string, encoding: string, bytes: Bytes): Promise<Buffer> {
    const key = `${encoding} ${file}`;
    const kept = compressed.get(key);
    if (kept?.tag === tag) return kept.bytes;
    const made = ENCODERS[encoding]!(bytes);
    compressed.set(key, { tag, bytes: made });
    return made;
  }

  return async request => {
    let path: string;
    try {
      path = decodeURIComponent(new URL(request.url).pathname);
    } catch {
      return new Response('Bad request', { status: 400 });
    }
    const found = (await find(path)) ?? (await rewritten(path));
    if (!found) return new Response('Not found', { status: 404 });

    const { file, tag } = found;
    const served = file.slice(folder.length).replaceAll(sep, '/');
    const type = getMimeType(file) ?? 'application/octet-stream';
    const answer = new Headers({ 'Content-Type': type, ETag: tag, 'Cache-Control': 'no-cache' });
    for (const rule of headers) {
      if (!rule.path.test(path) && !rule.path.test(served)) continue;
      for (const [name, value] of rule.headers) answer.set(name, value);
    }
    if (request.headers.get('if-none-match') === tag)
      return new Response(null, { status: 304, headers: answer });

    const bytes = new Uint8Array(await readFile(file));
    if (COMPRESSIBLE.test(type)) {
      answer.set('Vary', 'Accept-Encoding');
      const accepted = request.headers.get('accept-encoding') ?? '';
      const encoding = Object.keys(ENCODERS).find(each => accepted.includes(each));
      if (!encoding) return new Response(bytes, { headers: answer });
      answer.set('Content-Encoding', encoding);
      return new Response(new Uint8Array(await encode(file, tag, encoding, bytes)), { headers: answer });
    }
    // Some phones play sounds only from servers that answer with the asked part.
    answer.set('Accept-Ranges', 'bytes');
    const range = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '');
    if (!range) return new Response(bytes, { headers: answer });
    const start = Number(range[1]);
    const end = Math.min(range[2] ? Number(range[2]) : bytes.length - 1, bytes.length - 1);
    if (start > end) {
      answer.set('Content-Range', `bytes */${bytes.length}`);
      return new Response(null, { status: 416, headers: answer });
    }
    answer.set('Content-Range', `bytes ${start}-${end}/${bytes.length}`);
    return new Response(bytes.subarray(start, end + 1), { status: 206, headers: answer });
  };
}
