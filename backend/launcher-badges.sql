-- The service that counts what waits behind the launcher's cards is no part of this project.
create or replace function backend.count_badges() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  merge into public.notifikasi_modul as badge
  using (
    select config.id_sekolah, hitung.*
    from public.config cross join lateral (values
      ('command-center', 'kepala_sekolah', (
        select count(*) from public.absensi_guru as izin
        where izin.id_sekolah = config.id_sekolah and izin.tahun_ajaran = config.tahun_ajaran
          and izin.semester = config.semester and izin.status like 'Pending%')),
      ('inventaris', 'sarpras', (
        select count(*) from public.inventaris_laporan_kerusakan as laporan
        where laporan.id_sekolah = config.id_sekolah and laporan.status = 'pending')),
      ('keuangan', 'admin_keuangan', (
        select count(*) from public.qris_mandiri_invoices as tagihan
        where tagihan.id_sekolah = config.id_sekolah and tagihan.status = 'waiting_verification'))
    ) as hitung(modul, peran, jumlah)
  ) as baru
  on badge.id_sekolah = baru.id_sekolah and badge.modul_id = baru.modul and badge.role_target = baru.peran
  when matched and badge.jumlah <> baru.jumlah then update set jumlah = baru.jumlah
  when not matched and baru.jumlah > 0 then
    insert (id_sekolah, modul_id, role_target, jumlah) values (baru.id_sekolah, baru.modul, baru.peran, baru.jumlah);
  return null;
end $$;

create or replace trigger count_badges after insert or update or delete on public.absensi_guru
  for each statement execute function backend.count_badges();
create or replace trigger count_badges after insert or update or delete on public.inventaris_laporan_kerusakan
  for each statement execute function backend.count_badges();
create or replace trigger count_badges after insert or update or delete on public.qris_mandiri_invoices
  for each statement execute function backend.count_badges();

-- Counts what the sample schools began with: their rows are written without triggers.
update public.absensi_guru set status = status where false;
