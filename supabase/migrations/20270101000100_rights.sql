-- Who may do what. Every table asks these helpers and nothing else, so a role is judged the same everywhere.
-- School and roles come from the caller's own row in akun; what a token or a request claims grants nothing.

create schema akses;
create schema layanan;
revoke all on schema akses, layanan from public;
grant usage on schema akses to anon, authenticated, service_role;
grant usage on schema layanan to service_role;

-- Nothing new is open until a migration opens it: a forgotten grant shows at once, a forgotten revoke never does.
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke all on sequences from anon, authenticated;
alter default privileges in schema public revoke all on functions from anon, authenticated;
alter default privileges revoke execute on functions from public;
-- The server functions work past these rights, also on a project that opens nothing by itself.
alter default privileges in schema public grant all on tables to service_role;
alter default privileges in schema public grant all on sequences to service_role;
alter default privileges in schema public grant execute on functions to service_role;

-- Roles

-- The role words of an account under their one name each. Several spellings have been in use over the years; the
-- screens fold the same ones (src/core/session/roles.ts).
create function akses.kata_peran(peran text) returns text[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(distinct case kata
      when 'superadmin' then 'super_admin'
      when 'owner' then 'system_owner'
      when 'kepsek' then 'kepala_sekolah'
      when 'kepala sekolah' then 'kepala_sekolah'
      when 'tu' then 'staf_tu'
      when 'staff_tu' then 'staf_tu'
      when 'kepala_tu' then 'admin_tu'
      when 'keuangan' then 'admin_keuangan'
      when 'bendahara' then 'admin_keuangan'
      when 'inventaris' then 'sarpras'
      when 'piket' then 'guru_piket'
      when 'bk' then 'guru_bk'
      when 'walikelas' then 'wali_kelas'
      when 'walas' then 'wali_kelas'
      when 'wali kelas' then 'wali_kelas'
      when 'tim_tatib' then 'tatib'
      when 'waka_kesiswaan' then 'tatib'
      when 'kesiswaan' then 'tatib'
      else kata
    end), '{guru}')
  from (select btrim(potongan) as kata from string_to_table(lower(peran), ',') as potongan) as potongan
  where kata <> ''
$$;

-- The classes in a homeroom field; "-" stands for none.
create function akses.daftar_kelas(wali_kelas text) returns text[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(btrim(kelas)), '{}')
  from string_to_table(wali_kelas, ',') as kelas
  where btrim(kelas) not in ('', '-')
$$;

-- The roles an account acts with; none at all once it is blocked.
create function akses.peran_akun(peran text, wali_kelas text) returns text[]
language sql immutable set search_path = '' as $$
  select case
    when 'nonaktif' = any (kata) then '{}'
    when kata = '{siswa}' or akses.daftar_kelas(wali_kelas) = '{}' then kata
    else kata || 'wali_kelas'::text
  end
  from akses.kata_peran(peran) as kata
$$;

-- The roles of a group, besides the owners, who are in all of them. "staf" and "siswa" are no lists: see akses.punya.
create function akses.anggota(kelompok text) returns text[]
language plpgsql immutable set search_path = '' as $$
begin
  case kelompok
    when 'pemilik', 'staf', 'siswa' then return '{}';
    when 'ortu' then return '{ortu}';
    when 'pimpinan' then return '{admin_akademik,kepala_sekolah}';
    when 'pengurus' then return '{admin_akademik,kepala_sekolah,admin_tu}';
    when 'kantor' then return '{admin_tu,staf_tu,kepala_sekolah}';
    when 'akademik' then return '{admin_akademik,guru,wali_kelas,kepala_sekolah}';
    when 'piket' then return '{admin_akademik,guru,guru_piket,kepala_sekolah}';
    when 'kesiswaan' then return '{tatib,guru_bk,kepala_sekolah}';
    when 'bk' then return '{guru_bk,kepala_sekolah}';
    -- Whoever teaches, looks after or registers children, and so may know of single ones how they do.
    when 'pendamping' then
      return '{admin_akademik,guru,wali_kelas,guru_piket,tatib,guru_bk,kepala_sekolah,admin_tu,staf_tu}';
    when 'sarpras' then return '{sarpras,admin_tu,staf_tu,kepala_sekolah}';
    when 'keuangan' then return '{admin_keuangan,admin_akademik,kepala_sekolah}';
    when 'kasir' then return '{admin_keuangan,admin_akademik,kepala_sekolah,kasir}';
    else raise exception 'Unknown group "%"', kelompok;
  end case;
end $$;

-- The caller. These are plpgsql because akun comes with a later migration.

-- The caller's account with the roles it acts with; nothing once it is blocked, or its student has left the school.
create function akses.akun_saya() returns table (username text, id_sekolah text, peran text[], wali_kelas text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
    select akun.username, akun.id_sekolah, kata, akun.wali_kelas
    from public.akun, akses.peran_akun(akun.role, akun.wali_kelas) as kata
    where akun.auth_id = auth.uid() and kata <> '{}'
      and (kata <> '{siswa}' or not exists (
        select from public.siswa
        where siswa.id_sekolah = akun.id_sekolah and not layanan.terdaftar(siswa.status)
          and siswa.nis = layanan.nis_sekarang(akun.id_sekolah, akun.username)
      ));
end $$;

create function akses.username() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select saya.username from akses.akun_saya() as saya);
end $$;

create function akses.sekolah() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select saya.id_sekolah from akses.akun_saya() as saya);
end $$;

create function akses.peran() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((select saya.peran from akses.akun_saya() as saya), '{}');
end $$;

create function akses.kelas_wali() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((select akses.daftar_kelas(saya.wali_kelas) from akses.akun_saya() as saya), '{}');
end $$;

-- Owners reach every school.
create function akses.semua_sekolah() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return akses.peran() && '{super_admin,system_owner}';
end $$;

create function akses.sekolah_ini(id_sekolah text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(id_sekolah = akses.sekolah(), false) or akses.semua_sekolah();
end $$;

-- The caller is in one of the groups. Whoever carries "admin" is an owner, but of the own school alone.
create function akses.punya(variadic kelompok text[]) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  peran constant text[] := akses.peran();
begin
  if peran = '{}' then
    return false;
  end if;
  if peran && '{super_admin,system_owner,admin}' then
    return true;
  end if;
  return exists (
    select from unnest(kelompok) as satu
    where case satu
      when 'staf' then not peran <@ '{siswa,ortu}'
      when 'siswa' then peran = '{siswa}'
      else peran && akses.anggota(satu)
    end
  );
end $$;

create function akses.demo() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.akun a
    where a.auth_id = auth.uid() and (a.username = 'demo' or a.id_sekolah = 'DEMO_99'));
end $$;

create function akses.boleh_tulis() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return akses.username() is not null and not akses.demo();
end $$;

-- For procedures, which run with the rights of their owner and have to ask for themselves.

create function akses.tuntut(id_sekolah text, variadic kelompok text[]) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not akses.sekolah_ini(id_sekolah) then
    raise exception 'Sekolah ini tidak dapat diakses akun Anda.' using errcode = '42501';
  end if;
  if not akses.punya(variadic kelompok) then
    raise exception 'Akun Anda tidak berhak melakukan tindakan ini.' using errcode = '42501';
  end if;
end $$;

-- Every procedure that writes calls this first.
create function akses.tuntut_tulis() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if akses.demo() then
    raise exception 'Perubahan data dinonaktifkan pada Mode Sandbox.' using errcode = '42501';
  end if;
end $$;

-- Policies alone would let the demo account's updates and deletes pass as "no row matched".
create function akses.tolak_demo() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut_tulis();
  return null;
end $$;

grant execute on function
  akses.kata_peran(text), akses.daftar_kelas(text), akses.peran_akun(text, text), akses.anggota(text),
  akses.username(), akses.sekolah(), akses.peran(), akses.kelas_wali(), akses.semua_sekolah(),
  akses.sekolah_ini(text), akses.punya(text[]), akses.demo(), akses.boleh_tulis(),
  akses.tuntut(text, text[]), akses.tuntut_tulis()
  to anon, authenticated, service_role;

-- The condition of a policy, as text. Each helper stands in a sub-select of its own and so runs once per statement,
-- not once per row; akses.sekolah_ini(id_sekolah) would run for every row.
create function akses.syarat(kelompok text[], menulis boolean, milik text default null) returns text
language plpgsql immutable set search_path = '' as $$
declare
  daftar text;
  syarat text;
begin
  perform akses.anggota(satu) from unnest(kelompok) as satu;
  select string_agg(quote_literal(satu), ', ') into daftar from unnest(kelompok) as satu;
  syarat := format('(select akses.punya(%s)) and (id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()))', daftar);
  if menulis then
    syarat := '(select akses.boleh_tulis()) and ' || syarat;
  end if;
  if milik is not null then
    syarat := syarat || format(' and (%I = (select akses.username()) or (select akses.punya(''pengurus'')))', milik);
  end if;
  return syarat;
end $$;

-- One right: what members of the groups may do with rows of the own school.
--   tindakan  baca, tambah, ubah or hapus
--   milik     column with the owner's username: others are left out, unless in "pengurus"
--   hanya     a condition on the row, for groups that reach only some of them
create function akses.beri_hak(
  tabel regclass, tindakan text, kelompok text[], milik text default null, hanya text default null
) returns void
language plpgsql set search_path = '' as $$
declare
  syarat constant text := akses.syarat(kelompok, tindakan <> 'baca', milik) || coalesce(' and (' || hanya || ')', '');
begin
  execute format('create policy %I on %s for %s to authenticated %s (%s)',
    case when hanya is null then tindakan else tindakan || '_sebagian' end, tabel,
    case tindakan when 'baca' then 'select' when 'tambah' then 'insert' when 'ubah' then 'update' when 'hapus' then 'delete' end,
    case tindakan when 'tambah' then 'with check' else 'using' end, syarat);
end $$;

-- Lays down the rights of one table. Every table needs this call, also one whose policies are written out by hand:
-- it turns row security on, sets the grants and refuses the demo account aloud.
--   baca, tambah, ubah, hapus  groups that may select, insert, update and delete rows of the own school;
--                              null leaves the way closed to clients (or to a policy of its own)
--   milik                      column with the owner's username: others write only their own rows, unless in "pengurus"
--   baca_milik                 the same holds for reading
--   kolom_ubah                 the only columns that clients may update; null means all
create function akses.pasang_hak(
  tabel regclass,
  baca text[] default null,
  tambah text[] default null,
  ubah text[] default null,
  hapus text[] default null,
  milik text default null,
  baca_milik boolean default false,
  kolom_ubah text[] default null
) returns void
language plpgsql set search_path = '' as $$
begin
  execute format('alter table %s enable row level security', tabel);
  execute format('revoke all on %s from anon, authenticated', tabel);
  execute format('grant select, insert, delete on %s to authenticated', tabel);
  execute format('grant update %s on %s to authenticated',
    (select '(' || string_agg(quote_ident(kolom), ', ') || ')' from unnest(kolom_ubah) as kolom), tabel);
  execute format('create trigger tolak_demo before insert or update or delete on %s for each statement
    when (current_user = ''authenticated'') execute function akses.tolak_demo()', tabel);

  if baca is not null then
    perform akses.beri_hak(tabel, 'baca', baca, case when baca_milik then milik end);
  end if;
  if tambah is not null then
    perform akses.beri_hak(tabel, 'tambah', tambah, milik);
  end if;
  if ubah is not null then
    perform akses.beri_hak(tabel, 'ubah', ubah, milik);
  end if;
  if hapus is not null then
    perform akses.beri_hak(tabel, 'hapus', hapus, milik);
  end if;
end $$;
