-- The assistant's digests, the school's assets and their loans.

-- Two devices may store the same digest at the same moment; the newest counts, so no unique key stands in their way.
create table nelo_ai_digest (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tanggal text not null,
  periode text not null default 'harian',
  tipe text not null,
  target_kelas text,
  headline text,
  ringkasan_narasi text,
  action_items jsonb,
  metrik jsonb,
  status_mood text,
  updated_at timestamptz not null default now()
);
create index nelo_ai_digest_terbaru on nelo_ai_digest (id_sekolah, tanggal, tipe, updated_at desc);
select akses.pasang_hak('nelo_ai_digest', baca => '{akademik}', tambah => '{akademik}');

create table inventaris_aset (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  kode_inventaris text,
  nama_barang text not null,
  merk text,
  tipe text,
  satuan text,
  foto text,
  keterangan text,
  kategori text,
  id_lokasi text,
  nama_lokasi text,
  jumlah integer,
  kondisi text,
  jumlah_baik integer,
  jumlah_rusak_ringan integer default 0,
  jumlah_rusak_berat integer default 0,
  sumber_dana text,
  tahun_pengadaan integer,
  harga_satuan bigint,
  nilai_total bigint,
  is_dapat_dipinjam boolean not null default false,
  is_dihapuskan boolean not null default false,
  nomor_registrasi text,
  bahan text,
  tahun_perolehan integer,
  created_at timestamptz not null default now()
);
create index inventaris_aset_terbaru on inventaris_aset (id_sekolah, created_at desc);
-- Not unique: schools type the same code for several pieces.
create index inventaris_aset_kode on inventaris_aset (id_sekolah, kode_inventaris);
select akses.pasang_hak('inventaris_aset', baca => '{staf}', tambah => '{sarpras}', ubah => '{sarpras}', hapus => '{sarpras}');

create table inventaris_log (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  id_aset uuid references inventaris_aset on delete set null,
  aksi text,
  catatan text,
  id_petugas text,
  nama_petugas text,
  kondisi_lama text,
  kondisi_baru text,
  lokasi_lama text,
  lokasi_baru text,
  tipe_log text,
  created_at timestamptz not null default now()
);
create index inventaris_log_aset on inventaris_log (id_aset, created_at desc);
create index inventaris_log_terbaru on inventaris_log (id_sekolah, created_at desc);
select akses.pasang_hak('inventaris_log', baca => '{staf}', tambah => '{sarpras}');

create table inventaris_lokasi (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nama_lokasi text not null
);
create index inventaris_lokasi_nama on inventaris_lokasi (id_sekolah, lower(nama_lokasi));
select akses.pasang_hak('inventaris_lokasi', baca => '{staf}', tambah => '{sarpras}');

create table inventaris_kategori (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nama_kategori text not null,
  prefix text,
  prefix_kode text,
  constraint inventaris_kategori_nama_unik unique (id_sekolah, nama_kategori)
);
select akses.pasang_hak('inventaris_kategori', baca => '{staf}', tambah => '{sarpras}', hapus => '{sarpras}');

create table inventaris_peminjaman (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  id_aset uuid references inventaris_aset on delete set null,
  nama_barang text,
  jumlah integer not null constraint inventaris_peminjaman_jumlah check (jumlah >= 1),
  nama_peminjam text,
  id_peminjam text,
  role_peminjam text,
  keperluan text,
  no_wa text,
  tanda_tangan text,
  tanggal_pinjam text,
  tanggal_kembali_rencana text,
  tanggal_kembali_aktual timestamptz,
  status text not null default 'pending',
  kondisi_saat_kembali text,
  catatan_admin text,
  id_admin text,
  nama_admin text,
  created_at timestamptz not null default now()
);
create index inventaris_peminjaman_terbaru on inventaris_peminjaman (id_sekolah, created_at desc);
create index inventaris_peminjaman_aset on inventaris_peminjaman (id_aset, status);
select akses.pasang_hak('inventaris_peminjaman', baca => '{sarpras,akademik}', tambah => '{sarpras}', ubah => '{sarpras}');

create table inventaris_laporan_kerusakan (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  id_aset uuid references inventaris_aset on delete set null,
  kode_inventaris text,
  nama_aset text,
  username_pelapor text,
  nama_pelapor text,
  role_pelapor text,
  tingkat_kerusakan text,
  deskripsi_kerusakan text,
  lokasi_kerusakan text,
  foto_url text,
  status text not null default 'pending',
  id_petugas_proses text,
  nama_petugas_proses text,
  catatan_proses text,
  foto_proses_url text,
  processed_at timestamptz,
  created_at timestamptz not null default now()
);
create index inventaris_laporan_kerusakan_status on inventaris_laporan_kerusakan (id_sekolah, status, created_at desc);
select akses.pasang_hak('inventaris_laporan_kerusakan', baca => '{sarpras,pengurus}', tambah => '{staf}', ubah => '{sarpras}');

alter table inventaris_laporan_kerusakan replica identity full;
alter publication supabase_realtime add table inventaris_laporan_kerusakan;
