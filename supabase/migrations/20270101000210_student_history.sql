-- Since when a student has been in a class, and when he was away. Whoever looks back goes by this, not by today's lists.

create table layanan.riwayat_siswa (
  id_siswa uuid not null references siswa on delete cascade,
  -- The first line is of the day on which he was entered: where he was before, it doesn't tell.
  sejak date not null,
  -- Null while he is away.
  kelas text,
  -- On leaving: when he had come, as the office knew it. Whoever comes back gets another day of entry.
  masuk date,
  -- On leaving, too: when the office entered it, and the lines that it has replaced.
  dicatat date,
  diganti jsonb,
  primary key (id_siswa, sejak)
);
grant select on layanan.riwayat_siswa to service_role;

create function layanan.baca_hari(tanggal text) returns date
language plpgsql immutable set search_path = '' as $$
begin
  return nullif(layanan.hari(tanggal), '')::date;
exception when others then
  return null;
end $$;
grant execute on function layanan.baca_hari(text) to service_role;

create function layanan.catat_riwayat_siswa() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hari_ini constant date := (now() at time zone 'Asia/Jakarta')::date;
  kelas_baru constant text := case when layanan.terdaftar(new.status) then coalesce(new.kelas, '') end;
  mulai date := hari_ini;
  keliru layanan.riwayat_siswa;
  hilang jsonb;
begin
  if kelas_baru is null then
    -- The office hears of a leaving some days late, and enters its day. That of an earlier one may still stand there.
    if tg_op = 'INSERT' or new.tgl_mutasi is distinct from old.tgl_mutasi then
      mulai := least(layanan.baca_hari(new.tgl_mutasi), hari_ini);
    elsif not layanan.terdaftar(old.status) then
      return null;
    end if;
  end if;
  -- The wrong child, or the wrong day: whoever is taken back on the day on which his leaving was entered was never away.
  if tg_op = 'UPDATE' and not layanan.terdaftar(old.status) then
    delete from layanan.riwayat_siswa as satu
    where id_siswa = new.id and kelas is null and (kelas_baru is null or dicatat = hari_ini) and not exists (
      select from layanan.riwayat_siswa where id_siswa = new.id and sejak > satu.sejak)
    returning satu.* into keliru;
    insert into layanan.riwayat_siswa select * from jsonb_populate_recordset(null::layanan.riwayat_siswa, keliru.diganti);
  end if;
  with dihapus as (delete from layanan.riwayat_siswa where id_siswa = new.id and sejak >= mulai returning *)
  select jsonb_agg(dihapus) into hilang from dihapus;
  insert into layanan.riwayat_siswa (id_siswa, sejak, kelas, masuk, dicatat, diganti)
  select new.id, mulai, kelas_baru, case when kelas_baru is null then layanan.baca_hari(new.tgl_masuk) end,
    case when kelas_baru is not null then null when layanan.terdaftar(old.status) then hari_ini else keliru.dicatat end,
    case when kelas_baru is null then hilang end
  where not exists (
    select from (select kelas from layanan.riwayat_siswa where id_siswa = new.id order by sejak desc limit 1) as terakhir
    where terakhir.kelas is not distinct from kelas_baru);
  return null;
end $$;
create trigger catat_riwayat_awal after insert on siswa for each row execute function layanan.catat_riwayat_siswa();
create trigger catat_riwayat after update of kelas, status, tgl_mutasi on siswa for each row
  when ((old.kelas, old.status, old.tgl_mutasi) is distinct from (new.kelas, new.status, new.tgl_mutasi))
  execute function layanan.catat_riwayat_siswa();

-- When each student was at the school, days of coming and leaving included. What was before the first line only the day of
-- entry tells; without one he has always been there, unless he came from another school.
create function layanan.masa_siswa(p_id_sekolah text) returns table (nis text, masa datemultirange)
language sql stable set search_path = '' as $$
  with baris as (
    select siswa.nis, status, tgl_masuk, tgl_mutasi, coalesce(sekolah_asal, '') ~ '\w' as pindahan, riwayat.*,
      count(*) filter (where riwayat.kelas is null)
      over (partition by siswa.id order by sejak rows between unbounded preceding and 1 preceding) as ke
    from public.siswa left join layanan.riwayat_siswa as riwayat on id_siswa = siswa.id
    where id_sekolah = p_id_sekolah
  ),
  -- One row for each time between coming and leaving.
  babak as (
    select baris.nis, ke, pindahan, status ~* 'lulus|alumni' as lulus, min(sejak) filter (where kelas is not null) as datang,
      max(sejak) filter (where kelas is null) as pergi, max(masuk) as masuk,
      layanan.baca_hari(tgl_masuk) as masuk_terakhir, layanan.baca_hari(tgl_mutasi) as keluar
    from baris
    group by baris.nis, ke, pindahan, status, tgl_masuk, tgl_mutasi
  ),
  berurutan as (
    select babak.nis, datang, pindahan, lag(pergi) over urutan as sebelumnya,
      case when lead(ke) over urutan is null then masuk_terakhir else masuk end as masuk,
      case when datang is null and keluar is null
        -- Entered as gone, without a day: before that school year.
        then (date_trunc('year', pergi - interval '6 months') + interval '6 months -1 day')::date
        -- Graduates finish their school year, whether the office marks them before its end or after.
        when lulus and lead(ke) over urutan is null then make_date(extract(year from pergi)::integer, 6, 30)
        else pergi end as pergi
    from babak
    window urutan as (partition by babak.nis order by ke)
  ),
  masa as (
    select berurutan.nis, pergi, case
      when masuk > pergi or masuk <= sebelumnya then datang
      when sebelumnya is null and not pindahan then masuk
      else coalesce(masuk, datang) end as awal
    from berurutan
  )
  select masa.nis, coalesce(range_agg(daterange(awal, pergi, '[]')) filter (where (awal > pergi) is not true), '{}')
  from masa
  group by masa.nis
$$;

-- Who wasn't at the school on all of these days, and the times in which he was: "2025-07-14/2026-01-09", both ends included.
-- Of the others nobody needs to ask.
create function masa_siswa(p_id_sekolah text, p_mulai date default null, p_sampai date default null)
returns table (nis text, masa text[])
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select catatan.nis, array(
      select coalesce(lower(babak)::text, '0000-01-01') || '/' || coalesce((upper(babak) - 1)::text, '9999-12-31')
      from unnest(catatan.masa) as babak
    )
    from layanan.masa_siswa(p_id_sekolah) as catatan
    where not catatan.masa @> daterange(p_mulai, p_sampai, '[]')
    order by catatan.nis;
end $$;
grant execute on function masa_siswa(text, date, date) to authenticated;
