/*
 * Checks the arithmetic and texts behind corrections and the passbook, without a database or
 * rendering. The correction cases cover the projected balance, the note and the shortest reason;
 * the passbook cases cover running balances, totals and escaping.
 */
import { expect, test } from 'vitest';
import { correctedNote, isReason, projectedBalance } from './correction';
import { passbookHtml, passbookRows } from './passbook';

/**
 * All entries share one time, so the order in a test is that of the array alone.
 */
const entry = (jenis: string, nominal: number, keterangan: string | null = null) => ({
  jenis,
  nominal,
  keterangan,
  created_at: '2027-01-04T01:00:00Z',
});

// In the third case 20.000 + 50.000 - 80.000 gives -10.000: a negative result is returned as it
// is, not raised to 0. The lower-case kind must count as a deposit too.
test.each([
  ['SETOR', 100_000, 50_000, 20_000, -30_000],
  ['setor', 100_000, 60_000, 0, -40_000],
  ['TARIK', 50_000, 20_000, 80_000, -10_000],
  ['TARIK', 50_000, 0, 0, 50_000],
])('%s of %d at a balance of %d, changed to %d, leaves %d', (jenis, nominal, saldo, next, left) => {
  expect(projectedBalance(saldo, entry(jenis, nominal), next)).toBe(left);
});

test('each correction adds its note behind the earlier ones', () => {
  const change = { nominal: 10_000, alasan: ' salah nol ', petugas: 'Dewi', tanggal: '04 Jan 2027' };
  const note = '[KOREKSI: Rp 100.000 -> Rp 10.000 oleh Dewi pd 04 Jan 2027. Alasan: salah nol]';
  expect(correctedNote({ ...change, entry: entry('SETOR', 100_000) })).toBe(note);
  expect(correctedNote({ ...change, entry: entry('SETOR', 100_000, 'Setor [KOREKSI: x]') })).toBe(
    `Setor [KOREKSI: x] ${note}`,
  );
  // Four letters remain after trimming, one fewer than the shortest reason.
  expect(isReason(' empa ')).toBe(false);
});

test('a passbook of the newest entries opens with what was there before and ends with the balance', () => {
  const { opening, rows } = passbookRows([entry('TARIK', 20), entry('SETOR', 50)], 130);
  expect(opening).toBe(100);
  expect(rows.map(({ balance }) => balance)).toEqual([150, 130]);
  // Its sums are those of the whole passbook, too.
  const student = { nis: '1', nama: '<b>Budi', kelas: 'X', saldo: 130, setor: 930, tarik: 800 };
  // The one entry equals the balance of 130, so the opening is 0 and its line must be missing,
  // while the totals still come from the student.
  const html = passbookHtml(student, [entry('SETOR', 130, '<script>')]);
  expect(html).toMatch(/Total Setor<.*?930<.*Total Tarik<.*?800</);
  expect(html).toContain('&lt;b&gt;Budi');
  expect(html).not.toContain('<script>');
  expect(html).not.toContain('Saldo sebelumnya');
});
