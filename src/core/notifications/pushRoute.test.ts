// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { type PushData, resolvePushRoute } from './pushRoute';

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

it.each([
  ['/presensi?kelas=X-1', '/presensi?kelas=X-1'],
  ['https://jahat.example/x', '/'],
  ['//jahat.example/x', '/'],
  ['/.//jahat.example/x', '/jahat.example/x'],
])('the notification workers open %s at %s', async (url, path) => {
  const opened: string[] = [];
  const worker = {
    location: { origin: 'https://sekolah.example' },
    clients: { matchAll: async () => [], openWindow: (target: string) => opened.push(target) },
    addEventListener: (_: string, onClick: (event: object) => void) =>
      onClick({ notification: { close() {}, data: { url } }, waitUntil() {} }),
  };
  new Function('self', readFileSync('public/notice-click.js', 'utf8'))(worker);
  await vi.waitFor(() => expect(opened).toEqual([path]));
});
