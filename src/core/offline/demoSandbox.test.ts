/*
 * Checks which requests are refused in the demo, by path, method and origin.
 */
import { expect, it, vi } from 'vitest';

// Page and backend share one origin here, so the relative paths below count as backend requests.
vi.mock('../backend/address', () => ({ SUPABASE_URL: 'http://localhost' }));
vi.stubGlobal('location', { origin: 'http://localhost', search: '' });
/**
 * A static import would be hoisted above the stub and load the module before location is set.
 */
const { isRefusedInDemo } = await import('./demoSandbox');

// A missing method counts as a read, 'post' is matched in any case, and an origin that is not the
// backend's passes even with POST.
it.each([
  ['/rest/v1/siswa?select=*', 'GET', false],
  ['/rest/v1/siswa', undefined, false],
  ['/rest/v1/siswa', 'post', true],
  ['/rest/v1/rpc/get_cc_akademik_stats', 'POST', true],
  ['/storage/v1/object/foto_profil/a.jpg', 'PUT', true],
  ['/auth/v1/user', 'PUT', true],
  ['/auth/v1/token?grant_type=password', 'POST', false],
  ['/auth/v1/logout', 'POST', false],
  ['/functions/v1/notify-ortu', 'POST', true],
  ['/api/supabase-functions/notify-ortu', 'POST', true],
  ['/functions/v1/chat-nelo', 'POST', false],
  ['/api/supabase-functions/game-portal-token', 'POST', false],
  ['https://elsewhere.example/rest/v1/siswa', 'POST', false],
])('%s by %s is refused: %s', (path, method, refused) => expect(isRefusedInDemo(path, method)).toBe(refused));
