-- The parents' portal, which makes one sign-off per enrolled student for new homework, is no part of this project.
create or replace function backend.ask_parents() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.tugas_konfirmasi_ortu (id_sekolah, tugas_id, siswa_nis)
  select new.id_sekolah, new.id, s.nis from public.siswa s
  where s.id_sekolah = new.id_sekolah and s.kelas = new.kelas_id and layanan.terdaftar(s.status)
  on conflict do nothing;
  return null;
end $$;

create or replace trigger ask_parents after insert on public.tugas_pr
  for each row execute function backend.ask_parents();
