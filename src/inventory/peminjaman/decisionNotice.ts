/*
 * Builds the WhatsApp text about a decision, joining its lines with line breaks; asterisks and
 * underscores are WhatsApp's marks for bold and italics.
 */
import type { Decision } from './mutations';
import type { WholeLoan } from './queries';

type Told = Pick<WholeLoan, 'nama_peminjam' | 'nama_barang' | 'jumlah'>;

/** What the borrower reads on the phone. */
export function decisionNotice(loan: Told, decision: Decision, note: string, school: string): string {
  const { nama_peminjam, nama_barang, jumlah } = loan;
  // An empty note drops its heading and blank line too.
  return [
    `Halo *${nama_peminjam}*,`,
    '',
    `Pengajuan peminjaman barang *${nama_barang}* (${jumlah} unit) Anda telah *${decision.toUpperCase()}*.`,
    ...(note ? ['', 'Catatan Admin:', note] : []),
    '',
    'Terima kasih,',
    `_Sarpras ${school}_`,
  ].join('\n');
}
