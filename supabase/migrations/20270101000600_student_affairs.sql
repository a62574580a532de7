-- Discipline book, counselling, notes on students, duty desk. What stands here about a child is read by those who teach
-- or look after it, not by the cashier or the storekeeper.

-- What a late arrival costs: the screens count the same (LATE_POINTS).
create function layanan.poin_terlambat() returns integer language sql immutable as 'select 5';
grant execute on function layanan.poin_terlambat() to authenticated;

create table pelanggaran (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  tahun_ajaran text,
  semester text,
  tanggal text not null,
  nis text,
  nama_siswa text,
  kelas text,
  kategori text,
  bentuk_pelanggaran text,
  poin integer not null default 0,
  tipe text,
  tindak_lanjut text,
  pelapor text,
  foto text,
  created_at timestamptz not null default now(),
  primary key (id_sekolah, id)
);
create index pelanggaran_tanggal on pelanggaran (id_sekolah, tanggal);
create index pelanggaran_siswa on pelanggaran (id_sekolah, nis);
create index pelanggaran_kelas on pelanggaran (id_sekolah, kelas);
select akses.pasang_hak('pelanggaran', baca => '{akademik,piket,kesiswaan,kantor}', tambah => '{kesiswaan}');
-- The duty desk notes small things; awards and grave matters belong to the discipline team.
select akses.beri_hak('pelanggaran', 'tambah', '{piket}',
  hanya => $$kategori = 'Ringan' and poin = layanan.poin_terlambat() and tipe is null and foto is null$$);
-- Whoever was left without an answer puts the record right with the next press.
select akses.beri_hak('pelanggaran', 'ubah', '{kesiswaan}', hanya => $$created_at > now() - interval '1 hour'$$);
select layanan.ikuti_periode('pelanggaran');

create table keterlambatan (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  tahun_ajaran text,
  semester text,
  tanggal text not null,
  jam_kedatangan text,
  nis text,
  nama_siswa text,
  kelas text,
  alasan text,
  petugas_piket text,
  created_at timestamptz not null default now(),
  primary key (id_sekolah, id)
);
create index keterlambatan_tanggal on keterlambatan (id_sekolah, tanggal);
create index keterlambatan_siswa on keterlambatan (id_sekolah, nis);
create index keterlambatan_kelas on keterlambatan (id_sekolah, kelas);
select akses.pasang_hak('keterlambatan', baca => '{akademik,piket,kesiswaan,kantor}', tambah => '{kesiswaan}');
select akses.beri_hak('keterlambatan', 'ubah', '{kesiswaan}', hanya => $$created_at > now() - interval '1 hour'$$);
select layanan.ikuti_periode('keterlambatan');

-- Gate and duty desk may book one late arrival several times, each device without a connection to know of the others: it
-- counts once a day, and the gate's booking takes the place of the desk's. One at a time, or of two in the same moment
-- neither would see the other.
create function layanan.terlambat_sekali() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('terlambat/' || new.id_sekolah || '/' || layanan.hari(new.tanggal), 0));
  if tg_table_name = 'absensi' then
    if exists (
      select from public.absensi
      where id_sekolah = new.id_sekolah and nis = new.nis and hari = layanan.hari(new.tanggal)
        and status = 'Terlambat' and coalesce(mapel, '') = '' and id <> new.id
    ) then
      return null;
    end if;
    return new;
  end if;
  if exists (
    select from public.keterlambatan
    where id_sekolah = new.id_sekolah and nis = new.nis and tanggal = new.tanggal and id <> new.id
  ) then
    return null;
  end if;
  if tg_table_name = 'keterlambatan' then
    delete from public.pelanggaran
    where id_sekolah = new.id_sekolah and nis = new.nis and tanggal = new.tanggal
      and bentuk_pelanggaran = 'Terlambat Masuk Sekolah/Kelas' and tindak_lanjut = 'Tercatat otomatis dari Meja Piket';
  elsif exists (
    select from public.pelanggaran
    where id_sekolah = new.id_sekolah and nis = new.nis and tanggal = new.tanggal and id <> new.id
      and bentuk_pelanggaran = 'Terlambat Masuk Sekolah/Kelas' and tindak_lanjut = 'Tercatat otomatis dari Meja Piket'
  ) then
    return null;
  end if;
  return new;
end $$;
create trigger terlambat_sekali before insert on keterlambatan
  for each row execute function layanan.terlambat_sekali();
create trigger terlambat_sekali before insert on pelanggaran for each row
  when (new.bentuk_pelanggaran = 'Terlambat Masuk Sekolah/Kelas' and new.tindak_lanjut = 'Tercatat otomatis dari Meja Piket')
  execute function layanan.terlambat_sekali();
-- Each late arrival brings the day's attendance along.
create trigger terlambat_sekali before insert on absensi for each row
  when (new.status = 'Terlambat' and coalesce(new.mapel, '') = '') execute function layanan.terlambat_sekali();

create table master_tatib (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  jenis_pelanggaran text not null,
  kategori text,
  tipe text,
  poin integer not null default 0
);
create index master_tatib_kategori on master_tatib (id_sekolah, kategori, poin desc);
select akses.pasang_hak('master_tatib', baca => '{staf}', tambah => '{pengurus}', ubah => '{pengurus}');

create table bk_kasus (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  -- The student's NIS, despite the column's name.
  siswa_id text not null,
  kategori text,
  tingkat_urgensi text,
  status text not null default 'baru',
  sumber_laporan text,
  tanggal_lapor text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index bk_kasus_terbaru on bk_kasus (id_sekolah, updated_at desc);
create index bk_kasus_siswa on bk_kasus (id_sekolah, siswa_id);
select akses.pasang_hak('bk_kasus', baca => '{bk}', tambah => '{kesiswaan}', ubah => '{bk}', hapus => '{bk}');
-- The discipline team refers students and sees what became of it; who once had counselling is no longer its business.
select akses.beri_hak('bk_kasus', 'baca', '{kesiswaan}', hanya => $$status <> 'selesai'$$);

create table bk_kronologis (
  id uuid primary key default gen_random_uuid(),
  kasus_id uuid not null references bk_kasus on delete cascade,
  tanggal text,
  catatan text,
  guru_bk_id text,
  created_at timestamptz not null default now()
);
create index bk_kronologis_kasus on bk_kronologis (kasus_id);
-- It carries no school: a record is reached through its case, which the caller must be able to see.
select akses.pasang_hak('bk_kronologis');
create policy baca on bk_kronologis for select to authenticated using (
  (select akses.punya('bk')) and exists (select from bk_kasus where bk_kasus.id = kasus_id)
);
create policy tambah on bk_kronologis for insert to authenticated with check (
  (select akses.boleh_tulis()) and (select akses.punya('bk'))
  and exists (select from bk_kasus where bk_kasus.id = kasus_id)
);
create policy ubah on bk_kronologis for update to authenticated using (
  (select akses.boleh_tulis()) and (select akses.punya('bk'))
  and exists (select from bk_kasus where bk_kasus.id = kasus_id)
);

create table bk_sesi (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  siswa_id text not null,
  jenis_sesi text,
  jadwal timestamptz,
  status_kehadiran text not null default 'menunggu',
  guru_bk_id text,
  updated_at timestamptz not null default now()
);
create trigger catat_perubahan before update on bk_sesi
  for each row execute function layanan.catat_perubahan();
create index bk_sesi_jadwal on bk_sesi (id_sekolah, jadwal);
select akses.pasang_hak('bk_sesi', baca => '{bk}', tambah => '{bk}', ubah => '{bk}');

create table catatan_siswa (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  nis text not null,
  nama text,
  kelas text,
  jenis text,
  catatan text,
  tanggal text,
  pelapor text,
  poin integer,
  tahun_ajaran text,
  semester text,
  created_at timestamptz not null default now(),
  primary key (id_sekolah, id)
);
create index catatan_siswa_periode on catatan_siswa (id_sekolah, nis, tahun_ajaran, semester);
select akses.pasang_hak('catatan_siswa', baca => '{akademik,piket,kesiswaan,kantor}',
  tambah => '{akademik,kantor}', hapus => '{akademik,kantor}');

create table izin_siswa (
  -- Printed in the QR code that opens the gate: it must stay unguessable. Text, so that any scanned code can be looked up.
  id text primary key default gen_random_uuid()::text,
  id_sekolah text not null,
  tanggal text not null,
  waktu_keluar text,
  waktu_kembali text,
  -- When the gate let a student go home: the desk fills the other two already when it writes such a permit.
  waktu_pulang text,
  nis text,
  nama_siswa text,
  kelas text,
  alasan text,
  kategori_izin text,
  status text not null,
  petugas_piket text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create trigger catat_perubahan before update on izin_siswa
  for each row execute function layanan.catat_perubahan();
create index izin_siswa_tanggal on izin_siswa (id_sekolah, tanggal);
create index izin_siswa_kelas on izin_siswa (id_sekolah, kelas, created_at desc);
create index izin_siswa_status on izin_siswa (id_sekolah, status);
select akses.pasang_hak('izin_siswa', baca => '{akademik,piket,kesiswaan,kantor}', tambah => '{piket}', ubah => '{piket,akademik}');

-- Parents' requests are decided by those who know the child. Whose permit it is, and the code at the gate, stay as they
-- were issued.
create function layanan.jaga_izin_siswa() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.status <> old.status then
    if new.status in ('Disetujui', 'Ditolak') then
      if (old.kelas = any (akses.kelas_wali()) or akses.punya('pengurus')) is not true then
        raise exception 'Izin ini diputuskan oleh wali kelas siswa.' using errcode = '42501';
      end if;
    elsif old.status = 'Diajukan Ortu' then
      raise exception 'Izin ini masih menunggu keputusan wali kelas.' using errcode = '42501';
    end if;
  end if;
  new.id := old.id;
  new.tanggal := old.tanggal;
  new.nis := old.nis;
  new.nama_siswa := old.nama_siswa;
  new.kelas := old.kelas;
  -- The desk may have been left without an answer, and puts the permit right with the next press.
  if old.created_at < now() - interval '1 hour' or akses.punya('piket') is not true then
    new.kategori_izin := old.kategori_izin;
  end if;
  new.created_at := old.created_at;
  return new;
end $$;
create trigger jaga_izin_siswa before update on izin_siswa
  for each row when (current_user = 'authenticated') execute function layanan.jaga_izin_siswa();

-- A request that still waits, and a leave for a coming day, follow the student into a new class: the homeroom teacher
-- there knows the child, and the roll looks for its class's permits.
create function layanan.bawa_izin() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.izin_siswa set kelas = new.kelas
  where id_sekolah = new.id_sekolah and nis = new.nis
    and (status = 'Diajukan Ortu' or tanggal >= to_char(now() at time zone 'Asia/Jakarta', 'YYYY-MM-DD'));
  return null;
end $$;
create trigger bawa_izin after update of kelas on siswa
  for each row when (old.kelas is distinct from new.kelas) execute function layanan.bawa_izin();

create table panggilan_siswa (
  id bigint generated by default as identity primary key,
  id_sekolah text not null,
  tanggal text not null,
  waktu text,
  nama_siswa text,
  kelas text,
  alasan_panggilan text,
  status text not null default 'Menunggu',
  guru_target text
);
create index panggilan_siswa_kelas on panggilan_siswa (id_sekolah, tanggal, kelas, status);
select akses.pasang_hak('panggilan_siswa', baca => '{akademik,piket,kesiswaan,kantor}', tambah => '{piket}', ubah => '{piket}');

create table jurnal_piket (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tanggal text not null,
  kelas text not null,
  jam_ke integer not null,
  mata_pelajaran text,
  guru_pengampu text,
  status_guru text,
  guru_inval text,
  tugas_pengganti text,
  petugas_piket text,
  updated_at timestamptz not null default now(),
  -- A period that two desks note would pay its substitute twice.
  constraint jurnal_piket_sekali_per_jam unique (id_sekolah, tanggal, kelas, jam_ke)
);
create trigger catat_perubahan before update on jurnal_piket
  for each row execute function layanan.catat_perubahan();
select akses.pasang_hak('jurnal_piket', baca => '{staf}', tambah => '{piket}', ubah => '{piket}');

alter table izin_siswa replica identity full;
alter table panggilan_siswa replica identity full;
alter table jurnal_piket replica identity full;
alter publication supabase_realtime add table izin_siswa, panggilan_siswa, jurnal_piket;
