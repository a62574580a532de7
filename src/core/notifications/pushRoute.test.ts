// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { type PushData, resolvePushRoute } from './pushRoute';

// The rows also fix what wins when several fields are given: `route` over `modul`, and
// `nama_kelas` over `kelas`. An address on another host ends at the start page, while null means
// that there is nothing to open.
it.each<[PushData, string | null]>([
  [{ url: 'presensi' }, '/presensi'],
  [{ route: '/tatib', modul: 'keuangan' }, '/tatib'],
  [{ url: '//jahat.example/x' }, '/'],
  [{ url: 'https://jahat.example/x' }, '/'],
  [{ modul: 'KEUANGAN' }, '/keuangan'],
  [{ modul: 'presensi', kelas: 'X-1' }, '/presensi?kelas=X-1'],
  [{ modul: 'walikelas', nama_kelas: 'XI IPA 2', kelas: 'XI' }, '/walikelas?kelas=XI%20IPA%202'],
  [{ type: 'presensi_masuk_pagi' }, '/absensi'],
  [{ type: 'jadwal_mengajar_besok' }, null],
  [{ type: 'nelo_briefing' }, null],
  [{ type: 'tugas_baru' }, '/ortu'],
])('opens %j at %s', (data, path) => {
  expect(resolvePushRoute(data)).toBe(path);
});

/** A tap on a notice, as the notification workers handle it. */
function tapNotice(url: string, windows: object[]): string[] {
  const opened: string[] = [];
  const worker = {
    location: { origin: 'https://sekolah.example' },
    clients: { matchAll: async () => windows, openWindow: (target: string) => opened.push(target) },
    // Calls each listener as soon as the script registers it, so running the script is itself the
    // tap. `waitUntil` drops its promise, so the list may still be empty on return and the tests
    // have to poll.
    addEventListener: (_: string, onClick: (event: object) => void) =>
      onClick({ notification: { close() {}, data: { url } }, waitUntil() {} }),
  };
  // The script is run from its text with `self` as a parameter, so it meets this object and not
  // the global one.
  new Function('self', readFileSync('public/notice-click.js', 'utf8'))(worker);
  return opened;
}

// In the last row, resolving the dot leaves a path with two leading slashes, which would name
// another host if opened; one slash must remain.
it.each([
  ['/presensi?kelas=X-1', '/presensi?kelas=X-1'],
  ['https://jahat.example/x', '/'],
  ['//jahat.example/x', '/'],
  ['/.//jahat.example/x', '/jahat.example/x'],
])('a tap on the notice for %s opens %s', async (url, path) => {
  const opened = tapNotice(url, []);
  await vi.waitFor(() => expect(opened).toEqual([path]));
});

it('an open application is asked to go there, since another worker controls its page', async () => {
  const page = { postMessage: vi.fn(), focus: vi.fn() };
  tapNotice('jurnal', [page]);
  await vi.waitFor(() => expect(page.focus).toHaveBeenCalled());
  expect(page.postMessage).toHaveBeenCalledWith({ openNotice: '/jurnal' });
});
