// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { namedApart, reportFooter } from './reportParts';

// In the last case the pattern allows no letter "o" among the image's attributes, so a surviving
// `onerror` would fail it.
it.each([
  ['the system by default', {}, /menggunakan <b>taviNelo<\/b> - Sistem Informasi Sekolah Modern © 2027/],
  ['a name as text', { poweredBy: 'A <i>&' }, /<b>A &lt;i&gt;&amp;<\/b>/],
  [
    'what the school has set, without its scripts',
    { printFooter: '<b>SMA</b><img src=x onerror="a()">' },
    /<b>SMA<\/b><img( [^o>]*)?>/,
  ],
])('closes a report with %s', (_, branding, line) => {
  expect(reportFooter(branding, 2027)).toMatch(line);
});

it('tells students of one name apart by their numbers', () => {
  // Each position becomes the student's number. "Siti" and "SITI" differ only in case and count as
  // namesakes; a missing name becomes a dash.
  const students = ['Siti', 'Budi', 'SITI', null].map((nama, at) => ({ nis: `${at}`, nama }));
  expect(students.map(namedApart(students))).toEqual(['Siti (0)', 'Budi', 'SITI (2)', '-']);
});
