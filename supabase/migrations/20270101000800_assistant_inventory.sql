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
select akses.pasang_hak('nelo_ai_digest', baca => '{pimpinan}', tambah => '{pimpinan}');
-- A class's digest belongs to its homeroom teacher. An account may hold several classes, joined as one text.
select akses.beri_hak('nelo_ai_digest', tindakan, '{akademik}', hanya => $$
  tipe = 'wali_kelas' and akses.daftar_kelas(target_kelas) <> '{}'
  and akses.daftar_kelas(target_kelas) <@ (select akses.kelas_wali())
$$) from unnest('{baca,tambah}'::text[]) as tindakan;

-- What the assistant may tell the caller of. Whoever answers asks this first, and hands a language model nothing else.
create function topik_asisten() returns text[]
language sql stable security definer set search_path = '' as $$
  select array_remove(array[
    case when akses.punya('staf') then 'sekolah' end,
    -- Marks, absences, and the families of single children.
    case when akses.punya('pendamping') then 'siswa' end,
    case when akses.punya('kantor') then 'surat' end,
    case when akses.punya('kasir') then 'keuangan' end
  ], null)
$$;
grant execute on function topik_asisten() to authenticated;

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
select akses.pasang_hak('inventaris_peminjaman', baca => '{sarpras}', tambah => '{sarpras}', ubah => '{sarpras}');

-- Which requests came through the public page, and from where: the account, else the visitor's address.
create table layanan.pinjaman_publik (
  id uuid primary key references inventaris_peminjaman on delete cascade,
  pengirim text
);

-- The statuses of loans that hold units. Any other status ends a loan.
create function layanan.pinjaman_terbuka(status text) returns boolean
language sql immutable as $$
  select status in ('pending', 'disetujui', 'dipinjam', 'terlambat')
$$;
create function layanan.pinjaman_selesai(status text) returns boolean
language sql immutable as $$
  select not layanan.pinjaman_terbuka(status)
$$;
-- The units are out of the house.
create function layanan.sedang_dipinjam(status text) returns boolean
language sql immutable as $$
  select layanan.pinjaman_terbuka(status) and status <> 'pending'
$$;

-- Units that can still be lent: neither damaged nor promised to somebody. An asset without counts of damage is as a whole
-- what its condition says.
create function layanan.stok_tersedia(aset inventaris_aset, p_selain uuid default null) returns integer
language sql stable set search_path = '' as $$
  select case
    when rusak = 0 and aset.kondisi in ('rusak_ringan', 'rusak_berat') then 0
    else greatest(coalesce(aset.jumlah, 0) - rusak - coalesce((
      select sum(pinjaman.jumlah) from public.inventaris_peminjaman as pinjaman
      where pinjaman.id_aset = aset.id and layanan.pinjaman_terbuka(pinjaman.status)
        and pinjaman.id is distinct from p_selain
    ), 0), 0)::integer
  end
  from (select coalesce(aset.jumlah_rusak_ringan, 0) + coalesce(aset.jumlah_rusak_berat, 0) as rusak) as hitungan
$$;

-- Locks the asset until the end of the transaction, so that two borrowers at once don't both get the last unit.
create function layanan.tahan_stok(p_id_sekolah text, p_id_aset uuid, p_jumlah integer, p_selain uuid default null)
returns void
language plpgsql volatile set search_path = '' as $$
declare
  aset public.inventaris_aset;
  tersedia integer;
begin
  select * into aset from public.inventaris_aset where id = p_id_aset and id_sekolah = p_id_sekolah for update;
  if not found then
    raise exception 'Barang ini tidak ditemukan.';
  end if;
  tersedia := layanan.stok_tersedia(aset, p_selain);
  if p_jumlah > tersedia then
    raise exception 'Stok tidak mencukupi. Maksimal dipinjam: %', tersedia;
  end if;
end $$;

create function layanan.jaga_peminjaman() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if layanan.pinjaman_selesai(old.status) and new.status <> old.status then
    raise exception 'Peminjaman ini sudah selesai. Muat ulang daftar.';
  end if;
  -- What is out comes back through `kembalikan_pinjaman`, which also counts the damage and writes the history.
  if new.status <> old.status and layanan.pinjaman_selesai(new.status)
    and not (old.status = 'pending' and new.status = 'ditolak') then
    raise exception 'Peminjaman ditutup dengan mencatat pengembalian barang.';
  end if;
  if layanan.pinjaman_terbuka(new.status) and new.id_aset is not null and (
    old.id_aset is distinct from new.id_aset or new.jumlah > old.jumlah or layanan.pinjaman_selesai(old.status)
  ) then
    perform layanan.tahan_stok(new.id_sekolah, new.id_aset, new.jumlah, new.id);
  end if;
  return new;
end $$;
create trigger jaga_peminjaman before insert or update on inventaris_peminjaman
  for each row when (current_user = 'authenticated') execute function layanan.jaga_peminjaman();

-- An asset goes only while it says what its keeper saw, and while as many units are out as he was told. Its loans stay.
create function hapus_aset(p_id uuid, p_terlihat jsonb, p_dipinjam integer) returns setof uuid
language plpgsql security definer set search_path = '' as $$
begin
  -- Whoever lends it or takes it back now waits.
  perform akses.tuntut(id_sekolah, 'sarpras') from public.inventaris_aset where id = p_id for update;
  perform akses.tuntut_tulis();
  perform from public.inventaris_peminjaman where id_aset = p_id for update;
  if p_dipinjam <> (
    select coalesce(sum(jumlah), 0) from public.inventaris_peminjaman
    where id_aset = p_id and layanan.sedang_dipinjam(status)
  ) then
    raise exception 'Peminjaman barang ini baru saja diubah oleh orang lain, jadi barang belum dihapus. Periksa dulu, lalu ulangi bila masih perlu.'
      using hint = 'Baru Saja Diubah Orang Lain';
  end if;
  return query delete from public.inventaris_aset as aset where id = p_id and to_jsonb(aset) @> p_terlihat returning id;
end $$;
grant execute on function hapus_aset(uuid, jsonb, integer) to authenticated;

-- What lists of loans show, without phone numbers and signatures. It runs with its owner's rights, past the policies of
-- the loans, so it names the reachable schools itself, and nothing may ever be written through it.
create view v_peminjaman_ringkas with (security_barrier) as
  select pinjaman.id, pinjaman.id_sekolah, pinjaman.id_aset, pinjaman.nama_barang, pinjaman.jumlah,
    pinjaman.nama_peminjam, pinjaman.keperluan, pinjaman.tanggal_kembali_rencana, pinjaman.status, pinjaman.created_at,
    aset.kode_inventaris, aset.satuan
  from inventaris_peminjaman as pinjaman
  left join inventaris_aset as aset on aset.id = pinjaman.id_aset and aset.id_sekolah = pinjaman.id_sekolah
  where (select akses.punya('sarpras', 'akademik'))
    and (pinjaman.id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()));
revoke all on v_peminjaman_ringkas from anon, authenticated;
grant select on v_peminjaman_ringkas to authenticated;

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
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create trigger catat_perubahan before update on inventaris_laporan_kerusakan
  for each row execute function layanan.catat_perubahan();
create index inventaris_laporan_kerusakan_status on inventaris_laporan_kerusakan (id_sekolah, status, created_at desc);
select akses.pasang_hak('inventaris_laporan_kerusakan', baca => '{sarpras,pengurus}', ubah => '{sarpras}');
-- Anybody on the staff reports damage, in the own name, and may correct that until somebody handles it; how it is handled is
-- written by those who do.
select akses.beri_hak('inventaris_laporan_kerusakan', tindakan, '{staf}', milik => 'username_pelapor', hanya => $$
  status = 'pending' and processed_at is null
  and coalesce(id_petugas_proses, nama_petugas_proses, catatan_proses, foto_proses_url) is null
$$) from unnest('{baca,tambah,ubah}'::text[]) as tindakan;

alter table inventaris_laporan_kerusakan replica identity full;
alter publication supabase_realtime add table inventaris_laporan_kerusakan;
