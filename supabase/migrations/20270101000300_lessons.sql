-- Lesson attendance and journals, the timetable, homework.

-- The letter of a stored attendance word; "-" for words that nobody knows.
create function layanan.huruf_presensi(status text) returns text
language sql immutable as $$
  select case lower(btrim(status))
    when 'hadir' then 'H' when 'h' then 'H'
    when 'terlambat' then 'T' when 'telat' then 'T' when 't' then 'T'
    when 'sakit' then 'S' when 's' then 'S'
    when 'izin' then 'I' when 'i' then 'I'
    when 'alpha' then 'A' when 'alpa' then 'A' when 'a' then 'A' when 'tanpa keterangan' then 'A'
    else '-'
  end
$$;
grant execute on function layanan.huruf_presensi(text) to authenticated, service_role;

-- A subject's name by its letters: apostrophes, hyphens and commas are written in many ways, or left out. Letters of other
-- scripts stay, and so do the signs that tell "C++" from "C#": two subjects with one key would overwrite each other's marks.
create function layanan.huruf_mapel(mapel text) returns text
language sql immutable as $$
  select regexp_replace(regexp_replace(regexp_replace(
    regexp_replace(replace(lower(mapel), '&', ' dan '), '\mtl\M', 'tingkat lanjut', 'g'),
    '[^a-z0-9+#\u0590-\u1fff\u3040-\ud7ff]', '', 'g'),
    '^(b|bhs)(?=indonesia|inggris|arab|jawa|sunda|madura|bali|daerah|jepang|jerman|mandarin|prancis|perancis|korea)', 'bahasa'),
    '^mtk', 'matematika')
$$;

-- The printed names of subjects that teachers write in several ways, by their letters.
create function layanan.sebutan_mapel(huruf text) returns text
language sql immutable as $$
  select '{
    "bahasaindonesia": "Bahasa Indonesia", "bahasaindonesaia": "Bahasa Indonesia", "bindo": "Bahasa Indonesia",
    "bahasainggris": "Bahasa Inggris", "bahasaarab": "Bahasa Arab", "matematika": "Matematika",
    "pendidikanagamaislam": "Pendidikan Agama Islam", "pai": "Pendidikan Agama Islam",
    "pendidikanjasmaniolahragadankesehatan": "Pendidikan Jasmani Olahraga dan Kesehatan",
    "pjok": "Pendidikan Jasmani Olahraga dan Kesehatan", "penjasorkes": "Pendidikan Jasmani Olahraga dan Kesehatan",
    "penjaskes": "Pendidikan Jasmani Olahraga dan Kesehatan", "penjas": "Pendidikan Jasmani Olahraga dan Kesehatan",
    "quranhadis": "Al-Qur\u0027an Hadis", "alquranhadis": "Al-Qur\u0027an Hadis",
    "quranhadits": "Al-Qur\u0027an Hadis", "alquranhadits": "Al-Qur\u0027an Hadis",
    "quranhadist": "Al-Qur\u0027an Hadis", "alquranhadist": "Al-Qur\u0027an Hadis",
    "senirupa": "Seni Rupa", "pendidikanpancasila": "Pendidikan Pancasila", "pancasila": "Pendidikan Pancasila"
  }'::jsonb ->> huruf
$$;

-- The name that a report card prints for any subject: else as it is written; null for what names none.
create function layanan.nama_mapel(mapel text) returns text
language sql immutable as $$
  select coalesce(layanan.sebutan_mapel(layanan.huruf_mapel(mapel)),
    case when mapel !~* '^\s*(null|undefined|n/a|none|[\s–—_./-]*)\s*$' then btrim(mapel) end)
$$;

-- What all ways to write a subject have in common. Short and long names that cards print as they stand are one as well.
-- Written as an expression: whoever stores a lesson or a mark may not look into this schema.
create function layanan.kunci_mapel(mapel text) returns text
language sql immutable
return coalesce(
  '{
    "ipa": "ilmupengetahuanalam", "ips": "ilmupengetahuansosial", "ipas": "ilmupengetahuanalamdansosial",
    "pendidikanagamaislamdanbudipekerti": "pendidikanagamaislam", "paidanbudipekerti": "pendidikanagamaislam",
    "paibp": "pendidikanagamaislam", "paidanbp": "pendidikanagamaislam",
    "pendidikanpancasiladankewarganegaraan": "pendidikanpancasila", "ppkn": "pendidikanpancasila",
    "pkn": "pendidikanpancasila", "pendidikankewarganegaraan": "pendidikanpancasila",
    "ski": "sejarahkebudayaanislam", "aqidahakhlak": "akidahakhlak", "fiqih": "fikih", "fiqh": "fikih",
    "tik": "teknologiinformasidankomunikasi", "pkwu": "prakaryadankewirausahaan", "sbdp": "senibudayadanprakarya"
  }'::jsonb ->> layanan.huruf_mapel(mapel),
  layanan.huruf_mapel(layanan.sebutan_mapel(layanan.huruf_mapel(mapel))),
  nullif(layanan.huruf_mapel(mapel), ''), lower(btrim(mapel)));
grant execute on function layanan.huruf_mapel(text), layanan.sebutan_mapel(text), layanan.kunci_mapel(text)
  to authenticated, service_role;

-- Who changed a record last has the last word. A write that waited on a device says itself when it was made, and gives way
-- to what was changed since; the same write, sent once more because its answer got lost, changes nothing. Every other is of
-- this moment.
create function layanan.catat_perubahan() returns trigger
language plpgsql set search_path = '' as $$
declare
  -- Not known yet in what is about to be written, or given to many records at once: a student's new number, or another
  -- semester, is nobody's word on a mark.
  bukan_isi constant text[] := '{kunci_mapel,kunci_jenis,hari,huruf,nis,nama,kelas,tahun_ajaran,semester}';
begin
  if new.updated_at < old.updated_at then
    return null;
  elsif new.updated_at is not distinct from old.updated_at and to_jsonb(new) - bukan_isi <> to_jsonb(old) - bukan_isi then
    new.updated_at := now();
  end if;
  return new;
end $$;

-- What was deleted, by what makes it the same record: a copy that was still on its way must not bring it back.
create table layanan.terhapus (
  tabel text not null,
  kunci jsonb not null,
  pada timestamptz not null default now(),
  primary key (tabel, kunci)
);

create function layanan.kunci_baris(baris jsonb, kolom text[]) returns jsonb
language sql immutable
return (select jsonb_agg(baris -> nama order by ke) from unnest(kolom) with ordinality as daftar (nama, ke));

create function layanan.ingat_hapus() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Nothing more can arrive for a period that was closed.
  if current_setting('layanan.menutup_periode', true) = 'ya' then
    return null;
  end if;
  insert into layanan.terhapus (tabel, kunci)
    select distinct tg_table_name, layanan.kunci_baris(to_jsonb(lama), tg_argv) from lama
    on conflict (tabel, kunci) do update set pada = excluded.pada;
  return null;
end $$;

create function layanan.tolak_terhapus() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  baris constant jsonb := to_jsonb(new);
begin
  if exists (
    select from layanan.terhapus where tabel = tg_table_name and kunci = layanan.kunci_baris(baris, tg_argv)
      and pada > coalesce(baris ->> 'updated_at', baris ->> 'created_at')::timestamptz
  ) then
    return null;
  end if;
  return new;
end $$;

-- Keeps a table's deletions. Its writes say when they were made, in `updated_at` or else in `created_at`.
create function layanan.jaga_terhapus(tabel regclass, variadic kolom text[] default '{id_sekolah,id}') returns void
language plpgsql as $$
declare
  nama constant text := (select string_agg(quote_literal(satu), ', ') from unnest(kolom) as satu);
begin
  execute format('create trigger ingat_hapus after delete on %s referencing old table as lama
    for each statement execute function layanan.ingat_hapus(%s)', tabel, nama);
  -- By its name it comes before whatever else looks at a new row.
  execute format('create trigger a_tolak_terhapus before insert on %s
    for each row execute function layanan.tolak_terhapus(%s)', tabel, nama);
end $$;

-- One student in one lesson, or, without a subject, one late arrival at the gate. Screens write the day in two forms,
-- DD/MM/YYYY and YYYY-MM-DD.
create table absensi (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  nis text,
  nama text,
  kelas text,
  mapel text,
  -- The subject itself, whichever way it was written. So in all tables that name one.
  kunci_mapel text generated always as (layanan.kunci_mapel(mapel)) stored,
  tanggal text not null,
  -- The day itself, whichever way it was written.
  hari text not null generated always as (layanan.hari(tanggal)) stored,
  jam text,
  status text,
  huruf text not null generated always as (layanan.huruf_presensi(status)) stored,
  tahun_ajaran text,
  semester text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (id_sekolah, id)
);
create trigger catat_perubahan before update on absensi
  for each row execute function layanan.catat_perubahan();
select layanan.jaga_terhapus('absensi');
create index absensi_pelajaran on absensi (id_sekolah, hari, kelas, mapel);
-- Two devices that save a lesson at the same moment both find it free, and every student would count twice: only the
-- database can hold the second one back, in whichever form it writes the day and the subject.
create unique index absensi_sekali_per_pelajaran on absensi (id_sekolah, hari, kelas, kunci_mapel, nis)
  where mapel <> '' and nis <> '';
create index absensi_siswa on absensi (id_sekolah, nis, tahun_ajaran, semester);
create index absensi_periode on absensi (id_sekolah, tahun_ajaran, semester, kelas);
select akses.pasang_hak('absensi', baca => '{pendamping}',
  tambah => '{akademik,kesiswaan}', ubah => '{akademik,kantor}', hapus => '{akademik,kantor}');
select layanan.ikuti_periode('absensi');

-- A mark corrected on the recap takes the place of the lesson's own, and the other way round: the later one stays. A row that is
-- sent once more, because the answer to the first time got lost, replaces nothing.
create function layanan.ganti_presensi() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  lain record;
begin
  for lain in
    select id, updated_at from public.absensi
    where id_sekolah = new.id_sekolah and hari = layanan.hari(new.tanggal) and tanggal <> new.tanggal
      and kelas = new.kelas and kunci_mapel = layanan.kunci_mapel(new.mapel) and mapel <> '' and nis = new.nis and nis <> ''
      and not exists (select from public.absensi as ada where ada.id_sekolah = new.id_sekolah and ada.id = new.id)
  loop
    if lain.updated_at > new.updated_at then
      return null;
    end if;
    delete from public.absensi where id_sekolah = new.id_sekolah and id = lain.id;
  end loop;
  return new;
end $$;
create trigger ganti_presensi before insert on absensi
  for each row when (new.mapel <> '' and new.nis <> '') execute function layanan.ganti_presensi();

-- One status for each child and day, as all screens, papers and archives count it (src/core/lib/attendance.ts): whoever was
-- in one lesson was at school, and what explains an absence holds for all of it. Only the roll and the recaps of single
-- subjects go by absensi itself.
create view layanan.presensi_hari as
  select id_sekolah, tahun_ajaran, semester, hari, nis,
    -- A scanner at the gate may still know the former class.
    coalesce(max(kelas) filter (where mapel <> ''), max(kelas)) as kelas,
    substr('AISHT', greatest(1, max(position(huruf in 'AISHT'))), 1) as huruf,
    -- A late arrival at the gate is no lesson: by it alone nobody knows whether the class was asked for.
    bool_or(mapel <> '') as pelajaran
  from absensi
  where nis <> ''
  group by id_sekolah, tahun_ajaran, semester, hari, nis;

create table jurnal_akademik (
  id_sekolah text not null,
  id_jurnal text not null default gen_random_uuid()::text,
  tanggal text,
  username_guru text,
  nama_guru text,
  mata_pelajaran text,
  kunci_mapel text generated always as (layanan.kunci_mapel(mata_pelajaran)) stored,
  kelas text,
  materi_kegiatan text,
  tahun_ajaran text,
  semester text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (id_sekolah, id_jurnal)
);
create trigger catat_perubahan before update on jurnal_akademik
  for each row execute function layanan.catat_perubahan();
create index jurnal_akademik_guru on jurnal_akademik (id_sekolah, username_guru, created_at desc);
create index jurnal_akademik_tanggal on jurnal_akademik (id_sekolah, tanggal);
select akses.pasang_hak('jurnal_akademik', baca => '{pendamping}',
  tambah => '{akademik}', ubah => '{akademik}', milik => 'username_guru');
select layanan.ikuti_periode('jurnal_akademik');

-- Imports store clashes and teachers without a login on purpose: no unique slot, no foreign key.
create table jadwal_master (
  id bigint generated by default as identity primary key,
  id_sekolah text not null,
  tahun_ajaran text not null,
  semester text not null,
  hari text not null,
  jam_ke integer not null,
  jam_mulai text,
  jam_selesai text,
  kelas text not null,
  mapel text,
  kunci_mapel text generated always as (layanan.kunci_mapel(mapel)) stored,
  ruang text,
  username_guru text,
  nama_guru text
);
create index jadwal_master_jam on jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke);
create index jadwal_master_guru on jadwal_master (id_sekolah, username_guru);
select akses.pasang_hak('jadwal_master', baca => '{staf}',
  tambah => '{pimpinan,kantor}', ubah => '{pimpinan,kantor}', hapus => '{pimpinan,kantor}');

create table jadwal_settings (
  id_sekolah text not null,
  tahun_ajaran text not null,
  semester text not null,
  settings jsonb not null,
  updated_at timestamptz default now(),
  primary key (id_sekolah, tahun_ajaran, semester)
);
select akses.pasang_hak('jadwal_settings', baca => '{staf}',
  tambah => '{pimpinan,kantor}', ubah => '{pimpinan,kantor}');

create table catatan_guru (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  username_guru text not null,
  kelas text,
  teks text,
  tanggal timestamptz,
  tahun_ajaran text,
  semester text,
  created_at timestamptz not null default now()
);
select layanan.jaga_terhapus('catatan_guru');
create index catatan_guru_pemilik on catatan_guru (id_sekolah, username_guru, tahun_ajaran, semester);
select akses.pasang_hak('catatan_guru', baca => '{akademik}', tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}',
  milik => 'username_guru', baca_milik => true);

create table tugas_pr (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  guru_id uuid,
  guru_nama text,
  -- The name of the class, despite the column's own.
  kelas_id text not null,
  mapel text,
  kunci_mapel text generated always as (layanan.kunci_mapel(mapel)) stored,
  judul text,
  instruksi_buku text,
  deadline timestamptz,
  created_at timestamptz not null default now(),
  constraint tugas_pr_sekolah unique (id_sekolah, id)
);
select layanan.jaga_terhapus('tugas_pr');
create index tugas_pr_kelas on tugas_pr (id_sekolah, kelas_id);
create index tugas_pr_tenggat on tugas_pr (id_sekolah, deadline);
select akses.pasang_hak('tugas_pr', baca => '{staf}', tambah => '{akademik}', hapus => '{pengurus}');
-- The parents' signatures go with the item. An item that an administrator made for a teacher carries only the name.
select akses.beri_hak('tugas_pr', tindakan, '{akademik}', hanya => $$
  guru_id = (select auth.uid()) or guru_id is null and guru_nama = (
    select coalesce(nullif(akun.nama, ''), akun.username) from public.akun where akun.auth_id = (select auth.uid())
  )
$$) from unnest('{ubah,hapus}'::text[]) as tindakan;

-- One for each student of the class, signed in the parents' portal; teachers only add their verdict.
create table tugas_konfirmasi_ortu (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tugas_id uuid not null references tugas_pr on delete cascade,
  siswa_nis text not null,
  is_confirmed boolean not null default false,
  confirmed_at timestamptz,
  catatan_ortu text,
  catatan_guru text,
  status_guru text not null default 'belum_diperiksa',
  verified_at timestamptz,
  -- What the book of grades got for it, and in which evaluation: another mark there is somebody else's.
  jenis_nilai text,
  skor_nilai numeric,
  created_at timestamptz not null default now(),
  -- The homework comes first, so that the same index finds the rows that go with it.
  constraint tugas_konfirmasi_ortu_unik unique (tugas_id, siswa_nis, id_sekolah)
);
create index tugas_konfirmasi_ortu_tugas on tugas_konfirmasi_ortu (id_sekolah, tugas_id);
create index tugas_konfirmasi_ortu_siswa on tugas_konfirmasi_ortu (id_sekolah, siswa_nis);
-- Every open page of a teacher asks for these again and again.
create index tugas_konfirmasi_ortu_menunggu on tugas_konfirmasi_ortu (id_sekolah, tugas_id)
  where is_confirmed and status_guru = 'belum_diperiksa';
select akses.pasang_hak('tugas_konfirmasi_ortu', baca => '{pendamping}', ubah => '{akademik}',
  kolom_ubah => '{status_guru,catatan_guru,verified_at,jenis_nilai,skor_nilai}');

create function layanan.minta_paraf() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.tugas_konfirmasi_ortu where tugas_id = new.id;
  insert into public.tugas_konfirmasi_ortu (id_sekolah, tugas_id, siswa_nis)
  select new.id_sekolah, new.id, siswa.nis from public.siswa
  where siswa.id_sekolah = new.id_sekolah and siswa.kelas = new.kelas_id and layanan.terdaftar(siswa.status)
  on conflict do nothing;
  return null;
end $$;
create trigger minta_paraf after insert on tugas_pr for each row execute function layanan.minta_paraf();
-- Whoever was left without an answer puts the item right with the next press: parents sign what it says now.
create trigger minta_paraf_lagi after update on tugas_pr for each row
  when (current_user = 'authenticated' and to_jsonb(new) - 'created_at' <> to_jsonb(old) - 'created_at')
  execute function layanan.minta_paraf();

-- A portal may add its row instead of signing the one that waits: the two become one, with what the teacher has noted.
create function layanan.isi_paraf() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  menunggu public.tugas_konfirmasi_ortu;
begin
  delete from public.tugas_konfirmasi_ortu as paraf
  where paraf.tugas_id = new.tugas_id and paraf.siswa_nis = new.siswa_nis and paraf.id_sekolah = new.id_sekolah
    and not paraf.is_confirmed
  returning * into menunggu;
  if found then
    new.id := menunggu.id;
    new.created_at := menunggu.created_at;
    new.status_guru := menunggu.status_guru;
    new.catatan_guru := menunggu.catatan_guru;
    new.verified_at := menunggu.verified_at;
    new.jenis_nilai := menunggu.jenis_nilai;
    new.skor_nilai := menunggu.skor_nilai;
  end if;
  return new;
end $$;
create trigger isi_paraf before insert on tugas_konfirmasi_ortu
  for each row execute function layanan.isi_paraf();

-- Lets REST embed the student, who may be missing and therefore is no foreign key.
create function siswa(tugas_konfirmasi_ortu) returns setof siswa rows 1
language sql stable as $$
  select jsonb_populate_record(null::public.siswa, to_jsonb(murid))
  from (select id_sekolah, nis, nama, kelas from public.siswa where id_sekolah = $1.id_sekolah and nis = $1.siswa_nis) as murid
$$;
grant execute on function siswa(tugas_konfirmasi_ortu) to authenticated;

-- Listeners filter by the school, which a deleted row tells only in its key. Tables with generated columns can't be published
-- in full.
alter table tugas_pr replica identity using index tugas_pr_sekolah;
alter table tugas_konfirmasi_ortu replica identity full;
alter publication supabase_realtime add table absensi, jurnal_akademik, tugas_pr, tugas_konfirmasi_ortu;
