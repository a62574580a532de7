// @vitest-environment happy-dom
import { expect, it } from 'vitest';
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
