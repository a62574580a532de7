// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { escapeHtml, isSafeUrl, sanitizeHtml, toInternalPath } from './html';

// A dropped element such as script or svg takes its text and children with it, while an unlisted
// one such as section gives way to its children. Attributes are judged one by one, so the image
// loses its data: source but keeps its alt.
it.each([
  ['<p>a<script>alert(1)</script>b</p>', '<p>ab</p>'],
  ['<section><b>tebal</b></section>', '<b>tebal</b>'],
  ['<a href="javascript:alert(1)" onclick="x()">x</a>', '<a>x</a>'],
  ['<img src="data:image/png;base64,AA" alt="foto" onerror="x()">', '<img alt="foto">'],
  ['<svg><a href="/x">x</a></svg>teks', 'teks'],
  ['<p style="color:red" class="x" title="judul">a</p>', '<p title="judul">a</p>'],
])('rebuilds %s', (dirty, clean) => {
  expect(sanitizeHtml(dirty)).toBe(clean);
});

it('opens foreign links in a new tab without handing this page over', () => {
  // The capitals matter: the target is stored in lower case, and rel is added only when the stored
  // value equals "_blank".
  const link = sanitizeHtml('<a href="https://contoh.sch.id" target="_BLANK">x</a>');
  expect(link).toContain('target="_blank"');
  expect(link).toContain('rel="noopener noreferrer nofollow"');
});

// The two flags are the verdicts as a link and as an image source; mailto: passes only as a link.
it.each([
  ['#bagian', true, true],
  ['/gambar.png', true, true],
  ['mailto:tu@sekolah.sch.id', true, false],
  ['//host/x', false, false],
  ['/\\host/x', false, false],
  ['javascript:alert(1)', false, false],
  ['  ', false, false],
])('judges the address %s', (url, asLink, asImage) => {
  expect(isSafeUrl(url)).toBe(asLink);
  expect(isSafeUrl(url, true)).toBe(asImage);
});

// "/.//host/x" parses to the path "//host/x" on our own origin, so its leading slashes shrink to
// one.
it.each([
  ['/tatib?x=1#a', '/tatib?x=1#a'],
  ['tatib', '/tatib'],
  ['//host/x', '/'],
  ['/\\host/x', '/'],
  ['/.//host/x', '/host/x'],
  ['https://host/x', '/'],
  ['javascript:alert(1)', '/'],
  ['', '/'],
])('keeps %s inside the application', (address, path) => {
  expect(toInternalPath(address)).toBe(path);
});

it('escapes what HTML would read', () => {
  expect(escapeHtml(`<b a="1">'&`)).toBe('&lt;b a=&quot;1&quot;&gt;&#39;&amp;');
  expect(escapeHtml(undefined)).toBe('');
});
