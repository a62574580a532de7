-- The school, its settings, accounts, staff, students and letters.

create table sekolah (
  id_sekolah text primary key,
  nama_sekolah text not null,
  alamat text,
  telepon text,
  email text,
  website text,
  kabupaten text,
  kota text,
  app_logo text,
  white_label jsonb
);
select akses.pasang_hak('sekolah', baca => '{staf,siswa,ortu}', ubah => '{pengurus,keuangan}',
  kolom_ubah => '{nama_sekolah,alamat}');

create table config (
  id_sekolah text primary key references sekolah on delete cascade,
  tahun_ajaran text,
  semester text,
  app_logo text,
  master_evaluasi text,
  pengaturan_akademik jsonb not null default '{}',
  pengaturan_persuratan jsonb,
  pengaturan_piket jsonb,
  pengaturan_keuangan jsonb,
  created_at timestamptz not null default now()
);
-- Several screens write single keys of the settings columns at once; only simpan_pengaturan does that without losses.
select akses.pasang_hak('config', baca => '{staf}', ubah => '{pimpinan}',
  kolom_ubah => '{tahun_ajaran,semester,app_logo,master_evaluasi}');

-- One row for each period that a school has worked in: since when it counts, when it was closed, and when its daily rows
-- went into the students' archives.
create table periode_sekolah (
  id_sekolah text not null references sekolah on delete cascade,
  tahun_ajaran text not null,
  semester text not null,
  -- Null for a period without a day of its own: it was only looked into.
  aktif_sejak timestamptz,
  -- Each moment at which it was chosen in the settings; aktif_sejak follows from those of all periods.
  dipilih_pada timestamptz[],
  ditutup_pada timestamptz,
  -- By which its grades were summed up, as on the report cards.
  kurikulum text,
  dibersihkan_pada timestamptz,
  primary key (id_sekolah, tahun_ajaran, semester)
);
select akses.pasang_hak('periode_sekolah', baca => '{staf}');

-- Stored days are named as DD/MM/YYYY or as YYYY-MM-DD.
create function layanan.hari(tanggal text) returns text
language sql immutable as $$
  select case when tanggal ~ '^[0-9]{1,2}/[0-9]{1,2}/[0-9]{4}'
    then substring(tanggal from '^[0-9]+/[0-9]+/([0-9]{4})')
      || '-' || lpad(split_part(tanggal, '/', 2), 2, '0') || '-' || lpad(split_part(tanggal, '/', 1), 2, '0')
    else left(tanggal, 10)
  end
$$;
grant execute on function layanan.hari(text) to authenticated, service_role;

create function layanan.rentang_semester(p_tahun_ajaran text, p_semester text, out mulai text, out sampai text)
language sql immutable set search_path = '' as $$
  select
    case p_semester when 'Ganjil' then left(p_tahun_ajaran, 4) || '-07-01' else right(p_tahun_ajaran, 4) || '-01-01' end,
    case p_semester when 'Ganjil' then right(p_tahun_ajaran, 4) || '-01-01' else right(p_tahun_ajaran, 4) || '-07-01' end
$$;
grant execute on function layanan.rentang_semester(text, text) to service_role;

-- The first day of a school that was set up before its first semester began: nothing from before then has happened there.
-- Null for all others, whose records tell. A semester that was left within three weeks, and not closed, was chosen by mistake.
create function layanan.awal_sekolah(p_id_sekolah text) returns date
language sql stable set search_path = '' as $$
  select case when mulai > dibuat then mulai end
  from (
    select (layanan.rentang_semester(periode.tahun_ajaran, periode.semester)).mulai::date as mulai,
      (created_at at time zone 'Asia/Jakarta')::date as dibuat, ditutup_pada, pada,
      -- The first period is noted as chosen when it began.
      lead(pada) over (order by pada) - greatest(pada, created_at) as lama
    from public.config join public.periode_sekolah as periode using (id_sekolah), unnest(dipilih_pada) as pada
    where id_sekolah = p_id_sekolah
  ) as pilihan
  where lama is null or lama >= interval '22 days' or ditutup_pada is not null
  order by pada limit 1
$$;
grant execute on function layanan.awal_sekolah(text) to service_role;
create function awal_sekolah(p_id_sekolah text) returns date
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return layanan.awal_sekolah(p_id_sekolah);
end $$;
grant execute on function awal_sekolah(text) to authenticated;

-- The period in which a school worked on a day; none before its record begins.
create function layanan.periode_hari(p_id_sekolah text, p_tanggal text, out tahun_ajaran text, out semester text)
language sql stable set search_path = '' as $$
  select periode.tahun_ajaran, periode.semester from public.periode_sekolah as periode
  where periode.id_sekolah = p_id_sekolah
    and to_char(periode.aktif_sejak at time zone 'Asia/Jakarta', 'YYYY-MM-DD') <= layanan.hari(p_tanggal)
  order by periode.aktif_sejak desc limit 1
$$;

-- The newest semester that a school has chosen and the calendar has begun: it is in that one also while it looks back, to
-- print cards or to close late.
create function layanan.periode_terbaru(p_id_sekolah text, p_saat timestamptz, out tahun_ajaran text, out semester text)
language sql stable set search_path = '' as $$
  select periode.tahun_ajaran, periode.semester from public.periode_sekolah as periode
  where periode.id_sekolah = p_id_sekolah and periode.dipilih_pada is not null
    and (layanan.rentang_semester(periode.tahun_ajaran, periode.semester)).mulai
      <= to_char(p_saat at time zone 'Asia/Jakarta', 'YYYY-MM-DD')
  order by periode.tahun_ajaran desc, periode.semester desc limit 1
$$;
grant execute on function layanan.periode_terbaru(text, timestamptz) to service_role;

-- Semesters are chosen by mistake, to plan ahead, or once more to print its cards. A period therefore begins where the
-- least time was spent on the other side of its border, and nearest to the calendar's: a short visit leaves no trace.
create function layanan.batasi_periode(p_id_sekolah text) returns void
language sql volatile set search_path = '' as $$
  with masa as materialized (
    select tahun_ajaran || semester as periode, pada as mulai, lead(pada) over (order by pada) as sampai
    from public.periode_sekolah, unnest(dipilih_pada) as pada
    where id_sekolah = p_id_sekolah
  ),
  batas as (
    select distinct on (tahun_ajaran, semester) tahun_ajaran, semester, calon.mulai
    from public.periode_sekolah
    join masa as calon on calon.periode >= tahun_ajaran || semester,
    lateral (
      select coalesce(sum(extract(epoch from masa.sampai - masa.mulai)), 0) as lama from masa
      where masa.periode >= tahun_ajaran || semester and masa.mulai < calon.mulai
        or masa.periode < tahun_ajaran || semester and masa.mulai >= calon.mulai
    ) as seberang
    where id_sekolah = p_id_sekolah and tahun_ajaran || semester <= (select periode from masa where sampai is null)
    order by tahun_ajaran, semester, seberang.lama + abs(extract(epoch from calon.mulai
      - (layanan.rentang_semester(tahun_ajaran, semester)).mulai::timestamp at time zone 'Asia/Jakarta')), calon.mulai
  ),
  berhari as (
    select *, (mulai at time zone 'Asia/Jakarta')::date
      = lead((mulai at time zone 'Asia/Jakarta')::date) over (order by tahun_ajaran, semester) as tanpa_hari
    from batas
  )
  update public.periode_sekolah as periode
  set aktif_sejak = (
    select mulai from berhari
    where (tahun_ajaran, semester) = (periode.tahun_ajaran, periode.semester) and tanpa_hari is not true)
  where id_sekolah = p_id_sekolah and dipilih_pada is not null
$$;

-- What was entered on a visit goes to the period of its day.
--   p_nanti    the later of the period that was left and the one that was chosen
--   p_kembali  the school has gone back into the earlier one
create function layanan.pulangkan_catatan(p_nanti public.periode_sekolah, p_kembali boolean, p_pada timestamptz) returns void
language plpgsql volatile set search_path = '' as $$
declare
  hari_baru constant text[] := array(
    select to_char(hari, 'YYYY-MM-DD')
    from generate_series(date_trunc('day', coalesce(p_nanti.aktif_sejak, p_pada) at time zone 'Asia/Jakarta'),
      p_pada at time zone 'Asia/Jakarta', interval '1 day') as hari);
  tabel text;
begin
  -- A semester that has begun by the calendar keeps its days and marks while the school looks back, to print cards.
  if p_kembali and hari_baru[cardinality(hari_baru)]
      >= (layanan.rentang_semester(p_nanti.tahun_ajaran, p_nanti.semester)).mulai then
    return;
  end if;
  foreach tabel in array '{absensi,absensi_guru,jurnal_akademik,pelanggaran,keterlambatan}'::text[] loop
    execute format($sql$
      with hari as materialized (
        select ada.hari, milik.tahun_ajaran, milik.semester
        from (
          select %2$s as hari from public.%1$I as baris where id_sekolah = $1 and tahun_ajaran = $2 and semester = $3
          union select unnest($4)
        ) as ada, lateral layanan.periode_hari($1, ada.hari) as milik
        where not layanan.sudah_bersih($1, milik.tahun_ajaran, milik.semester)
      )
      update public.%1$I as baris set tahun_ajaran = hari.tahun_ajaran, semester = hari.semester
      from hari
      where baris.id_sekolah = $1 and %2$s = hari.hari
        and (baris.tahun_ajaran, baris.semester) is distinct from (hari.tahun_ajaran, hari.semester)
    $sql$, tabel, case tabel when 'absensi' then 'baris.hari' else 'layanan.hari(baris.tanggal)' end)
    using p_nanti.id_sekolah, p_nanti.tahun_ajaran, p_nanti.semester, hari_baru;
  end loop;
  -- Marks are entered late, too, for a semester that is over: they move only out of one that had not begun.
  if p_kembali then
    update public.nilai as baris set tahun_ajaran = milik.tahun_ajaran, semester = milik.semester
    from layanan.periode_hari(p_nanti.id_sekolah, hari_baru[cardinality(hari_baru)]) as milik
    where baris.id_sekolah = p_nanti.id_sekolah
      and baris.tahun_ajaran = p_nanti.tahun_ajaran and baris.semester = p_nanti.semester
      and baris.created_at >= (select max(pada) from unnest(p_nanti.dipilih_pada) as pada)
      and not layanan.sudah_bersih(p_nanti.id_sekolah, milik.tahun_ajaran, milik.semester)
      -- Where the same evaluation has a mark already, both stay to be seen.
      and not exists (select from public.nilai as ada where ada.id_sekolah = baris.id_sekolah
        and (ada.nis, ada.kunci_mapel, ada.kunci_jenis) is not distinct from (baris.nis, baris.kunci_mapel, baris.kunci_jenis)
        and ada.tahun_ajaran = milik.tahun_ajaran and ada.semester = milik.semester);
  end if;
end $$;

-- Held while a school moves into another period, which then also finds the rows that are being stored at that moment.
create function layanan.kunci_pindah(p_id_sekolah text) returns bigint
language sql immutable set search_path = '' as $$
  select hashtextextended('pindah/' || p_id_sekolah, 0)
$$;

create function layanan.pilih_periode(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_pada timestamptz)
returns void
language plpgsql volatile set search_path = '' as $$
declare
  lama record;
  nanti public.periode_sekolah;
  sejak timestamptz := p_pada;
begin
  if (p_tahun_ajaran ~ '^[0-9]{4}/[0-9]{4}$' and p_semester in ('Ganjil', 'Genap')) is not true then
    return;
  end if;
  perform pg_advisory_xact_lock(layanan.kunci_pindah(p_id_sekolah));
  update public.periode_sekolah set dipilih_pada = array[aktif_sejak]
  where id_sekolah = p_id_sekolah and dipilih_pada is null and aktif_sejak is not null;
  -- Nobody works any more in a semester whose rows are gone: looking at it must not refuse today's lessons.
  if layanan.sudah_bersih(p_id_sekolah, p_tahun_ajaran, p_semester)
    and (select (p_tahun_ajaran, p_semester) < (tahun_ajaran, semester) from layanan.periode_terbaru(p_id_sekolah, p_pada)) then
    return;
  end if;
  select tahun_ajaran, semester, pada into lama from public.periode_sekolah, unnest(dipilih_pada) as pada
  where id_sekolah = p_id_sekolah order by pada desc limit 1;
  -- In July the old year was left standing beside "Ganjil": the new one has run since then.
  if p_semester = lama.semester and p_tahun_ajaran > lama.tahun_ajaran
    and (layanan.rentang_semester(p_tahun_ajaran, p_semester)).mulai::timestamp <= lama.pada at time zone 'Asia/Jakarta' then
    update public.periode_sekolah set dipilih_pada = array_remove(dipilih_pada, lama.pada)
    where id_sekolah = p_id_sekolah and (tahun_ajaran, semester) = (lama.tahun_ajaran, lama.semester);
    sejak := lama.pada;
  end if;
  -- The first period of a school has run since it began, whenever the school came here.
  insert into public.periode_sekolah as ada (id_sekolah, tahun_ajaran, semester, dipilih_pada)
  values (p_id_sekolah, p_tahun_ajaran, p_semester, array[case when lama is null
    then least(p_pada, (layanan.rentang_semester(p_tahun_ajaran, p_semester)).mulai::timestamp at time zone 'Asia/Jakarta')
    else sejak end])
  on conflict (id_sekolah, tahun_ajaran, semester) do update set dipilih_pada = ada.dipilih_pada || excluded.dipilih_pada;
  perform layanan.batasi_periode(p_id_sekolah);
  if lama is not null then
    select * into nanti from public.periode_sekolah
    where id_sekolah = p_id_sekolah and (tahun_ajaran, semester) in ((lama.tahun_ajaran, lama.semester), (p_tahun_ajaran, p_semester))
    order by tahun_ajaran desc, semester desc limit 1;
    perform layanan.pulangkan_catatan(nanti, (p_tahun_ajaran, p_semester) < (lama.tahun_ajaran, lama.semester), p_pada);
  end if;
end $$;

create function layanan.catat_periode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform layanan.pilih_periode(new.id_sekolah, new.tahun_ajaran, new.semester, now());
  return null;
end $$;
create trigger catat_periode_awal after insert on config for each row execute function layanan.catat_periode();
create trigger catat_periode after update of tahun_ajaran, semester on config for each row
  when ((old.tahun_ajaran, old.semester) is distinct from (new.tahun_ajaran, new.semester))
  execute function layanan.catat_periode();

-- What people enter belongs to the period of its day, whatever a device remembers that was offline over the change.
create function layanan.tetapkan_periode() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  periode record;
begin
  perform pg_advisory_xact_lock_shared(layanan.kunci_pindah(new.id_sekolah));
  select * into periode from layanan.periode_hari(new.id_sekolah, new.tanggal);
  if periode.semester is not null then
    new.tahun_ajaran := periode.tahun_ajaran;
    new.semester := periode.semester;
  end if;
  -- What is tried before the school begins makes no child absent, late or guilty in its first semester.
  if tg_table_name in ('absensi', 'keterlambatan', 'pelanggaran')
    and layanan.hari(new.tanggal) < layanan.awal_sekolah(new.id_sekolah)::text then
    new.tahun_ajaran := null;
    new.semester := null;
  end if;
  return new;
end $$;

-- Whether a period's daily rows have gone into the archives.
create function layanan.sudah_bersih(p_id_sekolah text, p_tahun_ajaran text, p_semester text) returns boolean
language sql stable set search_path = '' as $$
  select exists (select from public.periode_sekolah where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran
    and semester = p_semester and dibersihkan_pada is not null)
$$;

-- Held while a period is closed, before anything of it is read: whatever is stored by then is in the sums, and what comes
-- meanwhile has to come again.
create function layanan.kunci_periode(p_id_sekolah text, p_tahun_ajaran text, p_semester text) returns bigint
language sql immutable set search_path = '' as $$
  select hashtextextended('periode/' || p_id_sekolah || '/' || p_tahun_ajaran || '/' || p_semester, 0)
$$;

-- The same for a school as a whole: of two closings the second waits, since both write to every student.
create function layanan.kunci_tutup(p_id_sekolah text) returns bigint
language sql immutable set search_path = '' as $$
  select hashtextextended('tutup/' || p_id_sekolah, 0)
$$;

create function layanan.tolak_periode_bersih() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- The class of this refusal tells devices to wait and send again.
  if not pg_try_advisory_xact_lock_shared(layanan.kunci_periode(new.id_sekolah, new.tahun_ajaran, new.semester)) then
    raise exception 'Semester ini sedang ditutup. Coba simpan lagi beberapa menit lagi.' using errcode = '55P03';
  end if;
  if layanan.sudah_bersih(new.id_sekolah, new.tahun_ajaran, new.semester) then
    raise exception 'Semester ini sudah ditutup dan data hariannya sudah dibersihkan. Nilainya tersimpan di Arsip Rapor siswa.'
      using errcode = 'P0001';
  end if;
  return new;
end $$;

-- A row that is deleted while its period is summed up would stand in the archive for good.
create function layanan.tolak_hapus() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not pg_try_advisory_xact_lock_shared(layanan.kunci_tutup(akses.sekolah())) then
    raise exception 'Semester sedang ditutup. Coba hapus lagi beberapa menit lagi.' using errcode = '55P03';
  end if;
  return null;
end $$;

-- For tables whose rows go with their period. The trigger that places a row comes first by its name.
create function layanan.ikuti_periode(tabel regclass, menurut_hari boolean default true) returns void
language plpgsql set search_path = '' as $$
begin
  if menurut_hari then
    execute format('create trigger periode_a_tetapkan before insert or update of tanggal, tahun_ajaran, semester on %s
      for each row when (auth.uid() is not null) execute function layanan.tetapkan_periode()', tabel);
  end if;
  execute format('create trigger periode_b_tolak before insert or update on %s
    for each row when (auth.uid() is not null) execute function layanan.tolak_periode_bersih()', tabel);
  execute format('create trigger tolak_hapus before delete on %s for each statement
    when (current_user = ''authenticated'') execute function layanan.tolak_hapus()', tabel);
end $$;

create table akun (
  username text primary key,
  id_sekolah text not null,
  -- In the order of a register, whatever the case.
  nama text collate "und-x-icu",
  role text,
  kelas text,
  mapel text,
  wali_kelas text,
  gender text,
  auth_id uuid constraint akun_auth_id_unik unique,
  -- The authentication service alone keeps passwords; the marker only tells that a login is linked.
  password text constraint akun_password_penanda check (password = '[HYMNSXZSO_GWBJODJF_SIER]'),
  fcm_token text,
  web_push_sub text,
  created_at timestamptz not null default now(),
  -- Everybody writes these two of the own account.
  constraint akun_perangkat_panjang check (length(fcm_token) <= 6000 and length(web_push_sub) <= 20000)
);
create index akun_nama on akun (id_sekolah, nama);
-- Lessons are found under a username however it is written.
create unique index akun_username on akun (lower(username));
create index akun_sebutan on akun (id_sekolah, lower(btrim(nama)));

select akses.pasang_hak('akun', baca => '{staf}',
  tambah => '{kantor}', ubah => '{kantor,pengurus}', hapus => '{kantor}');
-- Whoever knows the address of a device can take it over: all but fcm_token and web_push_sub.
revoke select on akun from authenticated;
grant select (username, id_sekolah, nama, role, kelas, mapel, wali_kelas, gender, auth_id, password, created_at)
  on akun to authenticated;
create function perangkat_saya() returns table (fcm_token text, web_push_sub text)
language sql stable security definer set search_path = '' as $$
  select akun.fcm_token, akun.web_push_sub from public.akun where auth_id = auth.uid()
$$;
grant execute on function perangkat_saya() to authenticated;
-- A blocked account still reads its own row: the sign-in tells it why it is refused.
create policy baca_sendiri on akun for select to authenticated using (auth_id = (select auth.uid()));
create policy ubah_sendiri on akun for update to authenticated
  using (auth_id = (select auth.uid()) and (select akses.boleh_tulis()));

-- Which columns and which roles a client may write depends on who it is, which grants and policies can't express.
create function akses.jaga_akun() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pemilik constant boolean := akses.punya('pemilik');
  pengurus constant boolean := akses.punya('pengurus');
  peran_lama constant text[] := case when old.role ~ '\w' then akses.kata_peran(old.role) else '{}' end;
  peran_baru constant text[] := case when new.role ~ '\w' then akses.kata_peran(new.role) else '{}' end;
  ditambah constant text[] := array(select unnest(peran_baru) except select unnest(peran_lama));
  dicabut constant text[] := array(select unnest(peran_lama) except select unnest(peran_baru));
  kolom_bebas text[] := '{}';
begin
  -- Not even a school's own administrator: these accounts reach every school.
  if peran_lama && '{super_admin,system_owner}' and not akses.semua_sekolah() then
    raise exception 'Akun pemilik sistem hanya dapat diubah oleh pemilik sistem.' using errcode = '42501';
  end if;
  if 'super_admin' = any (dicabut) then
    raise exception 'Role Super Admin tidak dapat dicabut dan akunnya tidak dapat dihapus.' using errcode = '42501';
  end if;
  if ditambah && '{super_admin,system_owner}' then
    raise exception 'Role Super Admin hanya dapat dibuat secara manual langsung melalui database.' using errcode = '42501';
  end if;

  if not pemilik then
    if old.auth_id = auth.uid() and (tg_op = 'DELETE' or ditambah || dicabut <> '{}') then
      raise exception 'Role akun sendiri tidak dapat diubah atau dihapus.' using errcode = '42501';
    end if;
    if not ditambah <@ '{guru,kepala_sekolah,admin_akademik,sarpras,nonaktif}'
      or tg_op = 'INSERT' and akses.daftar_kelas(new.wali_kelas) <> '{}' then
      raise exception 'Akun Anda tidak berhak memberikan role ini.' using errcode = '42501';
    end if;
    if tg_op = 'UPDATE' and 'nonaktif' = any (dicabut) then
      raise exception 'Blokir akun hanya dapat dibuka oleh pemilik sistem.' using errcode = '42501';
    end if;
    -- Whoever could remove the principal's account, or block it, could put one of his own in its place. The school's
    -- administrator could be brought back by nobody in the school.
    if not pengurus and (
      ditambah && '{kepala_sekolah,admin_akademik}'
      or peran_lama && '{kepala_sekolah,admin_akademik,admin}' and (tg_op = 'DELETE' or ditambah || dicabut <> '{}')
      or tg_op = 'UPDATE' and (dicabut <> '{}' or not ditambah <@ '{nonaktif}')
    ) then
      raise exception 'Akun Anda tidak berhak mengubah role ini.' using errcode = '42501';
    end if;
  end if;

  if tg_op = 'DELETE' then
    return old;
  end if;
  if tg_op = 'INSERT' then
    -- Otherwise an account could be tied to somebody else's login.
    if new.auth_id is not null and not exists (
      select from auth.users as login
      where login.id = new.auth_id
        and split_part(login.email, '@', 1) = regexp_replace(lower(new.username), '[^a-z0-9]', '', 'g')
    ) then
      raise exception 'Login ini bukan milik username %.', new.username using errcode = '42501';
    end if;
    return new;
  end if;

  if new.username <> old.username or new.id_sekolah <> old.id_sekolah or new.auth_id is distinct from old.auth_id then
    raise exception 'Username, sekolah, dan login sebuah akun tidak dapat diubah.' using errcode = '42501';
  end if;
  if not pemilik then
    if old.auth_id = auth.uid() then
      kolom_bebas := '{password,fcm_token,web_push_sub}';
    end if;
    if akses.punya('kantor', 'pengurus') then
      kolom_bebas := kolom_bebas || 'role'::text;
    end if;
    if to_jsonb(new) - kolom_bebas <> to_jsonb(old) - kolom_bebas then
      raise exception 'Akun Anda tidak berhak mengubah data akun ini.' using errcode = '42501';
    end if;
  end if;
  return new;
end $$;
create trigger jaga_akun before insert or update or delete on akun
  for each row when (current_user = 'authenticated') execute function akses.jaga_akun();

-- By this a class is known, however its name is written: "Kelas VII-A" and "vii-a" are one.
create function layanan.nama_kelas(kelas text) returns text
language sql immutable as $$
  select btrim(regexp_replace(upper(btrim(kelas)), '^(KELAS|KLS)[\s.]*', ''))
$$;
grant execute on function layanan.nama_kelas(text) to authenticated, service_role;

-- Who leads each class, by layanan.nama_kelas. A blocked account names the teacher only until somebody follows. The
-- screens and server functions go by the same rule (src/core/lib/homeroom.ts).
create function layanan.wali_kelas(p_id_sekolah text) returns table (kelas text, nama text, username text)
language sql stable set search_path = '' as $$
  select distinct on (dipimpin.kelas) dipimpin.kelas, akun.nama, akun.username
  from public.akun, unnest(akses.daftar_kelas(akun.wali_kelas)) as sebutan,
    lateral (select layanan.nama_kelas(sebutan) as kelas) as dipimpin
  where akun.id_sekolah = p_id_sekolah and akun.nama <> '' and dipimpin.kelas <> ''
  order by dipimpin.kelas, 'nonaktif' = any (akses.kata_peran(akun.role)), akun.nama desc, akun.username desc
$$;

-- Since when somebody has led a class. The name serves once the account is gone.
create table layanan.riwayat_wali (
  id_sekolah text not null,
  kelas text not null,
  sejak timestamptz not null default now(),
  username text not null,
  nama text not null,
  primary key (id_sekolah, kelas, sejak)
);

create function layanan.catat_wali() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into layanan.riwayat_wali as ada (id_sekolah, kelas, username, nama)
  select new.id_sekolah, wali.kelas, wali.username, wali.nama from layanan.wali_kelas(new.id_sekolah) as wali
  where wali.username is distinct from (
    select lama.username from layanan.riwayat_wali as lama
    where lama.id_sekolah = new.id_sekolah and lama.kelas = wali.kelas order by sejak desc limit 1)
  on conflict (id_sekolah, kelas, sejak) do update set username = excluded.username, nama = excluded.nama;
  return null;
end $$;
create trigger catat_wali_awal after insert on akun
  for each row when (akses.daftar_kelas(new.wali_kelas) <> '{}') execute function layanan.catat_wali();
create trigger catat_wali after update of wali_kelas, role on akun
  for each row when ((old.wali_kelas, old.role) is distinct from (new.wali_kelas, new.role))
  execute function layanan.catat_wali();

-- What the staff register, where names are corrected, says of the bearer of a username.
create function layanan.catatan_pegawai(p_username text, out nama text, out nip_nik text)
language plpgsql stable set search_path = '' as $$
begin
  select orang.nama, orang.nip_nik into nama, nip_nik from public.pegawai as orang
  where orang.id = layanan.pegawai_username(p_username);
end $$;

-- Who led each class in a period, as it was known at a moment. Whoever is named in a semester's last week comes for the next.
--   sebutan  the account's name, under which an archive may know the same teacher
create function layanan.wali_periode(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_saat timestamptz default 'infinity'
) returns table (kelas text, nama text, nip_nik text, sebutan text)
language sql stable security definer set search_path = '' as $$
  with dulu as (
    select distinct on (riwayat.kelas) riwayat.kelas, riwayat.username, coalesce(akun.nama, riwayat.nama) as nama
    from layanan.riwayat_wali as riwayat left join public.akun using (id_sekolah, username),
      lateral (select sampai::date as akhir from layanan.rentang_semester(p_tahun_ajaran, p_semester)) as semester
    where riwayat.id_sekolah = p_id_sekolah and sejak < akhir - 7 and sejak <= p_saat
    order by riwayat.kelas, sejak desc
  )
  select wali.kelas, coalesce(orang.nama, wali.nama), orang.nip_nik, wali.nama
  from (
    select kelas, coalesce(dulu.username, kini.username) as username, coalesce(dulu.nama, kini.nama) as nama
    from dulu full join layanan.wali_kelas(p_id_sekolah) as kini using (kelas)
  ) as wali, lateral layanan.catatan_pegawai(wali.username) as orang
$$;
grant execute on function layanan.wali_periode(text, text, text, timestamptz) to service_role;
create function wali_periode(p_id_sekolah text, p_tahun_ajaran text, p_semester text)
returns table (kelas text, nama text, nip_nik text, sebutan text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query select * from layanan.wali_periode(p_id_sekolah, p_tahun_ajaran, p_semester);
end $$;
grant execute on function wali_periode(text, text, text) to authenticated;

-- A device belongs to the account that registered it last. Whoever signed out without a connection could not give it
-- back, and the next user's phone would show the notices of both.
create function layanan.langganan_push(web_push_sub text) returns setof jsonb
language plpgsql stable set search_path = '' as $$
declare
  isi constant jsonb := layanan.baca_json(web_push_sub);
begin
  return query select * from jsonb_array_elements(
    case jsonb_typeof(isi) when 'array' then isi when 'object' then jsonb_build_array(isi) else '[]' end);
end $$;
create function layanan.lepas_perangkat() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  perangkat constant text[] := array(select btrim(satu) from string_to_table(new.fcm_token, ',') as satu);
  alamat constant text[] := array(select satu ->> 'endpoint' from layanan.langganan_push(new.web_push_sub) as satu);
begin
  update public.akun set fcm_token = (
    select string_agg(btrim(satu), ',' order by urut)
    from string_to_table(fcm_token, ',') with ordinality as daftar (satu, urut) where btrim(satu) <> all (perangkat))
  where username <> new.username and string_to_array(replace(fcm_token, ' ', ''), ',') && perangkat;
  update public.akun set web_push_sub = (
    select jsonb_agg(satu) from layanan.langganan_push(web_push_sub) as satu where satu ->> 'endpoint' <> all (alamat))
  where username <> new.username and web_push_sub is not null
    and exists (select from layanan.langganan_push(web_push_sub) as satu where satu ->> 'endpoint' = any (alamat));
  return null;
end $$;
create trigger lepas_perangkat after update of fcm_token, web_push_sub on akun
  for each row when (
    pg_trigger_depth() = 0
    and (new.fcm_token, new.web_push_sub) is distinct from (old.fcm_token, old.web_push_sub)
  ) execute function layanan.lepas_perangkat();

create table pegawai (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nip_nik text,
  nama text collate "und-x-icu" not null,
  jk text,
  tempat_lahir text,
  tanggal_lahir text,
  alamat text,
  no_hp text,
  mata_pelajaran text,
  jabatan_struktural text,
  tanggal_masuk text,
  status_aktif boolean default true,
  is_pinned boolean not null default false,
  ttd_url text,
  jenis_ptk text,
  status_pegawai text,
  -- The login, once it is known beyond doubt.
  username_akun text references akun on update cascade on delete set null,
  constraint pegawai_nip_nik_unik unique (id_sekolah, nip_nik)
);
create index pegawai_username on pegawai (username_akun);
select akses.pasang_hak('pegawai', baca => '{staf}',
  tambah => '{kantor}', ubah => '{kantor,pimpinan}', hapus => '{kantor}');
-- Whose lessons somebody is paid for, no client says.
revoke insert, update on pegawai from authenticated;
do $$ begin
  execute (select format('grant insert (%1$s), update (%1$s) on pegawai to authenticated', string_agg(quote_ident(attname), ', '))
    from pg_attribute where attrelid = 'pegawai'::regclass and attnum > 0 and attname <> 'username_akun');
end $$;

-- The account of a member of staff: the one on record, else the one that bears the staff number, else the only one of
-- this name, as long as no colleague has the same name. Students aren't meant, nor is another school's account.
create function akun_pegawai(p_id uuid) returns table (username text, role text)
language plpgsql stable set search_path = '' as $$
begin
  return query
    select akun.username, akun.role
    from public.pegawai as orang join public.akun using (id_sekolah)
    where orang.id = p_id
      and (akun.username in (orang.username_akun, orang.nip_nik) or lower(btrim(akun.nama)) = lower(btrim(orang.nama)))
      and akses.kata_peran(akun.role) <> '{siswa}'
      and case
        when exists (select from public.akun as tertaut
            where (tertaut.id_sekolah, tertaut.username) = (orang.id_sekolah, orang.username_akun))
          then akun.username = orang.username_akun
        when exists (select from public.pegawai as lain
            where (lain.id_sekolah, lain.username_akun) = (akun.id_sekolah, akun.username)) then false
        when exists (select from public.akun as nomor where (nomor.id_sekolah, nomor.username) = (orang.id_sekolah, orang.nip_nik)
            and akses.kata_peran(nomor.role) <> '{siswa}')
          then akun.username = orang.nip_nik
        else (select count(*) from public.akun as senama
            where senama.id_sekolah = orang.id_sekolah and lower(btrim(senama.nama)) = lower(btrim(orang.nama))
              and akses.kata_peran(senama.role) <> '{siswa}') = 1
          and (select count(*) from public.pegawai as senama
            where senama.id_sekolah = orang.id_sekolah and lower(btrim(senama.nama)) = lower(btrim(orang.nama))) = 1
      end;
end $$;
grant execute on function akun_pegawai(uuid) to authenticated;

create function pegawai_tanpa_akun(p_id_sekolah text) returns table (nip_nik text, nama text, mata_pelajaran text)
language sql stable set search_path = '' as $$
  select orang.nip_nik, orang.nama, orang.mata_pelajaran
  from public.pegawai as orang
  where orang.id_sekolah = p_id_sekolah and orang.status_aktif and orang.nip_nik <> ''
    and not exists (select from public.akun_pegawai(orang.id))
  order by orang.nama, orang.nip_nik
$$;
grant execute on function pegawai_tanpa_akun(text) to authenticated;

-- What has led from one to the other is about to change: a name or number, or that nobody else bears them. Of what comes
-- in one go with a namesake nobody knows whose it is.
create function layanan.ingat_akun() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  baru constant jsonb := to_jsonb(new);
  kini constant xid := pg_current_xact_id()::xid;
begin
  if tg_table_name = 'pegawai' and tg_op = 'UPDATE' then
    new.username_akun := coalesce(new.username_akun, (select username from public.akun_pegawai(old.id)));
  end if;
  update public.pegawai as orang set username_akun = milik.username
  from (
    select senama.id, akun.username
    from public.pegawai as senama, public.akun_pegawai(senama.id) as milik join public.akun using (username)
    where senama.id_sekolah = new.id_sekolah and senama.username_akun is null
      and (lower(btrim(senama.nama)) in (lower(btrim(new.nama)), lower(btrim(old.nama))) or senama.nip_nik = baru ->> 'username')
      -- Not the written row itself, nor the one that an upsert is going to replace.
      and (senama.id::text = baru ->> 'id' or senama.nip_nik = baru ->> 'nip_nik') is not true
      and (tg_op = 'UPDATE' or senama.xmin <> kini and akun.xmin <> kini)
  ) as milik
  where orang.id = milik.id;
  return new;
end $$;
create trigger ingat_akun_awal before insert on pegawai
  for each row execute function layanan.ingat_akun();
create trigger ingat_akun before update of nama, nip_nik on pegawai
  for each row when ((old.nama, old.nip_nik) is distinct from (new.nama, new.nip_nik)) execute function layanan.ingat_akun();
create trigger ingat_akun_awal before insert on akun
  for each row when (akses.kata_peran(new.role) <> '{siswa}') execute function layanan.ingat_akun();
create trigger ingat_akun before update of nama on akun
  for each row when (old.nama is distinct from new.nama) execute function layanan.ingat_akun();

create table siswa (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  nis text not null,
  nisn text,
  nama text collate "und-x-icu" not null,
  kelas text,
  jk text,
  -- Never null: "not one of the leaving values" would drop the row from every list.
  status text not null default 'Aktif',
  no_hp text,
  no_telp text,
  wa_ortu text,
  alamat text,
  tempat_lahir text,
  tanggal_lahir text,
  agama text,
  nama_ayah text,
  pekerjaan_ayah text,
  nama_ibu text,
  pekerjaan_ibu text,
  foto text,
  tgl_masuk text,
  sekolah_asal text,
  tgl_mutasi text,
  sekolah_tujuan text,
  alasan_mutasi text,
  berkas_kk boolean,
  berkas_ijazah boolean,
  berkas_akta boolean,
  arsip_akademik jsonb,
  constraint siswa_nis_unik unique (id_sekolah, nis)
);
create index siswa_kelas on siswa (id_sekolah, kelas);
create index siswa_nama on siswa (id_sekolah, nama);
-- The cashier writes to parents; the store has no business with families.
select akses.pasang_hak('siswa', baca => '{pendamping,kasir}',
  tambah => '{pimpinan,kantor}', ubah => '{pimpinan,kantor}', hapus => '{pimpinan,kantor}');

-- The archive holds marks and what homeroom teachers tell each other in confidence. The counter gets nothing of it: it comes
-- from procedures alone.
revoke select on siswa from authenticated;
do $$ begin
  execute (select format('grant select (%s) on siswa to authenticated', string_agg(quote_ident(attname), ', '))
    from pg_attribute where attrelid = 'siswa'::regclass and attnum > 0 and attname <> 'arsip_akademik');
end $$;

create function siswa_berarsip(p_id_sekolah text, p_nis text[] default null) returns setof siswa
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query select * from public.siswa where id_sekolah = p_id_sekolah and (p_nis is null or nis = any (p_nis));
end $$;
grant execute on function siswa_berarsip(text, text[]) to authenticated;

-- What students may know of each other, and the store of who borrows. It runs with its owner's rights, past the policies
-- of siswa, so it names the reachable schools itself, and nothing may ever be written through it.
create view v_siswa_ringkas with (security_barrier) as
  select id, id_sekolah, nis, nama, kelas, status,
    case when (select akses.punya('pendamping', 'kasir')) then foto end as foto,
    -- Of a faith this tells no more than the lists of those who pray do.
    case when (select akses.punya('pendamping', 'siswa'))
      then coalesce(agama, '') !~* 'kris|nasrani|protes|kath?ol|hindu|bud+h|kh?ong|percaya|penghayat' end as ikut_sholat
  from siswa
  where (select akses.punya('staf', 'siswa')) and (id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()));
revoke all on v_siswa_ringkas from anon, authenticated;
grant select on v_siswa_ringkas to authenticated;

create table surat (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  jenis text,
  nomor_surat text,
  -- Another letter has the number, and whoever entered this one knows.
  nomor_sama boolean not null default false,
  tanggal text,
  asal_tujuan text,
  perihal text,
  keterangan text,
  file_name text,
  file_url text,
  created_by text,
  created_at timestamptz not null default now()
);
create index surat_terbaru on surat (id_sekolah, created_at desc);
-- Two who write at the same moment are offered the same number: only here one of them is second, and hears of it. Blanks
-- between the slashes are filled in by hand.
create unique index surat_nomor on surat (id_sekolah, nomor_surat)
  where jenis = 'Keluar' and not nomor_sama and nomor_surat ~ '[0-9A-Za-z]' and nomor_surat !~ '/\s{2,}/';
select akses.pasang_hak('surat', baca => '{kantor}', tambah => '{kantor}', hapus => '{kantor}');

-- Listeners filter by school, so an old row must carry it.
alter table sekolah replica identity full;
alter table config replica identity full;
alter publication supabase_realtime add table sekolah, config;
