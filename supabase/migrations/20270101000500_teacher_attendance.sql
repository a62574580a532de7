-- Attendance of the staff, and the device each of them checks in with.

create table absensi_guru (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  username text not null,
  tanggal text not null,
  tahun_ajaran text,
  semester text,
  status text,
  keterangan text,
  jam_masuk timestamptz,
  jam_pulang timestamptz,
  foto_bukti text,
  data_inval jsonb,
  lat_masuk double precision,
  lng_masuk double precision,
  nama_guru text,
  created_at timestamptz not null default now(),
  constraint absensi_guru_sekali_sehari unique (id_sekolah, username, tanggal)
);
create index absensi_guru_tanggal on absensi_guru (id_sekolah, tanggal);
select akses.pasang_hak('absensi_guru', baca => '{piket,pengurus,keuangan}',
  tambah => '{staf}', ubah => '{staf}', milik => 'username');
create policy baca_sendiri on absensi_guru for select to authenticated using (username = (select akses.username()));
create trigger periode_a_tetapkan before insert or update of tanggal, tahun_ajaran, semester on absensi_guru
  for each row when (auth.uid() is not null) execute function layanan.tetapkan_periode();

-- Nobody approves his own leave by storing it as approved; the head's office decides what waits, and changes nothing
-- else. Phones repeat a check-in that they stored while offline: the one thing added to a stored day is the moment of
-- leaving. The rest is dropped in silence, or the phone would try again for ever.
create function akses.jaga_absensi_guru() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hasil public.absensi_guru := old;
begin
  if tg_op = 'INSERT' then
    if (new.status in ('Tepat', 'Telat') or new.status like 'Pending - %') is not true then
      raise exception 'Pengajuan izin baru harus menunggu persetujuan.' using errcode = '42501';
    end if;
    return new;
  end if;
  if old.status like 'Pending%' and new.status in (replace(old.status, 'Pending - ', ''), 'Alpha') and akses.punya('pimpinan') then
    hasil.status := new.status;
  else
    hasil.jam_pulang := coalesce(old.jam_pulang, new.jam_pulang);
  end if;
  return hasil;
end $$;
create trigger jaga_absensi_guru before insert or update on absensi_guru
  for each row when (current_user = 'authenticated') execute function akses.jaga_absensi_guru();

create table absensi_devices (
  username text primary key,
  id_sekolah text not null,
  device_fingerprint text not null
);
-- Strictly the caller's own: an administrator who acts as a teacher must not bind the teacher to the wrong device.
select akses.pasang_hak('absensi_devices');
create policy baca on absensi_devices for select to authenticated using (username = (select akses.username()));
create policy tambah on absensi_devices for insert to authenticated with check (
  (select akses.boleh_tulis()) and username = (select akses.username()) and id_sekolah = (select akses.sekolah())
);
-- For a new phone the school switches the binding off until its owner has checked in with it.
create policy ganti on absensi_devices for update to authenticated using (username = (select akses.username())) with check (
  (select akses.boleh_tulis()) and username = (select akses.username()) and id_sekolah = (select akses.sekolah())
  and (select pengaturan_akademik #> '{absensi,anti_titip_absen}' = 'false' from config where id_sekolah = (select akses.sekolah()))
);

alter table absensi_guru replica identity full;
alter publication supabase_realtime add table absensi_guru;
