-- Scores, report-card recaps and the register of printed report cards.

-- A write that waited on a device says itself when it was made; every other is of this moment.
create function layanan.catat_perubahan() returns trigger
language plpgsql set search_path = '' as $$
begin
  if new.updated_at is not distinct from old.updated_at then
    new.updated_at := now();
  end if;
  return new;
end $$;

create table nilai (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  nis text,
  nama text,
  kelas text,
  mapel text,
  jenis text,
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
create index nilai_periode on nilai (id_sekolah, tahun_ajaran, semester, kelas, mapel, lower(btrim(jenis)));
create index nilai_tanggal on nilai (id_sekolah, tanggal);
select akses.pasang_hak('nilai', baca => '{staf}',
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

-- The name that a report card prints for a subject that teachers write in several ways; null for what names none.
create function layanan.nama_mapel(mapel text) returns text
language sql immutable as $$
  -- By the letters: apostrophes, hyphens and commas are written in many ways, or left out.
  select case regexp_replace(lower(mapel), '[^a-z0-9]', '', 'g')
    when 'bahasaindonesaia' then 'Bahasa Indonesia'
    when 'bahasaindonesia' then 'Bahasa Indonesia'
    when 'pendidikanagamaislam' then 'Pendidikan Agama Islam'
    when 'pai' then 'Pendidikan Agama Islam'
    when 'pendidikanjasmaniolahragadankesehatan' then 'Pendidikan Jasmani Olahraga dan Kesehatan'
    when 'pjok' then 'Pendidikan Jasmani Olahraga dan Kesehatan'
    when 'quranhadis' then 'Al-Qur''an Hadis' when 'alquranhadis' then 'Al-Qur''an Hadis'
    when 'quranhadits' then 'Al-Qur''an Hadis' when 'alquranhadits' then 'Al-Qur''an Hadis'
    when 'quranhadist' then 'Al-Qur''an Hadis' when 'alquranhadist' then 'Al-Qur''an Hadis'
    when 'senirupa' then 'Seni Rupa'
    when 'pendidikanpancasila' then 'Pendidikan Pancasila'
    when 'pancasila' then 'Pendidikan Pancasila'
    else case when mapel !~* '^\s*(null|undefined|n/a|none|[\s–—_./-]*)\s*$' then btrim(mapel) end
  end
$$;

-- The final grades as report cards print them: of a whole school, or only of some students or one period.
--   p_bobot  the weights by part: "harian", "pts" and "pas", or "sebelum" (all before the final test) and "pas"
create function layanan.nilai_akhir(p_id_sekolah text, p_bobot jsonb, p_tahun_ajaran text, p_semester text, p_nis text[])
returns table (nis text, tahun_ajaran text, semester text, mapel text, kelas text, banyak bigint, nilai numeric)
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
    select nilai.nis, nilai.tahun_ajaran, nilai.semester, macam.sebutan, max(nilai.kelas) as kelas,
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
    group by nilai.nis, nilai.tahun_ajaran, nilai.semester, macam.sebutan
    having count(nilai.skor) > 0
  )
  -- A part without marks leaves its share to the others.
  select per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester, per_mapel.sebutan, per_mapel.kelas, per_mapel.banyak,
    round(coalesce((
      select coalesce(sum(isi * bobot) / nullif(sum(bobot), 0), avg(isi))
      from (values (sebelum, (p_bobot ->> 'sebelum')::numeric), (harian, (p_bobot ->> 'harian')::numeric),
        (pts, (p_bobot ->> 'pts')::numeric), (pas, (p_bobot ->> 'pas')::numeric)) as bagian (isi, bobot)
      where isi is not null and bobot is not null
    ), semua))
  from per_mapel
$$;

-- An evaluation keeps the spelling of its first mark: "Uh 1", typed on a phone, would count beside the class's "UH 1".
create function layanan.ejaan_evaluasi() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.jenis := coalesce(
    (select ada.jenis from public.nilai as ada
     where ada.id_sekolah = new.id_sekolah and ada.nis = new.nis and ada.mapel = new.mapel
       and ada.tahun_ajaran = new.tahun_ajaran and ada.semester = new.semester
       and lower(btrim(ada.jenis)) = lower(btrim(new.jenis))
     order by ada.jenis = new.jenis desc limit 1),
    (select ada.jenis from public.nilai as ada
     where ada.id_sekolah = new.id_sekolah and ada.kelas = new.kelas and ada.mapel = new.mapel
       and ada.tahun_ajaran = new.tahun_ajaran and ada.semester = new.semester
       and lower(btrim(ada.jenis)) = lower(btrim(new.jenis))
     order by ada.jenis = new.jenis desc limit 1),
    new.jenis);
  return new;
end $$;
create trigger ejaan_evaluasi before insert on nilai
  for each row when (auth.uid() is not null) execute function layanan.ejaan_evaluasi();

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
select akses.pasang_hak('rekap_rapor_semester', baca => '{staf}', tambah => '{akademik}', ubah => '{akademik}');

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
  dicetak_pada timestamptz not null default now()
);
create index log_dokumen_rapor_siswa
  on log_dokumen_rapor (id_sekolah, nis_siswa, semester, tahun_ajaran, dicetak_pada desc);
create index log_dokumen_rapor_hash on log_dokumen_rapor (data_hash);
select akses.pasang_hak('log_dokumen_rapor', baca => '{akademik}', tambah => '{akademik}');
