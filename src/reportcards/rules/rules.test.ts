/*
 * Checks the code and the token that prove a report card, and the lookup of people by name. The
 * card tests first compute a code with computeDataHash, pack it into a token and expect
 * decodeRaporToken to accept it or to return null. Some of them take the global crypto away, so
 * that both ways of making a code are covered.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { byPersonName } from './people';
import { computeDataHash, decodeRaporToken } from './raporStamp';

/**
 * Fields go in by position: student number, school, semester, year, code, then two more.
 * computeDataHash takes the school last instead, so the two orders must not be mixed up.
 */
const tokenOf = (...fields: string[]) => `RPR-${Buffer.from(fields.join('|')).toString('base64url')}`;
const present = { semester: 'Genap', tahunAjaran: '2026/2027' };
// Without this a test that stubs crypto would leave the following ones without a digest.
afterEach(() => vi.unstubAllGlobals());

describe('the proof of a card', () => {
  test('is the same check code for every print', async () => {
    // A fixed value on purpose: if the hashed text or its format changes, codes already printed no
    // longer match.
    expect(await computeDataHash('2627001', 'Genap', '2026/2027', 'SMA_NUSANTARA')).toBe('E781CB67E18CD4D1');
    // An empty crypto has no digest, so the code becomes the first 15 characters of the Base64
    // text, in capitals.
    vi.stubGlobal('crypto', {});
    expect(await computeDataHash('001', 'Genap', '2026/2027', 'A')).toBe(
      btoa('001-Genap-2026/2027-A').slice(0, 15).toUpperCase(),
    );
  });

  test.each([true, false])('is read from an older card’s link, with a digest: %s', async hasDigest => {
    if (!hasDigest) vi.stubGlobal('crypto', {});
    const hash = await computeDataHash('001', 'Genap', '2026/2027', 'A');
    // The code may have been made without a digest, but it is decoded with crypto back in place,
    // so the decoder has to accept both forms.
    vi.unstubAllGlobals();
    const token = tokenOf('001', 'A', 'Genap', '2026/2027', hash, 'Siti Ñur', '-');
    expect(await decodeRaporToken(token, present)).toEqual({
      nis: '001',
      idSekolah: 'A',
      ...present,
      hash,
    });
  });

  test.each([
    ['no token', 'E781CB67E18CD4D1'],
    ['unreadable', 'RPR-***'],
    ['too long', `RPR-${'A'.repeat(509)}`],
    ['a code that does not fit', tokenOf('001', 'A', 'Genap', '2026/2027', '0000000000000000', 'x', '')],
    ['without a code', tokenOf('001', 'A', 'Genap', '2026/2027', '', 'x', '')],
  ])('is refused when it is %s', async (_, id) => {
    expect(await decodeRaporToken(id, present)).toBeNull();
  });

  // The code covers "Genap" and "2026/2027" while the token's period fields are empty, so it fits
  // only if the present period is filled in before the comparison.
  test('without a period is read for the present one', async () => {
    const hash = await computeDataHash('001', 'Genap', '2026/2027', 'A');
    expect(await decodeRaporToken(tokenOf('001', 'A', '', '', hash, '', ''), present)).toMatchObject(present);
  });
});

describe('who signs', () => {
  test('people are known with and without their degrees', () => {
    const of = byPersonName([
      ['Drs. Ahmad  Fauzi, M.Pd.', 1],
      ['Ahmad Fauzi', 2],
      [null, 3],
    ]);
    // An exact name wins, whatever its case: the bare name gives 2. One with unlisted degrees
    // falls back to the bare name and gives 1, the first entry. Part of a name finds nobody.
    expect([of('ahmad fauzi'), of('H. Ahmad Fauzi, S.Ag.'), of('Ahmad')]).toEqual([2, 1, undefined]);
  });
});
