-- Scores, report-card recaps and the register of printed report cards.

-- What all ways to write an evaluation's name have in common; `plain` in src/core/lib/text.ts is the same.
create function layanan.kunci_jenis(jenis text) returns text
language sql immutable
return lower(btrim(regexp_replace(jenis, '[\s\u00a0]+', ' ', 'g')));
grant execute on function layanan.kunci_jenis(text) to authenticated, service_role;

create table nilai (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  nis text,
  nama text,
  kelas text,
  mapel text,
  kunci_mapel text generated always as (layanan.kunci_mapel(mapel)) stored,
  jenis text,
  kunci_jenis text generated always as (layanan.kunci_jenis(jenis)) stored,
  skor numeric check (skor between 0 and 100),
  tanggal text,
  nama_guru text,
  tahun_ajaran text,
  semester text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (id_sekolah, id),
  -- Two devices that save the same evaluation write the same rows: otherwise every mark would count twice.
  constraint nilai_sekali_per_evaluasi
    unique nulls not distinct (id_sekolah, nis, mapel, jenis, tahun_ajaran, semester)
);
create trigger catat_perubahan before update on nilai
  for each row execute function layanan.catat_perubahan();
select layanan.jaga_terhapus('nilai', 'id_sekolah', 'nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester');
create index nilai_periode on nilai (id_sekolah, tahun_ajaran, semester, kelas, kunci_mapel, kunci_jenis);
create index nilai_tanggal on nilai (id_sekolah, tanggal);
select akses.pasang_hak('nilai', baca => '{pendamping}',
  tambah => '{akademik,kantor}', ubah => '{akademik,kantor}', hapus => '{akademik,kantor}');
select layanan.ikuti_periode('nilai', menurut_hari => false);

-- What an evaluation is, told by the words of its name, as report cards and rankings count it.
create function layanan.macam_nilai(jenis text) returns text
language sql immutable as $$
  select case
    when kata[1] = 'tugas' then 'formatif'
    when kata && '{pts,sts,uts,asts,psts}' then 'pts'
    when kata && '{pas,sas,pat,uas,asas,psas,asat,psat,sat}' then 'pas'
    when kata && '{sumatif,lm}' then 'sumatif'
    else 'formatif'
  end
  from (select array(
    select hasil[1] from regexp_matches(lower(jenis), '[[:alpha:]]+', 'g') with ordinality as cocok (hasil, urut) order by urut
  ) as kata) as nama
$$;

-- The final grades as report cards print them: of a whole school, or only of some students or one period.
--   p_bobot  the weights by part: "harian", "pts" and "pas", or "sebelum" (all before the final test) and "pas"
create function layanan.nilai_akhir(p_id_sekolah text, p_bobot jsonb, p_tahun_ajaran text, p_semester text, p_nis text[])
returns table (nis text, tahun_ajaran text, semester text, mapel text, banyak bigint, nilai numeric)
language sql stable as $$
  -- A few dozen names stand for a hundred thousand marks: each is read once.
  with macam as materialized (
    select nama.jenis, nama.mapel, layanan.macam_nilai(nama.jenis) as macam, layanan.nama_mapel(nama.mapel) as sebutan
    from (
      select distinct coalesce(nilai.jenis, '') as jenis, nilai.mapel from public.nilai
      where nilai.id_sekolah = p_id_sekolah and nilai.mapel <> ''
        and (p_nis is null or nilai.nis = any (p_nis))
        and (p_tahun_ajaran is null or nilai.tahun_ajaran = p_tahun_ajaran)
        and (p_semester is null or nilai.semester = p_semester)
    ) as nama
  ),
  per_mapel as (
    -- Whoever came from a class that writes a subject otherwise has one grade in it.
    select nilai.nis, nilai.tahun_ajaran, nilai.semester, nilai.kunci_mapel, min(macam.sebutan collate "C") as sebutan,
      count(nilai.skor) as banyak, avg(nilai.skor) as semua,
      avg(nilai.skor) filter (where macam.macam <> 'pas') as sebelum,
      avg(nilai.skor) filter (where macam.macam = 'formatif') as harian,
      avg(nilai.skor) filter (where macam.macam = 'pts') as pts,
      avg(nilai.skor) filter (where macam.macam = 'pas') as pas
    from public.nilai
    join macam on macam.jenis = coalesce(nilai.jenis, '') and macam.mapel = nilai.mapel and macam.sebutan is not null
    where nilai.id_sekolah = p_id_sekolah and nilai.nis <> ''
      and (p_nis is null or nilai.nis = any (p_nis))
      and (p_tahun_ajaran is null or nilai.tahun_ajaran = p_tahun_ajaran)
      and (p_semester is null or nilai.semester = p_semester)
    group by nilai.nis, nilai.tahun_ajaran, nilai.semester, nilai.kunci_mapel
    having count(nilai.skor) > 0
  ),
  -- As most write it: a subject is one line of all lists.
  umum as (
    select distinct on (kunci_mapel) kunci_mapel, sebutan
    from per_mapel group by kunci_mapel, sebutan order by kunci_mapel, count(*) desc, sebutan
  )
  -- A part without marks leaves its share to the others.
  select per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester, umum.sebutan, per_mapel.banyak,
    round(coalesce((
      select coalesce(sum(isi * bobot) / nullif(sum(bobot), 0), avg(isi))
      from (values (sebelum, (p_bobot ->> 'sebelum')::numeric), (harian, (p_bobot ->> 'harian')::numeric),
        (pts, (p_bobot ->> 'pts')::numeric), (pas, (p_bobot ->> 'pas')::numeric)) as bagian (isi, bobot)
      where isi is not null and bobot is not null
    ), semua))
  from per_mapel join umum using (kunci_mapel)
$$;

-- An evaluation keeps the spelling of its first mark, and so does a class's subject: "Uh 1", typed on a phone, would count
-- beside the class's "UH 1", and a mark in "PJOK" beside the same one under the subject's long name.
create function layanan.ejaan_nilai() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kunci constant text := layanan.kunci_mapel(new.mapel);
  evaluasi constant text := layanan.kunci_jenis(new.jenis);
  ejaan text[];
begin
  -- A mark that is there already is met under its own names. It takes the class's with the move into another one.
  if tg_op = 'INSERT' then
    select array[mapel, jenis] into ejaan from public.nilai
    where id_sekolah = new.id_sekolah and nis = new.nis and kunci_mapel = kunci
      and tahun_ajaran = new.tahun_ajaran and semester = new.semester and kunci_jenis = evaluasi
    order by mapel = new.mapel desc, jenis = new.jenis desc limit 1;
  end if;
  if ejaan is null then
    select array[mapel, jenis] into ejaan from public.nilai
    where id_sekolah = new.id_sekolah and kelas = new.kelas and kunci_mapel = kunci
      and tahun_ajaran = new.tahun_ajaran and semester = new.semester and kunci_jenis = evaluasi
    order by mapel = new.mapel desc, jenis = new.jenis desc limit 1;
  end if;
  if ejaan is null then
    select array[mapel, new.jenis] into ejaan from public.nilai
    where id_sekolah = new.id_sekolah and kelas = new.kelas and kunci_mapel = kunci
      and tahun_ajaran = new.tahun_ajaran and semester = new.semester
    limit 1;
  end if;
  if ejaan is not null then
    new.mapel := ejaan[1];
    new.jenis := ejaan[2];
  end if;
  return new;
end $$;
create trigger ejaan_nilai before insert on nilai
  for each row when (auth.uid() is not null) execute function layanan.ejaan_nilai();
create trigger ejaan_kelas before update of kelas on nilai
  for each row when (old.kelas is distinct from new.kelas and auth.uid() is not null) execute function layanan.ejaan_nilai();

create table rekap_rapor_semester (
  id_sekolah text not null,
  nis text not null,
  semester text not null,
  tahun_ajaran text not null,
  nama_siswa text,
  kelas_saat_itu text,
  rata_rata numeric not null default 0,
  detail_mapel jsonb not null default '{}',
  dicetak_oleh text,
  primary key (id_sekolah, nis, semester, tahun_ajaran)
);
select akses.pasang_hak('rekap_rapor_semester', baca => '{pendamping}', tambah => '{akademik}', ubah => '{akademik}');

create table log_dokumen_rapor (
  id_dokumen uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nis_siswa text not null,
  semester text not null,
  tahun_ajaran text not null,
  nama_siswa text,
  dicetak_oleh text,
  data_hash text,
  status_valid boolean default true,
  dicetak_pada timestamptz not null default now(),
  -- Each card is on record as soon as it is shown, so that its code proves it. This one was printed as the final card.
  rapor_akhir boolean not null default false
);
create index log_dokumen_rapor_siswa
  on log_dokumen_rapor (id_sekolah, nis_siswa, semester, tahun_ajaran, dicetak_pada desc);
create index log_dokumen_rapor_hash on log_dokumen_rapor (data_hash);
select akses.pasang_hak('log_dokumen_rapor', baca => '{akademik}', tambah => '{akademik}', ubah => '{akademik}',
  kolom_ubah => '{rapor_akhir}');
