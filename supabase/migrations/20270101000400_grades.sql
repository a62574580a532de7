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
