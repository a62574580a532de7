-- Procedures that screens call by name. Each asks for the caller's rights itself, because it runs with its owner's.

-- "Enrolled" everywhere: none of the words that schools use for students who have left.
create function layanan.terdaftar(status text) returns boolean
language sql immutable as $$
  select status not in ('Mutasi Keluar', 'Mutasi', 'Lulus', 'lulus', 'Alumni', 'Pindah')
$$;

-- What conduct records weigh on a student, taken in their order: awards stand apart, and restitution makes good what came
-- before it and is no credit for later.
create function layanan.tambah_beban(beban bigint, tipe text, poin integer) returns bigint
language plpgsql immutable set search_path = '' as $$
begin
  return case tipe when 'penghargaan' then beban when 'restitusi' then greatest(beban - poin, 0) else beban + poin end;
end $$;
create aggregate layanan.beban_tatib(tipe text, poin integer) (
  sfunc = layanan.tambah_beban, stype = bigint, initcond = '0'
);

-- The names under which settings may hold something for a class, the closest first: its own, its level ("XI", "7", "TK A"),
-- and the level in the other spelling. `settingNames` reads names by the same patterns for the screens.
create function layanan.sebutan_kelas(kelas text) returns text[]
language sql immutable as $$
  select array(
    select sebutan
    from unnest(array[
      btrim(kelas), nama, tingkat,
      coalesce(
        array_position(romawi, tingkat)::text,
        case when tingkat ~ '^[0-9]{1,2}$' then romawi[tingkat::integer] end,
        split_part(tingkat, ' ', 1))
    ]) with ordinality as calon (sebutan, urut)
    where sebutan <> ''
    group by sebutan
    order by min(urut)
  )
  from (
    select nama, '{I,II,III,IV,V,VI,VII,VIII,IX,X,XI,XII}'::text[] as romawi, coalesce(
      substring(nama from
        '^(X(?:I(?!(?:PA|PS|IS|BB|IK)(?![A-Z]))){0,2}(?![A-Z]{7})|(?:IX|IV|V?I{1,3}|V)(?![A-Z]{2}))'),
      substring(nama from '^0?(1[0-2]|[1-9])(?![0-9])'),
      regexp_replace(
        substring(nama from '(?:^|[^A-Z])((?:TK|RA|KB|PAUD|KELOMPOK)(?:[ .-]*[AB])?)(?![A-Z])'),
        '^(..+?)[ .-]*([AB])$', '\1 \2'),
      substring(nama from '^[^\s._/-]*')) as tingkat
    from (select layanan.nama_kelas(kelas) as nama) as terbaca
  ) as terurai
$$;

-- The pass mark of a subject in a class: the subject's own, under any of its names, the class's, its level's, the school's.
-- An emptied field is stored as 0 and means "no pass mark of its own".
create function layanan.kkm(daftar jsonb, kelas text, mapel text) returns numeric
language sql immutable set search_path = '' as $$
  select coalesce(
    (select nilai::numeric
     from unnest(array[mapel] || array(
         select tertulis from jsonb_object_keys(case jsonb_typeof(daftar) when 'object' then daftar else '{}' end) as tertulis
         where layanan.kunci_mapel(tertulis) = layanan.kunci_mapel(mapel)
       ) || layanan.sebutan_kelas(kelas) || 'default'::text) with ordinality as kunci (nama, urut),
       lateral (select daftar ->> nama as nilai) as isi
     where case when nilai ~ '^[0-9]+(\.[0-9]+)?$' then nilai::numeric > 0 end
     order by urut limit 1),
    75
  )
$$;

create function get_admin_demografi(p_id_sekolah text)
returns table (kelas text, l integer, p integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  return query
    select siswa.kelas,
      count(*) filter (where siswa.jk ~* '^\s*(l|lk|laki.*|pria)\s*$')::integer,
      count(*) filter (where siswa.jk ~* '^\s*(p|pr|perempuan|wanita)\s*$')::integer
    from public.siswa
    where siswa.id_sekolah = p_id_sekolah and layanan.terdaftar(siswa.status) and siswa.kelas <> ''
    group by siswa.kelas
    order by siswa.kelas;
end $$;

create function get_guru_tugas_kosong(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas_arr text[], p_kkm_map jsonb
) returns table (nis text, nama text, kelas text, mapel text, jenis text, skor numeric, kunci_mapel text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    with murid as materialized (
      select anggota.nis, anggota.kelas, siswa.nama
      from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as anggota
      join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = anggota.nis
      where anggota.kelas = any (p_kelas_arr) and layanan.terdaftar(siswa.status)
    ),
    baris as materialized (
      select nilai.nis, murid.nama, murid.kelas, nilai.mapel, coalesce(nilai.mapel, '') as pelajaran, nilai.jenis, nilai.skor,
        nilai.kunci_mapel, nilai.created_at, nilai.id
      from murid join public.nilai on nilai.nis = murid.nis
      where nilai.id_sekolah = p_id_sekolah and nilai.tahun_ajaran = p_tahun_ajaran and nilai.semester = p_semester
    ),
    -- Once for a class and subject: reading a class's name takes longer than comparing a mark.
    batas as materialized (
      select baris.kelas, baris.pelajaran, layanan.kkm(p_kkm_map, baris.kelas, baris.pelajaran) as kkm
      from baris group by baris.kelas, baris.pelajaran
    )
    select baris.nis, baris.nama, baris.kelas, baris.mapel, baris.jenis, baris.skor, baris.kunci_mapel
    from baris join batas on batas.kelas = baris.kelas and batas.pelajaran = baris.pelajaran
    where baris.skor is null or baris.skor < batas.kkm
    order by baris.kelas, baris.nama, baris.created_at, baris.id;
end $$;

create function get_guru_absensi_kritis(p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kelas_arr text[])
returns table (kelas text, nama text, status text, mapel text, count integer, kunci_mapel text, nis text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pendamping');
  return query
    with murid as materialized (
      select anggota.nis, anggota.kelas, siswa.nama
      from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester) as anggota
      join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = anggota.nis
      where anggota.kelas = any (p_kelas_arr) and layanan.terdaftar(siswa.status)
    )
    select murid.kelas, murid.nama, absensi.status, min(absensi.mapel), count(*)::integer, absensi.kunci_mapel, murid.nis
    from murid join public.absensi on absensi.nis = murid.nis
    where absensi.id_sekolah = p_id_sekolah and absensi.tahun_ajaran = p_tahun_ajaran and absensi.semester = p_semester
      -- The lessons of a few classes are found faster than those of a whole school.
      and absensi.nis = any (array(select murid.nis from murid))
    group by murid.kelas, murid.nama, murid.nis, absensi.status, absensi.kunci_mapel
    order by murid.kelas, murid.nama, murid.nis, absensi.status, absensi.kunci_mapel;
end $$;

-- Without `p_rincian` it counts the students with weak marks and names none: in a large school they weigh more than all
-- else that a first look needs.
create function get_cc_akademik_stats(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_kkm_map jsonb, p_rincian boolean default true
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan');
  return (
    with anggota as materialized (
      select * from layanan.anggota_periode(p_id_sekolah, p_tahun_ajaran, p_semester)
    ),
    baris as materialized (
      select
        siswa.nis, siswa.nama, coalesce(anggota.kelas, nullif(nilai.kelas, ''), siswa.kelas, '-') as kelas,
        coalesce(nilai.mapel, '-') as mapel, nilai.created_at, nilai.id,
        nullif(greatest(nilai.skor, 0), 0) as skor
      from public.nilai
      join public.siswa on siswa.id_sekolah = nilai.id_sekolah and siswa.nis = nilai.nis
      left join anggota on anggota.nis = siswa.nis
      where nilai.id_sekolah = p_id_sekolah and nilai.tahun_ajaran = p_tahun_ajaran and nilai.semester = p_semester
        and layanan.terdaftar(siswa.status)
    ),
    isi_kelas as (
      select anggota.kelas, count(*) as siswa
      from anggota join public.siswa on siswa.id_sekolah = p_id_sekolah and siswa.nis = anggota.nis
      where layanan.terdaftar(siswa.status)
      group by anggota.kelas
    ),
    batas as materialized (
      select kelas, mapel, layanan.kkm(p_kkm_map, kelas, mapel) as kkm from baris group by kelas, mapel
    ),
    per_kelas as (
      select kelas, coalesce(sum(skor), 0) as total_skor, count(skor) as total_count,
        count(*) filter (where skor < kkm) as under_kkm, count(distinct nis) filter (where skor is not null) as dinilai,
        (select siswa from isi_kelas where isi_kelas.kelas = baris.kelas) as siswa
      from baris join batas using (kelas, mapel)
      group by kelas
    ),
    per_siswa as (
      select nis, nama, kelas, count(*) as total_kasus,
        jsonb_agg(jsonb_build_object('mapel', mapel, 'skor', coalesce(skor, 0)) order by mapel, created_at, id) as rincian
      from baris join batas using (kelas, mapel)
      where skor is null or skor < kkm
      group by nis, nama, kelas
    )
    select jsonb_build_object(
      'rata_sekolah', (select round(sum(total_skor) / nullif(sum(total_count), 0), 2) from per_kelas),
      'kelas_stats', coalesce((select jsonb_agg(to_jsonb(per_kelas) order by kelas) from per_kelas), '[]'),
      'jumlah_anomali', (select count(*) from per_siswa),
      'radar_anomali', coalesce(
        (select jsonb_agg(to_jsonb(per_siswa) order by kelas, nama, nis) from per_siswa where p_rincian), '[]')
    )
  );
end $$;

create function prune_old_audit_logs() returns integer
language plpgsql security definer set search_path = '' as $$
declare
  sekolah constant text := akses.sekolah();
  batas constant timestamptz := now() - interval '60 days';
  audit integer;
  aktivitas integer;
begin
  perform akses.tuntut(sekolah, 'pengurus');
  perform akses.tuntut_tulis();
  delete from public.audit_log where id_sekolah in (sekolah, 'UNKNOWN') and created_at < batas;
  get diagnostics audit = row_count;
  delete from public.log_sistem where id_sekolah in (sekolah, 'UNKNOWN') and created_at < batas;
  get diagnostics aktivitas = row_count;
  return audit + aktivitas;
end $$;

create function reset_user_password(p_username text, p_new_password text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  sasaran public.akun;
begin
  perform akses.tuntut(akses.sekolah(), 'pemilik');
  perform akses.tuntut_tulis();
  select * into sasaran from public.akun where username = p_username;
  if not found then
    raise exception 'Akun "%" tidak ditemukan.', p_username;
  end if;
  perform akses.tuntut(sasaran.id_sekolah, 'pemilik');
  -- A school's own administrator would otherwise take over an account that reaches every school.
  if akses.kata_peran(sasaran.role) && '{super_admin,system_owner}' and not akses.semua_sekolah() then
    raise exception 'Akun Anda tidak berhak mengubah password akun ini.' using errcode = '42501';
  end if;
  if sasaran.auth_id is null then
    raise exception 'Akun "%" belum memiliki login.', p_username;
  end if;
  if length(coalesce(p_new_password, '')) < 6 then
    raise exception 'Password baru minimal 6 karakter!';
  end if;
  update auth.users
  set encrypted_password = extensions.crypt(p_new_password, extensions.gen_salt('bf', 10)), updated_at = now()
  where id = sasaran.auth_id;
  if not found then
    raise exception 'Akun "%" belum memiliki login.', p_username;
  end if;
  -- Whoever knew the old password may still be signed in somewhere.
  delete from auth.refresh_tokens where user_id::text = sasaran.auth_id::text;
end $$;

-- The first password of new logins, for those who make them; null until the operator has set one.
create function password_awal() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(akses.sekolah(), 'kantor');
  perform akses.tuntut_tulis();
  return (select nilai from layanan.pengaturan where kunci = 'password_awal');
end $$;

-- The first sign-in of a login that the installation made links it to its account. Anybody can sign up under a name
-- that resembles somebody's username, so a sign-up alone takes nothing over.
create function tautkan_akun() returns setof akun
language plpgsql security definer set search_path = '' as $$
declare
  calon text[];
begin
  if exists (select from public.akun where auth_id = auth.uid()) then
    return;
  end if;
  select array_agg(akun.username) into calon
  from auth.users as login
  join public.akun on akun.auth_id is null
    and regexp_replace(lower(akun.username), '[^a-z0-9]', '', 'g') = split_part(login.email, '@', 1)
  where login.id = auth.uid() and login.raw_app_meta_data @> '{"dibuat_instalasi": true}';
  if cardinality(calon) = 1 then
    return query
      update public.akun set auth_id = auth.uid(), password = '[HYMNSXZSO_GWBJODJF_SIER]'
      where username = calon[1] and auth_id is null
      returning *;
  end if;
end $$;

-- Settings columns are written by many screens, each knowing only its own keys.

create function layanan.objek(nilai jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select case jsonb_typeof(isi) when 'object' then isi else '{}' end
  from (select case jsonb_typeof(nilai) when 'string' then layanan.baca_json(nilai #>> '{}') else nilai end as isi) as terbaca
$$;

-- Neighbours store a settings column as JSON or as its text. Whoever reads it finds an object.
create function layanan.baca_pengaturan() returns trigger
language plpgsql set search_path = '' as $$
begin
  if jsonb_typeof(new.pengaturan_akademik) = 'string' then new.pengaturan_akademik := layanan.objek(new.pengaturan_akademik); end if;
  if jsonb_typeof(new.pengaturan_persuratan) = 'string' then new.pengaturan_persuratan := layanan.objek(new.pengaturan_persuratan); end if;
  if jsonb_typeof(new.pengaturan_piket) = 'string' then new.pengaturan_piket := layanan.objek(new.pengaturan_piket); end if;
  if jsonb_typeof(new.pengaturan_keuangan) = 'string' then new.pengaturan_keuangan := layanan.objek(new.pengaturan_keuangan); end if;
  return new;
end $$;
create trigger baca_pengaturan before insert or update on public.config
  for each row execute function layanan.baca_pengaturan();

-- The groups that may write one key; none at all for keys that only the operator sets. Teachers keep the learning goals
-- of their own subjects, one entry each, but never replace the whole list.
create function layanan.penulis_pengaturan(p_kolom text, p_kunci text, p_per_entri boolean) returns text[]
language sql immutable set search_path = '' as $$
  select case p_kolom
    when 'pengaturan_persuratan' then '{kantor}'
    when 'pengaturan_keuangan' then '{keuangan}'
    when 'pengaturan_piket' then case when p_kunci in ('pin_gerbang', 'updated_at') then '{piket}' end
    when 'pengaturan_akademik' then case
      when p_kunci = 'kkm' then '{pimpinan}'
      when p_kunci = 'tp_kurmer' and p_per_entri then '{pengurus,akademik}'
      when p_kunci in ('bobot_nilai', 'rapor_pts', 'tp_kurmer', 'tp_kurmer_mode', 'kop_rapor', 'master_kop', 'absensi',
        'tatib_mode') then '{pengurus}'
    end
  end::text[]
$$;

create function simpan_pengaturan(p_id_sekolah text, p_kolom text, p_ubah jsonb, p_gabung text[] default '{}')
returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  isi jsonb;
  kunci text;
  nilai jsonb;
  gabung boolean;
  penulis text[];
begin
  perform akses.tuntut(p_id_sekolah, 'staf');
  perform akses.tuntut_tulis();
  if jsonb_typeof(p_ubah) is distinct from 'object' or p_ubah = '{}' then
    raise exception 'Pengaturan yang dikirim tidak terbaca.';
  end if;
  for kunci, nilai in select * from jsonb_each(p_ubah) loop
    gabung := kunci = any (p_gabung);
    if gabung and jsonb_typeof(nilai) <> 'object' then
      raise exception 'Pengaturan "%" yang dikirim tidak terbaca.', kunci;
    end if;
    penulis := layanan.penulis_pengaturan(p_kolom, kunci, gabung);
    if penulis is null or not akses.punya(variadic penulis) then
      raise exception 'Akun Anda tidak berhak mengubah pengaturan "%".', kunci using errcode = '42501';
    end if;
  end loop;
  if p_kolom = 'pengaturan_piket' and p_ubah ? 'pin_gerbang' and (p_ubah ->> 'pin_gerbang' ~ '^[0-9]{4,8}$') is not true then
    raise exception 'PIN harus berupa 4 sampai 8 digit angka.';
  end if;

  -- The column's name comes from outside, but only the four names above have passed.
  execute format('select layanan.objek(%I) from public.config where id_sekolah = $1 for update', p_kolom)
    into isi using p_id_sekolah;
  if isi is null then
    return null;
  end if;
  for kunci, nilai in select * from jsonb_each(p_ubah) loop
    if kunci = any (p_gabung) then
      -- Of an entry that has entries itself, too, those stay that weren't sent.
      select coalesce(jsonb_object_agg(entri.nama, case jsonb_typeof(entri.baru)
        when 'object' then layanan.objek(isi -> kunci -> entri.nama) || entri.baru else entri.baru end), '{}') into nilai
      from jsonb_each(layanan.objek(isi -> kunci) || nilai) as entri (nama, baru)
      where entri.baru <> 'null';
    end if;
    isi := isi || jsonb_build_object(kunci, nilai);
  end loop;
  execute format('update public.config set %I = $1 where id_sekolah = $2', p_kolom) using isi, p_id_sekolah;
  return (select jsonb_object_agg(diubah, isi -> diubah) from jsonb_object_keys(p_ubah) as diubah);
end $$;

create function ganti_libur_nasional(p_id_sekolah text, p_tahun integer, p_baris jsonb) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  jumlah integer;
begin
  perform akses.tuntut(p_id_sekolah, 'pengurus');
  perform akses.tuntut_tulis();
  if jsonb_typeof(p_baris) is distinct from 'array' then
    raise exception 'Daftar hari libur tidak terbaca.';
  end if;
  delete from public.kalender
  where id_sekolah = p_id_sekolah and tanggal like p_tahun || '-%' and jenis in ('Libur Nasional', 'Cuti Bersama');
  insert into public.kalender (id_sekolah, id, tanggal, tanggal_akhir, nama, jenis)
  select distinct on (baris.id) p_id_sekolah, baris.id, baris.tanggal, nullif(baris.tanggal_akhir, ''), baris.nama,
    coalesce(baris.jenis, 'Libur Nasional')
  from jsonb_to_recordset(p_baris) as baris (id text, tanggal text, tanggal_akhir text, nama text, jenis text)
  order by baris.id
  on conflict (id_sekolah, id) do update
    set tanggal = excluded.tanggal, tanggal_akhir = excluded.tanggal_akhir, nama = excluded.nama, jenis = excluded.jenis;
  get diagnostics jumlah = row_count;
  return jumlah;
end $$;

create function catat_mutasi_dompet(
  p_id_sekolah text, p_tahun_ajaran text, p_waktu timestamptz, p_asal text, p_tujuan text, p_nominal bigint,
  p_catatan text, p_petugas text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  catatan constant text := case when btrim(p_catatan) <> '' then p_catatan end;
begin
  perform akses.tuntut(p_id_sekolah, 'keuangan');
  perform akses.tuntut_tulis();
  if p_asal = p_tujuan then
    raise exception 'Dompet Asal dan Tujuan tidak boleh sama!';
  end if;
  if coalesce(p_nominal, 0) <= 0 then
    raise exception 'Nominal harus lebih dari Rp 0';
  end if;
  insert into public.log_pengeluaran
    (id_sekolah, tahun_ajaran, waktu, kategori, sub_kategori, sumber_dana, nominal_keluar, keterangan, foto_nota, petugas)
  values (p_id_sekolah, p_tahun_ajaran, coalesce(p_waktu, now()), 'Mutasi Keluar', '-', p_asal, p_nominal,
    coalesce(catatan || ' (Ke: ' || p_tujuan || ')', 'Mutasi ke ' || p_tujuan), '-', p_petugas)
  on conflict do nothing;
  -- Sent again after a lost answer.
  if not found then
    return;
  end if;
  insert into public.log_pemasukan_luar
    (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal, keterangan, petugas)
  values (p_id_sekolah, p_tahun_ajaran, coalesce(p_waktu, now()), 'Mutasi Masuk', p_tujuan, p_nominal,
    coalesce(catatan || ' (Dari: ' || p_asal || ')', 'Mutasi dari ' || p_asal), p_petugas);
end $$;

-- The timetable. Screens send only what they changed: a slot that a colleague has deleted meanwhile stays deleted.

create function ganti_jadwal(
  p_id_sekolah text, p_tahun_ajaran text, p_semester text, p_baris jsonb, p_hapus_lama boolean
) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan', 'kantor');
  perform akses.tuntut_tulis();
  if jsonb_typeof(p_baris) is distinct from 'array' or p_baris = '[]' then
    raise exception 'Jadwal yang dikirim kosong atau tidak terbaca.';
  end if;
  -- Of two imports at once, the second replaces the first and doesn't join it.
  perform pg_advisory_xact_lock(hashtextextended('jadwal/' || p_id_sekolah, 0));
  if p_hapus_lama then
    delete from public.jadwal_master
    where id_sekolah = p_id_sekolah and tahun_ajaran = p_tahun_ajaran and semester = p_semester;
  end if;
  insert into public.jadwal_master (
    id_sekolah, tahun_ajaran, semester, hari, jam_ke, jam_mulai, jam_selesai, kelas, mapel, ruang, username_guru, nama_guru
  )
  select p_id_sekolah, p_tahun_ajaran, p_semester, slot.hari, slot.jam_ke, slot.jam_mulai, slot.jam_selesai, slot.kelas,
    slot.mapel, slot.ruang, slot.username_guru, slot.nama_guru
  from jsonb_array_elements(p_baris) with ordinality as baris (isi, urut),
    jsonb_populate_record(null::public.jadwal_master, isi) as slot
  -- After a lost answer the same file comes again. A lesson that stood twice would be paid twice.
  where not exists (
    select from public.jadwal_master as ada
    where (ada.id_sekolah, ada.tahun_ajaran, ada.semester) = (p_id_sekolah, p_tahun_ajaran, p_semester)
      and (ada.hari, ada.jam_ke, ada.kelas, ada.kunci_mapel, ada.username_guru)
        is not distinct from (slot.hari, slot.jam_ke, slot.kelas, layanan.kunci_mapel(slot.mapel), slot.username_guru))
  order by urut;
  return jsonb_array_length(p_baris);
end $$;

create function ubah_jadwal(p_id_sekolah text, p_ubah jsonb) returns setof jadwal_master
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan', 'kantor');
  perform akses.tuntut_tulis();
  return query
    with diubah as (
      update public.jadwal_master as slot
      set jam_mulai = baru.jam_mulai, jam_selesai = baru.jam_selesai, hari = coalesce(baru.hari, slot.hari),
        jam_ke = coalesce(baru.jam_ke, slot.jam_ke), kelas = coalesce(baru.kelas, slot.kelas),
        -- A lesson that was held in its class's own room goes on in that of the new class.
        ruang = case when slot.ruang = slot.kelas then coalesce(baru.kelas, slot.ruang) else slot.ruang end
      from jsonb_populate_recordset(null::public.jadwal_master, p_ubah) as baru
      where slot.id = baru.id and slot.id_sekolah = p_id_sekolah
      returning slot.*
    )
    select * from diubah order by id;
end $$;

-- Students into another class, or out of school as graduates: those who are still in the class that the sender saw.
create function pindahkan_siswa(p_id_sekolah text, p_siswa jsonb, p_kelas text default null, p_status text default null)
returns integer
language plpgsql security definer set search_path = '' as $$
declare
  jumlah integer;
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan', 'kantor');
  perform akses.tuntut_tulis();
  update public.siswa set kelas = coalesce(p_kelas, siswa.kelas), status = coalesce(p_status, siswa.status)
  from jsonb_to_recordset(p_siswa) as tampak (id uuid, kelas text)
  where siswa.id_sekolah = p_id_sekolah and siswa.id = tampak.id and siswa.kelas is not distinct from tampak.kelas
    and layanan.terdaftar(siswa.status);
  -- Who has arrived counts, whenever it was: after a lost answer the same comes again.
  select count(*) into jumlah
  from public.siswa join jsonb_to_recordset(p_siswa) as tampak (id uuid) using (id)
  where id_sekolah = p_id_sekolah and kelas is not distinct from coalesce(p_kelas, kelas)
    and case when p_status is null then layanan.terdaftar(status) else status = p_status end;
  return jumlah;
end $$;

-- Students of an imported file: only what it says otherwise, whatever colleagues have entered meanwhile, numbers included.
create function ubah_siswa(p_id_sekolah text, p_ubah jsonb) returns setof uuid
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'pimpinan', 'kantor');
  perform akses.tuntut_tulis();
  return query
    update public.siswa
    set nisn = coalesce(baru.nisn, siswa.nisn), nama = coalesce(baru.nama, siswa.nama),
      kelas = coalesce(baru.kelas, siswa.kelas), jk = coalesce(baru.jk, siswa.jk),
      no_hp = coalesce(baru.no_hp, siswa.no_hp), alamat = coalesce(baru.alamat, siswa.alamat),
      tempat_lahir = coalesce(baru.tempat_lahir, siswa.tempat_lahir),
      tanggal_lahir = coalesce(baru.tanggal_lahir, siswa.tanggal_lahir),
      nama_ayah = coalesce(baru.nama_ayah, siswa.nama_ayah),
      pekerjaan_ayah = coalesce(baru.pekerjaan_ayah, siswa.pekerjaan_ayah),
      nama_ibu = coalesce(baru.nama_ibu, siswa.nama_ibu), pekerjaan_ibu = coalesce(baru.pekerjaan_ibu, siswa.pekerjaan_ibu),
      agama = coalesce(baru.agama, siswa.agama), status = coalesce(baru.status, siswa.status)
    from jsonb_populate_recordset(null::public.siswa, p_ubah) as baru
    where siswa.id = baru.id and siswa.id_sekolah = p_id_sekolah
    returning siswa.id;
end $$;

create function kembalikan_pinjaman(p_id uuid, p_kondisi text, p_catatan text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  petugas public.akun;
  pinjaman public.inventaris_peminjaman;
  aset public.inventaris_aset;
  rusak integer;
begin
  -- The asset before its loan, as a deletion of the asset takes them: whoever is second waits.
  select * into aset from public.inventaris_aset
  where id = (select id_aset from public.inventaris_peminjaman where id = p_id) for update;
  select * into pinjaman from public.inventaris_peminjaman where id = p_id for update;
  perform akses.tuntut(pinjaman.id_sekolah, 'sarpras');
  perform akses.tuntut_tulis();
  if layanan.sedang_dipinjam(pinjaman.status) is not true then
    if pinjaman.status is distinct from 'dikembalikan' or pinjaman.id_admin is distinct from akses.username() then
      raise exception 'Barang ini tidak sedang dipinjam. Muat ulang daftar.';
    end if;
    -- Sent once more because the answer got lost.
    if (pinjaman.kondisi_saat_kembali, pinjaman.catatan_admin) is distinct from (p_kondisi, coalesce(p_catatan, '')) then
      raise exception 'Pengembalian ini sudah tercatat dengan isian sebelumnya. Bila kondisinya lain, ubah di Katalog Aset.';
    end if;
    return;
  end if;
  if (p_kondisi in ('baik', 'rusak')) is not true then
    raise exception 'Pilih kondisi barang saat dikembalikan.';
  end if;
  select * into petugas from public.akun where username = akses.username();
  update public.inventaris_peminjaman
  set status = 'dikembalikan', tanggal_kembali_aktual = now(), kondisi_saat_kembali = p_kondisi,
    catatan_admin = coalesce(p_catatan, ''), id_admin = petugas.username, nama_admin = petugas.nama
  where id = p_id;
  if pinjaman.id_aset is null then
    return;
  end if;
  if p_kondisi = 'rusak' then
    -- Units may have been reported while they were out: no more are damaged than there are, less those still lent.
    rusak := greatest(0, least(pinjaman.jumlah, aset.jumlah - coalesce(aset.jumlah_rusak_ringan, 0)
      - coalesce(aset.jumlah_rusak_berat, 0) - (
        select coalesce(sum(lain.jumlah), 0) from public.inventaris_peminjaman as lain
        where lain.id_aset = aset.id and layanan.sedang_dipinjam(lain.status))));
    update public.inventaris_aset
    set jumlah_baik = greatest(coalesce(jumlah_baik, jumlah) - rusak, 0),
      jumlah_rusak_ringan = coalesce(jumlah_rusak_ringan, 0) + rusak
    where id = aset.id;
  end if;
  insert into public.inventaris_log
    (id_sekolah, id_aset, aksi, kondisi_lama, kondisi_baru, catatan, id_petugas, nama_petugas)
  values (pinjaman.id_sekolah, pinjaman.id_aset, 'pengembalian', 'dipinjam', p_kondisi,
    btrim(format('Dikembalikan oleh %s dalam kondisi %s. %s', pinjaman.nama_peminjam, p_kondisi, p_catatan)),
    petugas.username, petugas.nama);
end $$;

-- Moves units of an asset between good and damaged and writes it into the history. The entry's id is made with the form:
-- sent again after a lost answer, nothing moves twice.
create function catat_kondisi_aset(
  p_id uuid, p_id_aset uuid, p_rusak_ringan integer, p_rusak_berat integer, p_aksi text, p_catatan text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  aset public.inventaris_aset;
  petugas public.akun;
  ringan integer;
  berat integer;
  lama text;
begin
  select * into aset from public.inventaris_aset where id = p_id_aset for update;
  if not found then
    raise exception 'Aset ini tidak ditemukan lagi. Daftar dimuat ulang.';
  end if;
  perform akses.tuntut(aset.id_sekolah, 'sarpras');
  perform akses.tuntut_tulis();
  select catatan into lama from public.inventaris_log where id = p_id;
  if found then
    if lama is distinct from p_catatan then
      raise exception 'Catatan ini sudah tersimpan dengan isi sebelumnya. Tutup formulir, lalu buat catatan baru.';
    end if;
    return;
  end if;
  if p_rusak_ringan <> 0 or p_rusak_berat <> 0 then
    ringan := coalesce(aset.jumlah_rusak_ringan, 0);
    berat := coalesce(aset.jumlah_rusak_berat, 0);
    -- Without counts of damage it is as a whole what its condition says, and so it is lent.
    if ringan + berat = 0 then
      ringan := case when aset.kondisi = 'rusak_ringan' then coalesce(aset.jumlah, 0) else 0 end;
      berat := case when aset.kondisi = 'rusak_berat' then coalesce(aset.jumlah, 0) else 0 end;
    end if;
    ringan := ringan + p_rusak_ringan;
    berat := berat + p_rusak_berat;
    if least(ringan, berat) < 0 or ringan + berat > coalesce(aset.jumlah, 0) then
      raise exception 'Stok aset ini baru saja diubah petugas lain. Tutup formulir, lalu periksa jumlah terbarunya.';
    end if;
    update public.inventaris_aset
    set jumlah_rusak_ringan = ringan, jumlah_rusak_berat = berat, jumlah_baik = jumlah - ringan - berat,
      kondisi = case when ringan + berat = 0 then 'baik' else kondisi end
    where id = p_id_aset;
  end if;
  select * into petugas from public.akun where username = akses.username();
  insert into public.inventaris_log (id, id_sekolah, id_aset, aksi, catatan, id_petugas, nama_petugas)
  values (p_id, aset.id_sekolah, p_id_aset, p_aksi, p_catatan, petugas.username,
    coalesce(nullif(petugas.nama, ''), 'Admin'));
end $$;

-- For visitors without an account. Each answers one exact question and lists nothing else.

create function baca_izin_gerbang(p_id text)
returns table (
  id text, id_sekolah text, tanggal text, waktu_keluar text, waktu_kembali text, nis text, nama_siswa text, kelas text,
  alasan text, kategori_izin text, status text, petugas_piket text, nama_sekolah text
)
language sql stable security definer set search_path = '' as $$
  select izin.id, izin.id_sekolah, izin.tanggal, izin.waktu_keluar, izin.waktu_kembali, izin.nis, izin.nama_siswa,
    -- The parents' own words: the photo of a doctor's letter and why they were refused are nobody's business at the gate.
    izin.kelas, regexp_replace(izin.alasan,
      '^\[Dispensasi Ortu\]:\s*|\s*\|?\s*Bukti:\s*https?://\S*|\s*\[Ditolak [^:\]]+: .*\]\s*$', '', 'gi'),
    izin.kategori_izin, izin.status, izin.petugas_piket, sekolah.nama_sekolah
  from public.izin_siswa as izin
  left join public.sekolah on sekolah.id_sekolah = izin.id_sekolah
  where izin.id = p_id
$$;

create function sekolah_publik(p_id_sekolah text) returns table (nama_sekolah text, logo text)
language sql stable security definer set search_path = '' as $$
  select sekolah.nama_sekolah,
    coalesce(nullif(sekolah.white_label ->> 'logo', ''), nullif(sekolah.white_label ->> 'logo_url', ''))
  from public.sekolah
  where sekolah.id_sekolah = p_id_sekolah
$$;

create function aset_pinjaman_publik(p_id_sekolah text)
returns table (id uuid, kode_inventaris text, nama_barang text, satuan text, jumlah integer, stok_tersedia integer)
language sql stable security definer set search_path = '' as $$
  select aset.id, aset.kode_inventaris, aset.nama_barang, aset.satuan, aset.jumlah, layanan.stok_tersedia(aset)
  from public.inventaris_aset as aset
  where aset.id_sekolah = p_id_sekolah and aset.is_dapat_dipinjam and not aset.is_dihapuskan
  order by aset.nama_barang, aset.id
$$;

create function ajukan_pinjaman_publik(
  p_id_sekolah text, p_id_aset uuid, p_jumlah integer, p_nama_peminjam text, p_id_peminjam text, p_role_peminjam text,
  p_keperluan text, p_no_wa text, p_tanggal_pinjam text, p_tanggal_kembali_rencana text, p_tanda_tangan text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  aset public.inventaris_aset;
  kepala constant jsonb := nullif(current_setting('request.headers', true), '');
  -- Of the addresses that a request has passed, the last one was written by the project's own gateway.
  asal constant text := coalesce(
    auth.uid()::text, kepala ->> 'cf-connecting-ip', btrim(substring(kepala ->> 'x-forwarded-for' from '[^,]*$')));
  menunggu record;
  lama public.inventaris_peminjaman;
  baru uuid;
begin
  select * into aset from public.inventaris_aset
  where id = p_id_aset and id_sekolah = p_id_sekolah and is_dapat_dipinjam and not is_dihapuskan
  for update;
  if not found then
    raise exception 'Barang ini tidak dapat dipinjam.';
  end if;
  if (p_jumlah >= 1) is not true then
    raise exception 'Jumlah pinjaman minimal 1.';
  end if;
  if btrim(coalesce(p_nama_peminjam, '')) = '' then
    raise exception 'Nama peminjam harus diisi.';
  end if;
  if length(p_nama_peminjam) > 200 or length(p_keperluan) > 2000
    or greatest(length(p_id_peminjam), length(p_role_peminjam), length(p_no_wa), length(p_tanggal_pinjam),
      length(p_tanggal_kembali_rencana)) > 100 then
    raise exception 'Isian terlalu panjang.';
  end if;
  if length(p_tanda_tangan) > 500 * 1024 or nullif(p_tanda_tangan, '') !~ '^data:image/png;base64,[A-Za-z0-9+/]+=*$' then
    raise exception 'Tanda tangan tidak terbaca atau terlalu besar.';
  end if;
  -- Each open request keeps its units from everybody else.
  perform pg_advisory_xact_lock(hashtextextended('pinjaman_publik/' || p_id_sekolah, 0));
  -- Sent once more because the answer got lost, perhaps corrected: the lock has made it wait for the first one.
  select pinjaman.* into lama
  from layanan.pinjaman_publik join public.inventaris_peminjaman as pinjaman using (id)
  where pinjaman.id_sekolah = p_id_sekolah and pinjaman.id_peminjam = p_id_peminjam
  for update of pinjaman;
  if found then
    if (lama.id_aset, lama.jumlah, lama.nama_peminjam, lama.role_peminjam, lama.keperluan, lama.no_wa, lama.tanggal_pinjam,
        lama.tanggal_kembali_rencana) is not distinct from
        (aset.id, p_jumlah, p_nama_peminjam, p_role_peminjam, p_keperluan, p_no_wa, p_tanggal_pinjam,
        p_tanggal_kembali_rencana) then
      return;
    end if;
    if lama.status <> 'pending' then
      raise exception 'Permohonan Anda sudah sampai, dan sudah dijawab petugas. Muat ulang halaman untuk mengajukan yang lain.';
    end if;
    delete from public.inventaris_peminjaman where id = lama.id;
  end if;
  select count(*) as semua, count(*) filter (where publik.pengirim = asal) as sendiri
  into menunggu
  from layanan.pinjaman_publik as publik join public.inventaris_peminjaman as pinjaman using (id)
  where pinjaman.id_sekolah = p_id_sekolah and pinjaman.status = 'pending';
  if menunggu.sendiri >= 5 or menunggu.semua >= 30 then
    raise exception 'Masih banyak permohonan yang menunggu persetujuan. Hubungi petugas inventaris, lalu coba lagi.';
  end if;
  perform layanan.tahan_stok(p_id_sekolah, p_id_aset, p_jumlah);
  insert into public.inventaris_peminjaman (
    id_sekolah, id_aset, nama_barang, jumlah, nama_peminjam, id_peminjam, role_peminjam, keperluan, no_wa,
    tanggal_pinjam, tanggal_kembali_rencana, tanda_tangan
  ) values (
    p_id_sekolah, aset.id, aset.nama_barang, p_jumlah, p_nama_peminjam, p_id_peminjam, p_role_peminjam, p_keperluan,
    p_no_wa, p_tanggal_pinjam, p_tanggal_kembali_rencana, nullif(p_tanda_tangan, '')
  ) returning id into baru;
  insert into layanan.pinjaman_publik values (baru, asal);
end $$;

grant execute on function
  get_admin_demografi(text),
  get_guru_tugas_kosong(text, text, text, text[], jsonb),
  get_guru_absensi_kritis(text, text, text, text[]),
  get_cc_akademik_stats(text, text, text, jsonb, boolean),
  prune_old_audit_logs(),
  reset_user_password(text, text),
  password_awal(),
  tautkan_akun(),
  simpan_pengaturan(text, text, jsonb, text[]),
  ganti_libur_nasional(text, integer, jsonb),
  catat_mutasi_dompet(text, text, timestamptz, text, text, bigint, text, text),
  ganti_jadwal(text, text, text, jsonb, boolean),
  ubah_jadwal(text, jsonb),
  pindahkan_siswa(text, jsonb, text, text),
  ubah_siswa(text, jsonb),
  kembalikan_pinjaman(uuid, text, text),
  catat_kondisi_aset(uuid, uuid, integer, integer, text, text)
  to authenticated;
grant execute on function
  baca_izin_gerbang(text),
  sekolah_publik(text),
  aset_pinjaman_publik(text),
  ajukan_pinjaman_publik(text, uuid, integer, text, text, text, text, text, text, text, text)
  to anon, authenticated;
