-- Bills, savings, the cash book, the budget and the payroll. Amounts are whole Rupiah.

-- Server functions reach the service schema with the service role.
alter default privileges in schema layanan grant all on tables to service_role;
alter default privileges in schema layanan grant execute on functions to service_role;

create table kategori_keuangan (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nama_tagihan text not null,
  nominal_default bigint not null default 0,
  target_kelas text,
  sifat text,
  created_at timestamptz not null default now()
);
create index kategori_keuangan_urut on kategori_keuangan (id_sekolah, created_at);
select akses.pasang_hak('kategori_keuangan', baca => '{kasir}', tambah => '{keuangan}', ubah => '{keuangan}', hapus => '{keuangan}');

create table kartu_tagihan (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nis text not null,
  tahun_ajaran text not null,
  kelas text,
  nominal bigint,
  jul bigint,
  ags bigint,
  sep bigint,
  okt bigint,
  nov bigint,
  des bigint,
  jan bigint,
  feb bigint,
  mar bigint,
  apr bigint,
  mei bigint,
  jun bigint,
  tagihan_lain text,
  constraint kartu_tagihan_unik unique (id_sekolah, nis, tahun_ajaran)
);
select akses.pasang_hak('kartu_tagihan', baca => '{kasir}', ubah => '{kasir}');

create table log_transaksi (
  id uuid primary key default gen_random_uuid(),
  id_transaksi text not null default gen_random_uuid()::text constraint log_transaksi_id_transaksi_unik unique,
  id_sekolah text not null,
  nis text not null,
  tahun_ajaran text,
  waktu timestamptz not null,
  nama_siswa text,
  kelas text,
  kategori text not null,
  nominal_masuk bigint not null constraint log_transaksi_nominal check (nominal_masuk > 0),
  bulan_keterangan text,
  petugas_tu text,
  asal text
);
create index log_transaksi_siswa on log_transaksi (id_sekolah, nis);
create index log_transaksi_terbaru on log_transaksi (id_sekolah, waktu desc);
create index log_transaksi_tahun on log_transaksi (id_sekolah, tahun_ajaran, waktu);
select akses.pasang_hak('log_transaksi', baca => '{kasir}');

create table log_tabungan (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nis text not null,
  nama_siswa text,
  kelas text,
  jenis text not null,
  nominal bigint not null constraint log_tabungan_nominal check (nominal > 0),
  keterangan text,
  petugas text,
  created_at timestamptz not null default now()
);
create index log_tabungan_siswa on log_tabungan (id_sekolah, nis, created_at desc);
select akses.pasang_hak('log_tabungan', baca => '{kasir}', ubah => '{kasir}', hapus => '{kasir}',
  kolom_ubah => '{nominal,keterangan}');

create table qris_mandiri_invoices (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  reference text not null,
  nis text not null,
  nama_siswa text,
  kelas text,
  amount_pokok bigint not null,
  total_bayar bigint not null,
  kode_unik integer,
  allocations jsonb not null default '[]',
  status text not null default 'pending',
  bukti_url text,
  catatan_ortu text,
  catatan_bendahara text,
  verified_by text,
  submitted_at timestamptz,
  created_at timestamptz not null default now()
);
create index qris_mandiri_invoices_status on qris_mandiri_invoices (id_sekolah, status, created_at desc);
select akses.pasang_hak('qris_mandiri_invoices', baca => '{kasir}');

create table qris_mandiri_settings (
  id_sekolah text primary key,
  is_active boolean not null default false,
  static_payload text,
  use_unique_code boolean not null default true,
  expiry_minutes integer not null default 120
);
select akses.pasang_hak('qris_mandiri_settings', baca => '{kasir}');

create table payment_config (
  id_sekolah text not null,
  provider text not null,
  is_active boolean not null default false,
  has_keys boolean not null default false,
  mode text not null default 'sandbox',
  primary key (id_sekolah, provider)
);
select akses.pasang_hak('payment_config', baca => '{kasir}');

create table pengaturan_gaji (
  id_sekolah text primary key,
  master_pendapatan jsonb not null default '[]',
  master_potongan jsonb not null default '[]',
  updated_at timestamptz
);
select akses.pasang_hak('pengaturan_gaji', baca => '{keuangan}', tambah => '{keuangan}', ubah => '{keuangan}');

create table tarif_gaji (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nip_nik text not null,
  nama_guru text,
  gaji_pokok bigint not null default 0,
  tarif_jtm bigint not null default 0,
  potongan_wajib bigint not null default 0,
  potongan_bpjs bigint not null default 0,
  sisa_kasbon bigint not null default 0,
  komponen_pendapatan jsonb not null default '{}',
  komponen_potongan jsonb not null default '{}',
  constraint tarif_gaji_unik unique (id_sekolah, nip_nik)
);
select akses.pasang_hak('tarif_gaji', baca => '{keuangan}', tambah => '{keuangan}', ubah => '{keuangan}');

create table log_gaji (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  periode text not null,
  detail_json jsonb not null,
  waktu_cetak timestamptz not null default now()
);
create index log_gaji_periode on log_gaji (id_sekolah, periode, waktu_cetak desc);
select akses.pasang_hak('log_gaji', baca => '{keuangan}', tambah => '{keuangan}', ubah => '{keuangan}');
-- An approved payslip is a record of money; only a draft can be thrown away.
create policy hapus_draf on log_gaji for delete to authenticated using (
  (select akses.boleh_tulis()) and (select akses.punya('keuangan'))
  and (id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()))
  and detail_json ->> 'status' = 'Draft'
);

create table log_pengeluaran (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  waktu timestamptz not null default now(),
  kategori text not null,
  sub_kategori text,
  sumber_dana text,
  unit_kerja text,
  nominal_keluar bigint not null constraint log_pengeluaran_nominal check (nominal_keluar > 0),
  nama_pihak text,
  keterangan text,
  foto_nota text,
  petugas text,
  status_approval text not null default 'CAIR',
  catatan_penolakan text
);
create index log_pengeluaran_tahun on log_pengeluaran (id_sekolah, tahun_ajaran, waktu);
create index log_pengeluaran_status on log_pengeluaran (id_sekolah, status_approval);
select akses.pasang_hak('log_pengeluaran', baca => '{kasir}', tambah => '{keuangan}', ubah => '{keuangan}',
  kolom_ubah => '{status_approval,catatan_penolakan}');

create table log_pemasukan_luar (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  waktu timestamptz not null default now(),
  kategori text not null,
  sumber_dana text,
  nominal bigint not null constraint log_pemasukan_luar_nominal check (nominal > 0),
  nama_pihak text,
  keterangan text,
  foto_bukti text,
  petugas text
);
create index log_pemasukan_luar_tahun on log_pemasukan_luar (id_sekolah, tahun_ajaran, waktu);
select akses.pasang_hak('log_pemasukan_luar', baca => '{kasir}', tambah => '{keuangan}');

create table log_tutup_kas (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  waktu timestamptz not null default now(),
  saldo_sistem bigint not null,
  kas_fisik bigint not null,
  selisih bigint not null,
  keterangan text,
  petugas text
);
create index log_tutup_kas_terbaru on log_tutup_kas (id_sekolah, waktu desc);
select akses.pasang_hak('log_tutup_kas', baca => '{kasir}', tambah => '{keuangan}');

create table rapbs (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  kategori_utama text not null,
  sumber_dana text,
  unit_kerja text,
  kode_rekening text,
  sub_kategori text,
  anggaran bigint not null
);
create index rapbs_tahun on rapbs (id_sekolah, tahun_ajaran, sumber_dana, kategori_utama);
select akses.pasang_hak('rapbs', baca => '{keuangan}', tambah => '{keuangan}', ubah => '{keuangan}', hapus => '{keuangan}');

-- No foreign key to rapbs: the history of a budget line outlives the line.
create table log_revisi_anggaran (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  waktu timestamptz not null default now(),
  id_rapbs uuid not null,
  sumber_dana text,
  unit_kerja text,
  kategori_utama text,
  sub_kategori text,
  nominal_lama bigint not null,
  nominal_baru bigint not null,
  alasan_revisi text,
  petugas text
);
create index log_revisi_anggaran_terbaru on log_revisi_anggaran (id_sekolah, waktu desc);
select akses.pasang_hak('log_revisi_anggaran', baca => '{keuangan}', tambah => '{keuangan}');

-- Text that should be JSON, from years of different writers; null when it can't be read.
create function layanan.baca_json(teks text) returns jsonb
language plpgsql immutable set search_path = '' as $$
begin
  return teks::jsonb;
exception when others then
  return null;
end $$;

-- The amounts paid on other bills, {bill: Rupiah}.
create function layanan.tagihan_lain(teks text) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(nama, floor((nilai #>> '{}')::numeric)), '{}')
  from jsonb_each(case jsonb_typeof(layanan.baca_json(teks)) when 'object' then layanan.baca_json(teks) end) as isi (nama, nilai)
  where nilai #>> '{}' ~ '^[0-9]+(\.[0-9]+)?$'
$$;

-- A screen that finds a payment missing on a card raises the card. It may work from an old copy, so it can never
-- lower what the card already holds, nor touch anything else on it.
create function layanan.jaga_kartu_tagihan() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hasil public.kartu_tagihan := old;
begin
  hasil.jul := greatest(old.jul, new.jul);
  hasil.ags := greatest(old.ags, new.ags);
  hasil.sep := greatest(old.sep, new.sep);
  hasil.okt := greatest(old.okt, new.okt);
  hasil.nov := greatest(old.nov, new.nov);
  hasil.des := greatest(old.des, new.des);
  hasil.jan := greatest(old.jan, new.jan);
  hasil.feb := greatest(old.feb, new.feb);
  hasil.mar := greatest(old.mar, new.mar);
  hasil.apr := greatest(old.apr, new.apr);
  hasil.mei := greatest(old.mei, new.mei);
  hasil.jun := greatest(old.jun, new.jun);
  if new.tagihan_lain is distinct from old.tagihan_lain then
    select jsonb_object_agg(nama, terbesar)::text into hasil.tagihan_lain
    from (
      select nama, max(nilai::bigint) as terbesar
      from (
        select * from jsonb_each_text(layanan.tagihan_lain(old.tagihan_lain))
        union all
        select * from jsonb_each_text(layanan.tagihan_lain(new.tagihan_lain))
      ) as semua (nama, nilai)
      group by nama
    ) as tagihan;
    hasil.tagihan_lain := coalesce(hasil.tagihan_lain, old.tagihan_lain);
  end if;
  return hasil;
end $$;
create trigger jaga_kartu_tagihan before update on kartu_tagihan
  for each row when (current_user = 'authenticated') execute function layanan.jaga_kartu_tagihan();

-- All postings of one student wait for each other, so that balances and cards are never judged by an old copy.
create function layanan.kunci_keuangan(p_id_sekolah text, p_nis text) returns void
language sql volatile set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended(p_id_sekolah || '/' || p_nis, 0))
$$;

create function layanan.mutasi_tabungan(jenis text, nominal bigint) returns bigint
language sql immutable set search_path = '' as $$
  select case when upper(jenis) = 'SETOR' then nominal else -nominal end
$$;

create function layanan.saldo_tabungan(p_id_sekolah text, p_nis text) returns bigint
language sql stable set search_path = '' as $$
  select coalesce(sum(layanan.mutasi_tabungan(jenis, nominal)), 0)::bigint
  from public.log_tabungan
  where id_sekolah = p_id_sekolah and nis = p_nis
$$;

create function layanan.jaga_tabungan() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sisa bigint := 0;
begin
  perform layanan.kunci_keuangan(old.id_sekolah, old.nis);
  if tg_op = 'UPDATE' then
    sisa := layanan.mutasi_tabungan(new.jenis, new.nominal);
  end if;
  if sisa < layanan.mutasi_tabungan(old.jenis, old.nominal) and layanan.saldo_tabungan(old.id_sekolah, old.nis) < 0 then
    raise exception 'Saldo siswa akan menjadi minus.';
  end if;
  if tg_op = 'DELETE' then
    insert into public.audit_log (id_sekolah, username, action, entity, details)
    values (old.id_sekolah, akses.username(), 'DELETE', 'Tabungan', to_jsonb(old)::text);
  end if;
  return null;
end $$;
create trigger jaga_tabungan after update or delete on log_tabungan
  for each row when (current_user = 'authenticated') execute function layanan.jaga_tabungan();

-- Two people may decide on one request; the slower one learns it instead of undoing the other's decision.
create function layanan.tolak_status_pengeluaran() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'Status pengajuan sudah berubah. Muat ulang daftar.';
end $$;
create trigger jaga_status_pengeluaran before update of status_approval on log_pengeluaran
  for each row when (
    current_user = 'authenticated'
    and (old.status_approval, new.status_approval)
      not in (('PENDING', 'APPROVED'), ('PENDING', 'REJECTED'), ('APPROVED', 'CAIR'))
  ) execute function layanan.tolak_status_pengeluaran();

-- The general cash book: one line per posting, other income and expense.
create view v_bku with (security_invoker = true) as
  select
    'SPP_' || id_transaksi as id_trx,
    id_sekolah, tahun_ajaran, waktu, kategori,
    'MASUK' as jenis_transaksi,
    nominal_masuk as masuk,
    0::bigint as keluar,
    nominal_masuk as nominal,
    'CAIR' as status_approval,
    asal as sumber_dana,
    '-' as sub_kategori,
    null::text as unit_kerja,
    concat(nama_siswa, ' (', kelas, ') - ', coalesce(bulan_keterangan, kategori)) as keterangan,
    coalesce(nama_siswa, '-') as nama_pihak,
    petugas_tu as petugas,
    '-' as foto_nota,
    nis, nama_siswa, kelas, asal
  from log_transaksi
  union all
  select
    id::text, id_sekolah, tahun_ajaran, waktu, kategori, 'MASUK', nominal, 0, nominal, 'CAIR', sumber_dana, '-', null,
    keterangan, coalesce(nama_pihak, '-'), petugas, coalesce(foto_bukti, '-'), null, null, null, null
  from log_pemasukan_luar
  union all
  select
    id::text, id_sekolah, tahun_ajaran, waktu, kategori, 'KELUAR', 0, nominal_keluar, nominal_keluar, status_approval,
    sumber_dana, sub_kategori, unit_kerja,
    keterangan, coalesce(nama_pihak, '-'), petugas, coalesce(foto_nota, '-'), null, null, null, null
  from log_pengeluaran;
grant select on v_bku to authenticated;

create view v_saldo_tabungan with (security_invoker = true) as
  select
    tabungan.id_sekolah,
    tabungan.nis,
    coalesce(siswa.nama, tabungan.nama, tabungan.nis) as nama,
    coalesce(siswa.kelas, tabungan.kelas, '-') as kelas,
    tabungan.saldo
  from (
    select
      id_sekolah, nis,
      (array_agg(nama_siswa order by created_at desc, id))[1] as nama,
      (array_agg(kelas order by created_at desc, id))[1] as kelas,
      sum(case when upper(jenis) = 'SETOR' then nominal else -nominal end)::bigint as saldo
    from log_tabungan
    group by id_sekolah, nis
  ) as tabungan
  left join siswa on siswa.id_sekolah = tabungan.id_sekolah and siswa.nis = tabungan.nis;
grant select on v_saldo_tabungan to authenticated;

alter table qris_mandiri_invoices replica identity full;
alter publication supabase_realtime add table qris_mandiri_invoices;
