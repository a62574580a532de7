/*
 * Writes the proof of one cash book line in two forms: plain text with WhatsApp's asterisks for
 * bold, and an HTML sheet under the school's letterhead. Both functions only build strings from
 * what they are given; sending and printing are up to the caller. They share the amount format but
 * treat gaps differently: the message drops some lines altogether, while the sheet mostly prints a
 * fallback.
 */
import { generateMasterKopHtml, signatureBlock } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import { type MasterKopConfig, titleOfHead } from '@/core/lib/letterhead';
import { type CashBookLine, filled } from '../cashbook/ledger';
import { formatRupiah } from '../shared/keuanganUtils';

/**
 * Spells out the month for the message; the sheet uses the shorter date with seconds. Both throw a
 * RangeError on an invalid date, so waktu has to be parseable.
 */
const longMoment = new Intl.DateTimeFormat('id-ID', { dateStyle: 'long', timeStyle: 'short' });
const plainMoment = new Intl.DateTimeFormat('id-ID', { dateStyle: 'short', timeStyle: 'medium' });

const RULE = '-'.repeat(50);

/** A message that tells about one line of the cash book; the sender picks the chat. */
export function proofMessage(line: CashBookLine, schoolName: string): string {
  const isIn = line.jenis_transaksi === 'MASUK';
  const sub = filled(line.sub_kategori);
  // Brings its own leading space, so that nothing is left behind when there is no class.
  const kelas = line.kelas ? ` (Kelas ${line.kelas})` : '';
  // Entries are either text or false, and the filter goes by type because the empty strings are
  // wanted blank lines. The Boolean calls matter for the same reason: a bare empty name would pass
  // as text and leave a stray blank line.
  return [
    "Assalamu'alaikum Wr. Wb.",
    `Berikut bukti catatan transaksi dari *${schoolName}*:`,
    '',
    '📌 *BUKTI CATATAN TRANSAKSI*',
    RULE,
    `🔖 *No. Transaksi* : ${line.id_trx}`,
    `📅 *Waktu*         : ${longMoment.format(new Date(line.waktu))}`,
    `🏷️ *Kategori*      : ${line.kategori || '-'}${sub ? ` (${sub})` : ''}`,
    `💼 *Sumber Dana*    : ${line.sumber_dana || 'Kas / Dompet'}`,
    `⚖️ *Jenis Mutasi*   : *${isIn ? 'Pemasukan (Kas Masuk)' : 'Pengeluaran (Kas Keluar)'}*`,
    `💰 *Nominal*       : *${formatRupiah(line.nominal)}*`,
    Boolean(line.nama_siswa) && `👤 *Nama Siswa*    : *${line.nama_siswa}*${kelas}`,
    Boolean(line.nama_siswa && line.nis) && `🔢 *NIS*           : ${line.nis}`,
    Boolean(!line.nama_siswa && line.nama_pihak) && `👤 *Pihak Terkait* : ${line.nama_pihak}`,
    `📝 *Uraian*        : ${line.keterangan || '-'}`,
    Boolean(line.petugas) && `✍️ *Petugas Kasir* : ${line.petugas}`,
    RULE,
    '',
    'Catatan resmi ini tercatat valid di sistem keuangan sekolah. Terima kasih.',
    '',
    'Hormat kami,',
    `*Bag. Keuangan - ${schoolName}*`,
  ]
    .filter(text => typeof text === 'string')
    .join('\n');
}

/** The same on one sheet, to be signed. */
export function proofHtml(line: CashBookLine, kop: MasterKopConfig): string {
  // Puts label and value into the markup as they are, which lets callers pass bold text. Escaping
  // is therefore the caller's duty.
  const row = (label: string, value: string, style = '') =>
    `<div style="display:flex;justify-content:space-between;gap:12px;padding:5px 0;${style}"><span style="white-space:nowrap">${label}</span><span style="text-align:right;overflow-wrap:anywhere">${value}</span></div>`;
  // Falls back on null, undefined and the empty string alike, and escapes whichever is used.
  const text = (value: string | null | undefined, fallback = '-') => escapeHtml(value || fallback);
  const way = line.jenis_transaksi === 'MASUK' ? '(Kas Masuk)' : '(Kas Keluar)';
  // Student and party each get a row when present. The non-breaking space gives the second
  // signature title two lines, like the first.
  return `<div style="max-width:150mm;margin:0 auto;font-size:10pt;color:#000">
${generateMasterKopHtml(kop, { title: 'BUKTI CATATAN TRANSAKSI KAS' })}
<div style="border-bottom:0.3mm solid #000;padding-bottom:3mm">
${row('No. Bukti / ID:', `<b style="font-family:monospace">#${escapeHtml(line.id_trx)}</b>`)}
${row('Tanggal:', plainMoment.format(new Date(line.waktu)))}
${line.nama_siswa ? row('Nama Siswa:', escapeHtml(line.nama_siswa), 'font-weight:700') : ''}
${line.nama_siswa ? row('Kelas / NIS:', `${text(line.kelas)} / ${text(line.nis)}`) : ''}
${line.nama_pihak ? row('Pihak Terkait:', escapeHtml(line.nama_pihak)) : ''}
${row('Kategori:', `<b>${text(line.kategori, '')}</b>`)}
${row('Nominal:', `${formatRupiah(line.nominal)} ${way}`, 'font-weight:700;font-size:12pt')}
${row('Keterangan:', text(line.keterangan))}
${row('Sumber Dana:', text(line.sumber_dana, 'Tunai'))}
${row('Petugas Kasir:', text(line.petugas, 'Kasir'))}
</div>
${signatureBlock([
  { title: `Mengetahui,\n${titleOfHead(kop)}` },
  { title: '&nbsp;\nPetugas Keuangan / Bendahara', name: line.petugas ?? '' },
])}
</div>`;
}
