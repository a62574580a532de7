/** One line of the cash book, whichever of its three sources it comes from. */
export interface CashBookLine {
  id_trx: string;
  /** A moment with its zone. */
  waktu: string;
  kategori: string;
  /** "-" for none. */
  sub_kategori: string | null;
  sumber_dana: string | null;
  unit_kerja: string | null;
  jenis_transaksi: 'MASUK' | 'KELUAR';
  masuk: number;
  keluar: number;
  nominal: number;
  status_approval: string;
  keterangan: string | null;
  nama_pihak: string | null;
  petugas: string | null;
  foto_nota: string | null;
  nis: string | null;
  nama_siswa: string | null;
  kelas: string | null;
}

/** Lines that put another one right; they are never put right themselves. */
export const CORRECTION = 'Jurnal Penyesuaian';

/** The halves of a transfer. */
export const TRANSFER_OUT = 'Mutasi Keluar';
export const TRANSFER_IN = 'Mutasi Masuk';

/**
 * Money that puts the books right; `name` is the whole one: "Operasional - ATK". It stands outside the budget, but that
 * is decided in the database, by `layanan.jaga_pengeluaran`: a word added here must be added there.
 */
export const isJournal = (name: string): boolean => name.toLowerCase().includes('jurnal');

/** The students' money in the school's hands: it stands in the savings, not in the school's books. */
export const SAVINGS_ENTRIES = ['Setor Tabungan', 'Tarik Tabungan'];

/** The text unless it says "none". */
export const filled = (text: string | null | undefined): string | undefined =>
  text && text !== '-' ? text : undefined;

/** "Operasional - ATK": how people name a category together with its part. */
export const categoryName = (kategori: string, sub: string | null | undefined): string =>
  filled(sub) ? `${kategori} - ${sub}` : kategori;

/** The two halves of such a name; the part is "-" when there is none. */
export function splitCategory(name: string): [kategori: string, sub: string] {
  const at = name.indexOf(' - ');
  return at < 0 ? [name, '-'] : [name.slice(0, at).trim(), name.slice(at + 3).trim()];
}

/** Lines newest first, each with the balance right after it; `start` is the balance after the first. */
export function withBalance<Line extends Pick<CashBookLine, 'masuk' | 'keluar'>>(
  lines: readonly Line[],
  start: number,
): (Line & { saldo: number })[] {
  let saldo = start;
  return lines.map(line => {
    const own = { ...line, saldo };
    saldo += line.keluar - line.masuk;
    return own;
  });
}

/** The same for lines oldest first, from nothing on: books that are printed. */
export function withRunningBalance<Line extends Pick<CashBookLine, 'masuk' | 'keluar'>>(
  lines: readonly Line[],
): (Line & { saldo: number })[] {
  let saldo = 0;
  return lines.map(line => {
    saldo += line.masuk - line.keluar;
    return { ...line, saldo };
  });
}

export const sumOf = <Row>(rows: readonly Row[], amount: (row: Row) => number): number =>
  rows.reduce((sum, row) => sum + amount(row), 0);

interface Uraian {
  namaSiswa: string;
  kelasSiswa: string;
  uraian: string;
}

/** What follows the name in "Budi Santoso (X-1) - Bulan: Juli". */
const REST = /^\s*\(([^)]*)\) - (.*)$/s;

/**
 * Takes "Budi Santoso (X-1) - Bulan: Juli" apart; documents have a column for each. Only the line's own party is a name:
 * "Pembelian laptop (3 unit) - Lab Komputer" stays whole.
 */
export function parseUraianBku({
  keterangan,
  nama_pihak,
}: Pick<CashBookLine, 'keterangan' | 'nama_pihak'>): Uraian {
  const text = (keterangan ?? '').trim();
  const party = filled(nama_pihak)?.trim();
  const [, kelas, rest] = (party && text.startsWith(party) && REST.exec(text.slice(party.length))) || [];
  return { namaSiswa: party || '-', kelasSiswa: kelas?.trim() || '-', uraian: rest?.trim() || text || '-' };
}
