/*
 * Pins down what checkForm fills in, what it passes through and what it refuses, starting from one
 * valid form.
 */
import { expect, it } from 'vitest';
import { checkForm } from './settingsForm';

const form = {
  jam_masuk: '07:15',
  jam_pulang: '14:00',
  radius_meter: 50,
  lat: -6.5898,
  lng: 106.8062,
  anti_titip_absen: true,
  tipe_kehadiran: 'tetap' as const,
  toleransi_menit: 15,
  menit_pengingat_dinamis: 10,
  lainnya: 'tetap ada',
};

// An empty tolerance becomes 0, a reminder of 0 becomes 10, and the unknown key lainnya survives.
it('fills what was left empty and keeps what it does not know', () => {
  const checked = checkForm({ ...form, toleransi_menit: null, menit_pengingat_dinamis: 0 });
  expect(checked).toEqual({ ...form, toleransi_menit: 0, menit_pengingat_dinamis: 10 });
});

// Each case breaks one rule, just past its limit where there is one.
it.each([{ lat: null }, { lat: 91 }, { lng: -181 }, { lat: 0, lng: 0 }, { toleransi_menit: 121 }])(
  'refuses %j',
  change => {
    expect(checkForm({ ...form, ...change })).toBeTypeOf('string');
  },
);
