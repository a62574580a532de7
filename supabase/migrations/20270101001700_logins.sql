-- Usernames. Timetable, journal, check-ins and exams stand under the teacher's. Offices delete a login every month, mostly
-- to make it anew; what stands under it belongs to the person all the same, and to nobody else.

-- Whose a username is, for good. It is noted when a login is made, and of older ones when they are deleted.
create table layanan.pemilik_username (
  username text primary key,
  id_sekolah text not null,
  id_pegawai uuid references pegawai on delete set null,
  -- By these somebody is known again whose staff record was deleted, or who had none.
  nip_nik text,
  nama text not null,
  -- The last login under this name: homework belongs to it.
  auth_id uuid,
  -- The day on which the first one was made; null for those that were there before anybody noted it.
  sejak date
);
create index pemilik_username_pegawai on layanan.pemilik_username (id_pegawai);

-- The columns that hold one. They are looked up, so that a table of a later migration isn't forgotten.
--   hanya  a condition for the rows of school $2: imports write any text there, also what is a username elsewhere
create function layanan.kolom_username() returns table (tabel regclass, kolom name, hanya text)
language sql stable set search_path = '' as $$
  select tabel.oid::regclass, kolom.attname, case tabel.relname
    when 'bk_kronologis' then 'kasus_id in (select id from public.bk_kasus where id_sekolah = $2)'
    else 'id_sekolah = $2' end
  from pg_catalog.pg_attribute as kolom join pg_catalog.pg_class as tabel on tabel.oid = kolom.attrelid
  where tabel.relkind = 'r' and tabel.relnamespace in ('public'::regnamespace, 'layanan'::regnamespace)
    and kolom.attname in ('username', 'username_guru', 'username_pelapor', 'username_target', 'pembuat_username', 'id_guru', 'guru_bk_id')
    and kolom.atttypid = 'text'::regtype
    and tabel.oid not in ('public.akun'::regclass, 'layanan.pemilik_username'::regclass)
$$;

-- A person's name without degrees and honorifics: whoever was "Drs. H." before may be entered again as "H." alone.
create function layanan.nama_orang(nama text) returns text
language sql immutable set search_path = '' as $$
  select btrim(regexp_replace(regexp_replace(btrim(split_part(regexp_replace(lower(nama), '[’‘ʼ`]', '''', 'g'), ',', 1)),
    -- Without a comma before them degrees are known by the dot within: "S.Pd".
    '^((drs|dra|dr|ir|prof|hj|h|k\.?h|ust)\.\s*|(ustadz|ustadzah)\s+)+|(\s+[a-z]+\.[a-z.]+)+$', '', 'g'), '\s+', ' ', 'g'))
$$;

-- The staff record of whoever has this username, or had it.
create function layanan.pegawai_username(p_username text) returns uuid
language sql stable set search_path = '' as $$
  select coalesce((
    select orang.id from public.akun join public.pegawai as orang using (id_sekolah)
    where akun.username = p_username and case
      when p_username in (orang.username_akun, orang.nip_nik) or lower(btrim(orang.nama)) = lower(btrim(akun.nama))
        then p_username = (select milik.username from public.akun_pegawai(orang.id) as milik)
    end
    limit 1
  ), (select id_pegawai from layanan.pemilik_username where username = p_username))
$$;

-- All usernames under which something of a member of staff may stand, also while there is no login.
--   id        of nobody where the staff record is gone: a successor may have got the number that was the username
--   terpakai  there is a login of this name now
create function login_pegawai(p_id_sekolah text) returns table (id uuid, username text, terpakai boolean, sejak date)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select orang.id, akun.username, true, milik.sejak
    from public.pegawai as orang, public.akun_pegawai(orang.id) as akun left join layanan.pemilik_username as milik using (username)
    where orang.id_sekolah = p_id_sekolah
    union
    select coalesce(milik.id_pegawai, '00000000-0000-0000-0000-000000000000'), milik.username, akun.username is not null, milik.sejak
    from layanan.pemilik_username as milik left join public.akun using (username)
    where milik.id_sekolah = p_id_sekolah and (milik.id_pegawai is not null or akun.username is null)
    order by 1, 2;
end $$;
grant execute on function login_pegawai(text) to authenticated;

-- The caller's deleted logins: what has waited on a phone since then still names them.
create function login_terdahulu() returns table (auth_id uuid, lama text, baru text)
language sql stable security definer set search_path = '' as $$
  select lama.auth_id, lama.username, kini.username
  from layanan.pemilik_username as kini
  join layanan.pemilik_username as lama on lama.username = kini.username or lama.id_pegawai = kini.id_pegawai
  where kini.username = akses.username() and lama.auth_id is not null
    and not exists (select from public.akun where akun.auth_id = lama.auth_id)
$$;
grant execute on function login_terdahulu() to authenticated;

create function layanan.ingat_username() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into layanan.pemilik_username as ada
  select old.username, old.id_sekolah, orang.id, orang.nip_nik, coalesce(orang.nama, old.nama, old.username), old.auth_id
  from (select layanan.pegawai_username(old.username) as id) as milik left join public.pegawai as orang using (id)
  on conflict (username) do update
    set (id_sekolah, id_pegawai, nip_nik, nama, auth_id)
      = (excluded.id_sekolah, excluded.id_pegawai, excluded.nip_nik, excluded.nama, excluded.auth_id);
  return old;
end $$;
-- A student's login goes with the student's number.
create trigger ingat_username before delete on akun
  for each row when (akses.kata_peran(old.role) <> '{siswa}') execute function layanan.ingat_username();

create function layanan.username_terpakai(milik layanan.pemilik_username) returns boolean
language plpgsql stable set search_path = '' as $$
declare
  tempat record;
  terpakai boolean;
begin
  for tempat in select * from layanan.kolom_username() loop
    execute format('select exists (select from %s where %I = $1 and %s)', tempat.tabel, tempat.kolom, tempat.hanya)
      into terpakai using milik.username, milik.id_sekolah;
    if terpakai then
      return true;
    end if;
  end loop;
  return exists (select from public.tugas_pr where guru_id = milik.auth_id);
end $$;

-- A staff record was deleted and entered again, or came after the login. Pay is worked out by these names, also before there
-- is a login again. Number and name are corrected here, too, or the record would not be known the next time.
create function layanan.kenali_username() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update layanan.pemilik_username as milik set (id_pegawai, nip_nik, nama) = (new.id, new.nip_nik, new.nama)
  where milik.id_pegawai = new.id
    or milik.id_pegawai is null and milik.id_sekolah = new.id_sekolah
      and coalesce(milik.nip_nik, new.nip_nik) = new.nip_nik
      and layanan.nama_orang(milik.nama) = layanan.nama_orang(new.nama)
      and not exists (select from public.pegawai as senama where senama.id_sekolah = new.id_sekolah and senama.id <> new.id
        and milik.nip_nik is null and layanan.nama_orang(senama.nama) = layanan.nama_orang(new.nama));
  return null;
end $$;
create trigger kenali_username after insert or update of nama, nip_nik on pegawai
  for each row execute function layanan.kenali_username();

-- Whether a member of staff may get a login of this name. A login under it that belongs to no account gives way: a
-- deleted account left it behind, or a stranger signed up before the office did. It is removed, not handed on: whoever is
-- signed in with it would otherwise stay so.
create function bebaskan_username(p_username text, p_id_sekolah text, p_nip_nik text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  nama_login constant text := regexp_replace(lower(p_username), '[^a-z0-9]', '', 'g');
  orang public.pegawai;
  lain layanan.pemilik_username;
begin
  perform akses.tuntut(p_id_sekolah, 'kantor');
  perform akses.tuntut_tulis();
  select * into orang from public.pegawai where id_sekolah = p_id_sekolah and nip_nik = p_nip_nik;
  if not found then
    raise exception 'Data pegawai ini tidak ditemukan lagi. Muat ulang halaman, lalu coba lagi.';
  end if;
  if exists (
    select from public.akun where regexp_replace(lower(akun.username), '[^a-z0-9]', '', 'g') = nama_login
  ) then
    return false;
  end if;
  -- Lessons are found under a username however it is written.
  for lain in select * from layanan.pemilik_username
    where lower(username) = lower(p_username) and id_pegawai is distinct from orang.id
  loop
    if layanan.username_terpakai(lain) then
      if lain.id_sekolah <> p_id_sekolah then
        return false;
      end if;
      raise exception 'Username % menyimpan jadwal dan catatan milik %, jadi gunakan username lain.',
        lain.username, lain.nama;
    end if;
    delete from layanan.pemilik_username where username = lain.username;
  end loop;
  insert into layanan.pemilik_username (username, id_sekolah, id_pegawai, nip_nik, nama, sejak)
  values (p_username, p_id_sekolah, orang.id, orang.nip_nik, orang.nama, (now() at time zone 'Asia/Jakarta')::date)
  on conflict (username) do update set (nip_nik, nama) = (excluded.nip_nik, excluded.nama);
  -- Only among the addresses of this system's accounts, the caller's being one: others may use the project, too.
  delete from auth.users as login
  where login.email = nama_login || '@' || (
      select split_part(saya.email, '@', 2) from auth.users as saya where saya.id = auth.uid())
    and not exists (select from public.akun where akun.auth_id = login.id);
  return true;
end $$;
grant execute on function bebaskan_username(text, text, text) to authenticated;

create function layanan.ganti_username(p_id_sekolah text, p_lama text, p_baru text) returns void
language plpgsql set search_path = '' as $$
declare
  pemanggil constant text := coalesce(current_setting('request.jwt.claims', true), '');
  tempat record;
begin
  -- Closed semesters refuse what people change in them. Here nothing changes but the name above it.
  perform set_config('request.jwt.claims', '', true);
  -- Of two check-ins on one day, and of two phones, the one under the new name holds.
  update public.absensi_guru as hari set username = p_baru
  where (id_sekolah, username) = (p_id_sekolah, p_lama) and not exists (select from public.absensi_guru as ada
    where (ada.id_sekolah, ada.username, ada.tanggal) = (hari.id_sekolah, p_baru, hari.tanggal));
  update public.absensi_devices set username = p_baru
  where (id_sekolah, username) = (p_id_sekolah, p_lama) and not exists (select from public.absensi_devices where username = p_baru);
  for tempat in
    select * from layanan.kolom_username()
    -- The audit log goes on saying who acted under which name.
    where tabel not in ('public.absensi_guru'::regclass, 'public.absensi_devices'::regclass, 'public.audit_log'::regclass)
  loop
    execute format('update %s set %I = $3 where %I = $1 and %s', tempat.tabel, tempat.kolom, tempat.kolom, tempat.hanya)
      using p_lama, p_id_sekolah, p_baru;
  end loop;
  perform set_config('request.jwt.claims', pemanggil, true);
end $$;

-- A new login finds what its owner has left under the former ones.
create function layanan.bawa_catatan() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pemilik layanan.pemilik_username;
begin
  select * into pemilik from layanan.pemilik_username where lower(username) = lower(new.username)
  order by username <> new.username limit 1;
  if not found then
    return null;
  end if;
  if tg_op = 'INSERT' and (pemilik.id_sekolah, layanan.nama_orang(pemilik.nama))
    is distinct from (new.id_sekolah, layanan.nama_orang(new.nama))
  then
    if layanan.username_terpakai(pemilik) then
      raise exception 'Username % milik orang lain. Gunakan username lain.', new.username;
    end if;
    delete from layanan.pemilik_username where username = pemilik.username;
    return null;
  end if;
  update public.pegawai set username_akun = new.username
  where id = pemilik.id_pegawai and username_akun is distinct from new.username;
  perform layanan.ganti_username(new.id_sekolah, lama.username, new.username) from layanan.pemilik_username as lama
  where (lama.username = pemilik.username or lama.id_pegawai = pemilik.id_pegawai) and lama.username <> new.username
    and not exists (select from public.akun where akun.username = lama.username);
  update public.tugas_pr set guru_id = new.auth_id
  where new.auth_id is not null and guru_id in (select lama.auth_id from layanan.pemilik_username as lama
    where lama.username = pemilik.username or lama.id_pegawai = pemilik.id_pegawai);
  return null;
end $$;
-- By its name it comes before the trigger that notes who leads a class.
create trigger bawa_catatan after insert or update of auth_id on akun
  for each row when (akses.kata_peran(new.role) <> '{siswa}') execute function layanan.bawa_catatan();

-- Imported timetables and the duty journal may know somebody by the name alone. Once that is corrected they would be nobody's:
-- no lessons on the teacher's page, and none in his pay. Where a colleague bears the old name, it is left to people.
create function layanan.bawa_nama() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  lama constant text := lower(btrim(old.nama));
  login constant text := coalesce(to_jsonb(new) ->> 'username', to_jsonb(new) ->> 'username_akun');
  senama boolean;
begin
  execute format('select exists (select from %s where id_sekolah = $1 and lower(btrim(nama)) = $2 and nama <> $3)', tg_relid::regclass)
    into senama using old.id_sekolah, lama, new.nama;
  if senama then
    return null;
  end if;
  update public.jadwal_master
  set nama_guru = new.nama, username_guru = coalesce(login, case when username_guru <> '' then new.nama end)
  where id_sekolah = old.id_sekolah and lower(btrim(nama_guru)) = lama
    and coalesce(btrim(username_guru), '') in ('', btrim(nama_guru));
  -- Substitutes are chosen from the staff register.
  if tg_table_name = 'pegawai' then
    update public.jurnal_piket set guru_inval = new.nama
    where id_sekolah = old.id_sekolah and lower(btrim(guru_inval)) = lama;
  end if;
  return null;
end $$;
create trigger bawa_nama after update of nama on pegawai
  for each row when (old.nama <> new.nama) execute function layanan.bawa_nama();
create trigger bawa_nama after update of nama on akun
  for each row when (old.nama <> new.nama and akses.kata_peran(new.role) <> '{siswa}') execute function layanan.bawa_nama();
