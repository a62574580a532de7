/*
 * Builds the HTML of a student's savings passbook for print. passbookRows works back from the
 * present balance to the one before the oldest entry given, then forwards again to put a balance
 * on each line. passbookHtml turns these rows into a table, adds an opening line if one is needed,
 * and sets student details, totals and a signature block around it. Entries must come newest
 * first, as mutasiTabungan reads them.
 */
import { signatureBlock } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import { formatCurrency } from '../../shared/keuanganUtils';
import { isDeposit } from '../history';
import { fullDay } from '../moments';
import type { SavingsLedgerEntry, SavingsTotals } from './queries';

type Movement = Pick<SavingsLedgerEntry, 'jenis' | 'nominal' | 'keterangan' | 'created_at'>;

/**
 * The nominal carries no sign of its own; the direction comes from the entry's kind.
 */
const movedBy = (entry: Movement) => (isDeposit(entry) ? entry.nominal : -entry.nominal);

/**
 * No time zone is given, so the day is that of the device which prints.
 */
const slashed = new Intl.DateTimeFormat('id-ID');

/**
 * The movements as the passbook lists them, oldest first, each with the balance after it. Only the newest are read: a
 * longer history begins with what was there before, so that the last line always says the balance.
 */
export function passbookRows(entries: readonly Movement[], saldo: number) {
  // With a balance of 130 and the entries -20 and +50, the sum is 30 and the opening balance 100.
  let balance = saldo - entries.reduce((sum, entry) => sum + movedBy(entry), 0);
  const opening = balance;
  // toReversed makes a copy, which matters because the entries may be the array in the query
  // cache. The callback changes balance as it goes, so it depends on running from oldest to
  // newest: 100 becomes 150, then 130.
  const rows = entries.toReversed().map(entry => {
    balance += movedBy(entry);
    return { entry, balance };
  });
  return { opening, rows };
}

const cell = 'padding:4px 6px;border:1px solid #334155';
const money = `${cell};text-align:right;white-space:nowrap;width:30mm`;

/** The passbook of one student, for print. */
export function passbookHtml(
  student: SavingsTotals,
  entries: readonly Movement[],
  today = new Date(),
): string {
  const { opening, rows } = passbookRows(entries, student.saldo);
  // Puts the cell texts into the markup as they are, so callers must escape whatever people have
  // typed, as is done below for the kind and the note.
  const row = (cells: readonly (readonly [text: string, style: string])[]) =>
    `<tr style="break-inside:avoid">${cells.map(([text, style]) => `<td style="${style}">${text}</td>`).join('')}</tr>`;
  const body = rows.map(({ entry, balance }) => {
    const amount = formatCurrency(entry.nominal);
    return row([
      [slashed.format(new Date(entry.created_at)), `${cell};white-space:nowrap;width:22mm`],
      [escapeHtml(entry.jenis.toUpperCase()), cell],
      [escapeHtml(entry.keterangan || '-'), `${cell};overflow-wrap:anywhere`],
      [isDeposit(entry) ? amount : '-', money],
      [isDeposit(entry) ? '-' : amount, money],
      [`<b>${formatCurrency(balance)}</b>`, money],
    ]);
  });
  // An opening of 0 means that the listed entries explain the whole balance, and the line is left
  // out. Otherwise it goes first, so that the first running balance has something to build on.
  if (opening !== 0) {
    body.unshift(
      row([
        ['', cell],
        ['', cell],
        ['Saldo sebelumnya', cell],
        ['-', money],
        ['-', money],
        [`<b>${formatCurrency(opening)}</b>`, money],
      ]),
    );
  }
  // Like row, this doesn't escape its arguments; it's given fixed labels and formatted amounts.
  const fact = (label: string, value: string) =>
    `<div style="display:flex;justify-content:space-between;gap:8px"><span>${label}</span><b>${value}</b></div>`;
  return `<div style="font-size:9pt;color:#000">
<h1 style="margin:0;text-align:center;font-size:14pt">BUKU MUTASI TABUNGAN</h1>
<p style="margin:2px 0 14px;text-align:center">Dicetak pada: ${fullDay(today)}</p>
<div style="display:flex;gap:12mm;margin-bottom:12px">
<div style="flex:1"><b>Informasi Siswa</b><div>${escapeHtml(student.nama)}</div><div>NIS: ${escapeHtml(student.nis)} • Kelas: ${escapeHtml(student.kelas)}</div></div>
<div style="flex:1"><b>Ringkasan Mutasi</b>${fact('Total Setor', formatCurrency(student.setor))}${fact('Total Tarik', formatCurrency(student.tarik))}${fact('Saldo Akhir', formatCurrency(student.saldo))}</div>
</div>
<table style="width:100%;border-collapse:collapse;font-size:9pt"><thead><tr>
${['Tanggal', 'Sandi', 'Keterangan', 'Debit (Setor)', 'Kredit (Tarik)', 'Saldo'].map(title => `<th style="${cell}">${title}</th>`).join('')}
</tr></thead><tbody>${body.join('')}</tbody></table>
${signatureBlock([{ title: 'Petugas / Kasir' }])}
</div>`;
}
