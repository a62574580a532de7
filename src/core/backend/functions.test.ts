// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { SUPABASE_URL } from './address';
import { getFunctionsBaseUrl } from './functions';

const shell = vi.hoisted(() => ({ isNative: vi.fn() }));
vi.mock('../shell/nativeShell', () => shell);

it.each([
  ['localhost', false, '/api/supabase-functions'],
  // The phone shell serves its pages from a name that leads nowhere.
  ['localhost', true, `${SUPABASE_URL}/functions/v1`],
  ['sekolah.example', false, `${SUPABASE_URL}/functions/v1`],
])('a page from %s (in the shell: %s) asks the server functions at %s', (hostname, isNative, address) => {
  vi.stubGlobal('location', { hostname });
  shell.isNative.mockReturnValue(isNative);
  expect(getFunctionsBaseUrl()).toBe(address);
});
