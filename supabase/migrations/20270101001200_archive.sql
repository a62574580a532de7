-- Closing a period: what it held is summed up in the students' archives before the daily rows go. After that the
-- archive is the only copy, so nothing here may replace a fuller entry by a poorer one.

create function layanan.rentang_semester(p_tahun_ajaran text, p_semester text, out mulai text, out sampai text)
language sql immutable set search_path = '' as $$
  select
    case p_semester when 'Ganjil' then left(p_tahun_ajaran, 4) || '-07-01' else right(p_tahun_ajaran, 4) || '-01-01' end,
    case p_semester when 'Ganjil' then right(p_tahun_ajaran, 4) || '-01-01' else right(p_tahun_ajaran, 4) || '-07-01' end
$$;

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

-- Lesson rows name their day as DD/MM/YYYY or as YYYY-MM-DD.
create function layanan.hari(tanggal text) returns text
language sql immutable set search_path = '' as $$
  select case when tanggal ~ '^[0-9]{1,2}/[0-9]{1,2}/[0-9]{4}'
    then substring(tanggal from '^[0-9]+/[0-9]+/([0-9]{4})')
      || '-' || lpad(split_part(tanggal, '/', 2), 2, '0') || '-' || lpad(split_part(tanggal, '/', 1), 2, '0')
    else left(tanggal, 10)
  end
$$;

-- Who sat in which class during a period. The running one and those ahead go by today's lists, and so does one from
-- before the school came here, whose marks are entered for today's students. Of an earlier one the archive tells, else
-- the period's own rows; within the running school year nobody is left out because nothing was noted of him yet.
-- Graduates belong to the periods in which they have rows.
create function layanan.anggota_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text default null
) returns table (nis text, kelas text)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  kunci constant text := layanan.kunci_arsip(p_tahun_ajaran, p_semester);
  berjalan record;
  lampau boolean;
begin
  select config.tahun_ajaran, config.semester into berjalan from public.config where id_sekolah = p_id_sekolah;
  lampau := (p_tahun_ajaran, p_semester) < (berjalan.tahun_ajaran, berjalan.semester)
    and exists (select from public.periode_sekolah as periode where periode.id_sekolah = p_id_sekolah
      and periode.tahun_ajaran = p_tahun_ajaran and periode.semester = p_semester);
  return query
    with murid as materialized (
      select siswa.nis, siswa.kelas, layanan.terdaftar(siswa.status) as terdaftar,
        case when lampau then layanan.objek(siswa.arsip_akademik) -> kunci ->> 'kelas' end as arsip
      from public.siswa
      where siswa.id_sekolah = p_id_sekolah
        and (lampau or layanan.terdaftar(siswa.status) or siswa.status in ('Lulus', 'lulus', 'Alumni'))
    ),
    -- Only these can't be told from their own record alone.
    dicari as materialized (
      select murid.nis from murid where case when lampau then murid.arsip is null else not murid.terdaftar end
    ),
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
    anggota as (
      select murid.nis, case
        when not lampau and murid.terdaftar then murid.kelas
        else coalesce(murid.arsip, nilai.kelas,
          (select a.kelas from public.absensi as a
            where a.id_sekolah = p_id_sekolah and a.nis = murid.nis and a.tahun_ajaran = p_tahun_ajaran
              and a.semester = p_semester and a.kelas <> ''
            order by a.created_at desc limit 1),
          case when lampau and murid.terdaftar and p_tahun_ajaran = berjalan.tahun_ajaran then murid.kelas end)
        end as kelas
      from murid left join nilai on nilai.nis = murid.nis
    )
    select anggota.nis, anggota.kelas from anggota where p_kelas is null and anggota.kelas <> '' or anggota.kelas = p_kelas;
end $$;

-- The same as rows of siswa that bear the class of that time; whoever has left since shows it in his status.
create function anggota_kelas(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas text default null)
returns setof siswa
language plpgsql stable security definer set search_path = '' as $$
declare
  baris record;
  murid public.siswa;
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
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

-- Classes with students whose final report card was not printed in the last two months of the semester; mid-term cards
-- are on record too.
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
        and cetak.semester = p_semester
        and cetak.dicetak_pada >= (layanan.rentang_semester(p_tahun_ajaran, p_semester)).sampai::date - 60
    )
    group by anggota.kelas;
end $$;
grant execute on function rapor_belum_cetak(text, text, text) to authenticated;

-- The sums of one period for every student who has rows in it, in the shape of an archive entry. A part without rows
-- is left out.
create function layanan.ringkas_periode(p_id_sekolah text, p_tahun_ajaran text, p_semester text)
returns table (nis text, entri jsonb)
language sql stable set search_path = '' as $$
  with mapel as (
    select nis, mapel, avg(skor) as rata_rata, sum(skor) as total, count(skor) as dinilai, count(*) as jumlah_tugas,
      max(created_at) as terakhir, (array_agg(kelas order by created_at desc) filter (where kelas <> ''))[1] as kelas
    from public.nilai
    where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
    group by nis, mapel
  ),
  -- Transcript and ranking read the means of the subjects once the marks are gone; marks that come later join them by
  -- their number.
  nilai as (
    select nis, round(sum(total) / nullif(sum(dinilai), 0), 2) as rata_rata, sum(jumlah_tugas) as jumlah_tugas,
      coalesce(jsonb_object_agg(mapel, round(rata_rata, 2)) filter (where mapel <> '' and dinilai > 0), '{}') as detail_mapel,
      coalesce(jsonb_object_agg(mapel, dinilai) filter (where mapel <> '' and dinilai > 0), '{}') as jumlah_mapel,
      (array_agg(kelas order by terakhir desc) filter (where kelas <> ''))[1] as kelas
    from mapel
    group by nis
  ),
  -- A day counts once, as on the report card: present in any lesson, else sick before leave before absent.
  pelajaran as (
    select nis, tanggal, max(kelas) as kelas,
      bool_or(lower(btrim(status)) in ('hadir', 'h', 'terlambat', 'telat', 't')) as hadir,
      bool_or(lower(btrim(status)) in ('sakit', 's')) as sakit,
      bool_or(lower(btrim(status)) in ('izin', 'i')) as izin,
      bool_or(lower(btrim(status)) in ('alpha', 'alpa', 'a', 'tanpa keterangan')) as alpha
    from public.absensi
    where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
    group by nis, tanggal
  ),
  hari as (
    select nis, layanan.hari(tanggal) as hari, max(kelas) as kelas,
      bool_or(hadir) as hadir, bool_or(sakit) as sakit, bool_or(izin) as izin, bool_or(alpha) as alpha
    from pelajaran
    group by nis, layanan.hari(tanggal)
  ),
  absensi as (
    select nis,
      count(*) filter (where hadir) as hadir,
      count(*) filter (where sakit and hadir is not true) as sakit,
      count(*) filter (where izin and (hadir or sakit) is not true) as izin,
      count(*) filter (where alpha and (hadir or sakit or izin) is not true) as alpha,
      (array_agg(kelas order by hari desc) filter (where kelas <> ''))[1] as kelas
    from hari
    group by nis
  ),
  disiplin as (
    select nis, sum(poin) as total_poin, sum(jumlah) as jumlah_kasus
    from (
      select nis, layanan.beban_tatib(tipe, poin order by created_at, id) as poin,
        count(*) filter (where coalesce(tipe, 'pelanggaran') not in ('penghargaan', 'restitusi')) as jumlah
      from public.pelanggaran
      where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      group by nis
      union all
      select nis, 5 * count(*), count(*) from public.keterlambatan
      where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      group by nis
    ) as kasus
    where jumlah > 0
    group by nis
  ),
  ibadah as (
    select nis, sum(setoran) as jumlah_setoran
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
    'kelas', coalesce(absensi.kelas, nilai.kelas, siswa.kelas),
    'ringkasan_nilai', case when nilai.nis is not null
      then jsonb_build_object('rata_rata', coalesce(nilai.rata_rata, 0), 'jumlah_tugas', nilai.jumlah_tugas,
        'detail_mapel', nilai.detail_mapel, 'jumlah_mapel', nilai.jumlah_mapel) end,
    'absensi', case when absensi.nis is not null
      then jsonb_build_object('hadir', absensi.hadir, 'sakit', absensi.sakit, 'izin', absensi.izin, 'alpha', absensi.alpha) end,
    'kedisiplinan', case when disiplin.nis is not null
      then jsonb_build_object('total_poin', disiplin.total_poin, 'jumlah_kasus', disiplin.jumlah_kasus) end,
    'ibadah', case when ibadah.nis is not null then jsonb_build_object('jumlah_setoran', ibadah.jumlah_setoran) end
  ))
  from public.siswa
  left join nilai on nilai.nis = siswa.nis
  left join absensi on absensi.nis = siswa.nis
  left join disiplin on disiplin.nis = siswa.nis
  left join ibadah on ibadah.nis = siswa.nis
  where siswa.id_sekolah = p_id_sekolah
    and coalesce(nilai.nis, absensi.nis, disiplin.nis, ibadah.nis) is not null
$$;

-- Takes the rows of a period away and gives their sums, {nis: entry}, and how many there were, {table: rows}. A single
-- statement: what others write meanwhile is neither counted nor deleted, and no school waits for another's closing.
--   p_nis    students with a place for the sums; the rows of all others stay
--   p_semua  also journals and permits, which leave no sums
create function layanan.kosongkan_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_nis text[], p_semua boolean,
  out ringkasan jsonb, out terhapus jsonb
)
language sql volatile set search_path = '' as $$
  with siswa as materialized (select unnest(p_nis) as nis),
  rentang as materialized (select * from layanan.rentang_semester(p_tahun_ajaran, p_semester)),
  nilai as (
    delete from public.nilai where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      and nis in (select nis from siswa) returning 1
  ),
  absensi as (
    delete from public.absensi where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester
      and nis in (select nis from siswa) returning 1
  ),
  pelanggaran as (
    delete from public.pelanggaran where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester and nis in (select nis from siswa) returning 1
  ),
  keterlambatan as (
    delete from public.keterlambatan where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester and nis in (select nis from siswa) returning 1
  ),
  log_sholat as (
    delete from public.log_sholat using rentang where id_sekolah = p_id_sekolah and tanggal >= mulai and tanggal < sampai
      and nis in (select nis from siswa) returning 1
  ),
  setoran_hafalan as (
    -- The newest verses of each student say where to go on.
    delete from public.setoran_hafalan as lama using rentang where id_sekolah = p_id_sekolah and tanggal >= mulai
      and tanggal < sampai and nis in (select nis from siswa)
      and (jenis_setoran is distinct from 'Hafalan Baru' or exists (
        select from public.setoran_hafalan as baru where baru.id_sekolah = p_id_sekolah and baru.nis = lama.nis
          and baru.jenis_setoran = 'Hafalan Baru'
          and (baru.tanggal, baru.created_at, baru.id) > (lama.tanggal, lama.created_at, lama.id)))
      returning 1
  ),
  jurnal_akademik as (
    delete from public.jurnal_akademik where p_semua and id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
      and semester = p_semester returning 1
  ),
  izin_siswa as (
    delete from public.izin_siswa using rentang where p_semua and id_sekolah = p_id_sekolah and tanggal >= mulai
      and tanggal < sampai and nis in (select nis from siswa) returning 1
  )
  select
    (select jsonb_object_agg(nis, entri) from layanan.ringkas_periode(p_id_sekolah, p_tahun_ajaran, p_semester)),
    jsonb_build_object(
      'nilai', (select count(*) from nilai),
      'absensi', (select count(*) from absensi),
      'jurnal_akademik', (select count(*) from jurnal_akademik),
      'izin_siswa', (select count(*) from izin_siswa),
      'pelanggaran', (select count(*) from pelanggaran),
      'keterlambatan', (select count(*) from keterlambatan),
      'log_sholat', (select count(*) from log_sholat),
      'setoran_hafalan', (select count(*) from setoran_hafalan)
    )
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
begin
  foreach bagian in array '{absensi,kedisiplinan,ibadah}'::text[] loop
    if susulan ? bagian then
      hasil := hasil || jsonb_build_object(bagian, layanan.jumlahkan(lama -> bagian, susulan -> bagian));
    end if;
  end loop;
  if nilai_susulan = '{}' then
    return hasil;
  end if;
  select coalesce(jsonb_object_agg(nama, rata_rata), '{}') into mapel
  from (
    select nama, round(sum(nilai * banyak) / sum(banyak), 2) as rata_rata
    from (
      select nama, isi::numeric as nilai, coalesce((nilai_lama #>> array['jumlah_mapel', nama])::numeric, biasa) as banyak
      from jsonb_each_text(mapel_lama) as lama (nama, isi)
      union all
      select nama, isi::numeric, coalesce((nilai_susulan #>> array['jumlah_mapel', nama])::numeric, 1)
      from jsonb_each_text(layanan.objek(nilai_susulan -> 'detail_mapel')) as baru (nama, isi)
    ) as semua
    group by nama
  ) as gabungan;
  return jsonb_set(hasil, '{ringkasan_nilai}', layanan.objek(hasil -> 'ringkasan_nilai') || jsonb_build_object(
    'detail_mapel', mapel,
    'jumlah_mapel', layanan.jumlahkan(nilai_lama -> 'jumlah_mapel', nilai_susulan -> 'jumlah_mapel'),
    'jumlah_tugas', coalesce((nilai_lama ->> 'jumlah_tugas')::numeric, 0) + coalesce((nilai_susulan ->> 'jumlah_tugas')::numeric, 0),
    'rata_rata', coalesce((select round(avg(isi::numeric), 2) from jsonb_each_text(mapel) as isi (nama, isi)), 0)));
end $$;

create function layanan.catat_tutup(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_bersih boolean) returns void
language sql volatile set search_path = '' as $$
  insert into public.periode_sekolah as ada (id_sekolah, tahun_ajaran, semester, ditutup_pada, dibersihkan_pada)
  values (p_id_sekolah, p_tahun_ajaran, p_semester, now(), case when p_bersih then now() end)
  on conflict (id_sekolah, tahun_ajaran, semester) do update
  set ditutup_pada = now(), dibersihkan_pada = coalesce(excluded.dibersihkan_pada, ada.dibersihkan_pada)
$$;

-- A large school has near a million lesson rows in a period, more than the eight seconds of a usual request allow.
create function archive_academic_data_and_wipe(p_id_sekolah text, p_tahun_ajaran text, p_semester text) returns void
language plpgsql security definer set search_path = '' set statement_timeout = '5min' as $$
declare
  kunci constant text := layanan.kunci_arsip(p_tahun_ajaran, p_semester);
  periode record;
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan');
  perform akses.tuntut_tulis();
  perform layanan.tuntut_periode(p_tahun_ajaran, p_semester);
  perform pg_advisory_xact_lock(layanan.kunci_periode(p_id_sekolah, p_tahun_ajaran, p_semester));
  select * into periode from layanan.kosongkan_periode(p_id_sekolah, p_tahun_ajaran, p_semester,
    array(select nis from public.siswa where id_sekolah = p_id_sekolah), false);
  update public.siswa
  set arsip_akademik = layanan.objek(arsip_akademik) || jsonb_build_object(kunci, case
    when layanan.objek(arsip_akademik) -> kunci ? 'dibersihkan_pada'
      then layanan.tambah_entri(layanan.objek(arsip_akademik) -> kunci, ringkasan.entri)
    -- Marks that were bundled before are the final ones; days and points have gone on since.
    else layanan.tumpuk_entri(
      layanan.tumpuk_entri(
        '{"ringkasan_nilai": {"rata_rata": 0, "jumlah_tugas": 0}, "absensi": {"hadir": 0, "sakit": 0, "izin": 0, "alpha": 0},
          "kedisiplinan": {"total_poin": 0, "jumlah_kasus": 0}, "ibadah": {"jumlah_setoran": 0}}',
        layanan.objek(layanan.objek(arsip_akademik) -> kunci)
      ),
      case when layanan.objek(arsip_akademik) -> kunci ? 'ringkasan_nilai' then ringkasan.entri - 'ringkasan_nilai'
        else ringkasan.entri end
    ) end || jsonb_build_object('dibersihkan_pada', now()))
  from jsonb_each(periode.ringkasan) as ringkasan (nis, entri)
  where siswa.id_sekolah = p_id_sekolah and siswa.nis = ringkasan.nis;
  perform layanan.catat_tutup(p_id_sekolah, p_tahun_ajaran, p_semester, true);
end $$;
grant execute on function archive_academic_data_and_wipe(text, text, text) to authenticated;

-- One student's archive with the entry of a closed period in it. "ringkasan" comes from ringkas_periode, "entri" holds
-- the final marks. A period may be bundled again and again while its rows are there; the hand-over note and the
-- subjects made good since the last time outlive it. "terhapus" tells that the rows have gone just now.
create function layanan.bundel_arsip(arsip jsonb, kunci text, ringkasan jsonb, entri jsonb, terhapus boolean) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  lama constant jsonb := layanan.objek(arsip -> kunci);
  draf constant jsonb := layanan.objek(arsip -> '__estafet_draft');
  mapel_lama constant jsonb := layanan.objek(lama #> '{ringkasan_nilai,detail_mapel}');
  mapel_baru constant jsonb := layanan.objek(entri #> '{ringkasan_nilai,detail_mapel}');
  mapel jsonb := mapel_baru;
  belum_kkm jsonb;
  hasil jsonb;
begin
  if lama ? 'dibersihkan_pada' and terhapus then
    hasil := layanan.tambah_entri(lama, layanan.tumpuk_entri(ringkasan, entri));
    mapel := mapel_baru;
  elsif lama ? 'dibersihkan_pada' or (mapel_baru = '{}' and mapel_lama <> '{}') then
    -- The rows behind the stored entry are gone: it stands, and lacks at most what it never had.
    hasil := layanan.tumpuk_entri(layanan.tumpuk_entri(ringkasan, entri), lama);
    mapel := mapel_baru || mapel_lama;
  else
    hasil := layanan.tumpuk_entri(layanan.tumpuk_entri(lama, ringkasan), entri);
    if lama ? 'sumber_arsip' then
      mapel := mapel_lama || mapel_baru;
    end if;
    select jsonb_agg(baru.item || coalesce((
      select jsonb_build_object('tuntas_susulan', tercatat.item -> 'tuntas_susulan')
      from jsonb_array_elements(case jsonb_typeof(lama #> '{ringkasan_nilai,belum_kkm}')
        when 'array' then lama #> '{ringkasan_nilai,belum_kkm}' end) as tercatat (item)
      where tercatat.item -> 'mapel' = baru.item -> 'mapel' and tercatat.item ? 'tuntas_susulan'
      limit 1
    ), '{}') order by urut) into belum_kkm
    from jsonb_array_elements(entri #> '{ringkasan_nilai,belum_kkm}') with ordinality as baru (item, urut);
    if belum_kkm is not null then
      hasil := jsonb_set(hasil, '{ringkasan_nilai,belum_kkm}', belum_kkm);
    end if;
  end if;
  if mapel <> mapel_baru and mapel <> mapel_lama then
    hasil := jsonb_set(hasil, '{ringkasan_nilai,rata_rata}', (
      select to_jsonb(round(avg(nilai::numeric), 2)) from jsonb_each_text(mapel) as isi (nama, nilai)
    ));
  end if;
  if mapel <> '{}' and not (lama ? 'dibersihkan_pada' and terhapus) then
    hasil := jsonb_set(hasil, '{ringkasan_nilai,detail_mapel}', mapel);
  end if;
  if draf <> '{}' then
    hasil := hasil || jsonb_build_object('estafet_wali', layanan.objek(hasil -> 'estafet_wali') || jsonb_build_object(
      'wali_pengirim', draf -> 'wali_pengirim', 'catatan_serah_terima', draf -> 'catatan_serah_terima'));
  end if;
  return (arsip - '__estafet_draft') || jsonb_build_object(kunci, hasil);
end $$;

-- Stores the entries of a closed period, {nis: {kelas, wali_kelas, dibundel_pada, ringkasan_nilai, estafet_wali}}, and
-- with p_hapus_harian deletes its daily rows, all or nothing. For server functions, which judge their caller first.
create function layanan.simpan_bundel(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_entri jsonb, p_hapus_harian boolean
) returns jsonb
language plpgsql volatile set search_path = '' as $$
declare
  kunci constant text := layanan.kunci_arsip(p_tahun_ajaran, p_semester);
  ringkasan jsonb;
  terhapus jsonb := '{}';
  tersimpan bigint;
begin
  perform layanan.tuntut_periode(p_tahun_ajaran, p_semester);
  if p_hapus_harian then
    select * into ringkasan, terhapus from layanan.kosongkan_periode(p_id_sekolah, p_tahun_ajaran, p_semester,
      array(select nis from public.siswa where id_sekolah = p_id_sekolah and (p_entri ? nis or arsip_akademik ? kunci)), true);
  else
    select jsonb_object_agg(nis, entri) into ringkasan
    from layanan.ringkas_periode(p_id_sekolah, p_tahun_ajaran, p_semester);
  end if;
  update public.siswa
  set arsip_akademik = layanan.bundel_arsip(
    layanan.objek(arsip_akademik), kunci, coalesce(ringkasan -> bundel.nis, '{}'), bundel.entri, p_hapus_harian)
  from jsonb_each(p_entri) as bundel (nis, entri)
  where siswa.id_sekolah = p_id_sekolah and siswa.nis = bundel.nis;
  get diagnostics tersimpan = row_count;
  if tersimpan = 0 then
    raise exception 'Tidak ada siswa aktif yang terdeteksi. Proses dibatalkan otomatis demi keamanan data.';
  end if;
  if p_hapus_harian then
    update public.siswa
    set arsip_akademik = jsonb_set(arsip_akademik, array[kunci, 'dibersihkan_pada'], to_jsonb(now()))
    where id_sekolah = p_id_sekolah and arsip_akademik ? kunci;
  end if;
  perform layanan.catat_tutup(p_id_sekolah, p_tahun_ajaran, p_semester, p_hapus_harian);
  return jsonb_build_object(
    'bundled_students', tersimpan,
    'deleted_rows', terhapus || jsonb_build_object('total', (
      select coalesce(sum(jumlah::bigint), 0) from jsonb_each_text(terhapus) as isi (tabel, jumlah)
    ))
  );
end $$;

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

-- Whole periods from an import, {nis, hapus: [old keys], periode: {key: entry}}. All others stay: another screen may be
-- writing them. Gives the students that were found.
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
      from jsonb_to_recordset(p_baris) as baris (nis text, hapus text[], periode jsonb)
      where siswa.id_sekolah = p_id_sekolah and siswa.nis = baris.nis
      returning siswa.nis
    )
    select tersimpan.nis from tersimpan order by 1;
end $$;
grant execute on function simpan_arsip_periode(text, jsonb) to authenticated;
