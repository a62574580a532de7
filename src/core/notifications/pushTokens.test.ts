// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest';
import { changedTokenList, resolvePushTokenTarget } from './pushTokens';

// Each target is worked out from the session record in localStorage, so a leftover record would
// sign the next test in.
afterEach(() => localStorage.clear());

/**
 * Tokens t0 to t9 fill the list, so adding 'baru' must push t0 out.
 */
const ten = Array.from({ length: 10 }, (_, index) => `t${index}`);

it('keeps the newest ten devices and writes nothing that changes nothing', () => {
  expect(changedTokenList(ten.join(','), 'add', 'baru')).toEqual([...ten.slice(1), 'baru']);
  // Entries are trimmed before they are compared, so ' b' already counts as 'b'.
  expect(changedTokenList('a, b', 'add', 'b')).toBeNull();
  expect(changedTokenList('a,b', 'remove', 'c')).toBeNull();
  // Taking off the last token gives an empty list; null would mean that there is nothing to write.
  expect(changedTokenList('a', 'remove', 'a')).toEqual([]);
});

it('registers a device for its own user alone', () => {
  const user = { username: 'ani', id_sekolah: 'A', auth_id: 'u1' };
  expect(resolvePushTokenTarget('t')).toBeNull();
  localStorage.setItem('TaviNeloUser', JSON.stringify(user));
  expect(resolvePushTokenTarget(' t ')).toEqual({
    token: 't',
    idSekolah: 'A',
    authId: 'u1',
    username: 'ani',
  });
  // The list is stored joined by commas, so this token would come back as two.
  expect(resolvePushTokenTarget('t,u')).toBeNull();
  // The session record is unchanged here; the second key alone marks the account as borrowed.
  localStorage.setItem('TaviNeloAdminOriginal', JSON.stringify(user));
  expect(resolvePushTokenTarget('t')).toBeNull();
  localStorage.removeItem('TaviNeloAdminOriginal');
  // The name is lower-cased before the demo check, so 'Demo' is caught as well.
  localStorage.setItem('TaviNeloUser', JSON.stringify({ ...user, username: 'Demo' }));
  expect(resolvePushTokenTarget('t')).toBeNull();
});
