-- Announcements, calendar, badges, the audit trail, and what only server functions touch.

create table pengumuman (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  judul text not null,
  isi text not null,
  target_level text,
  is_for_guru boolean not null default true,
  is_for_ortu boolean not null default true,
  is_for_siswa boolean not null default false,
  status text not null default 'AKTIF',
  link_url text,
  pembuat_id text,
  pembuat_nama text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create trigger catat_perubahan before update on pengumuman
  for each row execute function layanan.catat_perubahan();
select layanan.jaga_terhapus('pengumuman');
create index pengumuman_terbaru on pengumuman (id_sekolah, status, created_at desc);
select akses.pasang_hak('pengumuman', baca => '{staf}', tambah => '{pengurus}', ubah => '{pengurus}', hapus => '{pengurus}');
select akses.beri_hak('pengumuman', 'baca', '{siswa,ortu}', hanya => $$
  is_for_siswa and (select akses.punya('siswa')) or is_for_ortu and (select akses.punya('ortu'))
$$);

-- National holidays carry the same ids in every school.
create table kalender (
  id_sekolah text not null,
  id text not null default gen_random_uuid()::text,
  tanggal text not null,
  tanggal_akhir text,
  nama text not null,
  jenis text not null default 'Kegiatan',
  primary key (id_sekolah, id)
);
create index kalender_tanggal on kalender (id_sekolah, tanggal);
select akses.pasang_hak('kalender', baca => '{staf,siswa,ortu}', tambah => '{pengurus}', ubah => '{pengurus}', hapus => '{pengurus}');

create table notifikasi_modul (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  modul_id text not null,
  jumlah integer not null default 0,
  role_target text,
  username_target text
);
create index notifikasi_modul_modul on notifikasi_modul (id_sekolah, modul_id);
select akses.pasang_hak('notifikasi_modul', baca => '{staf,siswa}');

-- What waits for somebody's decision, for the launcher's cards.
create function layanan.hitung_lencana(p_id_sekolah text) returns void
language plpgsql set search_path = '' as $$
begin
  -- Of two who change something at once, the second also counts what the first has stored.
  perform pg_advisory_xact_lock(hashtextextended('lencana/' || p_id_sekolah, 0));
  merge into public.notifikasi_modul as lencana
  using (
    select hitung.* from public.config cross join lateral (values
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
    ) as hitung (modul, peran, jumlah)
    where config.id_sekolah = p_id_sekolah
  ) as baru
  on lencana.id_sekolah = p_id_sekolah and lencana.modul_id = baru.modul and lencana.role_target = baru.peran
    and lencana.username_target is null
  when matched and lencana.jumlah <> baru.jumlah then update set jumlah = baru.jumlah
  when not matched and baru.jumlah > 0 then
    insert (id_sekolah, modul_id, role_target, jumlah) values (p_id_sekolah, baru.modul, baru.peran, baru.jumlah);
end $$;

create function layanan.perbarui_lencana() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform layanan.hitung_lencana(id_sekolah)
  from (select distinct id_sekolah from baris order by id_sekolah) as sekolah;
  return null;
end $$;

do $$
declare
  tabel text;
  kejadian text;
begin
  foreach tabel in array '{absensi_guru,inventaris_laporan_kerusakan,qris_mandiri_invoices}'::text[] loop
    foreach kejadian in array '{insert,update,delete}'::text[] loop
      execute format('create trigger lencana_%1$s after %1$s on %2$I referencing %3$s table as baris
        for each statement execute function layanan.perbarui_lencana()',
        kejadian, tabel, case kejadian when 'delete' then 'old' else 'new' end);
    end loop;
  end loop;
end $$;

create table audit_log (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  username text,
  action text not null,
  entity text,
  details text,
  created_at timestamptz not null default now()
);
create index audit_log_terbaru on audit_log (id_sekolah, created_at desc);
select akses.pasang_hak('audit_log');
-- Who was counselled, and what somebody earned, is no more for the office here than where it stands itself.
select akses.beri_hak('audit_log', 'baca', '{pimpinan,kantor}', hanya => $$case
  when entity ilike 'BK%' then (select akses.punya('bk'))
  when entity = 'Tarif Gaji' then (select akses.punya('keuangan'))
  else true end$$);
create policy tambah on audit_log for insert to authenticated with check (
  (select akses.boleh_tulis())
  and (id_sekolah = (select akses.sekolah()) or (select akses.semua_sekolah()))
  and (action, entity) is distinct from ('FAILED_LOGIN', 'Security')
);

-- Whoever acts signs for it, whatever name and time the entry carries: what stands under "System" comes from the server.
create function layanan.tandai_audit() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.username := akses.username();
  new.created_at := now();
  new.action := left(new.action, 50);
  new.entity := left(new.entity, 100);
  new.details := left(new.details, 2000);
  if (
    select count(*) from public.audit_log as lama
    where lama.id_sekolah = new.id_sekolah and lama.created_at > now() - interval '1 hour' and lama.username = new.username
  ) >= 1000 then
    raise exception 'Aktivitas akun ini sudah cukup tercatat untuk satu jam.';
  end if;
  return new;
end $$;
create trigger tandai_audit before insert on audit_log
  for each row when (current_user = 'authenticated' and (new.action, new.entity) is distinct from ('FAILED_LOGIN', 'Security'))
  execute function layanan.tandai_audit();

-- Failed sign-ins come from visitors, or from a login whose account is blocked: neither has any rights. Such an entry
-- is bounded, and the school it lands in is found here, never taken from the sender.
grant insert (id_sekolah, username, action, entity, details) on audit_log to anon;
create policy tambah_gagal_masuk on audit_log for insert to anon, authenticated with check (
  action = 'FAILED_LOGIN' and entity = 'Security'
  and length(coalesce(username, '')) <= 100 and length(coalesce(details, '')) <= 500
);

create function layanan.arahkan_gagal_masuk() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.id_sekolah := coalesce((
    select akun.id_sekolah from public.akun
    where lower(akun.username) = lower(btrim(new.username))
    order by akun.username = btrim(new.username) desc
    limit 1
  ), 'UNKNOWN');
  new.created_at := now();
  -- Anybody can send thousands of them. The names that belong to nobody count as one.
  if (
    select count(*) from public.audit_log as lama
    where lama.id_sekolah = new.id_sekolah and lama.created_at > now() - interval '1 hour'
      and lama.action = 'FAILED_LOGIN'
      and (new.id_sekolah = 'UNKNOWN' or lower(btrim(lama.username)) = lower(btrim(new.username)))
  ) >= 20 then
    raise exception 'Percobaan masuk dengan nama ini sudah cukup tercatat untuk satu jam.';
  end if;
  return new;
end $$;
create trigger arahkan_gagal_masuk before insert on audit_log
  for each row when (current_user in ('anon', 'authenticated') and (new.action, new.entity) = ('FAILED_LOGIN', 'Security'))
  execute function layanan.arahkan_gagal_masuk();

-- The same activity as a line of a news feed, ready to be shown as HTML.
create table log_sistem (
  id uuid primary key default gen_random_uuid(),
  id_sekolah text not null,
  waktu text,
  teks_aktivitas text,
  ikon text,
  background text,
  warna_teks text,
  created_at timestamptz not null default now()
);
select akses.pasang_hak('log_sistem');

create function layanan.html(teks text) returns text
language sql immutable set search_path = '' as $$
  select replace(replace(replace(replace(replace(teks, '&', '&amp;'), '<', '&lt;'), '>', '&gt;'), '"', '&quot;'), '''', '&#39;')
$$;

create function layanan.kabarkan_aktivitas() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  saat constant timestamp := now() at time zone 'Asia/Jakarta';
  rupa constant jsonb := coalesce(
    '{"CREATE": ["fa-plus", "emerald"], "UPDATE": ["fa-edit", "amber"], "DELETE": ["fa-trash", "rose"],
      "LOGIN": ["fa-sign-in-alt", "indigo"]}'::jsonb -> upper(new.action), '["fa-info-circle", "slate"]');
begin
  insert into public.log_sistem (id_sekolah, waktu, teks_aktivitas, ikon, background, warna_teks)
  select new.id_sekolah,
    to_char(saat, 'FMDD ') || ('{Jan,Feb,Mar,Apr,Mei,Jun,Jul,Ags,Sep,Okt,Nov,Des}'::text[])[extract(month from saat)]
      || to_char(saat, ', HH24.MI'),
    format('<b class="uppercase tracking-wider text-slate-800 dark:text-white">%s</b> <span class="opacity-50 mx-1">|</span> %s',
      layanan.html(coalesce(nullif(nama, ''), username)), layanan.html(new.details)),
    rupa ->> 0, format('bg-%s-100', rupa ->> 1), format('text-%s-600', rupa ->> 1)
  from public.akun where username = new.username;
  return null;
end $$;
create trigger kabarkan_aktivitas after insert on audit_log
  for each row when (current_user = 'authenticated' and (new.action, new.entity) is distinct from ('FAILED_LOGIN', 'Security'))
  execute function layanan.kabarkan_aktivitas();

-- Names the code that every phone installs next: only the operator writes it.
create table app_versions (
  app_id text primary key,
  version_code integer not null,
  version_name text not null,
  download_url text not null,
  force_update boolean not null default false,
  release_notes text,
  live_update_notes text,
  live_update_version text,
  live_update_url text
);
select akses.pasang_hak('app_versions');
grant select on app_versions to anon;
create policy baca on app_versions for select to anon, authenticated using (true);

-- What the operator alone sets. "password_awal" opens every account whose owner has not changed it yet, so it never
-- stands in a file that visitors can read.
create table layanan.pengaturan (
  kunci text primary key,
  nilai text not null
);

-- Each key is encrypted before it comes here.
create table layanan.kredensial_pembayaran (
  id_sekolah text not null,
  provider text not null,
  server_key text,
  client_key text,
  merchant_code text,
  primary key (id_sekolah, provider)
);

create table layanan.pembayaran_online (
  reference text primary key,
  id_sekolah text not null,
  provider text not null,
  idempotency_key text,
  nis text not null,
  nama_siswa text,
  kelas text,
  items jsonb not null default '[]',
  amount bigint not null,
  status text not null default 'pending',
  balasan jsonb,
  expires_at timestamptz,
  paid_at timestamptz,
  created_at timestamptz not null default now(),
  constraint pembayaran_online_idempotency_unik unique (id_sekolah, idempotency_key)
);

-- The outbox of all notices to parents and classes. The school's message service takes those that are "antre" through the
-- server function "ambil-notifikasi", which writes each anew from the record that it is about.
create table layanan.notifikasi_keluar (
  id_sekolah text not null,
  -- Found by how it begins.
  id text collate "C" not null,
  fungsi text not null,
  penerima jsonb not null,
  -- The kind of record, and the columns by which it is found again. Whose it is stands in "penerima".
  tentang jsonb not null,
  -- As it was when somebody told it; once it is handed over, what the service was given.
  isi jsonb not null,
  status text not null default 'antre',
  -- What the family has read of this event.
  dibaca text,
  -- The receipt that the service gives back when the notice has gone out.
  penyerahan text,
  diserahkan timestamptz,
  created_at timestamptz not null default now(),
  primary key (id_sekolah, id)
);
create index notifikasi_keluar_antre on layanan.notifikasi_keluar (created_at) where status = 'antre';
create index notifikasi_keluar_penyerahan on layanan.notifikasi_keluar (penyerahan) where penyerahan is not null;

create table layanan.pin_salah (
  id_sekolah text not null,
  alamat text not null,
  waktu timestamptz not null default now()
);
create index pin_salah_alamat on layanan.pin_salah (id_sekolah, alamat, waktu);

-- Typed check codes of report cards that were answered to within the last hour.
create table layanan.kode_diperiksa (
  id_sekolah text not null,
  waktu timestamptz not null default now()
);

alter table pengumuman replica identity full;
alter table notifikasi_modul replica identity full;
alter publication supabase_realtime add table pengumuman, notifikasi_modul;
