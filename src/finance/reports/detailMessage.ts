/*
 * Writes one report row as a chat message, with greeting, title, details and closing. The details
 * are worded here and not taken from detailRows, so a field added there doesn't reach the message
 * by itself. Lines that don't apply are returned as false and removed just before joining. TITLES
 * also serves the PDF, which takes the title without the icon.
 */
import { longDay } from '../cashier/moments';
import { formatRupiah } from '../shared/keuanganUtils';
import { type AuditDetailRecord, momentOf } from './detailRows';

/**
 * Keyed by the record type, so a new type of record won't compile until it has an icon and a
 * title.
 */
export const TITLES: Record<AuditDetailRecord['type'], [icon: string, title: string]> = {
  arus_kas: ['🧾', 'RINGKASAN ARUS KAS'],
  buku_besar: ['🧾', 'BUKTI TRANSAKSI (BUKU BESAR)'],
  audit_rkas: ['📝', 'LOG REVISI ANGGARAN (RKAS)'],
  detektif: ['⚠️', 'DETEKTIF KEUANGAN (PENDING)'],
};

const RULE = '-'.repeat(50);

/**
 * The asterisks are chat markup for bold, and the spaces before the colons line the labels up.
 * Fallbacks use || so that an empty string is replaced as well as null.
 */
function messageLines({ type, data }: AuditDetailRecord): (string | false)[] {
  switch (type) {
    case 'arus_kas':
      return [
        `💼 *Sumber Dana* : ${data.dompet}`,
        `📥 *Pemasukan*   : ${formatRupiah(data.masuk)}`,
        `📤 *Pengeluaran* : ${formatRupiah(data.keluar)}`,
        RULE,
        `⚖️ *Net Flow*    : *${formatRupiah(data.masuk - data.keluar)}*`,
      ];
    // A line shows just the direction in which money moved: with masuk 0 and keluar 50000 the
    // first condition yields false and the expense line alone remains.
    case 'buku_besar':
      return [
        `🔖 *ID Trx*    : ${data.id_trx}`,
        `📅 *Tanggal*   : ${longDay(data.waktu)}`,
        `💼 *Sumber*    : ${data.sumber_dana || 'Umum'}`,
        `🏷️ *Kategori*  : ${data.kategori || '-'}`,
        RULE,
        data.masuk > 0 && `📥 *Pemasukan (Debit)*  : ${formatRupiah(data.masuk)}`,
        data.keluar > 0 && `📤 *Pengeluaran (Kredit)* : ${formatRupiah(data.keluar)}`,
        `📝 *Keterangan* : ${data.keterangan || '-'}`,
        `👤 *Petugas*    : ${data.petugas || data.nama_pihak || '-'}`,
        `📌 *Status*     : ${data.status_approval || '-'}`,
      ];
    case 'audit_rkas':
      return [
        `🔖 *ID Revisi* : ${data.id}`,
        `📅 *Waktu*     : ${momentOf(data.waktu)}`,
        `👤 *Petugas*   : ${data.petugas || '-'}`,
        `🏢 *Unit Kerja*: ${data.unit_kerja || '-'}`,
        `🏷️ *Kategori*  : ${data.kategori_utama || '-'} - ${data.sub_kategori || '-'}`,
        RULE,
        `📉 *Nominal Lama* : ${formatRupiah(data.nominal_lama)}`,
        `📈 *Nominal Baru* : ${formatRupiah(data.nominal_baru)}`,
        `💡 *Alasan*       : ${data.alasan_revisi || '-'}`,
      ];
    // Boolean() turns a null or empty note into false. The bare value would not be removed by the
    // filter and would leave a blank line in the message.
    case 'detektif':
      return [
        `🔖 *ID Trx*    : ${data.id}`,
        `📅 *Tanggal*   : ${longDay(data.waktu)}`,
        `🏷️ *Kategori*  : ${data.kategori || '-'}`,
        `🎯 *Penerima*  : ${data.nama_pihak || '-'}`,
        RULE,
        `💰 *Nominal*    : *${formatRupiah(data.nominal_keluar)}*`,
        `📝 *Keterangan* : ${data.keterangan || '-'}`,
        `📌 *Status*     : ${data.status_approval || '-'}`,
        Boolean(data.catatan_penolakan) && `❌ *Catatan*    : ${data.catatan_penolakan}`,
      ];
  }
}

/** The row as a message; the sender picks the chat. */
export function detailMessage(record: AuditDetailRecord, schoolName: string): string {
  const [icon, title] = TITLES[record.type];
  // The filter compares with false instead of testing for truth, because the empty strings are the
  // blank lines between the parts and have to stay.
  return [
    "Assalamu'alaikum Wr. Wb.",
    `Berikut adalah rincian informasi transaksi dari *${schoolName}*:`,
    '',
    `${icon} *${title}*`,
    RULE,
    ...messageLines(record),
    '',
    'Demikian informasi ini kami sampaikan. Jika ada pertanyaan, silakan hubungi bagian administrasi keuangan.',
    '',
    'Hormat kami,',
    `*Bag. Keuangan - ${schoolName}*`,
  ]
    .filter(line => line !== false)
    .join('\n');
}
