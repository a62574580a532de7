/*
 * Builds each message from the same pupil and sender and looks for one telling fragment in it,
 * together with the salutation that all of them open with. The fragments cover the fallbacks for a
 * missing parent's name and an empty school, and the three headings a receipt can have.
 */
import { expect, it } from 'vitest';
import { arrearsMessage, concernMessage, contactMessage, receiptMessage } from './parentMessages';

const ADI = { nama: 'Adi', kelas: 'X-1' };
const SARI = { sender: 'Sari, S.Pd.', school: 'SMA Nusantara' };
const receipt = { day: '4 Januari 2027', total: 'Rp 20.000', cashier: null, school: 'SMA Nusantara' };
const lines = [{ kategori: 'Tabungan', amount: 'Rp 20.000' }];

// The messages are built while the table is read, so contactMessage gets a fixed time: the
// greeting would otherwise change with the hour of the run.
it.each([
  [
    contactMessage(ADI, SARI, new Date('2027-01-04T10:59')),
    'Selamat pagi Bapak/Ibu wali dari ananda *Adi* (Kelas X-1). Saya *Sari, S.Pd.* selaku Wali Kelas di SMA Nusantara.',
  ],
  [
    concernMessage(ADI, 'Sugeng', SARI, 'nilai Fisika 60'),
    'Yth. Bapak/Ibu Sugeng, saya Sari, S.Pd. dari SMA Nusantara. Kami ingin',
  ],
  [concernMessage(ADI, null, SARI, 'nilai Fisika 60'), 'Yth. Bapak/Ibu wali dari ananda Adi, saya'],
  [
    arrearsMessage(ADI, { amount: 'Rp 1', lines: ['SPP Agustus: Rp 1'] }, ''),
    'Bendahara Sekolah.\nKami menginformasikan bahwa ananda *Adi* (Kelas X-1)',
  ],
  [receiptMessage(ADI, { ...receipt, lines, moved: 'handedOut' }), '\nUang diserahkan: *Rp 20.000*\n'],
  [receiptMessage(ADI, { ...receipt, lines, moved: 'received' }), '\nUANG DITERIMA: *Rp 20.000*\n'],
  [
    receiptMessage(ADI, { ...receipt, lines, moved: 'paidBills' }),
    '\nDipakai membayar tagihan: *Rp 20.000*\n',
  ],
])('says who writes, of whom and of what: %s', (message, part) => {
  // Anchored at the start, since toContain would accept the salutation anywhere.
  expect(message).toMatch(/^Assalamu'alaikum Wr\. Wb\./);
  expect(message).toContain(part);
});
