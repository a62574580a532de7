/*
 * Defines a report row opened in full and turns it into labelled values for display. The type tag
 * of AuditDetailRecord decides which fields are read, so tag and data have to be set together.
 * detailRows is the common source for the HTML and the PDF, with flags and alternative labels for
 * where they differ. rowNow finds the current state of an opened row after its list was read
 * again.
 */
import type { CashBookLine } from '../cashbook/ledger';
import { longDay } from '../cashier/moments';
import { formatRupiah } from '../shared/keuanganUtils';
import type { WalletFlow } from './flows';
import type { AuditedRevision, ExpenseEntry } from './queries';

/** One row of a report, to be read in full. */
export type AuditDetailRecord =
  | { type: 'arus_kas'; data: WalletFlow }
  | { type: 'buku_besar'; data: CashBookLine }
  | { type: 'audit_rkas'; data: AuditedRevision }
  | { type: 'detektif'; data: ExpenseEntry };

/** The same row as the lists tell it by now; nothing once it is in none of them. */
export function rowNow(
  { type, data }: AuditDetailRecord,
  lists: { [Type in AuditDetailRecord['type']]?: readonly (AuditDetailRecord & { type: Type })['data'][] },
): AuditDetailRecord | undefined {
  // Finds the identity by the fields present: a wallet flow is known by its wallet name, a cash
  // book line by id_trx, the others by id. The wallet name works because walletFlows makes one row
  // per wallet.
  const idOf = (row: AuditDetailRecord['data']) =>
    'dompet' in row ? row.dompet : 'id_trx' in row ? row.id_trx : row.id;
  // A list that wasn't passed counts as empty, so its row is reported as gone. While a list is
  // still loading, the caller gets undefined as well.
  const rows: readonly AuditDetailRecord['data'][] = lists[type] ?? [];
  // Compares identities and not objects, since a new read brings new objects. An opened line T7
  // whose status has changed is found again as the new T7.
  const now = rows.find(row => idOf(row) === idOf(data));
  // The cast is needed because TypeScript can't see that the row came from the list of this same
  // type.
  return now && ({ type, data: now } as AuditDetailRecord);
}

/**
 * Both flags and the paper label are hints to the outputs; detailRows itself leaves nothing out.
 */
interface DetailRow {
  label: string;
  /**
   * Null is passed on as it is, and each output chooses its own filler: a dash in the HTML, an
   * empty cell in the PDF.
   */
  value: string | null;
  /** What the row is about. */
  isHighlight?: boolean;
  /** On paper, where the label has more room. */
  paper?: string;
  /** Only on paper, where a nothing is told too. */
  onlyPaper?: boolean;
}

/**
 * Sets the time down to seconds beside a short date, in the runtime's time zone. The formatter is
 * shared, and momentOf is used by the chat message too, so both write a revision's moment alike.
 */
const plainMoment = new Intl.DateTimeFormat('id-ID', { dateStyle: 'short', timeStyle: 'medium' });
export const momentOf = (stored: string) => plainMoment.format(new Date(stored));

/** What is known of a row, in the order in which all three outputs tell it. */
export function detailRows({ type, data }: AuditDetailRecord): DetailRow[] {
  // No default case: under strict null checks the declared return type makes a newly added record
  // type a compile error here.
  switch (type) {
    case 'arus_kas':
      return [
        { label: 'Sumber Dana (Dompet)', value: data.dompet },
        { label: 'Total Pemasukan', value: formatRupiah(data.masuk) },
        { label: 'Total Pengeluaran', value: formatRupiah(data.keluar) },
        { label: 'Net Flow', value: formatRupiah(data.masuk - data.keluar), isHighlight: true },
      ];
    // Both directions are listed, and onlyPaper marks the one without money. With masuk 0 and
    // keluar 500 the HTML shows just the expense, while the PDF shows both. An empty officer falls
    // back to nama_pihak.
    case 'buku_besar':
      return [
        { label: 'ID Transaksi', value: data.id_trx },
        { label: 'Tanggal', paper: 'Tanggal Transaksi', value: longDay(data.waktu) },
        { label: 'Sumber Dana', paper: 'Sumber Dana / Dompet', value: data.sumber_dana },
        { label: 'Kategori', paper: 'Kategori Transaksi', value: data.kategori },
        {
          label: 'Pemasukan (Debit)',
          value: formatRupiah(data.masuk),
          isHighlight: true,
          onlyPaper: data.masuk <= 0,
        },
        {
          label: 'Pengeluaran (Kredit)',
          value: formatRupiah(data.keluar),
          isHighlight: true,
          onlyPaper: data.keluar <= 0,
        },
        { label: 'Keterangan', paper: 'Uraian / Keterangan', value: data.keterangan },
        { label: 'Petugas', paper: 'Petugas Input', value: data.petugas || data.nama_pihak },
        { label: 'Status', paper: 'Status Transaksi', value: data.status_approval },
      ];
    case 'audit_rkas':
      return [
        { label: 'ID Revisi', value: data.id },
        { label: 'Waktu', paper: 'Waktu Revisi', value: momentOf(data.waktu) },
        { label: 'Petugas', paper: 'Petugas / User', value: data.petugas },
        { label: 'Unit Kerja', value: data.unit_kerja },
        {
          label: 'Kategori',
          paper: 'Kategori & Sub Kategori',
          value: `${data.kategori_utama} - ${data.sub_kategori}`,
        },
        { label: 'Nominal Lama', value: formatRupiah(data.nominal_lama) },
        { label: 'Nominal Baru', value: formatRupiah(data.nominal_baru), isHighlight: true },
        { label: 'Alasan Revisi', paper: 'Alasan / Keterangan', value: data.alasan_revisi },
      ];
    // The refusal note is in the list even when there is none: it then holds a dash and is flagged
    // onlyPaper, so the HTML skips it and the PDF prints the dash.
    case 'detektif':
      return [
        { label: 'ID Transaksi', value: data.id },
        { label: 'Tanggal', value: longDay(data.waktu) },
        { label: 'Kategori', value: data.kategori },
        { label: 'Penerima', paper: 'Tujuan / Penerima', value: data.nama_pihak },
        {
          label: 'Nominal',
          paper: 'Nominal Trx',
          value: formatRupiah(data.nominal_keluar),
          isHighlight: true,
        },
        { label: 'Keterangan', value: data.keterangan },
        { label: 'Status', paper: 'Status Approval', value: data.status_approval },
        {
          label: 'Catatan Penolakan',
          paper: 'Catatan / Tolakan',
          value: data.catatan_penolakan || '-',
          onlyPaper: !data.catatan_penolakan,
        },
      ];
  }
}
