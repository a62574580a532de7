-- Prayers and memorisation, P5 projects, answer-sheet exams, question bank.

-- By the database's clock alone: a moment that a device made up would hide what comes after it.
create function layanan.catat_saat() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.updated_at := now();
  return new;
end $$;

-- Students enter these two records themselves. A day outside the school's time would stand before all others in every
-- list, and go with no semester. The easternmost schools begin a day two hours before Jakarta.
create function layanan.jaga_hari_ibadah() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hari_pertama constant text := (
    select to_char(min(aktif_sejak) at time zone 'Asia/Jakarta', 'YYYY-MM-DD') from public.periode_sekolah
    where id_sekolah = new.id_sekolah);
begin
  if new.tanggal !~ '^[0-9]{4}-[0-9]{2}-[0-9]{2}$' or new.tanggal < hari_pertama
    or new.tanggal > to_char(now() at time zone 'Asia/Jayapura', 'YYYY-MM-DD') then
    raise exception 'Tanggal % tidak dapat dicatat. Periksa tanggal di perangkat ini.', left(new.tanggal, 20);
  end if;
  return null;
end $$;

create table log_sholat (
  id_sekolah text not null,
  nis text not null,
  tanggal text not null,
  sesi text not null,
  nama_siswa text,
  kelas text,
  status text,
  jam_scan text,
  petugas text,
  updated_at timestamptz not null default now(),
  primary key (id_sekolah, nis, tanggal, sesi),
  constraint log_sholat_panjang check (
    greatest(length(nis), length(sesi), length(kelas), length(status), length(jam_scan)) <= 50
    and greatest(length(nama_siswa), length(petugas)) <= 200)
);
create trigger jaga_hari after insert or update of tanggal on log_sholat
  for each row when (auth.uid() is not null) execute function layanan.jaga_hari_ibadah();
create trigger catat_saat before insert or update on log_sholat
  for each row execute function layanan.catat_saat();
select layanan.jaga_terhapus('log_sholat', 'id_sekolah', 'nis', 'tanggal', 'sesi');
create index log_sholat_tanggal on log_sholat (id_sekolah, tanggal, updated_at);
create index log_sholat_kelas on log_sholat (id_sekolah, kelas, tanggal);
select akses.pasang_hak('log_sholat', baca => '{pendamping}',
  tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}');

-- The number of the student who calls.
create function akses.nis_saya() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return layanan.nis_sekarang(akses.sekolah(), akses.username());
end $$;
grant execute on function akses.nis_saya() to authenticated;

-- Who was ill or had her days is nothing for other students. They keep the book without its table: here they read that
-- somebody is excused today, and not why; of earlier days not even that. Nothing may ever be written through it.
create view v_sholat with (security_barrier) as
  select id_sekolah, nis, tanggal, sesi, case when terbuka then status else 'Udzur' end as status, jam_scan, updated_at
  from log_sholat, lateral (
    select (select akses.punya('pendamping')) or nis = (select akses.nis_saya())
      or coalesce(status, '') !~ '^(Sakit|Udzur)' as terbuka) as alasan
  where (select akses.punya('pendamping', 'siswa'))
    and (id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()))
    and (terbuka or tanggal >= (select to_char(now() at time zone 'Asia/Jakarta', 'YYYY-MM-DD')));
revoke all on v_sholat from anon, authenticated;
grant select on v_sholat to authenticated;

-- Stores prayers, and tells by their places in the list which of them were taken. Of a prayer that is in the book already
--   p_ganti   'semua' replaces the record, 'lama' only an older one, 'tidak' none
-- Students don't see why somebody is excused: their "Udzur" leaves the reason that stands there.
create function catat_sholat(p_id_sekolah text, p_baris jsonb, p_ganti text) returns setof integer
language plpgsql security definer set search_path = '' as $$
declare
  tahu_alasan constant boolean := akses.punya('pendamping');
begin
  perform akses.tuntut_tulis();
  perform akses.tuntut(p_id_sekolah, 'akademik', 'siswa');
  -- A student's number changes before these rows or after them.
  perform pg_advisory_xact_lock_shared(hashtextextended('nis/' || p_id_sekolah, 0));
  return query
    with baru as materialized (
      select distinct on (murid.nis, isi.tanggal, isi.sesi) ke, murid.nis, isi.tanggal, isi.sesi, isi.nama_siswa, isi.kelas,
        isi.status, isi.jam_scan, isi.petugas, isi.updated_at
      from jsonb_array_elements(p_baris) with ordinality as baris (satu, ke),
        lateral jsonb_populate_record(null::public.log_sholat, satu) as isi,
        lateral (select layanan.nis_sekarang(p_id_sekolah, isi.nis) as nis) as murid
      order by murid.nis, isi.tanggal, isi.sesi, ke desc
    ),
    tercatat as (
      -- What waited on a device says when it was made: a record that was deleted since stays deleted.
      insert into public.log_sholat as ada
        (id_sekolah, nis, tanggal, sesi, nama_siswa, kelas, status, jam_scan, petugas, updated_at)
      select p_id_sekolah, nis, tanggal, sesi, nama_siswa, kelas, status, jam_scan, petugas, coalesce(updated_at, now())
      from baru
      on conflict (id_sekolah, nis, tanggal, sesi) do update
        set nama_siswa = excluded.nama_siswa, kelas = excluded.kelas, status = excluded.status,
          jam_scan = excluded.jam_scan, petugas = excluded.petugas
        where (p_ganti = 'semua' or p_ganti = 'lama' and (ada.jam_scan > nullif(excluded.jam_scan, '')) is not true)
          and (tahu_alasan or (ada.status ~ '^(Sakit|Udzur)' and excluded.status ~ '^Udzur') is not true)
      returning ada.nis, ada.tanggal, ada.sesi
    )
    select ke::integer from baru join tercatat using (nis, tanggal, sesi);
end $$;
grant execute on function catat_sholat(text, jsonb, text) to authenticated;

create table setoran_hafalan (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tanggal text not null,
  nis text not null,
  nama_siswa text,
  kelas text,
  jenis_setoran text,
  surah text,
  ayat_mulai integer,
  ayat_akhir integer,
  nilai text,
  catatan text,
  penguji text,
  jam_setor text,
  created_at timestamptz not null default now(),
  constraint setoran_hafalan_panjang check (
    greatest(length(nis), length(kelas), length(jenis_setoran), length(nilai), length(jam_setor)) <= 50
    and greatest(length(nama_siswa), length(surah), length(penguji)) <= 200 and length(catatan) <= 1000)
);
create trigger jaga_hari after insert on setoran_hafalan
  for each row when (auth.uid() is not null) execute function layanan.jaga_hari_ibadah();
select layanan.jaga_terhapus('setoran_hafalan');
create index setoran_hafalan_tanggal on setoran_hafalan (id_sekolah, tanggal);
create index setoran_hafalan_siswa on setoran_hafalan (id_sekolah, nis);
select akses.pasang_hak('setoran_hafalan', baca => '{pendamping,siswa}',
  tambah => '{akademik,siswa}', ubah => '{akademik}', hapus => '{akademik}');

create table p5_projek (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  tahun_ajaran text not null,
  semester text not null,
  nama_projek text not null,
  tema text,
  deskripsi text,
  kelas_target jsonb not null,
  target_elemen jsonb not null default '{}',
  target_ppra jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
create index p5_projek_periode on p5_projek (id_sekolah, tahun_ajaran, semester);
select akses.pasang_hak('p5_projek', baca => '{staf}',
  tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}');

create table p5_nilai (
  id_sekolah text not null,
  tahun_ajaran text not null,
  semester text not null,
  nis text not null,
  projek_id uuid not null references p5_projek on delete cascade,
  dimensi text not null,
  capaian text,
  capaian_detail jsonb default '{}',
  catatan text,
  updated_by text,
  updated_at timestamptz,
  primary key (id_sekolah, tahun_ajaran, semester, nis, projek_id, dimensi)
);
create index p5_nilai_projek on p5_nilai (projek_id);
-- Several people mark the same student, some of them offline: a row gives only the parts that were marked, null for the
-- others. What is older than the stored mark fills its gaps and changes nothing.
create function layanan.gabung_p5_nilai() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    -- A note needs a mark to stand beside.
    if new.capaian is null and not exists (select from public.p5_nilai as ada where ada.id_sekolah = new.id_sekolah
        and ada.tahun_ajaran = new.tahun_ajaran and ada.semester = new.semester and ada.nis = new.nis
        and ada.projek_id = new.projek_id and ada.dimensi = new.dimensi) then
      new.capaian := 'BSH';
    end if;
  elsif new.updated_at < old.updated_at then
    new.capaian := coalesce(nullif(old.capaian, ''), new.capaian);
    new.capaian_detail := coalesce(new.capaian_detail, '{}') || coalesce(old.capaian_detail, '{}');
    new.catatan := coalesce(old.catatan, new.catatan);
    new.updated_by := old.updated_by;
    new.updated_at := old.updated_at;
  else
    new.capaian := coalesce(new.capaian, old.capaian);
    new.capaian_detail := coalesce(old.capaian_detail, '{}') || coalesce(new.capaian_detail, '{}');
    new.catatan := coalesce(new.catatan, old.catatan);
  end if;
  return new;
end $$;
create trigger gabung_p5_nilai before insert or update on p5_nilai
  for each row execute function layanan.gabung_p5_nilai();
select akses.pasang_hak('p5_nilai', baca => '{pendamping}',
  tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}');

create table ljk_ujian (
  -- An exam made offline keeps the id that is already printed on its sheets.
  id text primary key default gen_random_uuid()::text,
  id_sekolah text not null,
  judul text not null,
  pembuat_username text not null,
  kelas text,
  mapel text,
  jenis_evaluasi text,
  tahun_ajaran text,
  semester text,
  nama_guru text,
  jumlah_soal integer not null,
  opsi_jawaban integer not null,
  kunci_jawaban jsonb not null default '{}',
  bobot_benar numeric not null default 1,
  bobot_salah numeric not null default 0,
  bobot_kosong numeric not null default 0,
  skala_maksimal numeric not null default 100,
  template_mode text,
  grid_config jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
-- The phone that scans and the desk where the key is typed change the same exam. An update gives only the entries of
-- key and grid that it changes, and null takes one away.
create function layanan.gabung_ljk_ujian() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.kunci_jawaban := jsonb_strip_nulls(old.kunci_jawaban || new.kunci_jawaban);
  new.grid_config := jsonb_strip_nulls(coalesce(old.grid_config || new.grid_config, new.grid_config));
  return new;
end $$;
create trigger gabung_ljk_ujian before update of kunci_jawaban, grid_config on ljk_ujian
  for each row execute function layanan.gabung_ljk_ujian();
select layanan.jaga_terhapus('ljk_ujian');
create index ljk_ujian_pembuat on ljk_ujian (id_sekolah, pembuat_username, created_at desc);
select akses.pasang_hak('ljk_ujian', baca => '{akademik}',
  tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}',
  milik => 'pembuat_username', baca_milik => true);

create table ljk_hasil (
  id text primary key default gen_random_uuid()::text,
  id_sekolah text not null,
  nis text not null,
  ujian_id text not null references ljk_ujian on delete cascade,
  nama_siswa text,
  kelas text,
  jawaban_siswa jsonb,
  jumlah_benar integer,
  jumlah_salah integer,
  jumlah_kosong integer,
  skor_akhir numeric,
  is_synced_nilai boolean not null default false,
  metode_scan text,
  created_at timestamptz not null default now(),
  updated_at timestamptz,
  constraint ljk_hasil_sekali_per_ujian unique (ujian_id, nis)
);
-- Whoever sees an exam may also change it, so seeing the exam is the whole condition.
select akses.pasang_hak('ljk_hasil');
create policy baca on ljk_hasil for select to authenticated using (
  exists (select from ljk_ujian as ujian where ujian.id = ujian_id and ujian.id_sekolah = ljk_hasil.id_sekolah)
);
create policy tambah on ljk_hasil for insert to authenticated with check (
  (select akses.boleh_tulis())
  and exists (select from ljk_ujian as ujian where ujian.id = ujian_id and ujian.id_sekolah = ljk_hasil.id_sekolah)
);
create policy ubah on ljk_hasil for update to authenticated using (
  (select akses.boleh_tulis())
  and exists (select from ljk_ujian as ujian where ujian.id = ujian_id and ujian.id_sekolah = ljk_hasil.id_sekolah)
);
create policy hapus on ljk_hasil for delete to authenticated using (
  (select akses.boleh_tulis())
  and exists (select from ljk_ujian as ujian where ujian.id = ujian_id and ujian.id_sekolah = ljk_hasil.id_sekolah)
);

-- The exam's scores go along when its evaluation is corrected: left behind in the book of grades, they would count beside
-- those that are sent under the new name. A mark that says something else may be another test's: it stays, as it does where
-- the student has one in the new evaluation, and his score waits to be sent.
create function layanan.pindah_nilai_ljk() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  dari constant text[] :=
    array[layanan.kunci_mapel(old.mapel), layanan.kunci_jenis(old.jenis_evaluasi), old.tahun_ajaran, old.semester];
  ke constant text[] :=
    array[layanan.kunci_mapel(new.mapel), layanan.kunci_jenis(new.jenis_evaluasi), new.tahun_ajaran, new.semester];
begin
  if dari is not distinct from ke then
    return null;
  end if;
  with pindah as (
    update public.nilai
    set mapel = case when kunci_mapel = ke[1] then nilai.mapel else new.mapel end,
      -- As the class writes it, when it has such an evaluation: with another spelling there would be two.
      jenis = coalesce((
        select lain.jenis from public.nilai as lain where lain.id_sekolah = new.id_sekolah and lain.kelas = nilai.kelas
          and array[lain.kunci_mapel, lain.kunci_jenis, lain.tahun_ajaran, lain.semester] = ke limit 1
      ), new.jenis_evaluasi),
      tahun_ajaran = new.tahun_ajaran, semester = new.semester
    from public.ljk_hasil as hasil
    where hasil.ujian_id = new.id and hasil.is_synced_nilai
      and nilai.id_sekolah = new.id_sekolah and nilai.nis = hasil.nis and nilai.skor = hasil.skor_akhir
      and array[kunci_mapel, kunci_jenis, tahun_ajaran, semester] = dari
      and not exists (
        select from public.nilai as lain where lain.id_sekolah = new.id_sekolah and lain.nis = hasil.nis
          and array[lain.kunci_mapel, lain.kunci_jenis, lain.tahun_ajaran, lain.semester] = ke
      )
    returning nilai.nis
  )
  update public.ljk_hasil set is_synced_nilai = false
  where ujian_id = new.id and is_synced_nilai and nis not in (select nis from pindah);
  return null;
end $$;
create trigger pindah_nilai after update of mapel, jenis_evaluasi, tahun_ajaran, semester on ljk_ujian
  for each row execute function layanan.pindah_nilai_ljk();

-- How much hangs on a row. Whoever adds to it, or signs what is there, now waits: the user himself may have no right to
-- change these rows, which a lock asks for.
create function akses.hitung_isi(p_tabel text, p_id text) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  jumlah integer;
begin
  case p_tabel
    when 'p5_projek' then
      perform from public.p5_projek where id = p_id::uuid for update;
      select count(*) into jumlah from public.p5_nilai where projek_id = p_id::uuid;
    when 'ljk_ujian' then
      perform from public.ljk_ujian where id = p_id for update;
      select count(*) into jumlah from public.ljk_hasil where ujian_id = p_id;
    when 'tugas_pr' then
      -- In the order in which a signature takes them.
      perform from public.tugas_konfirmasi_ortu where tugas_id = p_id::uuid for update;
      perform from public.tugas_pr where id = p_id::uuid for update;
      select count(*) into jumlah from public.tugas_konfirmasi_ortu where tugas_id = p_id::uuid and is_confirmed;
  end case;
  return jumlah;
end $$;
grant execute on function akses.hitung_isi(text, text) to authenticated;

-- A row goes with all that hangs on it, but with no more of it than its user was told of.
create function hapus_beserta(p_tabel text, p_id text, p_jumlah integer) returns setof text
language plpgsql set search_path = '' as $$
begin
  if akses.hitung_isi(p_tabel, p_id) > p_jumlah then
    raise exception 'Isinya baru saja diubah oleh orang lain, jadi belum dihapus. Periksa dulu, lalu ulangi bila masih perlu.'
      using hint = 'Baru Saja Diubah Orang Lain';
  end if;
  return query execute format('delete from public.%I where id = %L returning id::text', p_tabel, p_id);
end $$;
grant execute on function hapus_beserta(text, text, integer) to authenticated;

create table game_folders (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  id_guru text not null,
  name text not null,
  parent_id uuid references game_folders on delete set null,
  created_at timestamptz not null default now()
);
create index game_folders_isi on game_folders (id_sekolah, id_guru, parent_id);
select akses.pasang_hak('game_folders', baca => '{akademik}', tambah => '{akademik}', hapus => '{akademik}',
  milik => 'id_guru', baca_milik => true);

create table game_bank_soal (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  id_guru text not null,
  title text not null,
  folder_id uuid references game_folders on delete set null,
  game_type text not null,
  content jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index game_bank_soal_terbaru on game_bank_soal (id_sekolah, id_guru, updated_at desc);
select akses.pasang_hak('game_bank_soal', baca => '{akademik}',
  tambah => '{akademik}', ubah => '{akademik}', hapus => '{akademik}',
  milik => 'id_guru', baca_milik => true);
