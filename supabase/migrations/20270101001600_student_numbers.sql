-- Students' numbers. A number is the key of everything that is stored about a student, in all books.

-- The columns that hold one. They are looked up, so that a table of a later migration isn't forgotten.
create function layanan.kolom_nis() returns table (tabel regclass, kolom name)
language sql stable set search_path = '' as $$
  select tabel.oid::regclass, kolom.attname
  from pg_catalog.pg_attribute as kolom join pg_catalog.pg_class as tabel on tabel.oid = kolom.attrelid
  where tabel.relkind = 'r' and tabel.relnamespace in ('public'::regnamespace, 'layanan'::regnamespace)
    and kolom.attname in ('nis', 'nis_siswa', 'siswa_nis', 'siswa_id') and kolom.atttypid = 'text'::regtype
  order by tabel.relname = 'siswa' desc, tabel.relname
$$;

-- What each former number has become: open pages and waiting devices go on using it.
create table layanan.nis_lama (
  id_sekolah text not null,
  lama text not null,
  baru text not null,
  primary key (id_sekolah, lama)
);

-- A number that goes to another child takes no login along: its owner would sign in as that child. He needs one under his
-- present number.
create function layanan.lepas_login_bekas() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  with dihapus as (
    delete from public.akun
    where id_sekolah = old.id_sekolah and username = old.lama and akses.kata_peran(role) = '{siswa}'
      and exists (select from public.siswa where id_sekolah = old.id_sekolah and nis = old.baru)
    returning auth_id
  )
  delete from auth.users where id in (select auth_id from dihapus);
  return null;
end $$;
create trigger lepas_login_bekas after delete on layanan.nis_lama for each row execute function layanan.lepas_login_bekas();

create function layanan.nis_sekarang(p_id_sekolah text, p_nis text) returns text
language sql stable set search_path = '' as $$
  select coalesce((select baru from layanan.nis_lama where id_sekolah = p_id_sekolah and lama = p_nis), p_nis)
$$;

create function ganti_nis(p_id_sekolah text, p_lama text, p_baru text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  tempat record;
  terpakai boolean;
begin
  perform akses.tuntut(p_id_sekolah, 'kantor');
  perform akses.tuntut_tulis();
  if btrim(coalesce(p_baru, '')) = '' then
    raise exception 'NIS baru harus diisi.';
  end if;
  if p_baru = p_lama then
    return;
  end if;
  -- What is posted or written at this moment would otherwise stay under the old number.
  perform layanan.kunci_keuangan(p_id_sekolah, nomor) from (select unnest(array[p_lama, p_baru]) as nomor order by 1) as nis;
  perform pg_advisory_xact_lock(hashtextextended('nis/' || p_id_sekolah, 0));
  perform from public.siswa where id_sekolah = p_id_sekolah and nis = p_lama for update;
  if not found then
    raise exception 'Siswa dengan NIS % tidak ditemukan.', p_lama;
  end if;
  for tempat in select * from layanan.kolom_nis() loop
    execute format('select exists (select from %s where id_sekolah = $1 and %I = $2)', tempat.tabel, tempat.kolom)
      into terpakai using p_id_sekolah, p_baru;
    if terpakai then
      raise exception 'NIS % sudah dipakai. Data siswa lain akan tercampur.', p_baru;
    end if;
    execute format('update %s set %I = $1 where id_sekolah = $2 and %I = $3', tempat.tabel, tempat.kolom, tempat.kolom)
      using p_baru, p_id_sekolah, p_lama;
  end loop;
  update public.inventaris_peminjaman set id_peminjam = p_baru
  where id_sekolah = p_id_sekolah and role_peminjam = 'siswa' and id_peminjam = p_lama;
  -- What the family was told, and what waits for it, stays the same news: a correction finds it by its name.
  update layanan.notifikasi_keluar
  set penerima = jsonb_set(penerima, '{nis}', to_jsonb(p_baru)),
    id = case when strpos(id || ':', ':' || p_lama || ':') = 0 then id
      else overlay(id placing p_baru from strpos(id || ':', ':' || p_lama || ':') + 1 for length(p_lama)) end
  where id_sekolah = p_id_sekolah and penerima ->> 'nis' = p_lama;

  delete from layanan.nis_lama where id_sekolah = p_id_sekolah and lama = p_baru;
  update layanan.nis_lama set baru = p_baru where id_sekolah = p_id_sekolah and baru = p_lama;
  insert into layanan.nis_lama values (p_id_sekolah, p_lama, p_baru);
end $$;
grant execute on function ganti_nis(text, text, text) to authenticated;

-- Cards, printed answer sheets, lists of the office's own and devices go on using former numbers, too.
create function nis_berganti(p_id_sekolah text) returns table (lama text, baru text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf', 'siswa');
  return query select nomor.lama, nomor.baru from layanan.nis_lama as nomor where id_sekolah = p_id_sekolah order by nomor.lama;
end $$;
grant execute on function nis_berganti(text) to authenticated;

-- What arrives under a former number belongs to the student all the same.
create function layanan.arahkan_nis() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  nomor text;
begin
  -- Held until this row is stored: a number changes before it or after it.
  perform pg_advisory_xact_lock_shared(hashtextextended('nis/' || new.id_sekolah, 0));
  select baru into nomor from layanan.nis_lama
  where id_sekolah = new.id_sekolah and lama = to_jsonb(new) ->> tg_argv[0];
  if found then
    new := jsonb_populate_record(new, jsonb_build_object(tg_argv[0], nomor));
  end if;
  return new;
end $$;

-- A table of a later migration has to be given this trigger, too.
do $$
declare
  tempat record;
begin
  for tempat in select * from layanan.kolom_nis() where tabel <> 'public.siswa'::regclass loop
    -- By its name it comes before the triggers that look for rows of the same student.
    execute format('create trigger arahkan_nis before insert on %s for each row when (current_user = ''authenticated'')
      execute function layanan.arahkan_nis(%L)', tempat.tabel, tempat.kolom);
  end loop;
end $$;

-- Whoever is new begins with empty books: marks, offences and savings of a former student don't become theirs.
create function layanan.tolak_nis_bekas() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  tempat record;
  bekas text;
begin
  delete from layanan.nis_lama as lama using baru where (lama.id_sekolah, lama.lama) = (baru.id_sekolah, baru.nis);
  for tempat in select * from layanan.kolom_nis() where tabel <> 'public.siswa'::regclass loop
    execute format('select baru.nis from baru where exists (
        select from %s as baris where baris.id_sekolah = baru.id_sekolah and baris.%I = baru.nis) limit 1',
      tempat.tabel, tempat.kolom) into bekas;
    if bekas is not null then
      raise exception 'NIS % sudah dipakai. Data siswa lain akan tercampur.', bekas;
    end if;
  end loop;
  return null;
end $$;
create trigger tolak_nis_bekas after insert on siswa referencing new table as baru
  for each statement when (current_user = 'authenticated') execute function layanan.tolak_nis_bekas();

create function layanan.jaga_hapus_siswa() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  saldo bigint;
begin
  -- A deposit that is being posted is in the balance by then, and a later one finds no student.
  perform layanan.kunci_keuangan(old.id_sekolah, old.nis);
  saldo := layanan.saldo_tabungan(old.id_sekolah, old.nis);
  if saldo <> 0 then
    raise exception '% masih memiliki tabungan %. Tarik saldonya terlebih dahulu.', old.nama, layanan.rupiah(saldo);
  end if;
  return old;
end $$;
create trigger jaga_hapus_siswa before delete on siswa
  for each row when (current_user = 'authenticated') execute function layanan.jaga_hapus_siswa();

-- What the system made for a student goes with the record, or the number could never be given to the child that it
-- belongs to. The login goes too: it would open the school to somebody who has left, and later be another child's.
create function layanan.bersihkan_siswa() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  with dihapus as (
    delete from public.akun
    where id_sekolah = old.id_sekolah and akses.kata_peran(role) = '{siswa}'
      and layanan.nis_sekarang(id_sekolah, username) = old.nis
    returning auth_id
  )
  delete from auth.users where id in (select auth_id from dihapus);
  delete from layanan.nis_lama where id_sekolah = old.id_sekolah and baru = old.nis;
  delete from layanan.notifikasi_keluar where id_sekolah = old.id_sekolah and penerima ->> 'nis' = old.nis;
  delete from public.tugas_konfirmasi_ortu
  where id_sekolah = old.id_sekolah and siswa_nis = old.nis
    and not is_confirmed and status_guru = 'belum_diperiksa' and catatan_guru is null;
  delete from public.kartu_tagihan as kartu
  where id_sekolah = old.id_sekolah and nis = old.nis
    and not exists (select from layanan.isi_kartu(kartu) as isi where isi.nominal > 0);
  return null;
end $$;
create trigger bersihkan_siswa after delete on siswa for each row execute function layanan.bersihkan_siswa();
