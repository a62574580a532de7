/** What the public check of a document may tell a stranger, and nothing else. */

export type RaporKind = 'PTS' | 'SEMESTER';

export interface ValidRapor {
  jenis: 'rapor';
  nama: string;
  kelas: string | null;
  semester: string;
  tahun_ajaran: string;
  hash: string;
  /** What stands on the card. Null for a typed code: it can be worked out by people who don't have the card. */
  isi: {
    nis: string;
    /** With one decimal, or "-". */
    rata_rata: string;
    jumlah_mapel: number;
    keputusan_akhir: string | null;
    wali_nama: string;
  } | null;
  sekolah: {
    namaSekolah: string;
    alamatSekolah: string;
    kopUrl: string;
    kopUrl2: string;
    sebutanKepala: string;
    namaKepsek: string;
    nipKepsek: string;
  };
}

export interface ValidLetter {
  jenis: 'surat';
  perihal: string | null;
  jenis_surat: string | null;
  nomor_surat: string | null;
  tanggal: string | null;
  asal_tujuan: string | null;
  verifikator: string | null;
  jabatan: string | null;
  lampiran: string | null;
  file_url: string | null;
  logo: string | null;
  nama_kepsek: string | null;
}

export type Validation = { jenis: null } | ValidLetter | ValidRapor;
