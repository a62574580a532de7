/*
 * Tests reading a merchant's QRIS text and turning it into a code for one amount. The helper code
 * assembles payloads from FIELDS with a valid checksum, so a test can alter one field and still
 * get past the checksum to the rule it is about. Results are read back with the parser itself.
 */
import { describe, expect, test } from 'vitest';
import { buildDynamicQris, crc16Ccitt, encodeTlv, parseQrisPayload, parseTlv } from './qris';

/**
 * A field whose value is again a row of fields: 0014 and 14 characters, then 0215 and the 15
 * characters that extractNmid looks for under tag 02.
 */
const ACCOUNT = encodeTlv('00', 'ID.CO.QRIS.WWW') + encodeTlv('02', 'ID1020304050607');
/**
 * The order matters, as the tests below expect the amount at a certain place among these tags.
 */
const FIELDS: [string, string][] = [
  ['00', '01'],
  ['01', '11'],
  ['51', ACCOUNT],
  ['53', '360'],
  ['58', 'ID'],
  ['59', 'SMA NUSANTARA'],
  ['60', 'BOGOR'],
];

/** A merchant's code with some fields changed, left out (null) or added at the end. */
function code(changes: Record<string, string | null> = {}): string {
  // Asks whether the tag is present in changes, so that null can mean leaving the field out.
  const fields = FIELDS.map(([tag, value]) => [tag, tag in changes ? changes[tag] : value] as const);
  // Tags missing from FIELDS go after 60, so an older amount under 54 starts out behind the
  // country.
  const added = Object.entries(changes).filter(([tag]) => !FIELDS.some(([known]) => known === tag));
  const text = [...fields, ...added].map(([tag, value]) => (value === null ? '' : encodeTlv(tag, value!)));
  // The checksum also covers its own tag and length, 6304, so these are joined on before it is
  // computed.
  const open = `${text.join('')}6304`;
  return open + crc16Ccitt(open);
}

const tags = (payload: string) => parseTlv(payload).map(({ tag, value }) => `${tag}=${value}`);

// 29B1 is the standard check value of this CRC for 123456789. The É is one character in the
// field's length but two bytes in the checksum.
test('the checksum is the one that banks use, over bytes', () => {
  expect(crc16Ccitt('123456789')).toBe('29B1');
  expect(parseQrisPayload(code({ '59': 'KANTIN SÉKOLAH' })).merchantName).toBe('KANTIN SÉKOLAH');
});

test('reads merchant, city and national number, whatever blanks surround the code', () => {
  // Lower-case checksum digits are accepted, and raw keeps them as they were given.
  const lower = code().slice(0, -4) + code().slice(-4).toLowerCase();
  expect(parseQrisPayload(`  ${lower}\n`)).toMatchObject({
    raw: lower,
    isStatic: true,
    merchantName: 'SMA NUSANTARA',
    merchantCity: 'BOGOR',
    nmid: 'ID1020304050607',
  });
  // An account that cannot be parsed gives an empty nmid, not an error, and a missing merchant
  // name does not stop the reading either.
  expect(parseQrisPayload(code({ '51': 'tanpa isi yang terbaca', '59': null })).nmid).toBe('');
});

// Each text passes the earlier checks and fails at its own. The two broken lengths get 40 extra
// digits to clear the minimum length, and cutting 8 characters removes the whole checksum field,
// leaving tag 60 last.
test.each([
  ['an address', 'https://sekolah.example', /pastikan hasil scan QRIS resmi/],
  ['a text that is too long', '0'.repeat(1025), /pastikan hasil scan/],
  ['a letter in a length', `00x2${'1'.repeat(40)}`, /posisi 0/],
  ['a value that ends early', `0099${'1'.repeat(40)}`, /tag 00 melebihi/],
  ['another kind of code', code({ '00': '02' }), /Tag 00 harus 01/],
  ['a code without a checksum', code().slice(0, -8), /Tag 63/],
  ['a changed amount', code().replace('BOGOR', 'BEGOR'), /Checksum CRC QRIS tidak cocok/],
  ['no account', code({ '51': null, '62': 'x'.repeat(20) }), /Tag 26-51/],
])('refuses %s', (_, payload, message) => {
  expect(() => parseQrisPayload(payload)).toThrow(message);
});

describe('a code for one amount', () => {
  test.each([
    ['names it before the country', code(), ['01=12', '51=', '53=360', '54=150247', '58=ID']],
    ['replaces an older amount', code({ '54': '99' }), ['01=12', '51=', '53=360', '54=150247', '58=ID']],
    ['says that it is dynamic', code({ '01': null }), ['01=12', '51=', '53=360', '54=150247', '58=ID']],
    [
      'ends with it when no country is named',
      code({ '58': null }),
      ['01=12', '51=', '53=360', '59=', '60=', '54=150247'],
    ],
  ])('%s', (_, payload, expected) => {
    const built = buildDynamicQris(payload, 150_247);
    expect(parseQrisPayload(built).isDynamic).toBe(true);
    // The slice skips tag 00, and each expected text needs to match only part of its field, so 51=
    // stands for the whole account.
    expect(tags(built).slice(1, expected.length + 1)).toEqual(
      expected.map(start => expect.stringContaining(start)),
    );
    // An amount already in the code must be replaced; a second one beside it would be ambiguous.
    expect(tags(built).filter(tag => tag.startsWith('54='))).toHaveLength(1);
  });

  // Covers zero, a negative, a fraction and one Rupiah above the maximum; all share one message.
  test.each([0, -1, 1.5, 1_000_000_001])('is not made for %s', amount => {
    expect(() => buildDynamicQris(code(), amount)).toThrow(/bilangan bulat positif/);
  });
});
