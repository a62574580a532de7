/*
 * Builds one school's inventory rows: categories, places, assets, their log, loans and damage
 * reports. The written lines become assets once, when the module loads; a school with more than
 * 1,000 students gets generated assets appended to them. Places, codes and registration dates are
 * then derived from the finished list. Ids are made from names, so a loan, report or log entry
 * reaches its asset simply by repeating the asset's name exactly.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { moment } from './clock.ts';
import { random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';
import type { School } from './school.ts';

/**
 * The keys double as the allowed values of `kategori`, so a category has to exist here before a
 * line can use it. The values begin the inventory codes and also feed the ids of the category
 * rows, so changing one changes both.
 */
const CATEGORIES = {
  elektronik: 'ELK',
  meubelair: 'MBL',
  bangunan: 'BGN',
  olahraga: 'ORG',
  lab: 'LAB',
  perpustakaan: 'PRP',
  kendaraan: 'KND',
  lainnya: 'LLN',
};

interface Asset {
  nama: string;
  merk: string;
  kategori: keyof typeof CATEGORIES;
  lokasi: string;
  jumlah: number;
  /**
   * Damaged units are part of `jumlah`, not added to it, so this must not exceed `jumlah` or the
   * count of good units turns negative.
   */
  rusak?: number;
  harga: number;
  tahun: number;
  dana: string;
  pinjam?: boolean;
}

/**
 * Matched by position, in the same order as the destructuring that builds `ASSETS`. `jumlah`,
 * `rusak`, `harga` and `tahun` are all plain numbers, so the compiler won't notice two of them
 * swapped.
 */
type Line = [
  nama: string,
  merk: string,
  kategori: Asset['kategori'],
  lokasi: string,
  jumlah: number,
  rusak: number,
  harga: number,
  tahun: number,
  dana: string,
  pinjam?: 'pinjam',
];

/**
 * Names must be unique, because ids and codes are looked up by them, and the loans, reports and
 * log entries further down repeat some of them literally. The order matters too: an asset's
 * position sets its code number and its registration day, so new lines belong at the end.
 */
const LINES: Line[] = [
  ['Proyektor', 'Lumina X300', 'elektronik', 'Ruang Guru', 6, 1, 5_400_000, 2023, 'BOS', 'pinjam'],
  ['Laptop', 'Nusa Book 14', 'elektronik', 'Lab Komputer', 32, 2, 6_250_000, 2024, 'YAYASAN'],
  ['Pengeras suara portabel', 'Gema 12', 'elektronik', 'Gudang', 2, 0, 2_100_000, 2022, 'KOMITE', 'pinjam'],
  ['Meja siswa', '', 'meubelair', 'Gudang', 24, 5, 450_000, 2019, 'BOS'],
  ['Lemari arsip', '', 'meubelair', 'Ruang Tata Usaha', 4, 0, 1_850_000, 2020, 'YAYASAN'],
  ['Bola voli', 'Garuda', 'olahraga', 'Gudang', 10, 3, 185_000, 2025, 'BOS', 'pinjam'],
  ['Mikroskop', 'Optika M1', 'lab', 'Lab IPA', 8, 0, 2_750_000, 2021, 'HIBAH', 'pinjam'],
  ['Pendingin ruangan', 'Sejuk 1 PK', 'elektronik', 'Lab Komputer', 3, 1, 4_300_000, 2022, 'YAYASAN'],
  ['Printer', 'Cetakin L3', 'elektronik', 'Ruang Tata Usaha', 2, 0, 2_900_000, 2024, 'BOS'],
  ['Kursi lipat', '', 'meubelair', 'Aula', 150, 6, 210_000, 2018, 'KOMITE', 'pinjam'],
  ['Papan tulis', '', 'meubelair', 'Gudang', 3, 0, 675_000, 2023, 'BOS'],
  ['Matras senam', 'Lentur', 'olahraga', 'Aula', 12, 0, 320_000, 2024, 'BOS', 'pinjam'],
  ['Rak buku', '', 'perpustakaan', 'Perpustakaan', 14, 0, 1_200_000, 2017, 'HIBAH'],
  ['Globe', 'Buana', 'perpustakaan', 'Perpustakaan', 5, 1, 165_000, 2020, 'BOS', 'pinjam'],
  ['Mobil operasional', 'Laju 7', 'kendaraan', 'Parkiran', 1, 0, 186_000_000, 2019, 'YAYASAN'],
  ['Tenda regu', '', 'lainnya', 'Gudang', 6, 0, 1_450_000, 2023, 'KOMITE', 'pinjam'],
];

/**
 * A line without the last element gets `pinjam: false`, not undefined.
 */
const ASSETS = LINES.map(
  ([nama, merk, kategori, lokasi, jumlah, rusak, harga, tahun, dana, pinjam]): Asset => ({
    nama,
    merk,
    kategori,
    lokasi,
    jumlah,
    rusak,
    harga,
    tahun,
    dana,
    pinjam: pinjam === 'pinjam',
  }),
);

/** Past this many students a school has counted its things room by room. */
const LARGE = 1000;
/**
 * The total for a large school, written assets included: with 16 lines above, 5000 - 16 = 4984 are
 * generated.
 */
const COUNTED = 5000;

/** The same things again in every room, as a large school's books list them. */
function countedRooms({ id_sekolah, classes }: School): Asset[] {
  // Every draw below comes from this one generator, so adding or moving a draw changes what the
  // later ones receive.
  const next = random(id_sekolah, 'aset');
  const rooms = [...classes.keys()].map(kelas => `Kelas ${kelas}`);
  return Array.from({ length: COUNTED - ASSETS.length }, (_, i) => {
    // Brand, category, price and funding stay those of the picked asset; the fields written after
    // the spread replace its values. The running number keeps names apart when the same asset is
    // picked again, and without it two rows would share an id and a code.
    const like = next.pick(ASSETS);
    const jumlah = next.int(1, 6);
    return {
      ...like,
      nama: `${like.nama} ${i + 1}`,
      lokasi: next.chance(0.7) ? next.pick(rooms) : like.lokasi,
      jumlah,
      rusak: next.chance(0.1) ? 1 : 0,
      tahun: next.int(2012, 2026),
      pinjam: false,
    };
  });
}

export function inventoryRows(school: School): Rows {
  const { id_sekolah, staff, today, students } = school;
  // Exactly 1,000 students still means the short list. The written assets come first, so their
  // positions, and with them their codes and dates, are the same in a small and a large school.
  const assets = students.length > LARGE ? [...ASSETS, ...countedRooms(school)] : ASSETS;
  // Taken from the assets themselves, so each place an asset refers to has a row, and the set
  // leaves one row per name.
  const places = [...new Set(assets.map(asset => asset.lokasi))];
  // The word in the middle keeps a place and an asset of the same name from sharing an id.
  const placeId = (name: string) => uuid(id_sekolah, 'lokasi', name);
  const assetId = (name: string) => uuid(id_sekolah, 'aset', name);
  // The number runs through the whole list, not per category: the laptop is second, so it gets
  // ELK-2024-1002, and the chairs in fourth place get MBL-2019-1004.
  const codes = new Map(
    assets.map(({ nama, kategori, tahun }, i) => [
      nama,
      `${CATEGORIES[kategori]}-${tahun}-${String(i + 1001)}`,
    ]),
  );
  // One asset a day, starting 120 days ago. The cap puts all generated assets on one day: with 16
  // written ones, position 15 falls 105 days ago and every position from 16 on falls 104 days ago.
  const registered = (i: number) => moment(addDays(today, -120 + Math.min(i, ASSETS.length)), '09:00');
  // Falls back to the first member of staff, as does the keeper, so the staff list must not be
  // empty; the same goes for the students.
  const reporter = staff.find(person => person.username.startsWith('guru')) ?? staff[0]!;
  const keeper = staff.find(person => person.role.includes('sarpras')) ?? staff[0]!;
  const student = students[0]!;

  // The id rests on the asset's name alone, so an asset can have only one report. The place is
  // looked up among the written assets, so a generated name would leave it undefined.
  const report = (
    nama: string,
    ago: number,
    deskripsi_kerusakan: string,
    status: 'pending' | 'diproses' | 'selesai',
    catatan_proses: string | null = null,
  ): Row<'inventaris_laporan_kerusakan'> => {
    // A pending report has no officer and no processing time. Otherwise it is taken up two days
    // after it was made: the air conditioner reported 6 days ago is processed 4 days ago, the day
    // of its repair in the log. A handled report therefore needs `ago` of at least 2 to stay out
    // of the future.
    const isHandled = status !== 'pending';
    return {
      id: uuid(id_sekolah, 'rusak', nama),
      id_sekolah,
      id_aset: assetId(nama),
      kode_inventaris: codes.get(nama),
      nama_aset: nama,
      username_pelapor: reporter.username,
      nama_pelapor: reporter.nama,
      role_pelapor: 'guru',
      tingkat_kerusakan: 'rusak_ringan',
      deskripsi_kerusakan,
      lokasi_kerusakan: ASSETS.find(asset => asset.nama === nama)?.lokasi,
      status,
      id_petugas_proses: isHandled ? keeper.username : null,
      nama_petugas_proses: isHandled ? keeper.nama : null,
      catatan_proses,
      processed_at: isHandled ? moment(addDays(today, 2 - ago), '09:40') : null,
      created_at: moment(addDays(today, -ago), '12:50'),
    };
  };

  // `from` and `until` are days relative to today. The start day is part of the id, so the
  // projector can be lent twice (0 and -10), but not twice from the same day. The request is dated
  // yesterday at the latest, even when the loan starts today or later.
  const loan = (
    nama_barang: string,
    jumlah: number,
    borrower: { nama: string; id: string; role: string },
    keperluan: string,
    [from, until]: [number, number],
    status: 'pending' | 'dipinjam' | 'dikembalikan' | 'ditolak',
    catatan_admin = '',
  ): Row<'inventaris_peminjaman'> => {
    // An undecided request has no admin and a null note, while a decided one without a note has an
    // empty string.
    const isDecided = status !== 'pending';
    // A returned loan comes back on its planned day. One still `dipinjam` with `until` in the past
    // is overdue, like the volleyballs, due 3 days ago.
    const isBack = status === 'dikembalikan';
    return {
      id: uuid(id_sekolah, 'pinjam', nama_barang, from),
      id_sekolah,
      id_aset: assetId(nama_barang),
      nama_barang,
      jumlah,
      nama_peminjam: borrower.nama,
      id_peminjam: borrower.id,
      role_peminjam: borrower.role,
      keperluan,
      tanggal_pinjam: addDays(today, from),
      tanggal_kembali_rencana: addDays(today, until),
      tanggal_kembali_aktual: isBack ? moment(addDays(today, until), '13:20') : null,
      status,
      kondisi_saat_kembali: isBack ? 'baik' : null,
      catatan_admin: isDecided ? catatan_admin : null,
      id_admin: isDecided ? keeper.username : null,
      nama_admin: isDecided ? keeper.nama : null,
      created_at: moment(addDays(today, Math.min(from, -1)), '08:15'),
    };
  };
  // Teachers are identified by username, pupils by `nis`.
  const teacher = { nama: reporter.nama, id: reporter.username, role: 'guru' };
  const pupil = { nama: student.nama, id: student.nis, role: 'siswa' };

  // Action and time are part of the id, so one asset can have several entries. The keeper signs
  // them all.
  const event = (
    nama: string,
    aksi: string,
    created_at: string,
    catatan: string,
    more: Pick<Row<'inventaris_log'>, 'kondisi_lama' | 'kondisi_baru'> = {},
  ): Row<'inventaris_log'> => ({
    id: uuid(id_sekolah, 'log', nama, aksi, created_at),
    id_sekolah,
    id_aset: assetId(nama),
    aksi,
    catatan,
    id_petugas: keeper.username,
    nama_petugas: keeper.nama,
    created_at,
    ...more,
  });

  // Good and lightly damaged units add up to the total: 6 projectors with 1 damaged give 5 good
  // ones, and a value of 6 × 5,400,000 = 32,400,000. Only written assets get a registration entry
  // in the log. The other log entries retell loans and reports by hand, so their days and amounts
  // have to be changed together: the projector's return 9 days ago at 13:20 matches the loan that
  // ends at -9.
  return {
    inventaris_kategori: Object.entries(CATEGORIES).map(([nama_kategori, prefix]) => ({
      id: uuid(id_sekolah, 'kategori', prefix),
      id_sekolah,
      nama_kategori,
      prefix,
    })),
    inventaris_lokasi: places.map(nama_lokasi => ({ id: placeId(nama_lokasi), id_sekolah, nama_lokasi })),
    inventaris_aset: assets.map((asset, i) => ({
      id: assetId(asset.nama),
      id_sekolah,
      kode_inventaris: codes.get(asset.nama),
      nama_barang: asset.nama,
      merk: asset.merk,
      satuan: 'unit',
      kategori: asset.kategori,
      id_lokasi: placeId(asset.lokasi),
      nama_lokasi: asset.lokasi,
      jumlah: asset.jumlah,
      kondisi: 'baik',
      jumlah_baik: asset.jumlah - (asset.rusak ?? 0),
      jumlah_rusak_ringan: asset.rusak ?? 0,
      jumlah_rusak_berat: 0,
      sumber_dana: asset.dana,
      tahun_pengadaan: asset.tahun,
      harga_satuan: asset.harga,
      nilai_total: asset.harga * asset.jumlah,
      is_dapat_dipinjam: asset.pinjam ?? false,
      created_at: registered(i),
    })),
    inventaris_log: [
      ...ASSETS.map(({ nama, jumlah }, i) =>
        event(nama, 'pendaftaran', registered(i), `Aset baru didaftarkan ke sistem (${jumlah} unit).`),
      ),
      event(
        'Pendingin ruangan',
        'perbaikan',
        moment(addDays(today, -4), '10:05'),
        'Mulai proses servis/perbaikan untuk 1 unit. Keterangan: Freon bocor, dibawa ke bengkel.',
      ),
      event(
        'Pengeras suara portabel',
        'peminjaman',
        moment(addDays(today, -1), '08:40'),
        `Dipinjamkan ke ${teacher.nama} (1 unit). Kabel ikut dibawa.`,
      ),
      event(
        'Bola voli',
        'peminjaman',
        moment(addDays(today, -6), '08:40'),
        `Dipinjamkan ke ${pupil.nama} (3 unit).`,
      ),
      event(
        'Proyektor',
        'pengembalian',
        moment(addDays(today, -9), '13:20'),
        `Dikembalikan oleh ${teacher.nama} dalam kondisi baik.`,
        { kondisi_lama: 'dipinjam', kondisi_baru: 'baik' },
      ),
    ],
    inventaris_peminjaman: [
      loan('Proyektor', 1, teacher, 'Presentasi proyek kelas', [0, 1], 'pending'),
      loan(
        'Pengeras suara portabel',
        1,
        teacher,
        'Latihan upacara',
        [-1, 2],
        'dipinjam',
        'Kabel ikut dibawa.',
      ),
      loan('Bola voli', 3, pupil, 'Latihan sore', [-6, -3], 'dipinjam'),
      loan('Proyektor', 1, teacher, 'Rapat orang tua', [-10, -9], 'dikembalikan'),
      loan(
        'Tenda regu',
        2,
        pupil,
        'Berkemah keluarga',
        [-14, -12],
        'ditolak',
        'Hanya untuk kegiatan sekolah.',
      ),
    ],
    inventaris_laporan_kerusakan: [
      report('Laptop', 1, 'Dua laptop tidak mengisi daya walau adaptor sudah ditukar.', 'pending'),
      report(
        'Pendingin ruangan',
        6,
        'Tidak dingin lagi dan menetes ke meja.',
        'diproses',
        'Freon bocor, sedang di bengkel.',
      ),
      report(
        'Proyektor',
        19,
        'Gambar redup dan berkedip setelah sepuluh menit.',
        'selesai',
        'Lampu diganti, sudah dicoba dan terang kembali.',
      ),
    ],
  };
}
