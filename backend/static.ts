/*
 * Builds a request handler that serves files from one folder under the rules in its `_headers` and
 * `_redirects`. Both are read once, when `staticFiles` is called, so later edits need a new call.
 * A request is tried as a file first and through the rewrites second; what is found gets its
 * headers and is answered whole, in part, or with 304.
 */
import { readFile, stat } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { getMimeType } from 'hono/utils/mime';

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
    // An indented "Name: value" line belongs to the path line above it; before the first path it
    // is dropped.
    if (header) rules.at(-1)?.headers.push([header[1]!, header[2]!]);
    else rules.push({ path: pattern(line.trim()), headers: [] });
  }
  return rules;
}

async function rewriteRules(folder: string): Promise<RewriteRule[]> {
  const lines = (await readRules(`${folder}/_redirects`)).split('\n').map(line => line.trim().split(/\s+/));
  const rules = lines.filter(([from]) => from?.startsWith('/'));
  // Without usable rules, whatever path isn't a file gets the start page, as a single-page
  // application needs.
  return rules.length > 0
    ? rules.map(([from = '', target = '']) => ({ path: pattern(from), target }))
    : [{ path: /^/, target: '/index.html' }];
}

/** Serves a built application as its web host would, by the host's own rule files. */
export async function staticFiles(root: string): Promise<(request: Request) => Promise<Response>> {
  const folder = resolve(root);
  const headers = await headerRules(folder);
  const rewrites = await rewriteRules(folder);

  async function find(path: string): Promise<{ file: string; tag: string } | undefined> {
    // `resolve` collapses "..", and the check below compares with the separator included, so a
    // sibling such as "dist2" doesn't pass for "dist".
    const file = resolve(folder, `.${path.endsWith('/') ? `${path}index.html` : path}`);
    if (!file.startsWith(folder + sep) || path.includes('\0') || /^\/_(headers|redirects)$/.test(path))
      return;
    const found = await stat(file).catch(() => undefined);
    if (found?.isFile()) return { file, tag: `W/"${found.mtimeMs.toString(36)}-${found.size.toString(36)}"` };
  }

  async function rewritten(path: string) {
    // The first matching rule decides, even if its target doesn't exist. The replacement is a
    // function so that a "$" in the path stays literal.
    for (const rule of rewrites) {
      const match = rule.path.exec(path);
      if (match) return find(rule.target.replace(':splat', () => match[1] ?? ''));
    }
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
    // Rules match the asked path or the served file. Later ones overwrite earlier ones and the
    // defaults above.
    for (const rule of headers) {
      if (!rule.path.test(path) && !rule.path.test(served)) continue;
      for (const [name, value] of rule.headers) answer.set(name, value);
    }
    if (request.headers.get('if-none-match') === tag)
      return new Response(null, { status: 304, headers: answer });

    const bytes = new Uint8Array(await readFile(file));
    // Some phones play sounds only from servers that answer with the asked part.
    answer.set('Accept-Ranges', 'bytes');
    const range = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '');
    if (!range) return new Response(bytes, { headers: answer });
    const start = Number(range[1]);
    // Of 1000 bytes, "900-" gives 900 to 999 and "0-4999" is cut to 0 to 999; "1000-" starts past
    // the end and gets 416.
    const end = Math.min(range[2] ? Number(range[2]) : bytes.length - 1, bytes.length - 1);
    if (start > end) {
      answer.set('Content-Range', `bytes */${bytes.length}`);
      return new Response(null, { status: 416, headers: answer });
    }
    answer.set('Content-Range', `bytes ${start}-${end}/${bytes.length}`);
    return new Response(bytes.subarray(start, end + 1), { status: 206, headers: answer });
  };
}
