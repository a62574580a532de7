-- Closing a period: what it held is summed up in the students' archives before the daily rows go. After that the
-- archive is the only copy, so nothing here may replace a fuller entry by a poorer one.

create function layanan.tuntut_periode(p_tahun_ajaran text, p_semester text) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if (p_tahun_ajaran ~ '^[0-9]{4}/[0-9]{4}$' and p_semester in ('Ganjil', 'Genap')) is not true then
    raise exception 'Pilih tahun ajaran dan semester terlebih dahulu.';
  end if;
end $$;

create function layanan.kunci_arsip(p_tahun_ajaran text, p_semester text) returns text
language sql immutable set search_path = '' as $$
  select replace(p_tahun_ajaran, '/', '-') || '_' || p_semester
$$;

-- Who sat in which class during a period, and since when. Whoever moves up in June does so for the next year, and in the
-- last week of December for the next semester. Who leaves in a semester's last month, or graduates, was here to its end.
-- Of whom nothing was noted by then
--   the archive tells, else the period's own rows
--   else he was in the class into which he was entered, unless the school knew that class already: then he came later
--   p_nis   only this student
--   p_saat  as it was known at that moment
create function layanan.anggota_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text default null,
  p_nis text default null, p_saat timestamptz default 'infinity'
) returns table (nis text, kelas text, sejak date)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  kunci constant text := layanan.kunci_arsip(p_tahun_ajaran, p_semester);
  awal constant date := (layanan.rentang_semester(p_tahun_ajaran, p_semester)).mulai;
  akhir constant date := (layanan.rentang_semester(p_tahun_ajaran, p_semester)).sampai;
  saat constant date := (p_saat at time zone 'Asia/Jakarta')::date + 1;
  pindah constant date := least(saat, akhir - case p_semester when 'Genap' then 30 else 7 end);
  -- Of an earlier year that the school worked in here, today's classes tell nothing.
  lampau constant boolean := p_tahun_ajaran < greatest(
      (select config.tahun_ajaran from public.config where id_sekolah = p_id_sekolah),
      (layanan.periode_terbaru(p_id_sekolah, now())).tahun_ajaran)
    and exists (
      select from public.periode_sekolah as periode
      where periode.id_sekolah = p_id_sekolah and periode.tahun_ajaran = p_tahun_ajaran and periode.semester = p_semester
        and coalesce(periode.aktif_sejak, periode.ditutup_pada) is not null);
begin
  return query
    with murid as materialized (
      select siswa.nis, catatan.kelas, catatan.sejak, coalesce(catatan.pasti, false) as pasti,
        case when catatan.pasti is not true then layanan.objek(siswa.arsip_akademik) -> kunci ->> 'kelas' end as arsip
      from public.siswa left join lateral (
        select riwayat.kelas, riwayat.sejak, riwayat.sejak < case when riwayat.kelas is not null then pindah
          when siswa.status in ('Lulus', 'lulus', 'Alumni') then least(saat, awal) else least(saat, akhir - 30) end as pasti
        from (
          -- Who moves up in June belongs to the next year; who is only entered then has been there since she came.
          select satu.kelas, case when satu.sejak >= pindah and satu.sejak < akhir and row_number() over (order by satu.sejak) = 1
            then least(satu.sejak, layanan.baca_hari(siswa.tgl_masuk)) else satu.sejak end as sejak
          from layanan.riwayat_siswa as satu where satu.id_siswa = siswa.id
        ) as riwayat
        order by pasti desc, abs(riwayat.sejak - pindah) limit 1
      ) as catatan on true
      where siswa.id_sekolah = p_id_sekolah and (p_nis is null or siswa.nis = p_nis)
    ),
    dicari as materialized (select murid.nis from murid where not murid.pasti and murid.arsip is null),
    nilai as (
      select distinct on (jejak.nis) jejak.nis, jejak.kelas
      from (
        select n.nis, n.kelas, max(n.created_at) as terakhir from public.nilai as n
        where n.id_sekolah = p_id_sekolah and n.tahun_ajaran = p_tahun_ajaran and n.semester = p_semester and n.kelas <> ''
          and n.nis in (select dicari.nis from dicari)
        group by n.nis, n.kelas
      ) as jejak
      order by jejak.nis, jejak.terakhir desc
    ),
    dikenal as (select distinct murid.kelas from murid where murid.pasti and murid.kelas <> ''),
    anggota as (
      select murid.nis, murid.kelas, murid.sejak from murid where murid.pasti
      union all
      select murid.nis, coalesce(murid.arsip, nilai.kelas,
        (select a.kelas from public.absensi as a
          where a.id_sekolah = p_id_sekolah and a.nis = murid.nis and a.tahun_ajaran = p_tahun_ajaran
            and a.semester = p_semester and a.kelas <> ''
          order by a.created_at desc limit 1),
        case when lampau is not true and murid.kelas not in (select dikenal.kelas from dikenal) then murid.kelas end), null
      from murid left join nilai on nilai.nis = murid.nis
      where not murid.pasti
    )
    select anggota.nis, anggota.kelas, anggota.sejak from anggota
    where p_kelas is null and anggota.kelas <> '' or anggota.kelas = p_kelas;
end $$;

-- The same as rows of siswa that bear the class of that time; whoever has left since shows it in his status.
create function anggota_kelas(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text default null)
returns setof siswa
language plpgsql stable security definer set search_path = '' as $$
declare
  baris record;
  murid public.siswa;
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  for baris in
    select siswa, anggota.kelas
    from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester, p_kelas) as anggota
    join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = anggota.nis
  loop
    murid := baris.siswa;
    murid.kelas := baris.kelas;
    return next murid;
  end loop;
end $$;
grant execute on function anggota_kelas(text, text, text, text) to authenticated;

-- Who came into a class after the others, and when.
create function masuk_kelas(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text)
returns table (nis text, sejak date)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select murid.nis, murid.sejak
    from (
      select anggota.*, min(anggota.sejak) over () as kelas_sejak
      from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester, p_kelas) as anggota
    ) as murid
    where murid.sejak > murid.kelas_sejak;
end $$;
grant execute on function masuk_kelas(text, text, text, text) to authenticated;

-- Classes with students whose final report card was not printed in the last two months of the semester: cards that were only
-- looked at are on record too.
create function rapor_belum_cetak(p_id_sekolah text, p_tahun_ajaran text, p_semester text)
returns table (kelas text, siswa integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pengurus');
  perform layanan.tuntut_periode(p_tahun_ajaran, p_semester);
  return query
    select anggota.kelas, count(*)::integer
    from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as anggota
    where not exists (
      select from public.log_dokumen_rapor as cetak
      where cetak.id_sekolah = p_id_sekolah and cetak.nis_siswa = anggota.nis and cetak.tahun_ajaran = p_tahun_ajaran
        and cetak.semester = p_semester and cetak.rapor_akhir
        and cetak.dicetak_pada >= (layanan.rentang_semester(p_tahun_ajaran, p_semester)).sampai::date - 60
    )
    group by anggota.kelas;
end $$;
grant execute on function rapor_belum_cetak(text, text, text) to authenticated;

-- The weights of the final grade, from whatever a school has stored; the screens read the same (finalWeights).
create function layanan.bobot_akhir(p_akademik jsonb, p_kurikulum text default null) returns jsonb
language sql immutable set search_path = '' as $$
  select jsonb_object_agg(bagian, case
    when isi -> nama is null or jsonb_typeof(isi -> nama) in ('object', 'array') then bawaan
    when coalesce(btrim(isi ->> nama), '') = '' then 0
    when isi ->> nama ~ '^\s*-?[0-9]+(\.[0-9]+)?\s*$' then least(100, greatest(0, round((isi ->> nama)::numeric)))
    else bawaan end)
  from (
    select layanan.objek(p_akademik -> 'bobot_nilai') as bobot,
      coalesce(nullif(p_akademik ->> 'kurikulum', ''), p_kurikulum, '') like '%13%' as k13
  ) as setelan,
  lateral (
    select case when k13 then coalesce(bobot #> '{semester,k13}', bobot -> 'k13')
      -- Before there was a share for the final test, this set meant something else.
      when bobot #> '{semester,merdeka}' ? 'sas' then bobot #> '{semester,merdeka}' end as isi
  ) as tersimpan,
  (values (true, 'harian', 'uh', 50), (true, 'pts', 'pts', 25), (true, 'pas', 'pas', 25),
    (false, 'sebelum', 'sumatif', 60), (false, 'pas', 'sas', 40)) as daftar (untuk_k13, bagian, nama, bawaan)
  where untuk_k13 = k13
$$;

-- What a period comes to for each student who belonged to it or has rows in it, in the shape of an archive entry: the
-- grades, days and points that report cards show. A part without rows is left out.
--   p_kkm  below it a subject is handed on to the next homeroom teacher
create function layanan.ringkas_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kkm numeric default 75, p_kurikulum text default null
) returns table (nis text, entri jsonb)
language sql stable set search_path = '' as $$
  with nilai as (
    select akhir.nis, jsonb_build_object(
      'rata_rata', round(avg(nilai), 2),
      'jumlah_tugas', sum(banyak),
      'detail_mapel', jsonb_object_agg(mapel, nilai),
      -- Marks that come later join them by their number.
      'jumlah_mapel', jsonb_object_agg(mapel, banyak),
      'belum_kkm', coalesce(jsonb_agg(jsonb_build_object('mapel', mapel, 'nilai', nilai, 'kkm', p_kkm) order by mapel)
        filter (where nilai < p_kkm), '[]')) as isi
    from layanan.nilai_akhir(p_id_sekolah, layanan.bobot_akhir((
        select layanan.objek(pengaturan_akademik) from public.config where id_sekolah = p_id_sekolah
      ), p_kurikulum), p_tahun_ajaran, p_semester, null) as akhir
    group by akhir.nis
  ),
  absensi as (
    select nis, (array_agg(kelas order by hari desc) filter (where kelas <> ''))[1] as kelas,
      -- The gate notes late arrivals also of a school that keeps none of its lessons: they say nothing of days missed.
      case when bool_or(pelajaran or huruf <> 'T') then jsonb_build_object(
        'hadir', count(*) filter (where huruf in ('H', 'T')),
        'sakit', count(*) filter (where huruf = 'S'),
        'izin', count(*) filter (where huruf = 'I'),
        'alpha', count(*) filter (where huruf = 'A')) end as isi
    from layanan.presensi_hari
    where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
    group by nis
  ),
  disiplin as (
    select nis, jsonb_build_object('total_poin', sum(poin), 'jumlah_kasus', sum(jumlah)) as isi
    from (
      select nis, layanan.beban_tatib(tipe, poin order by created_at, id) as poin,
        count(*) filter (where coalesce(tipe, 'pelanggaran') not in ('penghargaan', 'restitusi')) as jumlah
      from public.pelanggaran
      where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      group by nis
      union all
      select nis, layanan.poin_terlambat() * count(*), count(*) from public.keterlambatan
      where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      group by nis
    ) as kasus
    where jumlah > 0
    group by nis
  ),
  ibadah as (
    select nis, jsonb_build_object('jumlah_setoran', sum(setoran)) as isi
    from (
      -- The newest outlives a closing, and was counted then.
      select nis, 1 as setoran from public.setoran_hafalan, layanan.rentang_semester(p_tahun_ajaran, p_semester)
      where id_sekolah = p_id_sekolah and tanggal >= mulai and tanggal < sampai and created_at > coalesce((
        select dibersihkan_pada from public.periode_sekolah as periode where periode.id_sekolah = p_id_sekolah
          and tahun_ajaran = p_tahun_ajaran and semester = p_semester), '-infinity')
      union all
      select nis, 0 from public.log_sholat, layanan.rentang_semester(p_tahun_ajaran, p_semester)
      where id_sekolah = p_id_sekolah and tanggal >= mulai and tanggal < sampai
    ) as catatan
    group by nis
  )
  select siswa.nis, jsonb_strip_nulls(jsonb_build_object(
    'tahun_ajaran', p_tahun_ajaran,
    'semester', p_semester,
    'kelas', kelas.saat_itu,
    'wali_kelas', wali.nama,
    'ringkasan_nilai', nilai.isi,
    'absensi', absensi.isi,
    'kedisiplinan', disiplin.isi,
    'ibadah', ibadah.isi
  ))
  from public.siswa
  left join layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as anggota on anggota.nis = siswa.nis
  left join nilai on nilai.nis = siswa.nis
  left join absensi on absensi.nis = siswa.nis
  left join disiplin on disiplin.nis = siswa.nis
  left join ibadah on ibadah.nis = siswa.nis
  cross join lateral (select coalesce(anggota.kelas, absensi.kelas, siswa.kelas) as saat_itu) as kelas
  left join layanan.wali_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as wali on wali.kelas = layanan.nama_kelas(kelas.saat_itu)
  where siswa.id_sekolah = p_id_sekolah
    and coalesce(anggota.nis, nilai.nis, absensi.nis, disiplin.nis, ibadah.nis) is not null
$$;

-- Takes the rows of a period away and gives their sums, {nis: entry}, and how many there were, {table: rows}. A single
-- statement: what others write meanwhile is neither counted nor deleted, and no school waits for another's closing.
-- Rows of a number that no student has stay: there is no place for their sums.
--   p_semua  also journals and permits, which leave no sums
--   p_sejak  a moment; `susulan` names whose rows were written since then
create function layanan.kosongkan_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kkm numeric, p_kurikulum text, p_semua boolean,
  p_sejak xid8, out ringkasan jsonb, out terhapus jsonb, out susulan text
)
language sql volatile set search_path = '' as $$
  with siswa as materialized (select nis from public.siswa where id_sekolah = p_id_sekolah),
  rentang as materialized (select * from layanan.rentang_semester(p_tahun_ajaran, p_semester)),
  nilai as (
    delete from public.nilai where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      and nis in (select nis from siswa) returning xmin as ditulis
  ),
  absensi as (
    delete from public.absensi where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      and nis in (select nis from siswa) returning xmin as ditulis
  ),
  pelanggaran as (
    delete from public.pelanggaran where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester and nis in (select nis from siswa) returning xmin as ditulis
  ),
  keterlambatan as (
    delete from public.keterlambatan where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester and nis in (select nis from siswa) returning xmin as ditulis
  ),
  log_sholat as (
    delete from public.log_sholat using rentang where id_sekolah = p_id_sekolah and tanggal >= mulai and tanggal < sampai
      and nis in (select nis from siswa) returning xmin as ditulis
  ),
  setoran_hafalan as (
    -- The newest verses of each student say where to go on.
    delete from public.setoran_hafalan as lama using rentang where id_sekolah = p_id_sekolah and tanggal >= mulai
      and tanggal < sampai and nis in (select nis from siswa)
      and (jenis_setoran is distinct from 'Hafalan Baru' or exists (
        select from public.setoran_hafalan as baru where baru.id_sekolah = p_id_sekolah and baru.nis = lama.nis
          and baru.jenis_setoran = 'Hafalan Baru'
          and (baru.tanggal, baru.created_at, baru.id) > (lama.tanggal, lama.created_at, lama.id)))
      returning xmin as ditulis
  ),
  jurnal_akademik as (
    delete from public.jurnal_akademik where p_semua and id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester returning xmin as ditulis
  ),
  izin_siswa as (
    delete from public.izin_siswa using rentang where p_semua and id_sekolah = p_id_sekolah and tanggal >= mulai
      and tanggal < sampai and nis in (select nis from siswa) returning xmin as ditulis
  )
  select
    (select jsonb_object_agg(nis, entri) from layanan.ringkas_periode(p_id_sekolah, p_tahun_ajaran, p_semester, p_kkm, p_kurikulum)),
    jsonb_build_object(
      'nilai', (select count(*) from nilai),
      'absensi', (select count(*) from absensi),
      'jurnal_akademik', (select count(*) from jurnal_akademik),
      'izin_siswa', (select count(*) from izin_siswa),
      'pelanggaran', (select count(*) from pelanggaran),
      'keterlambatan', (select count(*) from keterlambatan),
      'log_sholat', (select count(*) from log_sholat),
      'setoran_hafalan', (select count(*) from setoran_hafalan)
    ),
    (select string_agg(distinct tabel, ', ') from (
      select 'nilai' as tabel, ditulis from nilai union all select 'absensi', ditulis from absensi
      union all select 'jurnal', ditulis from jurnal_akademik union all select 'izin', ditulis from izin_siswa
      union all select 'pelanggaran', ditulis from pelanggaran union all select 'keterlambatan', ditulis from keterlambatan
      union all select 'ibadah', ditulis from log_sholat union all select 'hafalan', ditulis from setoran_hafalan
    ) as baris where age(ditulis) <= age(p_sejak::xid))
$$;

-- Two archive entries as one, down to the single subject. Where both hold a value, the upper one's stays.
create function layanan.tumpuk_entri(bawah jsonb, atas jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
begin
  return (
    select bawah || coalesce(jsonb_object_agg(kunci, case
      when jsonb_typeof(nilai) = 'object' and jsonb_typeof(bawah -> kunci) = 'object'
        then layanan.tumpuk_entri(bawah -> kunci, nilai)
      else nilai
    end), '{}')
    from jsonb_each(atas) as isi (kunci, nilai)
  );
end $$;

-- The numbers of two records, added up name by name.
create function layanan.jumlahkan(satu jsonb, lain jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(nama, jumlah), '{}')
  from (
    select nama, sum(angka::numeric) as jumlah
    from (select * from jsonb_each_text(layanan.objek(satu)) union all select * from jsonb_each_text(layanan.objek(lain)))
      as isi (nama, angka)
    group by nama
  ) as jumlah
$$;

-- The values of two records by subject: the newer one's take the place of the older, whichever way either names the subject.
create function layanan.perbarui_mapel(lama jsonb, baru jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(mapel, nilai), '{}')
  from (
    select distinct on (layanan.kunci_mapel(mapel)) mapel, nilai
    from (
      select 1 as urut, * from jsonb_each(layanan.objek(lama)) as isi (mapel, nilai)
      union all select 2, * from jsonb_each(layanan.objek(baru)) as isi (mapel, nilai)
    ) as semua
    order by layanan.kunci_mapel(mapel), urut desc, mapel
  ) as terbaru
$$;

-- Rows that reached a period after its daily rows had gone: what they come to is added to the entry that stands for them.
create function layanan.tambah_entri(lama jsonb, susulan jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  nilai_lama constant jsonb := layanan.objek(lama -> 'ringkasan_nilai');
  nilai_susulan constant jsonb := layanan.objek(susulan -> 'ringkasan_nilai');
  mapel_lama constant jsonb := layanan.objek(nilai_lama -> 'detail_mapel');
  -- Entries from before the marks were counted by subject: as many in each.
  biasa constant numeric := greatest(1,
    round((nilai_lama ->> 'jumlah_tugas')::numeric / nullif((select count(*) from jsonb_object_keys(mapel_lama)), 0)));
  hasil jsonb := layanan.tumpuk_entri(susulan, lama);
  bagian text;
  mapel jsonb;
  jumlah jsonb;
begin
  foreach bagian in array '{absensi,kedisiplinan,ibadah}'::text[] loop
    if susulan ? bagian then
      hasil := hasil || jsonb_build_object(bagian, layanan.jumlahkan(lama -> bagian, susulan -> bagian));
    end if;
  end loop;
  if nilai_susulan = '{}' then
    return hasil;
  end if;
  select coalesce(jsonb_object_agg(nama, rata_rata), '{}'), coalesce(jsonb_object_agg(nama, banyak), '{}') into mapel, jumlah
  from (
    select (array_agg(nama order by urut))[1] as nama, round(sum(nilai * banyak) / sum(banyak), 2) as rata_rata,
      sum(banyak) as banyak
    from (
      select 1 as urut, nama, isi::numeric as nilai, coalesce((nilai_lama #>> array['jumlah_mapel', nama])::numeric, biasa) as banyak
      from jsonb_each_text(mapel_lama) as lama (nama, isi)
      union all
      select 2, nama, isi::numeric, coalesce((nilai_susulan #>> array['jumlah_mapel', nama])::numeric, 1)
      from jsonb_each_text(layanan.objek(nilai_susulan -> 'detail_mapel')) as baru (nama, isi)
    ) as semua
    group by layanan.kunci_mapel(nama)
  ) as gabungan;
  return jsonb_set(hasil, '{ringkasan_nilai}', layanan.objek(hasil -> 'ringkasan_nilai') || jsonb_build_object(
    'detail_mapel', mapel,
    'jumlah_mapel', jumlah,
    'jumlah_tugas', coalesce((nilai_lama ->> 'jumlah_tugas')::numeric, 0) + coalesce((nilai_susulan ->> 'jumlah_tugas')::numeric, 0),
    'rata_rata', coalesce((select round(avg(isi::numeric), 2) from jsonb_each_text(mapel) as isi (nama, isi)), 0)));
end $$;

-- One student's archive with the sums of a period in it. A period may be bundled again and again:
--   while its rows are there: the newest sums take the place of the older ones
--   once they were deleted: rows that have come since are added when they go, too
-- Of the older entry stay
--   what has no rows
--   the subjects made good since
--   the note for the next homeroom teacher
create function layanan.bundel_arsip(arsip jsonb, kunci text, baru jsonb, berjalan boolean, terhapus boolean) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  lama constant jsonb := layanan.objek(arsip -> kunci);
  draf constant jsonb := layanan.objek(arsip -> '__estafet_draft');
  hasil jsonb := lama;
  mapel jsonb := layanan.objek(baru #> '{ringkasan_nilai,detail_mapel}');
begin
  if lama ? 'dibersihkan_pada' then
    if terhapus and baru ?| '{ringkasan_nilai,absensi,kedisiplinan,ibadah}' then
      hasil := layanan.tambah_entri(lama, baru);
    elsif draf = '{}' then
      return arsip;
    end if;
  else
    hasil := '{"ringkasan_nilai": {"rata_rata": 0, "jumlah_tugas": 0, "detail_mapel": {}, "belum_kkm": []},
      "kedisiplinan": {"total_poin": 0, "jumlah_kasus": 0},
      "ibadah": {"jumlah_setoran": 0}}' || lama || baru;
    -- Of a closed period the archive knows better who led the class than today's accounts.
    if not berjalan then
      hasil := hasil || jsonb_strip_nulls(jsonb_build_object('wali_kelas', lama -> 'wali_kelas'));
    end if;
    -- Subjects that were imported from an older school report have no marks here.
    if lama ? 'sumber_arsip' and mapel <> '{}' then
      mapel := layanan.perbarui_mapel(lama #> '{ringkasan_nilai,detail_mapel}', mapel);
      hasil := jsonb_set(hasil, '{ringkasan_nilai}', hasil -> 'ringkasan_nilai' || jsonb_build_object('detail_mapel', mapel,
        'rata_rata', (select round(avg(nilai::numeric), 2) from jsonb_each_text(mapel) as isi (nama, nilai))));
    end if;
    hasil := jsonb_set(hasil, '{ringkasan_nilai,belum_kkm}', coalesce((
      select jsonb_agg(item || coalesce((
        select jsonb_build_object('tuntas_susulan', tercatat -> 'tuntas_susulan')
        from jsonb_path_query(lama, '$.ringkasan_nilai.belum_kkm[*]') as tercatat
        where layanan.kunci_mapel(tercatat ->> 'mapel') = layanan.kunci_mapel(item ->> 'mapel') and tercatat ? 'tuntas_susulan'
        limit 1
      ), '{}') order by urut)
      from jsonb_path_query(hasil, '$.ringkasan_nilai.belum_kkm[*]') with ordinality as daftar (item, urut)
    ), '[]'));
  end if;
  hasil := hasil || jsonb_build_object('estafet_wali',
    layanan.objek(hasil -> 'estafet_wali')
    || jsonb_build_object('perhatian_khusus', coalesce((
      select jsonb_agg(format('%s: %s (KKM %s)', item ->> 'mapel', item ->> 'nilai', item ->> 'kkm') order by urut)
      from jsonb_path_query(hasil, '$.ringkasan_nilai.belum_kkm[*]') with ordinality as daftar (item, urut)
    ), '[]'))
    || case when draf = '{}' then '{}' else jsonb_build_object(
      'wali_pengirim', draf -> 'wali_pengirim', 'catatan_serah_terima', draf -> 'catatan_serah_terima') end);
  return (arsip - '__estafet_draft') || jsonb_build_object(kunci, hasil || jsonb_build_object('dibundel_pada', now())
    || case when terhapus then jsonb_build_object('dibersihkan_pada', now()) else '{}' end);
end $$;

-- The one way to close a period: its sums go into the students' archives and, with p_hapus, its daily rows go, all or
-- nothing. Callers judge first who asks.
create function layanan.tutup_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kkm numeric, p_kurikulum text, p_hapus boolean, p_semua boolean,
  p_sejak xid8 default null
) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  kunci constant text := layanan.kunci_arsip(p_tahun_ajaran, p_semester);
  bulan_terakhir date;
  berjalan constant boolean := not exists (select from public.config where id_sekolah = p_id_sekolah
      and (tahun_ajaran, semester) <> (p_tahun_ajaran, p_semester))
    and not exists (select from public.periode_sekolah where id_sekolah = p_id_sekolah
      and (tahun_ajaran, semester) = (p_tahun_ajaran, p_semester) and ditutup_pada is not null);
  ringkasan jsonb;
  terhapus jsonb := '{}';
  susulan text;
  tersimpan bigint;
begin
  perform layanan.tuntut_periode(p_tahun_ajaran, p_semester);
  bulan_terakhir := (layanan.rentang_semester(p_tahun_ajaran, p_semester)).sampai::date - 30;
  -- Nobody could save a mark or a lesson in it any more, and nothing brings it back.
  if p_hapus and now() < bulan_terakhir then
    raise exception 'Semester % % belum berakhir. Data hariannya baru dapat dihapus mulai %.',
      p_semester, p_tahun_ajaran, to_char(bulan_terakhir, 'DD/MM/YYYY');
  end if;
  perform pg_advisory_xact_lock(layanan.kunci_tutup(p_id_sekolah));
  if p_hapus then
    perform pg_advisory_xact_lock(layanan.kunci_periode(p_id_sekolah, p_tahun_ajaran, p_semester));
    perform set_config('layanan.menutup_periode', 'ya', true);
    select * into ringkasan, terhapus, susulan
    from layanan.kosongkan_periode(p_id_sekolah, p_tahun_ajaran, p_semester, p_kkm, p_kurikulum, p_semua, p_sejak);
    -- What was written since the backup began stands nowhere else: nothing of the period goes.
    if susulan is not null then
      raise exception 'Sejak backup diunduh, ada data yang masuk atau berubah (%). Belum ada yang dihapus. Unduh backup sekali lagi, lalu ulangi.', susulan;
    end if;
  else
    select jsonb_object_agg(nis, entri) into ringkasan
    from layanan.ringkas_periode(p_id_sekolah, p_tahun_ajaran, p_semester, p_kkm, p_kurikulum);
  end if;
  update public.siswa
  set arsip_akademik = layanan.bundel_arsip(layanan.objek(arsip_akademik), kunci, bundel.entri, berjalan, p_hapus)
  from jsonb_each(ringkasan) as bundel (nis, entri)
  where siswa.id_sekolah = p_id_sekolah and siswa.nis = bundel.nis;
  get diagnostics tersimpan = row_count;
  -- In mid-semester a bundle is but a copy; the semester is closed in its last month.
  insert into public.periode_sekolah as ada (id_sekolah, tahun_ajaran, semester, kurikulum, ditutup_pada, dibersihkan_pada)
  values (p_id_sekolah, p_tahun_ajaran, p_semester, p_kurikulum,
    case when now() >= bulan_terakhir then now() end,
    case when p_hapus then now() end)
  on conflict (id_sekolah, tahun_ajaran, semester) do update
  set kurikulum = coalesce(excluded.kurikulum, ada.kurikulum), ditutup_pada = coalesce(excluded.ditutup_pada, ada.ditutup_pada),
    dibersihkan_pada = coalesce(excluded.dibersihkan_pada, ada.dibersihkan_pada);
  return jsonb_build_object(
    'bundled_students', tersimpan,
    'below_kkm_students', (select count(*) from jsonb_each(ringkasan) as bundel (nis, entri)
      where jsonb_array_length(entri #> '{ringkasan_nilai,belum_kkm}') > 0),
    'purged', p_hapus,
    'deleted_rows', terhapus || jsonb_build_object('total', (
      select coalesce(sum(jumlah::bigint), 0) from jsonb_each_text(terhapus) as isi (tabel, jumlah)
    ))
  );
end $$;

-- A large school has near a million lesson rows in a period, more than the eight seconds of a usual request allow.
create function archive_academic_data_and_wipe(p_id_sekolah text, p_tahun_ajaran text, p_semester text) returns void
language plpgsql security definer set search_path = '' set statement_timeout = '5min' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan');
  perform akses.tuntut_tulis();
  perform layanan.tutup_periode(p_id_sekolah, p_tahun_ajaran, p_semester,
    (select layanan.kkm(layanan.objek(pengaturan_akademik) -> 'kkm', '', '') from public.config where id_sekolah = p_id_sekolah),
    (select kurikulum from public.periode_sekolah where id_sekolah = p_id_sekolah
      and (tahun_ajaran, semester) = (p_tahun_ajaran, p_semester)), true, false);
end $$;
grant execute on function archive_academic_data_and_wipe(text, text, text) to authenticated;

-- A subject below the pass mark that the student has made good since. Null when the archive names no such subject.
create function layanan.tandai_tuntas(p_id_sekolah text, p_nis text, p_kunci text, p_mapel text, p_nilai numeric)
returns jsonb
language sql volatile set search_path = '' as $$
  update public.siswa
  set arsip_akademik = jsonb_set(layanan.objek(arsip_akademik), array[p_kunci, 'ringkasan_nilai', 'belum_kkm'], (
    select jsonb_agg(case when item ->> 'mapel' = p_mapel then item || jsonb_build_object('tuntas_susulan', p_nilai) else item end
      order by urut)
    from jsonb_array_elements(layanan.objek(arsip_akademik) #> array[p_kunci, 'ringkasan_nilai', 'belum_kkm'])
      with ordinality as daftar (item, urut)
  ))
  where id_sekolah = p_id_sekolah and nis = p_nis
    and layanan.objek(arsip_akademik) #> array[p_kunci, 'ringkasan_nilai', 'belum_kkm']
      @> jsonb_build_array(jsonb_build_object('mapel', p_mapel))
  returning arsip_akademik -> p_kunci
$$;

-- The note for the next homeroom teacher waits as a draft until the semester is closed. Null when there is no such student.
create function layanan.simpan_estafet(p_id_sekolah text, p_nis text, p_catatan text, p_petugas text) returns jsonb
language sql volatile set search_path = '' as $$
  update public.siswa
  set arsip_akademik = layanan.objek(arsip_akademik) || jsonb_build_object('__estafet_draft', jsonb_build_object(
    'catatan_serah_terima', p_catatan, 'kelas_asal', kelas, 'wali_pengirim', p_petugas))
  where id_sekolah = p_id_sekolah and nis = p_nis
  returning arsip_akademik -> '__estafet_draft'
$$;

-- Whole periods from an import, {nis, semula, hapus: [old keys], periode: {key: entry}}. All others stay: another screen
-- may be writing them. They were worked out from the archive as `semula` has it; whose has changed since keeps it, and is
-- missing among the students that it gives.
create function simpan_arsip_periode(p_id_sekolah text, p_baris jsonb) returns setof text
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan');
  perform akses.tuntut_tulis();
  if jsonb_path_exists(p_baris, '$[*].periode.keyvalue() ? (@.key starts with "__" || @.value.type() != "object")') then
    raise exception 'Arsip yang dikirim tidak terbaca.';
  end if;
  return query
    with tersimpan as (
      update public.siswa
      set arsip_akademik = (layanan.objek(arsip_akademik) - coalesce(baris.hapus, '{}')) || layanan.objek(baris.periode)
      from jsonb_to_recordset(p_baris) as baris (nis text, semula text, hapus text[], periode jsonb)
      where siswa.id_sekolah = p_id_sekolah and siswa.nis = baris.nis
        and siswa.arsip_akademik::text is not distinct from baris.semula
      returning siswa.nis
    )
    select tersimpan.nis from tersimpan order by 1;
end $$;
grant execute on function simpan_arsip_periode(text, jsonb) to authenticated;
