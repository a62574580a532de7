/*
 * Checks the loan rules that need neither a database nor a screen: lateness, counting and
 * filtering, date texts, the request form's checks, the role offered to staff and the text of a
 * decision. Times are passed in wherever a result depends on them, so the outcome does not change
 * with the day of the run.
 */
import { expect, it } from 'vitest';
import { decisionNotice } from './decisionNotice';
import { emptyLoan, loanProblem, ownRole } from './loanForm';
import { countLoans, filterLoans, formatTanggalPanjang, formatTanggalSingkat, isLewatTenggat } from './loans';

/**
 * Months count from 0, so this is 15 January, at noon of the device's own clock.
 */
const NOON = new Date(2027, 0, 15, 12).getTime();

// A bare day begins at midnight, so the 15th is already twelve hours past at noon. Texts that are
// no date, and missing ones, never count as late.
it.each([
  ['2027-01-14', true],
  ['2027-01-15', true],
  ['2027-01-16', false],
  ['besok', false],
  ['', false],
  [null, false],
])('calls a thing that is due on %j late at noon of the 15th: %s', (due, expected) => {
  expect(isLewatTenggat(due, NOON)).toBe(expected);
});

const loan = (status: string, tanggal_kembali_rencana = '2027-01-20', keperluan = '') => ({
  status,
  tanggal_kembali_rencana,
  nama_barang: 'Proyektor',
  nama_peminjam: 'Budi',
  keperluan,
});

it('counts what waits, what is out and what is late, each once', () => {
  // The pending loan is past its day but not late, as nothing has been handed over. Three are out:
  // 'dipinjam', 'disetujui' and 'terlambat'. Two of them are late, one by its date and one by its
  // status although its day is still ahead. 'hilang' is no known status and falls into no count.
  const loans = [
    loan('pending', '2027-01-01'),
    loan('dipinjam', '2027-01-15'),
    loan('disetujui'),
    loan('terlambat'),
    loan('ditolak', '2027-01-01'),
    loan('dikembalikan'),
    loan('hilang'),
  ];
  expect(countLoans(loans, NOON)).toEqual({ menunggu: 1, dipinjam: 3, terlambat: 2, selesai: 2 });
  expect(filterLoans(loans, 'aktif', '  ')).toHaveLength(4);
  // The search finds the added loan by its purpose alone, despite the leading space and the
  // capitals.
  expect(filterLoans([...loans, loan('ditolak', '', 'Rapat OSIS')], 'riwayat', ' osis')).toHaveLength(1);
});

it('shows days in words, and a text that is none as it stands', () => {
  expect(formatTanggalPanjang('2027-07-05')).toBe('05 Juli 2027');
  expect(formatTanggalSingkat('2027-07-05T03:00:00+00:00')).toBe('05 Jul 2027');
  expect(formatTanggalSingkat('lusa')).toBe('lusa');
  expect(formatTanggalSingkat(null)).toBe('-');
});

it('dates a loan by the school’s clock, also before seven in the morning', () => {
  // 18:30 UTC on 31 January is 01:30 on 1 February in WIB, seven hours ahead, so both days land in
  // the new month.
  expect(emptyLoan(new Date('2027-01-31T18:30:00Z'))).toMatchObject({
    tanggal_pinjam: '2027-02-01',
    tanggal_kembali_rencana: '2027-02-02',
  });
});

it.each([
  [{ id_aset: '' }, 'Silakan pilih barang yang akan dipinjam'],
  [{ nama_peminjam: ' ' }, 'Nama peminjam wajib diisi'],
  [{ jumlah: 3 }, 'Stok tidak mencukupi. Maksimal dipinjam: 2'],
  [{ jumlah: null }, 'Jumlah pinjam harus bilangan bulat, minimal 1'],
  [{ jumlah: 1.5 }, 'Jumlah pinjam harus bilangan bulat, minimal 1'],
  [{ keperluan: '' }, 'Keperluan peminjaman wajib diisi'],
  [{ tanggal_kembali_rencana: '2026-12-31' }, 'Rencana kembali tidak boleh sebelum tanggal pinjam'],
  [{}, null],
])('of a loan with %j says %j', (change, problem) => {
  // A form without problems, for 1 unit out of a stock of 2; each case then spoils one field, and
  // the empty change proves the base valid.
  const form = { ...emptyLoan(new Date(NOON)), id_aset: 'a', nama_peminjam: 'Budi', keperluan: 'Rapat' };
  expect(loanProblem({ ...form, ...change }, 2, 'Maksimal dipinjam')).toBe(problem);
});

it('refuses a link to a thing that nobody lends any more', () => {
  // The purpose is empty too, but the stock is checked first: 1 unit asked, 0 there.
  expect(loanProblem({ ...emptyLoan(), id_aset: 'ELK-1', nama_peminjam: 'Budi' }, 0)).toBe(
    'Stok tidak mencukupi. Maksimal: 0',
  );
});

it.each([
  ['kepsek, Guru', 'guru'],
  ['tu', 'staf'],
  ['sarpras', 'staf'],
])('offers a writer with the roles %j as %s', (roles, expected) => {
  expect(ownRole(roles)).toBe(expected);
});

it('tells the borrower what was decided, and why if there is a reason', () => {
  const told = { nama_peminjam: 'Budi', nama_barang: 'Proyektor', jumlah: 2 };
  // Compared to the letter, blank lines included, so the expected text must stay unindented.
  expect(decisionNotice(told, 'ditolak', 'Sedang diservis.', 'SMA Nusantara')).toBe(`Halo *Budi*,

Pengajuan peminjaman barang *Proyektor* (2 unit) Anda telah *DITOLAK*.

Catatan Admin:
Sedang diservis.

Terima kasih,
_Sarpras SMA Nusantara_`);
  expect(decisionNotice(told, 'disetujui', '', '')).not.toContain('Catatan');
});
