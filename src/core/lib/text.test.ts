/*
 * Checks the two places where loose text becomes something definite: a caught failure becomes a
 * sentence for the reader, and a typed name becomes one person of a list. Both try their rules in
 * a fixed order and stop at the first that fits, so many rows guard that order and not just a
 * single pattern.
 */
import { expect, test } from 'vitest';
import { messageOf, personMeant } from './text';

// The table of known texts is searched before the error's class is looked at: "Failed to fetch" is
// a TypeError too, and would otherwise read as a fault of the application. The two rows with code
// 42501 differ in their text alone, so the code cannot decide. Text that matches no pattern and
// has no error class is passed on as it is.
test.each([
  [new TypeError('Failed to fetch'), 'Koneksi internet terputus. Periksa koneksi, lalu coba lagi.'],
  [
    new DOMException('signal timed out', 'TimeoutError'),
    'Server belum menjawab. Periksa koneksi, lalu coba lagi.',
  ],
  [
    'TimeoutError: The operation was aborted due to timeout',
    'Server belum menjawab. Periksa koneksi, lalu coba lagi.',
  ],
  [
    // As the backend client hands it on: no `Error`, and with a code that the procedures' own refusals share.
    { message: 'new row violates row-level security policy for table "nilai"', code: '42501' },
    'Akun Anda tidak berhak melakukan tindakan ini. Login kembali, atau hubungi admin sekolah.',
  ],
  [
    { message: 'Akun Anda tidak berhak memberikan role ini.', code: '42501' },
    'Akun Anda tidak berhak memberikan role ini.',
  ],
  [
    { message: 'value "99999999999" is out of range for type integer', code: '22003' },
    'Ada isian yang tidak dapat disimpan. Periksa angka, tanggal, dan panjang teks, lalu coba lagi.',
  ],
  [
    new Error('New password should be different from the old password.'),
    'Password baru harus berbeda dari password lama.',
  ],
  [
    { message: '<html><head><title>502</title></head></html>' },
    'Server sedang bermasalah. Coba lagi sebentar lagi.',
  ],
  [
    new DOMException('Could not start video source', 'NotReadableError'),
    'Kamera sedang dipakai aplikasi lain. Tutup aplikasi itu, lalu coba lagi.',
  ],
  [
    new DOMException('Setting the value of "x" exceeded the quota.', 'QuotaExceededError'),
    'Penyimpanan perangkat ini penuh, jadi data belum tersimpan. Hapus foto atau file yang tidak dipakai, lalu simpan lagi.',
  ],
  [
    new TypeError("Cannot read properties of undefined (reading 'map')"),
    'Terjadi kesalahan pada aplikasi. Muat ulang halaman, lalu coba lagi.',
  ],
  [
    { message: 'column "kelas" of relation "nilai" does not exist', code: '42703' },
    'Terjadi kesalahan pada aplikasi. Muat ulang halaman, lalu coba lagi.',
  ],
  ['Isi alasan dulu.', 'Isi alasan dulu.'],
  [undefined, ''],
])('%s reads as "%s"', (error, message) => {
  expect(messageOf(error)).toBe(message);
});

// "Ani" equals one bare name, so the looser search by the start of a word, which would also find
// Anita, is not consulted. "Rini" fits two people and gives nobody. "Ti" would fit only Tita, but
// fewer than three letters are refused.
test.each([
  ['tita rostika', 'Tita Rostika, S.Pd.'],
  ['Bu Tita', 'Tita Rostika, S.Pd.'],
  ['Ani', 'Ani, M.Pd.'],
  ['Rini', undefined],
  ['Ti', undefined],
  ['Ustika', undefined],
])('a person typed as "%s" is %s', (typed, name) => {
  const names = ['Tita Rostika, S.Pd.', 'Anita Sari', 'Ani, M.Pd.', 'Rini Wulan', 'Rini Astuti'];
  expect(personMeant(names, typed)).toBe(name);
});
