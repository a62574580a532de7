-- Since when a student has been in a class, and when he was away. Whoever looks back goes by this, not by today's lists.

create table layanan.riwayat_siswa (
  id_siswa uuid not null references siswa on delete cascade,
  -- The first line is of the day on which he was entered: where he was before, it doesn't tell.
  sejak date not null,
  -- Null while he is away.
  kelas text,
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

create function layanan.catat_riwayat_siswa() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hari_ini constant date := (now() at time zone 'Asia/Jakarta')::date;
  kelas_baru constant text := case when layanan.terdaftar(new.status) then coalesce(new.kelas, '') end;
  mulai date := hari_ini;
begin
  if kelas_baru is null then
    -- The office hears of a leaving some days late, and enters its day. That of an earlier one may still stand there.
    if tg_op = 'INSERT' or new.tgl_mutasi is distinct from old.tgl_mutasi then
      mulai := least(layanan.baca_hari(new.tgl_mutasi), hari_ini);
      delete from layanan.riwayat_siswa as keliru where id_siswa = new.id and kelas is null and not exists (
        select from layanan.riwayat_siswa where id_siswa = new.id and sejak > keliru.sejak);
    elsif not layanan.terdaftar(old.status) then
      return null;
    end if;
  end if;
  delete from layanan.riwayat_siswa where id_siswa = new.id and sejak >= mulai;
  insert into layanan.riwayat_siswa (id_siswa, sejak, kelas)
  select new.id, mulai, kelas_baru
  where not exists (
    select from (select kelas from layanan.riwayat_siswa where id_siswa = new.id order by sejak desc limit 1) as terakhir
    where terakhir.kelas is not distinct from kelas_baru);
  return null;
end $$;
create trigger catat_riwayat_awal after insert on siswa for each row execute function layanan.catat_riwayat_siswa();
create trigger catat_riwayat after update of kelas, status, tgl_mutasi on siswa for each row
  when ((old.kelas, old.status, old.tgl_mutasi) is distinct from (new.kelas, new.status, new.tgl_mutasi))
  execute function layanan.catat_riwayat_siswa();

-- The class of each student on a day; null for who was away, and nobody who wasn't entered yet.
create function layanan.kelas_pada(p_id_sekolah text, p_hari date) returns table (nis text, kelas text)
language sql stable set search_path = '' as $$
  select siswa.nis, dulu.kelas
  from public.siswa cross join lateral (
    select kelas from layanan.riwayat_siswa where id_siswa = siswa.id and sejak <= p_hari order by sejak desc limit 1
  ) as dulu
  where siswa.id_sekolah = p_id_sekolah
$$;
