/*
 * Compresses responses after they have been made, choosing the encoding by what the request
 * accepts. Results for files are kept in memory by content, those for other answers are not.
 */
import { createHash } from 'node:crypto';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * Matches the start of the type, so a charset after it doesn't matter.
 */
const COMPRESSIBLE = /^(text\/|application\/(json|javascript|manifest\+json|wasm)|image\/svg)/;
/** Below this the headers weigh more than what is saved. */
const MIN_BYTES = 1024;

/** Files are compressed once and worth more of an effort. */
const ENCODERS: Record<string, (bytes: Bytes, isFile: boolean) => Promise<Buffer>> = {
  // Quality 10 is slow, but its cost falls once per file; other answers pay on every request and
  // get 4.
  br: (bytes, isFile) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: isFile ? 10 : 4 } }),
  gzip: bytes => promisify(gzip)(bytes),
};

/** Sends whatever is text compressed. Files, known by their tag, are compressed once for all who ask. */
export function compression() {
  // Holds promises, so requests arriving during a compression share it.
  const kept = new Map<string, Promise<Buffer>>();

  function encode(encoding: string, bytes: Bytes, isFile: boolean): Promise<Buffer> {
    const run = ENCODERS[encoding]!;
    if (!isFile) return run(bytes, false);
    // Keyed by content, so a changed file can't get an old result.
    const key = `${encoding} ${createHash('sha1').update(bytes).digest('base64')}`;
    const made = kept.get(key) ?? run(bytes, true);
    kept.set(key, made);
    return made;
  }

  return async (request: Request, response: Response): Promise<Response> => {
    const { headers, status } = response;
    const isPart = headers.get('content-range')?.startsWith('bytes');
    if (!response.body || isPart || !COMPRESSIBLE.test(headers.get('content-type') ?? '')) return response;
    // Set even when the answer stays uncompressed, since caches must keep the variants apart.
    headers.append('Vary', 'Accept-Encoding');
    const accepted = request.headers.get('accept-encoding') ?? '';
    // The order of `ENCODERS` decides: Brotli wins over gzip.
    const encoding = Object.keys(ENCODERS).find(each => accepted.includes(each));
    if (!encoding) return response;
    const bytes = new Uint8Array(await response.arrayBuffer());
    // The original body has been read and can't be sent again.
    if (bytes.length < MIN_BYTES) return new Response(bytes, { headers, status });
    headers.set('Content-Encoding', encoding);
    headers.delete('Content-Length');
    const body = new Uint8Array(await encode(encoding, bytes, headers.has('etag')));
    return new Response(body, { headers, status });
  };
}
