/*
 * Turns inventory assets and their log entries into numbered rows for worksheets, one flat object
 * per line with the column headings as its keys. A fixed list of cards decides which categories
 * belong together; a lookup built from it once, at load, sends each asset to a single card, and
 * the last card takes the remainder. The row builders and the totals are pure functions over
 * arrays that the caller has already read, so they keep the caller's order and change nothing in
 * it.
 */
import { reportUnits } from '../assets/assetStock';
import { type AssetLogEntry, type InventoryAsset, showWord } from '../assets/assets';
import type { SheetRow } from '../workbook';

/**
 * Names the same eighteen fields as ReportAsset below. The compiler can't compare a string with a
 * type, so a field added to one must be added to the other by hand, or the rows would read a value
 * that was never asked for.
 */
export const REPORT_COLUMNS =
  'id,kode_inventaris,nama_barang,nomor_registrasi,merk,bahan,tahun_pengadaan,tahun_perolehan,id_lokasi,nama_lokasi,sumber_dana,harga_satuan,jumlah,jumlah_rusak_ringan,jumlah_rusak_berat,kondisi,kategori,keterangan';

export type ReportAsset = Pick<
  InventoryAsset,
  | 'id'
  | 'kode_inventaris'
  | 'nama_barang'
  | 'nomor_registrasi'
  | 'merk'
  | 'bahan'
  | 'tahun_pengadaan'
  | 'tahun_perolehan'
  | 'id_lokasi'
  | 'nama_lokasi'
  | 'sumber_dana'
  | 'harga_satuan'
  | 'jumlah'
  | 'jumlah_rusak_ringan'
  | 'jumlah_rusak_berat'
  | 'kondisi'
  | 'kategori'
  | 'keterangan'
>;

export type MutationEntry = Pick<
  AssetLogEntry,
  | 'id'
  | 'created_at'
  | 'aksi'
  | 'kondisi_lama'
  | 'kondisi_baru'
  | 'lokasi_lama'
  | 'lokasi_baru'
  | 'nama_petugas'
  | 'catatan'
> & { inventaris_aset: Pick<InventoryAsset, 'nama_barang' | 'kode_inventaris'> | null };

interface KibCard {
  code: string;
  key: string;
  title: string;
  modalTitle: string;
  desc: string;
  categories: readonly string[];
}

/** The five cards of the state's inventory books with the categories of each, and one for whatever these leave out. */
export const KIB_CARDS: readonly KibCard[] = [
  {
    code: 'KIB A',
    key: 'KIB_A_Tanah',
    title: 'Tanah & Lahan',
    modalTitle: 'KIB A - Tanah',
    desc: 'Laporan aset berupa tanah, lapangan, dan lahan sekolah.',
    categories: ['tanah', 'lahan'],
  },
  {
    code: 'KIB B',
    key: 'KIB_B_Peralatan',
    title: 'Peralatan & Mesin',
    modalTitle: 'KIB B - Peralatan & Mesin',
    desc: 'Mesin, meubelair, kendaraan, dan perangkat elektronik.',
    categories: ['alat_mesin', 'peralatan', 'meubelair', 'kendaraan', 'elektronik'],
  },
  {
    code: 'KIB C',
    key: 'KIB_C_Gedung',
    title: 'Gedung & Bangunan',
    modalTitle: 'KIB C - Gedung & Bangunan',
    desc: 'Gedung, ruang kelas, dan bangunan fisik sekolah.',
    categories: ['gedung_bangunan', 'bangunan'],
  },
  {
    code: 'KIB D',
    key: 'KIB_D_Jaringan',
    title: 'Jalan & Jaringan',
    modalTitle: 'KIB D - Jalan, Irigasi & Jaringan',
    desc: 'Instalasi, akses jalan, jaringan listrik, dan air.',
    categories: ['jalan', 'irigasi', 'jaringan', 'instalasi'],
  },
  {
    code: 'KIB E',
    key: 'KIB_E_Aset_Lainnya',
    title: 'Aset Tetap Lainnya',
    modalTitle: 'KIB E - Aset Tetap Lainnya',
    desc: 'Buku perpustakaan, olahraga, lab, dan kesenian.',
    categories: [
      'buku_perpustakaan',
      'barang_kesenian',
      'aset_tetap_lainnya',
      'olahraga',
      'lab',
      'perpustakaan',
    ],
  },
  {
    code: 'Lainnya',
    key: 'Kategori_Lainnya',
    title: 'Kategori Lainnya',
    modalTitle: 'Aset Kategori Lainnya',
    desc: 'Aset dengan kategori di luar KIB A sampai KIB E.',
    categories: [],
  },
];

/**
 * Category name to card. The last card lists no categories and so has no entry here; it is reached
 * only when a lookup fails. Were a name listed under two cards, the later card would win.
 */
const CARD_OF = new Map(KIB_CARDS.flatMap(card => card.categories.map(name => [name, card] as const)));

/**
 * A missing price counts as 0, and a missing or zero amount counts as one unit: a price of 50000
 * with jumlah 3 adds 150000, with jumlah 0 it adds 50000.
 */
export const totalsOf = (assets: readonly ReportAsset[]) => ({
  ...reportUnits(assets),
  value: assets.reduce((sum, { harga_satuan, jumlah }) => sum + (harga_satuan ?? 0) * (jumlah || 1), 0),
});

/**
 * Cards are compared by identity, so the card passed in must be an element of KIB_CARDS; an equal
 * copy would match nothing. The match on kategori is exact, and an asset with no category or an
 * unlisted one falls to the last card. Numbering happens after the filter, so No starts at 1 on
 * each card.
 */
export const kibRows = (assets: readonly ReportAsset[], card: KibCard): SheetRow[] =>
  assets
    .filter(({ kategori }) => (CARD_OF.get(kategori ?? '') ?? KIB_CARDS.at(-1)) === card)
    .map((asset, i) => ({
      No: i + 1,
      'Kode Barang': asset.kode_inventaris,
      'Nama Barang': asset.nama_barang,
      'Nomor Register': asset.nomor_registrasi || '-',
      'Merk/Type': asset.merk || '-',
      Bahan: asset.bahan || '-',
      'Tahun Pembelian': asset.tahun_pengadaan || asset.tahun_perolehan || '-',
      Lokasi: asset.nama_lokasi || '-',
      'Asal Usul': asset.sumber_dana || '-',
      Harga: asset.harga_satuan ?? 0,
      Kondisi: asset.kondisi,
      Keterangan: asset.keterangan || '-',
    }));

/**
 * No time zone is given, so both formats follow the zone of the device or server that runs them.
 */
const day = new Intl.DateTimeFormat('id', { day: 'numeric', month: 'numeric', year: 'numeric' });
const time = new Intl.DateTimeFormat('id', { hour: '2-digit', minute: '2-digit', second: '2-digit' });

export const mutationRows = (entries: readonly MutationEntry[]): SheetRow[] =>
  entries.map((entry, i) => {
    // A created_at that can't be parsed makes an invalid date, on which format throws, so one such
    // entry stops the whole list.
    const moment = new Date(entry.created_at);
    return {
      No: i + 1,
      Tanggal: day.format(moment),
      Waktu: time.format(moment),
      Aksi: showWord(entry.aksi).toUpperCase(),
      'Kode Barang': entry.inventaris_aset?.kode_inventaris || '-',
      'Nama Barang': entry.inventaris_aset?.nama_barang || '-',
      'Kondisi Lama': entry.kondisi_lama || '-',
      'Kondisi Baru': entry.kondisi_baru || '-',
      'Lokasi Lama': entry.lokasi_lama || '-',
      'Lokasi Baru': entry.lokasi_baru || '-',
      Petugas: entry.nama_petugas,
      Catatan: entry.catatan || '-',
    };
  });

/**
 * Takes all the assets without regard to cards. An empty location reads "Gudang" here, while
 * kibRows writes a dash for it.
 */
export const masterRows = (assets: readonly ReportAsset[]): SheetRow[] =>
  assets.map((asset, i) => ({
    No: i + 1,
    Kategori: asset.kategori,
    'Kode Inventaris': asset.kode_inventaris,
    'Nama Aset': asset.nama_barang,
    Lokasi: asset.nama_lokasi || 'Gudang',
    Kondisi: asset.kondisi,
    Jumlah: asset.jumlah,
  }));
