-- Figures and lists of a whole school, which screens would otherwise work out from hundreds of pages of rows. Sets hold
-- one row per student, class or item, in an order that never changes between two pages.
--
-- Where filters may be left out, each call is planned by itself: one plan for all of them reads the whole school. The
-- largest do without compiled plans, whose making takes ten times as long as the answer.

-- Numbers rank by value and before all others, which have none.
create function layanan.urutan_nis(nis text) returns bigint
language sql immutable as $$
  select case when nis ~ '^(0|[1-9][0-9]{0,17})$' then nis::bigint end
$$;

-- Choices

-- Goes from one year down to the next, which takes a look into each table's index and no reading of rows.
create function tahun_ajaran_sekolah(p_id_sekolah text) returns setof text
language plpgsql stable security definer set search_path = '' as $$
declare
  tahun text := '9999/9999';
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  loop
    select greatest(
      (select max(tahun_ajaran) from public.config where id_sekolah = p_id_sekolah and tahun_ajaran < tahun),
      -- Of a closed year nothing else may be left.
      (select max(tahun_ajaran) from public.periode_sekolah where id_sekolah = p_id_sekolah and tahun_ajaran < tahun
        and coalesce(aktif_sejak, ditutup_pada) is not null),
      (select max(tahun_ajaran) from public.jadwal_master where id_sekolah = p_id_sekolah and tahun_ajaran < tahun),
      (select max(tahun_ajaran) from public.nilai where id_sekolah = p_id_sekolah and tahun_ajaran < tahun),
      (select max(tahun_ajaran) from public.absensi where id_sekolah = p_id_sekolah and tahun_ajaran < tahun)
    ) into tahun;
    exit when tahun is null;
    if tahun ~ '^[0-9]{4}/[0-9]{4}$' then
      return next tahun;
    end if;
  end loop;
end $$;

-- The classes of who is enrolled, of everybody, or of those with one of the given statuses.
create function kelas_sekolah(p_id_sekolah text, p_terdaftar boolean default true, p_status text[] default null)
returns table (kelas text, jumlah integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select siswa.kelas, count(*)::integer
    from public.siswa
    where siswa.id_sekolah = p_id_sekolah and siswa.kelas <> ''
      and case when p_status is null then layanan.terdaftar(siswa.status) or not p_terdaftar else siswa.status = any (p_status) end
    group by siswa.kelas
    order by siswa.kelas;
end $$;

create function mapel_kelas(p_id_sekolah text, p_kelas text default null, p_tahun_ajaran text default null)
returns table (kelas text, mapel text, dari_jadwal boolean)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  -- Marks are found by period and class: to name all periods is faster than to name none.
  tahun constant text[] := case when p_tahun_ajaran is null
    then array(select public.tahun_ajaran_sekolah(p_id_sekolah)) else array[p_tahun_ajaran] end;
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select ada.kelas, (array_agg(ada.mapel order by ada.dari_jadwal desc, ada.mapel))[1], bool_or(ada.dari_jadwal)
    from (
      select distinct jadwal.kelas, btrim(jadwal.mapel) as mapel, jadwal.kunci_mapel, true as dari_jadwal
      from public.jadwal_master as jadwal
      where jadwal.id_sekolah = p_id_sekolah
        and (p_kelas is null or jadwal.kelas = p_kelas)
        and (p_tahun_ajaran is null or jadwal.tahun_ajaran = p_tahun_ajaran)
      union all
      select distinct nilai.kelas, btrim(nilai.mapel), nilai.kunci_mapel, false
      from public.nilai
      where nilai.id_sekolah = p_id_sekolah and nilai.kelas = p_kelas and nilai.tahun_ajaran = any (tahun)
        and nilai.semester in ('Ganjil', 'Genap')
    ) as ada
    where ada.mapel not in ('', '-')
    group by ada.kelas, ada.kunci_mapel
    order by 1, 2;
end $$;

-- Lesson attendance

-- What was noted on each day, each letter once: a recap may ask for some subjects alone, and a report card tells of days on
-- which the lessons disagree.
create function presensi_harian(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text default null, p_kelas text default null,
  p_nis text[] default null, p_mapel text[] default null, p_sejak timestamptz default null
) returns table (nis text, hari jsonb)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  daftar_mapel constant text[] := array(select layanan.kunci_mapel(satu) from unnest(p_mapel) as satu);
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    with catatan as (
      select absensi.nis, absensi.hari, absensi.huruf
      from public.absensi
      where absensi.id_sekolah = p_id_sekolah and absensi.tahun_ajaran = p_tahun_ajaran and absensi.nis <> ''
        and (p_semester is null or absensi.semester = p_semester)
        and (p_kelas is null or absensi.kelas = p_kelas)
        and (p_nis is null or absensi.nis = any (p_nis))
        and (p_mapel is null or absensi.kunci_mapel = any (daftar_mapel))
        and (p_sejak is null or absensi.created_at >= p_sejak)
      group by absensi.nis, absensi.hari, absensi.huruf
    ),
    harian as (
      select catatan.nis, catatan.hari, string_agg(catatan.huruf, '' order by catatan.huruf) as huruf
      from catatan
      where catatan.hari ~ '^[0-9]{4}-[0-9]{2}-[0-9]{2}$'
      group by catatan.nis, catatan.hari
    )
    select harian.nis, jsonb_object_agg(harian.hari, harian.huruf)
    from harian
    group by harian.nis
    order by harian.nis;
end $$;

-- The status of each child on some days, both ends included, in today's classes.
create function presensi_hari(p_id_sekolah text, p_dari text, p_sampai text)
returns table (hari text, nis text, nama text, kelas text, huruf text, pelajaran boolean)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    select sehari.hari, siswa.nis, siswa.nama, siswa.kelas, sehari.huruf, sehari.pelajaran
    from layanan.presensi_hari as sehari join public.siswa using (id_sekolah, nis)
    where sehari.id_sekolah = p_id_sekolah and sehari.hari between p_dari and p_sampai and layanan.terdaftar(siswa.status)
    order by sehari.hari, siswa.nis;
end $$;

create function presensi_siswa(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_nis text[])
returns table (nis text, pelajaran jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    select absensi.nis,
      jsonb_agg(jsonb_build_array(absensi.hari, absensi.status, absensi.mapel, absensi.jam)
        order by absensi.hari, absensi.jam, absensi.created_at, absensi.id)
    from public.absensi
    where absensi.id_sekolah = p_id_sekolah and absensi.tahun_ajaran = p_tahun_ajaran and absensi.semester = p_semester
      and absensi.nis = any (p_nis)
    group by absensi.nis
    order by absensi.nis;
end $$;

create function pelajaran_tercatat(p_id_sekolah text, p_tanggal text[]) returns table (kelas text, mapel text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    -- A late arrival at the gate has no subject and is no lesson.
    select distinct absensi.kelas, absensi.mapel
    from public.absensi
    where absensi.id_sekolah = p_id_sekolah and absensi.hari in (select layanan.hari(satu) from unnest(p_tanggal) as satu)
      and absensi.mapel <> ''
    order by absensi.kelas, absensi.mapel;
end $$;

-- For dashboards: the students who were at school on a day, late or not, those who were marked but weren't, and the classes
-- whose attendance was taken. A roll that is tried before the school begins opens no school day.
create function ringkas_presensi(p_id_sekolah text, p_tanggal text[])
returns table (tanggal text, hadir integer, absen integer, kelas text[])
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  diminta constant text[] := array(select layanan.hari(satu) from unnest(p_tanggal) as satu);
  awal constant text := layanan.awal_sekolah(p_id_sekolah);
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select p_tanggal[array_position(diminta, presensi.hari)],
      (count(*) filter (where presensi.huruf in ('H', 'T')))::integer,
      (count(*) filter (where presensi.huruf not in ('H', 'T')))::integer,
      coalesce(array_agg(distinct presensi.kelas) filter (where presensi.kelas <> '' and presensi.pelajaran), '{}')
    from layanan.presensi_hari as presensi
    where presensi.id_sekolah = p_id_sekolah and presensi.hari = any (diminta)
      and presensi.hari >= coalesce(awal, '')
    group by presensi.hari
    order by presensi.hari;
end $$;

-- Everybody who was marked on a day, each with the one word that it counts as and the lessons that he wasn't in.
create function presensi_sehari(p_id_sekolah text, p_tanggal text)
returns table (nis text, nama text, kelas text, status text, mapel text[])
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    select presensi.nis, coalesce(siswa.nama, presensi.nis), presensi.kelas,
      case presensi.huruf when 'H' then 'Hadir' when 'T' then 'Terlambat' when 'S' then 'Sakit' when 'I' then 'Izin'
        else 'Alpha' end,
      coalesce(terlewat.mapel, '{}')
    from layanan.presensi_hari as presensi
    left join (
      select absensi.nis, array_agg(absensi.mapel order by absensi.jam, absensi.mapel) as mapel
      from public.absensi
      where absensi.id_sekolah = p_id_sekolah and absensi.hari = layanan.hari(p_tanggal) and absensi.mapel <> ''
        and absensi.huruf not in ('H', 'T')
      group by absensi.nis
    ) as terlewat on terlewat.nis = presensi.nis
    left join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = presensi.nis
    where presensi.id_sekolah = p_id_sekolah and presensi.hari = layanan.hari(p_tanggal)
    order by presensi.kelas, siswa.nama, presensi.nis;
end $$;

-- Of how many students in these classes a teacher has recorded anything yet, in all subjects or in his own.
create function siswa_tercatat(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text[], p_kunci_mapel text[] default null
) returns table (siswa integer, dinilai integer, dipresensi integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select count(*)::integer,
      (count(*) filter (where exists (
        select from public.nilai
        where nilai.id_sekolah = p_id_sekolah and nilai.nis = murid.nis and nilai.tahun_ajaran = p_tahun_ajaran
          and nilai.semester = p_semester and nilai.skor is not null
          and (p_kunci_mapel is null or nilai.kunci_mapel = any (p_kunci_mapel)))))::integer,
      (count(*) filter (where exists (
        select from public.absensi
        where absensi.id_sekolah = p_id_sekolah and absensi.nis = murid.nis and absensi.tahun_ajaran = p_tahun_ajaran
          and absensi.semester = p_semester and absensi.mapel <> ''
          and (p_kunci_mapel is null or layanan.kunci_mapel(absensi.mapel) = any (p_kunci_mapel)))))::integer
    from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as murid
    join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = murid.nis
    where murid.kelas = any (p_kelas) and layanan.terdaftar(siswa.status);
end $$;

-- Marks and homework

create function nilai_siswa(
  p_id_sekolah text, p_tahun_ajaran text default null, p_semester text default null, p_nis text[] default null
) returns table (nis text, periode jsonb)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    with per_mapel as (
      select nilai.nis, nilai.tahun_ajaran, nilai.semester, nilai.kunci_mapel, min(nilai.mapel collate "C") as mapel,
        (array_agg(nilai.kelas order by nilai.created_at desc) filter (where nilai.kelas <> ''))[1] as kelas,
        max(nilai.created_at) filter (where nilai.kelas <> '') as terakhir,
        jsonb_agg(jsonb_build_array(nilai.jenis, nilai.skor,
          coalesce(layanan.hari(nullif(nilai.tanggal, '')), to_char(nilai.created_at, 'YYYY-MM-DD')))
          order by nilai.created_at, nilai.jenis) as skor
      from public.nilai
      where nilai.id_sekolah = p_id_sekolah and nilai.nis <> '' and nilai.mapel <> ''
        and (p_tahun_ajaran is null or nilai.tahun_ajaran = p_tahun_ajaran)
        and (p_semester is null or nilai.semester = p_semester)
        and (p_nis is null or nilai.nis = any (p_nis))
      group by nilai.nis, nilai.tahun_ajaran, nilai.semester, nilai.kunci_mapel
    ),
    -- As most of the class write it: whoever came from another class has the same line as everybody.
    sebutan as (
      select distinct on (kunci_mapel) kunci_mapel, per_mapel.mapel
      from per_mapel group by kunci_mapel, per_mapel.mapel order by kunci_mapel, count(*) desc, per_mapel.mapel
    ),
    per_periode as (
      select per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester,
        jsonb_build_object(
          'tahun_ajaran', per_mapel.tahun_ajaran,
          'semester', per_mapel.semester,
          'kelas', (array_agg(per_mapel.kelas order by terakhir desc nulls last))[1],
          'mapel', jsonb_object_agg(sebutan.mapel, per_mapel.skor)
        ) as isi
      from per_mapel join sebutan using (kunci_mapel)
      group by per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester
    )
    select per_periode.nis, jsonb_agg(isi order by per_periode.tahun_ajaran, per_periode.semester)
    from per_periode
    group by per_periode.nis
    order by per_periode.nis;
end $$;

-- What report cards and rankings need of the marks: by subject and kind of evaluation their sum and number. Of a wiped
-- period the archive tells, whatever still stands here.
create function jumlah_nilai(
  p_id_sekolah text, p_tahun_ajaran text default null, p_semester text default null, p_nis text[] default null
) returns table (nis text, periode jsonb)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    with per_jenis as materialized (
      select nilai.nis, nilai.tahun_ajaran, nilai.semester, nilai.mapel, nilai.kunci_mapel, coalesce(nilai.jenis, '') as jenis,
        nilai.skor, nilai.kelas, nilai.created_at
      from public.nilai
      where nilai.id_sekolah = p_id_sekolah and nilai.nis <> '' and nilai.mapel <> ''
        and (p_tahun_ajaran is null or nilai.tahun_ajaran = p_tahun_ajaran)
        and (p_semester is null or nilai.semester = p_semester)
        and (p_nis is null or nilai.nis = any (p_nis))
        and (nilai.tahun_ajaran, nilai.semester) not in (
          select bersih.tahun_ajaran, bersih.semester from public.periode_sekolah as bersih
          where bersih.id_sekolah = p_id_sekolah and bersih.dibersihkan_pada is not null)
    ),
    -- A few dozen names stand for a hundred thousand marks: each is read once.
    macam as materialized (
      select nama.jenis, layanan.macam_nilai(nama.jenis) as macam from (select distinct per_jenis.jenis from per_jenis) as nama
    ),
    -- As most of the class write it: whoever came from another class has the same line as everybody.
    sebutan as (
      select distinct on (per_jenis.kunci_mapel) per_jenis.kunci_mapel, per_jenis.mapel
      from per_jenis group by per_jenis.kunci_mapel, per_jenis.mapel
      order by per_jenis.kunci_mapel, count(*) desc, per_jenis.mapel
    ),
    per_macam as (
      select per_jenis.nis, per_jenis.tahun_ajaran, per_jenis.semester, per_jenis.kunci_mapel, macam.macam,
        sum(per_jenis.skor) as total, count(per_jenis.skor) as banyak,
        (array_agg(per_jenis.kelas order by per_jenis.created_at desc) filter (where per_jenis.kelas <> ''))[1] as kelas,
        max(per_jenis.created_at) filter (where per_jenis.kelas <> '') as terakhir
      from per_jenis join macam on macam.jenis = per_jenis.jenis
      group by per_jenis.nis, per_jenis.tahun_ajaran, per_jenis.semester, per_jenis.kunci_mapel, macam.macam
    ),
    per_mapel as (
      select per_macam.nis, per_macam.tahun_ajaran, per_macam.semester, per_macam.kunci_mapel,
        (array_agg(per_macam.kelas order by per_macam.terakhir desc nulls last))[1] as kelas, max(per_macam.terakhir) as terakhir,
        jsonb_agg(jsonb_build_array(per_macam.macam, per_macam.total, per_macam.banyak) order by per_macam.macam) as jumlah
      from per_macam
      group by per_macam.nis, per_macam.tahun_ajaran, per_macam.semester, per_macam.kunci_mapel
    ),
    per_periode as (
      select per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester, jsonb_build_object(
        'tahun_ajaran', per_mapel.tahun_ajaran,
        'semester', per_mapel.semester,
        'kelas', (array_agg(per_mapel.kelas order by per_mapel.terakhir desc nulls last))[1],
        'mapel', jsonb_object_agg(sebutan.mapel, per_mapel.jumlah)
      ) as isi
      from per_mapel join sebutan using (kunci_mapel)
      group by per_mapel.nis, per_mapel.tahun_ajaran, per_mapel.semester
    )
    select per_periode.nis, jsonb_agg(isi order by per_periode.tahun_ajaran, per_periode.semester)
    from per_periode
    group by per_periode.nis
    order by per_periode.nis;
end $$;

-- The final grades of a whole school, [[nis, year, semester, class, marks, {subject: grade}], ...]: one answer of a
-- megabyte, where the marks themselves would be ten.
--   p_bobot      the weights by part, as layanan.nilai_akhir takes them
--   p_terdaftar  only of who is enrolled
--   p_nis        only of these students
create function nilai_rapor(
  p_id_sekolah text, p_bobot jsonb, p_tahun_ajaran text default null, p_semester text default null,
  p_terdaftar boolean default false, p_nis text[] default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return (
    with per_periode as materialized (
      select akhir.nis, akhir.tahun_ajaran, akhir.semester, sum(akhir.banyak) as banyak,
        jsonb_object_agg(akhir.mapel, akhir.nilai) as mapel
      from layanan.nilai_akhir(p_id_sekolah, p_bobot, p_tahun_ajaran, p_semester, p_nis) as akhir
      where (akhir.tahun_ajaran, akhir.semester) not in (
          select bersih.tahun_ajaran, bersih.semester from public.periode_sekolah as bersih
          where bersih.id_sekolah = p_id_sekolah and bersih.dibersihkan_pada is not null)
        and (not p_terdaftar or akhir.nis in (
          select siswa.nis from public.siswa where siswa.id_sekolah = p_id_sekolah and layanan.terdaftar(siswa.status)))
      group by akhir.nis, akhir.tahun_ajaran, akhir.semester
    ),
    anggota as materialized (
      select periode.*, murid.nis, murid.kelas
      from (select distinct tahun_ajaran, semester from per_periode where tahun_ajaran ~ '^[0-9]{4}/[0-9]{4}$') as periode,
        lateral layanan.anggota_periode(p_id_sekolah, periode.tahun_ajaran, periode.semester) as murid
    )
    select coalesce(jsonb_agg(jsonb_build_array(nis, tahun_ajaran, semester, kelas, banyak, mapel) order by nis), '[]')
    from per_periode left join anggota using (nis, tahun_ajaran, semester)
  );
end $$;

-- The report marks of closed semesters, of those who are ranked: the rest of an archive is ten times as large. In one
-- answer, since every page of it would open all archives. Classes are named in small letters.
create function arsip_nilai(p_id_sekolah text, p_kelas text[] default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'nis', siswa.nis, 'nama', siswa.nama, 'kelas', siswa.kelas, 'arsip', coalesce((
        select jsonb_object_agg(kunci, jsonb_build_object(
          'kelas', isi -> 'kelas', 'tahun_ajaran', isi -> 'tahun_ajaran', 'semester', isi -> 'semester',
          'ringkasan_nilai', jsonb_build_object(
            'rata_rata', isi #> '{ringkasan_nilai,rata_rata}', 'detail_mapel', isi #> '{ringkasan_nilai,detail_mapel}')))
        from jsonb_each(layanan.objek(siswa.arsip_akademik)) as entri (kunci, isi)
        where left(kunci, 2) <> '__' and jsonb_typeof(isi) = 'object' and isi ? 'ringkasan_nilai'
      ), '{}')) order by siswa.nis), '[]')
    from public.siswa
    where siswa.id_sekolah = p_id_sekolah and layanan.terdaftar(siswa.status)
      and (p_kelas is null or lower(btrim(regexp_replace(btrim(siswa.kelas), '^(kelas|kls)\s+', '', 'i'))) = any (p_kelas))
      -- Older records name graduates so in place of their class.
      and lower(btrim(coalesce(siswa.kelas, ''))) not in ('lulus', 'alumni')
  );
end $$;

-- The best and the weakest students of a period, and the mean mark of each of the six days up to the given one.
create function sorotan_nilai(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_tanggal date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan');
  return (
    with rata as (
      select nilai.nis, round(avg(nilai.skor), 1) as nilai
      from public.nilai
      where nilai.id_sekolah = p_id_sekolah and nilai.tahun_ajaran = p_tahun_ajaran and nilai.semester = p_semester
        and nilai.skor is not null
      group by nilai.nis
    ),
    peringkat as materialized (
      select siswa.nis, siswa.nama, coalesce(anggota.kelas, siswa.kelas, '-') as kelas, rata.nilai,
        row_number() over (order by rata.nilai desc, layanan.urutan_nis(siswa.nis), siswa.nis) as urut
      from rata
      join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = rata.nis
      left join layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as anggota on anggota.nis = siswa.nis
      where layanan.terdaftar(siswa.status)
    ),
    hari as (
      select to_char(tanggal, 'YYYY-MM-DD') as tanggal,
        array[to_char(tanggal, 'YYYY-MM-DD'), to_char(tanggal, 'DD/MM/YYYY'), to_char(tanggal, 'FMDD/FMMM/YYYY')] as bentuk
      from generate_series(p_tanggal - 5, p_tanggal, interval '1 day') as tanggal
    ),
    tren as (
      select hari.tanggal, coalesce((
        select round(avg(nilai.skor), 1) from public.nilai
        where nilai.id_sekolah = p_id_sekolah and nilai.tanggal = any (hari.bentuk)
      ), 0) as skor
      from hari
    )
    select jsonb_build_object(
      'teratas', coalesce((select jsonb_agg(to_jsonb(siswa) - 'urut' order by urut)
        from (select * from peringkat order by urut limit 3) as siswa), '[]'),
      'terbawah', coalesce((select jsonb_agg(to_jsonb(siswa) - 'urut' order by urut desc)
        from (select * from peringkat order by urut desc limit 3) as siswa), '[]'),
      'tren', (select jsonb_agg(to_jsonb(tren) order by tanggal) from tren)
    )
  );
end $$;

-- The sign-offs of these pieces of homework: all, signed by a parent, and books found complete.
create function ringkas_tugas(p_id_sekolah text, p_tugas uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return (
    select coalesce(jsonb_object_agg(per_tugas.tugas_id, per_tugas.jumlah), '{}')
    from (
      select paraf.tugas_id, jsonb_build_array(
        count(*), count(*) filter (where paraf.is_confirmed), count(*) filter (where paraf.status_guru = 'lengkap')
      ) as jumlah
      from public.tugas_konfirmasi_ortu as paraf
      where paraf.id_sekolah = p_id_sekolah and paraf.tugas_id = any (p_tugas)
      group by paraf.tugas_id
    ) as per_tugas
  );
end $$;

-- The same sums over all homework of an author or of the whole school, and how much of it there is and isn't due yet.
create function jumlah_tugas(
  p_id_sekolah text, p_guru uuid default null, p_nama text[] default null, p_kelas text default null, p_mapel text default null,
  out total integer, out aktif integer, out paraf integer, out ditandatangani integer, out lengkap integer
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  with pilihan as materialized (
    select tugas.id, tugas.deadline from public.tugas_pr as tugas
    where tugas.id_sekolah = p_id_sekolah
      and (p_guru is null and p_nama is null or tugas.guru_id = p_guru
        -- A colleague may bear the same name.
        or tugas.guru_nama = any (p_nama) and (tugas.guru_id is null or p_guru is null))
      and (p_kelas is null or tugas.kelas_id = p_kelas) and (p_mapel is null or tugas.kunci_mapel = layanan.kunci_mapel(p_mapel))
  )
  select (select count(*) from pilihan), (select count(*) from pilihan where deadline >= now()),
    count(*), count(*) filter (where konfirmasi.is_confirmed), count(*) filter (where konfirmasi.status_guru = 'lengkap')
  into total, aktif, paraf, ditandatangani, lengkap
  from public.tugas_konfirmasi_ortu as konfirmasi
  where konfirmasi.id_sekolah = p_id_sekolah and konfirmasi.tugas_id in (select id from pilihan);
end $$;

-- How much homework has sign-offs that wait for its teacher.
create function tugas_menunggu(p_id_sekolah text) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return (
    select count(distinct tugas_id) from public.tugas_konfirmasi_ortu
    where id_sekolah = p_id_sekolah and is_confirmed and status_guru = 'belum_diperiksa'
  );
end $$;

-- Conduct and worship

create function peringkat_tatib(p_id_sekolah text)
returns table (
  nis text, nama text, kelas text, total_telat integer, poin_pelanggaran integer, poin_penghargaan integer,
  pelanggaran integer, penghargaan integer, restitusi integer
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kesiswaan');
  return query
    with telat as (
      select catatan.nis, count(*) as total,
        (array_agg(catatan.nama_siswa order by catatan.created_at, catatan.id))[1] as nama,
        (array_agg(catatan.kelas order by catatan.created_at, catatan.id))[1] as kelas
      from public.keterlambatan as catatan
      where catatan.id_sekolah = p_id_sekolah and catatan.nis <> ''
      group by catatan.nis
    ),
    tatib as (
      select catatan.nis,
        layanan.beban_tatib(tipe, poin order by created_at, id) as poin_pelanggaran,
        sum(poin) filter (where tipe = 'penghargaan') as poin_penghargaan,
        count(*) filter (where tipe is null or tipe not in ('penghargaan', 'restitusi')) as pelanggaran,
        count(*) filter (where tipe = 'penghargaan') as penghargaan,
        count(*) filter (where tipe = 'restitusi') as restitusi,
        (array_agg(catatan.nama_siswa order by created_at, id))[1] as nama,
        (array_agg(catatan.kelas order by created_at, id))[1] as kelas
      from public.pelanggaran as catatan
      where catatan.id_sekolah = p_id_sekolah and catatan.nis <> ''
      group by catatan.nis
    )
    select semua.nis,
      coalesce(siswa.nama, telat.nama, tatib.nama, '-'),
      coalesce(siswa.kelas, telat.kelas, tatib.kelas, '-'),
      coalesce(telat.total, 0)::integer,
      coalesce(tatib.poin_pelanggaran, 0)::integer,
      coalesce(tatib.poin_penghargaan, 0)::integer,
      coalesce(tatib.pelanggaran, 0)::integer,
      coalesce(tatib.penghargaan, 0)::integer,
      coalesce(tatib.restitusi, 0)::integer
    from (select telat.nis from telat union select tatib.nis from tatib) as semua
    left join telat on telat.nis = semua.nis
    left join tatib on tatib.nis = semua.nis
    left join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = semua.nis
    -- Who has left takes nobody's place; records of students whom nobody knows still ask to be looked at.
    where siswa.nis is null or layanan.terdaftar(siswa.status)
    order by layanan.urutan_nis(semua.nis), semua.nis;
end $$;

-- A day with several sessions gets one letter: the first of A, U, S, T and H that was noted, "-" for other words alone. Of a
-- class also those who are missed there and have no day at all. For a student those days count on which he prayed, and on
-- which his class or the school did while he was there: not those of single classmates, on a Sunday or in a former class.
create function rekap_sholat(
  p_id_sekolah text, p_kelas text default null, p_sesi text default null, p_mulai text default null,
  p_sampai text default null
) returns table (nis text, nama_siswa text, kelas text, harian jsonb, dihitung integer)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  -- {nis: class} at the end of these days: all that a student prayed counts there.
  anggota jsonb;
  -- {nis: day} of those who came into their class after the others: what they prayed before, that class didn't.
  masuk jsonb;
  daftar_nis text[];
  staf constant boolean := akses.punya('pendamping');
  saya constant text := akses.nis_saya();
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping', 'siswa');
  select coalesce(jsonb_object_agg(murid.nis, murid.kelas), '{}'),
    coalesce(jsonb_object_agg(murid.nis, murid.sejak) filter (where murid.sejak > murid.kelas_sejak), '{}')
  into anggota, masuk
  from (
    select semua.*, min(semua.sejak) over (partition by semua.kelas) as kelas_sejak
    from layanan.periode_hari(p_id_sekolah, least(p_sampai, (now() at time zone 'Asia/Jakarta')::date::text)) as periode,
      lateral layanan.anggota_periode(p_id_sekolah, periode.tahun_ajaran, periode.semester) as semua
    where periode.semester is not null
  ) as murid;
  daftar_nis := array(
    select kunci from jsonb_each_text(anggota) as murid (kunci, kelas) where murid.kelas = p_kelas
    union
    select sholat.nis from public.log_sholat as sholat
    where sholat.id_sekolah = p_id_sekolah and sholat.kelas = p_kelas and not anggota ? sholat.nis
  );
  return query
    with hari as (
      select sholat.nis, sholat.tanggal, min(sholat.nama_siswa) as nama, min(sholat.kelas) as kelas,
        min(case coalesce(sholat.status, 'Hadir')
          when 'Alpha' then 1 when 'Udzur' then 2 when 'Udzur Syar''i' then 2 when 'Sakit' then 3 when 'Terlambat' then 4
          when 'Hadir' then 5 else 6 end) as huruf
      from public.log_sholat as sholat
      where sholat.id_sekolah = p_id_sekolah
        and (p_kelas is null or sholat.nis = any (daftar_nis))
        and (p_sesi is null or sholat.sesi = p_sesi)
        and (p_mulai is null or sholat.tanggal >= p_mulai)
        and (p_sampai is null or sholat.tanggal <= p_sampai)
        -- Students are told of nobody else's excuses.
        and (staf or sholat.nis = saya or coalesce(sholat.status, '') !~ '^(Sakit|Udzur)')
      group by sholat.nis, sholat.tanggal
    ),
    rekap as materialized (
      select hari.nis,
        coalesce(
          (select murid.nama from public.siswa as murid where murid.id_sekolah = p_id_sekolah and murid.nis = hari.nis),
          (array_agg(hari.nama order by hari.tanggal desc) filter (where hari.nama <> ''))[1]
        ) as nama,
        coalesce(anggota ->> hari.nis, (array_agg(hari.kelas order by hari.tanggal) filter (where hari.kelas <> ''))[1]) as kelas,
        jsonb_object_agg(hari.tanggal, substr('AUSTH-', hari.huruf, 1)) as harian
      from hari
      group by hari.nis
      union all
      select murid.nis, murid.nama, p_kelas, '{}'
      from public.v_siswa_ringkas as murid
      where murid.id_sekolah = p_id_sekolah and murid.ikut_sholat and anggota ->> murid.nis = p_kelas
        and murid.nis not in (select hari.nis from hari)
    ),
    -- A class has prayed when a fifth of those came who come on its best day, the school when half of them did.
    kegiatan as materialized (
      select ramai.tanggal, layanan.baca_hari(ramai.tanggal) as hari, bool_or(ramai.sekolah and ramai.bersama) as sekolah,
        array_agg(ramai.kelas) filter (where ramai.bersama) as kelas
      from (
        select satu.tanggal, satu.kelas, grouping(satu.kelas) = 1 and p_kelas is null as sekolah,
          count(*) > greatest(1, max(count(*)) over (partition by grouping(satu.kelas), satu.kelas)
            / case grouping(satu.kelas) when 1 then 2.0 else 5.0 end) as bersama
        from (
          select harian.tanggal, case when harian.tanggal < masuk ->> rekap.nis then '' else rekap.kelas end as kelas
          from rekap, jsonb_object_keys(rekap.harian) as harian (tanggal)
        ) as satu
        group by grouping sets ((satu.tanggal), (satu.tanggal, satu.kelas))
      ) as ramai
      group by ramai.tanggal
    )
    select rekap.nis, rekap.nama, rekap.kelas, rekap.harian, (
      select count(*) from kegiatan
      where rekap.harian ? kegiatan.tanggal
        or (kegiatan.sekolah or rekap.kelas = any (kegiatan.kelas)) and (kegiatan.hari <@ catatan.masa) is not false)::integer
    from rekap left join layanan.masa_siswa(p_id_sekolah) as catatan on catatan.nis = rekap.nis
    order by 1;
end $$;

-- Who isn't at school on a day, in the words of the prayers: by a leave, also one that the parents still wait for, or by the
-- lessons. The last lesson knows best: whoever came after all is there, and whoever fell ill since the first isn't. Students
-- who keep the book learn of an excuse, and not which it is; of earlier days they learn nothing.
create function tidak_masuk(p_id_sekolah text, p_tanggal text) returns table (nis text, status text)
language plpgsql stable security definer set search_path = '' as $$
declare
  staf constant boolean := akses.punya('pendamping');
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping', 'siswa');
  return query
    with izin as (
      select catatan.nis, bool_or(catatan.status in ('Pulang', 'Belum Kembali')) as pulang,
        (array_agg(case when kategori_izin ilike '%sakit%' then 'S' else 'I' end order by created_at desc, id desc))[1] as huruf
      from public.izin_siswa as catatan
      where id_sekolah = p_id_sekolah and tanggal = p_tanggal and (catatan.status in ('Disetujui', 'Pulang', 'Diajukan Ortu')
        -- A day's leave that the family has asked for holds beyond the gate; what the desk itself has allowed ends there.
        or catatan.status in ('Belum Kembali', 'Sudah Kembali', 'Selesai') and catatan.kategori_izin not in
          ('', 'Meninggalkan Kelas', 'Masuk Kelas', 'Membawa Alat Elektronik', 'Atribut Tidak Lengkap'))
      group by catatan.nis
    ),
    pelajaran as (
      select distinct on (catatan.nis) catatan.nis, layanan.huruf_presensi(catatan.status) as huruf
      from public.absensi as catatan
      where id_sekolah = p_id_sekolah and hari = p_tanggal
      order by catatan.nis, jam desc, id desc
    )
    select semua.nis, case when semua.huruf = 'A' then 'Alpha' when semua.huruf = 'S' and staf then 'Sakit' else 'Udzur' end
    from (
      select coalesce(izin.nis, pelajaran.nis) as nis, coalesce(izin.huruf, pelajaran.huruf) as huruf
      from izin full join pelajaran on pelajaran.nis = izin.nis
      where izin.pulang or pelajaran.huruf is null or pelajaran.huruf not in ('H', 'T')
    ) as semua
    where semua.nis <> '' and semua.huruf in ('S', 'I', 'A')
      and (staf or p_tanggal >= to_char(now() at time zone 'Asia/Jakarta', 'YYYY-MM-DD'))
    order by semua.nis;
end $$;

-- Inventory

-- A name so that its numbers rank by their value: "Kelas 2" before "Kelas 10".
create function layanan.urutan_nama(nama text) returns text
language sql immutable as $$
  select regexp_replace(regexp_replace(lower(nama), '(\d+)', '000000000\1', 'g'), '0*(\d{10})', '\1', 'g')
$$;

-- Forms, imports and older records write one word in several ways: "alat tulis" and "Alat_Tulis".
create function layanan.kata_polos(kata text) returns text
language sql immutable as $$
  select lower(regexp_replace(kata, '[\s_]+', ' ', 'g'))
$$;

-- What a filter of the catalogue finds, room by room: the main store first, and in each the newest first.
create function katalog_aset(
  p_id_sekolah text, p_cari text default '', p_kategori text default '', p_kondisi text default '', p_sumber_dana text default ''
) returns setof inventaris_aset
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select aset.*
    from public.inventaris_aset as aset
    left join (
      select tempat.nama_lokasi, row_number() over (order by layanan.urutan_nama(tempat.nama_lokasi), tempat.nama_lokasi) as urut
      from (select distinct nama_lokasi from public.inventaris_aset where id_sekolah = p_id_sekolah) as tempat
      where tempat.nama_lokasi not in ('', 'Stok Gudang Utama')
    ) as ruang on ruang.nama_lokasi = aset.nama_lokasi
    where aset.id_sekolah = p_id_sekolah
      and (p_cari = '' or strpos(
        lower(concat_ws(E'\n', aset.nama_barang, aset.kode_inventaris, aset.nama_lokasi)), lower(p_cari)) > 0)
      and (p_kategori = '' or layanan.kata_polos(aset.kategori) = layanan.kata_polos(p_kategori))
      and (p_kondisi = '' or layanan.kata_polos(aset.kondisi) = layanan.kata_polos(p_kondisi))
      and (p_sumber_dana = '' or layanan.kata_polos(aset.sumber_dana) = layanan.kata_polos(p_sumber_dana))
    order by ruang.urut nulls first, aset.created_at desc, aset.id;
end $$;

-- The sums of each room in what a filter finds. An asset without counts of damage is as a whole what its condition says.
create function ringkas_aset(
  p_id_sekolah text, p_cari text default '', p_kategori text default '', p_kondisi text default '', p_sumber_dana text default ''
) returns table (tempat text, jenis integer, unit integer, baik integer, rusak integer)
language sql stable set search_path = '' as $$
  select ruang, count(*)::integer, sum(total)::integer, sum(greatest(total - tak_baik, 0))::integer, sum(tak_baik)::integer
  from (
    select coalesce(nullif(aset.nama_lokasi, ''), 'Stok Gudang Utama') as ruang, coalesce(aset.jumlah, 0) as total,
      case when hitungan.rusak = 0 and aset.kondisi in ('rusak_ringan', 'rusak_berat') then coalesce(aset.jumlah, 0)
        else hitungan.rusak end as tak_baik
    from public.katalog_aset(p_id_sekolah, p_cari, p_kategori, p_kondisi, p_sumber_dana) as aset,
      lateral (select coalesce(aset.jumlah_rusak_ringan, 0) + coalesce(aset.jumlah_rusak_berat, 0) as rusak) as hitungan
  ) as per_aset
  group by ruang
  order by ruang
$$;

-- What a teacher's first roll needs, in one answer: the page asks for it before its own code has arrived.
create function presensi_awal(p_id_sekolah text, p_username text, p_nama text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'akademik');
  return (
    with hari as (select (now() at time zone 'Asia/Jakarta')::date::text as ini),
    jadwal as (
      select id, kelas, mapel from public.jadwal_master
      where id_sekolah = p_id_sekolah and (username_guru = p_username
        or nama_guru = p_nama and coalesce(username_guru, '') in ('', p_nama))
    ),
    kelas_ajar as (select distinct kelas from jadwal where kelas <> '' order by kelas limit 12),
    murid as (
      select kelas, jsonb_agg(to_jsonb(siswa) order by nama, nis) as isi
      from (
        select nis, nama, kelas, tgl_masuk, sekolah_asal from public.siswa
        where id_sekolah = p_id_sekolah and kelas in (select kelas from kelas_ajar) and layanan.terdaftar(status)
      ) as siswa
      group by kelas
    ),
    izin as (
      select kelas, jsonb_agg(jsonb_build_object('nis', nis, 'kategori_izin', kategori_izin, 'waktu_keluar', waktu_keluar,
        'status', status, 'alasan', alasan) order by created_at, id) as isi
      from public.izin_siswa, hari
      where id_sekolah = p_id_sekolah and tanggal = ini and kelas in (select kelas from kelas_ajar)
        and status in ('Belum Kembali', 'Pulang', 'Sudah Kembali', 'Selesai', 'Diajukan Ortu', 'Disetujui', 'Izin', 'Sakit')
      group by kelas
    )
    select jsonb_build_object(
      'hari', ini,
      'akun', (
        select jsonb_build_object('username', username, 'role', role, 'id_sekolah', id_sekolah, 'kelas', kelas, 'mapel', mapel,
          'wali_kelas', wali_kelas, 'gender', gender)
        from public.akun where username = p_username and auth_id = (select auth.uid())),
      'jadwal', (select coalesce(jsonb_agg(jsonb_build_object('kelas', kelas, 'mapel', mapel) order by id), '[]') from jadwal),
      'kelas', (
        select coalesce(jsonb_agg(jsonb_build_object('nama', kelas, 'siswa', coalesce(murid.isi, '[]'), 'izin', coalesce(izin.isi, '[]'))), '[]')
        from kelas_ajar left join murid using (kelas) left join izin using (kelas))
    ) from hari
  );
end $$;

grant execute on function
  presensi_awal(text, text, text),
  tahun_ajaran_sekolah(text),
  kelas_sekolah(text, boolean, text[]),
  mapel_kelas(text, text, text),
  presensi_harian(text, text, text, text, text[], text[], timestamptz),
  presensi_hari(text, text, text),
  presensi_siswa(text, text, text, text[]),
  pelajaran_tercatat(text, text[]),
  ringkas_presensi(text, text[]),
  presensi_sehari(text, text),
  siswa_tercatat(text, text, text, text[], text[]),
  nilai_siswa(text, text, text, text[]),
  jumlah_nilai(text, text, text, text[]),
  nilai_rapor(text, jsonb, text, text, boolean, text[]),
  arsip_nilai(text, text[]),
  sorotan_nilai(text, text, text, date),
  ringkas_tugas(text, uuid[]),
  jumlah_tugas(text, uuid, text[], text, text),
  tugas_menunggu(text),
  peringkat_tatib(text),
  rekap_sholat(text, text, text, text, text),
  tidak_masuk(text, text),
  katalog_aset(text, text, text, text, text),
  ringkas_aset(text, text, text, text, text)
  to authenticated;
