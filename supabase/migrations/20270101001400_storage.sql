-- File buckets. Everybody may read a file whose address they know; writing goes by the path.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('foto_siswa', 'foto_siswa', true, 5242880, '{image/jpeg}'),
  -- Some devices name no type for a Word or Excel file.
  ('izin_bukti', 'izin_bukti', true, 10485760, array[
    'image/jpeg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif', 'application/pdf',
    'application/msword', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    'application/vnd.ms-excel', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    'application/octet-stream'
  ]),
  ('bukti_pelanggaran', 'bukti_pelanggaran', true, 5242880, '{image/jpeg}'),
  ('berkas_surat', 'berkas_surat', true, null, array[
    'application/pdf', 'image/jpeg', 'image/png', 'image/webp', 'image/gif', 'application/octet-stream',
    'application/msword', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'
  ]),
  ('inventaris-aset', 'inventaris-aset', true, 5242880, '{image/png,image/jpeg,image/webp,image/gif}'),
  ('bukti_transaksi', 'bukti_transaksi', true, 5242880, '{image/webp,image/jpeg}'),
  ('app-updates', 'app-updates', true, null, null)
on conflict do nothing;

-- The caller may write this file, overwrite it ("timpa") or remove it ("hapus"). A path that no line names is closed;
-- the packages in app-updates, which every phone installs, are the operator's alone.
create function akses.boleh_berkas(p_bucket text, p_nama text, p_tindakan text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  sekolah constant text := akses.sekolah();
begin
  return akses.boleh_tulis() and p_nama !~ '(^|/)\.\.(/|$)' and exists (
    select from (values
      ('foto_siswa', 'foto_', '{pimpinan,kantor}'::text[], '{tulis,timpa}'::text[]),
      ('izin_bukti', '<sekolah>_', '{staf}', '{tulis}'),
      ('izin_bukti', 'inval_<sekolah>_', '{staf}', '{tulis}'),
      ('bukti_pelanggaran', '<sekolah>_', '{kesiswaan}', '{tulis,timpa}'),
      ('berkas_surat', '<sekolah>/surat_keluar/', '{kantor}', '{tulis,timpa}'),
      ('berkas_surat', '<sekolah>/lampiran/', '{kantor}', '{tulis,timpa}'),
      ('berkas_surat', 'templates/<sekolah>/', '{kantor}', '{tulis,timpa,hapus}'),
      ('inventaris-aset', '<sekolah>_', '{sarpras}', '{tulis}'),
      ('inventaris-aset', 'kerusakan/<sekolah>/', '{staf}', '{tulis}'),
      ('inventaris-aset', 'kerusakan_proses/<sekolah>/', '{sarpras}', '{tulis}'),
      ('bukti_transaksi', '<sekolah>/', '{keuangan}', '{tulis,timpa,hapus}')
    ) as aturan (bucket, awalan, kelompok, tindakan)
    where bucket = p_bucket and p_tindakan = any (tindakan) and akses.punya(variadic kelompok)
      and (starts_with(p_nama, replace(awalan, '<sekolah>', sekolah))
        or akses.semua_sekolah() and p_nama like replace(awalan, '<sekolah>', '%') || '%')
  );
end $$;
grant execute on function akses.boleh_berkas(text, text, text) to authenticated, service_role;

create policy tulis_berkas on storage.objects for insert to authenticated
  with check (akses.boleh_berkas(bucket_id, name, 'tulis'));
-- Names outside a school's own folder are guarded by the uploader, who alone may send the same file again.
create policy timpa_berkas on storage.objects for update to authenticated
  using (akses.boleh_berkas(bucket_id, name, 'timpa') and (name like '%/%' or owner_id = (select auth.uid())::text));
-- The photo of a receipt stays as long as the cash book names it.
create function akses.nota_dibukukan(p_nama text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select foto_nota from public.log_pengeluaran
    where id_sekolah = split_part(p_nama, '/', 1) and right(foto_nota, length(p_nama)) = p_nama
    union all
    select foto_bukti from public.log_pemasukan_luar
    where id_sekolah = split_part(p_nama, '/', 1) and right(foto_bukti, length(p_nama)) = p_nama
  )
$$;
grant execute on function akses.nota_dibukukan(text) to authenticated;
create policy hapus_berkas on storage.objects for delete to authenticated
  using (akses.boleh_berkas(bucket_id, name, 'hapus') and (bucket_id <> 'bukti_transaksi' or not akses.nota_dibukukan(name)));
-- Overwriting and removing must see the old file.
create policy lihat_berkas on storage.objects for select to authenticated
  using (akses.boleh_berkas(bucket_id, name, 'timpa') and (name like '%/%' or owner_id = (select auth.uid())::text));
