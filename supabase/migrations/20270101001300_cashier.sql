-- Postings of money: bill cards, income lines and savings entries together, or nothing at all. The income lines are the
-- truth; a card tells them month by month and bill by bill, and never holds more than they add up to.

-- The small functions have no settings of their own: the planner then writes them into the statements that use them.

-- The finance year turns on 1 July, whatever period the lessons are in.
create function layanan.kode_tahun_pada(saat timestamptz) returns text
language sql stable as $$
  select lpad((tahun % 100)::text, 2, '0') || lpad(((tahun + 1) % 100)::text, 2, '0')
  from (select extract(year from saat at time zone 'Asia/Jakarta' - interval '6 months')::integer as tahun) as terhitung
$$;

create function layanan.kode_tahun_aktif() returns text
language sql stable as $$ select layanan.kode_tahun_pada(now()) $$;

-- What a bill's name and a class say

create function layanan.bulanan(nama_tagihan text) returns boolean
language sql immutable as $$ select upper(nama_tagihan) ~ 'SPP|SYAHRIYAH' $$;

-- The classes that a category is meant for; one without a readable list is meant for all.
create function layanan.berlaku_untuk(target_kelas text, p_kelas text) returns boolean
language sql immutable as $$
  select jsonb_typeof(tingkat) is distinct from 'array' or tingkat = '[]'
    or tingkat ?| (layanan.sebutan_kelas(p_kelas) || 'SEMUA'::text)
  from (select layanan.baca_json(target_kelas) as tingkat) as terbaca
$$;

-- The monthly fee of a class; null where the school has set none.
create function layanan.tarif_spp(p_id_sekolah text, p_kelas text) returns bigint
language sql stable as $$
  select nullif(nominal_default, 0) from public.kategori_keuangan
  where id_sekolah = p_id_sekolah and layanan.bulanan(nama_tagihan) and layanan.berlaku_untuk(target_kelas, p_kelas)
  order by urut
  limit 1
$$;

-- The month columns of a card, in the order of the school year.
create function layanan.daftar_bulan() returns table (urut integer, kunci text, nama text)
language sql immutable as $$
  values (1, 'jul', 'Juli'), (2, 'ags', 'Agustus'), (3, 'sep', 'September'), (4, 'okt', 'Oktober'), (5, 'nov', 'November'),
    (6, 'des', 'Desember'), (7, 'jan', 'Januari'), (8, 'feb', 'Februari'), (9, 'mar', 'Maret'), (10, 'apr', 'April'),
    (11, 'mei', 'Mei'), (12, 'jun', 'Juni')
$$;

-- The name of a month column; null for everything else, which is then a bill.
create function layanan.nama_bulan(p_kunci text) returns text
language sql immutable as $$ select nama from layanan.daftar_bulan() where kunci = p_kunci $$;

-- What an income line pays: "SPP (TA 2425)" is the fee of an earlier year.

create function layanan.tagihan_dibayar(kategori text) returns text
language sql immutable as $$ select regexp_replace(kategori, '\s*\(TA [^()]*\)$', '') $$;

create function layanan.tahun_dibayar(kategori text, tahun_ajaran text, waktu timestamptz) returns text
language sql stable as $$
  select layanan.kode_tahun(coalesce(
    substring(kategori from '\(TA ([^()]*)\)$'), nullif(tahun_ajaran, ''), layanan.kode_tahun_pada(waktu)
  ))
$$;

-- Amounts by what they are for: a month column, "semua" for all months together, or another bill.

create function layanan.isi_baris(baris log_transaksi) returns table (bulan text, tagihan text, nominal bigint)
language sql immutable as $$
  select kunci, null, baris.nominal_masuk
  from (
    select kunci from layanan.daftar_bulan() where strpos(lower(baris.bulan_keterangan), lower(nama)) > 0
    union all
    select 'semua'
  ) as bulan
  where upper(layanan.tagihan_dibayar(baris.kategori)) = 'SPP'
  union all
  select null, nama, baris.nominal_masuk from layanan.tagihan_dibayar(baris.kategori) as nama where upper(nama) <> 'SPP'
$$;

create function layanan.isi_kartu(kartu kartu_tagihan) returns table (bulan text, tagihan text, nominal bigint)
language sql immutable as $$
  select unnest(array[kolom, 'semua']), null, nilai
  from (values ('jul', kartu.jul), ('ags', kartu.ags), ('sep', kartu.sep), ('okt', kartu.okt), ('nov', kartu.nov),
    ('des', kartu.des), ('jan', kartu.jan), ('feb', kartu.feb), ('mar', kartu.mar), ('apr', kartu.apr), ('mei', kartu.mei),
    ('jun', kartu.jun)) as isi (kolom, nilai)
  where nilai is not null
  union all
  select null, nama, substring(nilai from '^[0-9]{1,15}')::bigint
  from jsonb_each_text(layanan.objek(to_jsonb(kartu.tagihan_lain))) as isi (nama, nilai)
  where nilai ~ '^[0-9]{1,15}(\.[0-9]+)?$'
$$;

-- The rule for bill cards: months and bills rise towards what was sent, but no further than money came in. A card from
-- earlier days may hold more than its lines; that excess stays and never grows.
--   lebih   something sent would have gone beyond that
--   kurang  the card rises by less than the posting pays: the sender worked from an old copy
create function layanan.naikkan_kartu(
  kartu kartu_tagihan, dikirim kartu_tagihan, posting log_transaksi[],
  out hasil kartu_tagihan, out lebih boolean, out kurang boolean
)
language sql stable as $$
  with isi as (
    select 'kartu' as asal, isi.* from layanan.isi_kartu(kartu) as isi
    union all
    select 'dikirim', isi.* from layanan.isi_kartu(dikirim) as isi
    union all
    select 'tercatat', isi.* from public.log_transaksi as baris, layanan.isi_baris(baris) as isi
    where baris.id_sekolah = kartu.id_sekolah and baris.nis = kartu.nis
      and layanan.tahun_dibayar(baris.kategori, baris.tahun_ajaran, baris.waktu) = layanan.kode_tahun(kartu.tahun_ajaran)
    union all
    select 'posting', isi.* from unnest(posting) as baris, layanan.isi_baris(baris) as isi
  ),
  pos as (
    select bulan, tagihan,
      coalesce(sum(nominal) filter (where asal = 'kartu'), 0) as lama,
      coalesce(sum(nominal) filter (where asal = 'dikirim'), 0) as dikirim,
      coalesce(sum(nominal) filter (where asal = 'tercatat'), 0) as tercatat,
      coalesce(sum(nominal) filter (where asal = 'posting'), 0) as dibayar
    from isi
    group by bulan, tagihan
  ),
  batas as (
    select *, greatest(dikirim - lama, 0) as diminta, greatest(tercatat - lama, 0) + dibayar as ruang from pos
  ),
  bersama as (
    select coalesce(sum(ruang), 0) as ruang, coalesce(sum(dibayar), 0) as dibayar from batas where bulan = 'semua'
  ),
  -- One line pays several months: each has its own room, and all of them share one.
  kenaikan as (
    select batas.*, least(diminta, batas.ruang, case when bulan is not null then greatest(0, bersama.ruang
      - coalesce(sum(least(diminta, batas.ruang)) over (partition by bulan is null order by urut
          rows between unbounded preceding and 1 preceding), 0)) end) as naik
    from bersama, batas left join layanan.daftar_bulan() on kunci = bulan
    where bulan is distinct from 'semua'
  )
  select
    jsonb_populate_record(kartu,
      coalesce(jsonb_object_agg(bulan, lama + naik) filter (where bulan is not null and naik > 0), '{}')
      || case when bool_or(tagihan is not null and naik > 0) then jsonb_build_object('tagihan_lain',
        (jsonb_object_agg(tagihan, lama + naik) filter (where tagihan is not null and lama + naik > 0))::text
      ) else '{}' end),
    coalesce(bool_or(naik < diminta), false),
    coalesce(bool_or(naik < case when bulan is null then dibayar else least(dibayar, 1) end), false)
      or coalesce(sum(naik) filter (where bulan is not null), 0) < (select dibayar from bersama)
  from kenaikan
$$;

-- A screen that finds a payment missing on a card raises the card. It may work from an old copy, or be no screen at all.
create function layanan.jaga_kartu_tagihan() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  return (layanan.naikkan_kartu(old, new, '{}')).hasil;
end $$;
create trigger jaga_kartu_tagihan before update on kartu_tagihan
  for each row when (current_user = 'authenticated') execute function layanan.jaga_kartu_tagihan();

-- The student's card of one year, locked; a missing one is made. Its caller holds layanan.kunci_keuangan.
create function layanan.ambil_kartu(p_id_sekolah text, p_nis text, p_kode text, p_kelas text, p_aktif boolean)
returns kartu_tagihan
language plpgsql volatile set search_path = '' as $$
declare
  kartu public.kartu_tagihan;
begin
  select * into kartu from public.kartu_tagihan
  where id_sekolah = p_id_sekolah and nis = p_nis and layanan.kode_tahun(tahun_ajaran) = p_kode
  for update;
  if not found then
    insert into public.kartu_tagihan (id_sekolah, nis, tahun_ajaran, kelas, nominal)
    values (p_id_sekolah, p_nis, p_kode, p_kelas, case when p_aktif then layanan.tarif_spp(p_id_sekolah, p_kelas) end)
    returning * into kartu;
  end if;
  return kartu;
end $$;

-- One posting, all or nothing. Its caller holds layanan.kunci_keuangan for every student in it.
--   p_kartu  [{nis, tahun_ajaran, <month column>: new total, tagihan_lain: {bill: new total}}]
create function layanan.bukukan(p_transaksi log_transaksi[], p_kartu jsonb, p_tabungan log_tabungan[]) returns void
language plpgsql volatile set search_path = '' as $$
declare
  sekolah constant text := coalesce(p_transaksi[1].id_sekolah, p_tabungan[1].id_sekolah);
  perubahan record;
  kartu public.kartu_tagihan;
  kenaikan record;
  baru public.kartu_tagihan;
begin
  if exists (select from unnest(p_transaksi) where (nominal_masuk > 0) is not true)
    or exists (select from unnest(p_tabungan) where (nominal > 0) is not true) then
    raise exception 'Nominal harus lebih dari Rp 0';
  end if;

  for perubahan in
    select nis, kode, isi, posting
    from (
      select nis, layanan.tahun_dibayar(kategori, tahun_ajaran, waktu) as kode, array_agg(baris) as posting
      from unnest(p_transaksi) as baris
      group by 1, 2
    ) as penerimaan
    full join (
      select isi ->> 'nis' as nis, layanan.kode_tahun(isi ->> 'tahun_ajaran') as kode, jsonb_agg(isi) as isi
      from jsonb_array_elements(p_kartu) as isi
      group by 1, 2
    ) as dikirim using (nis, kode)
    order by 1, 2
  loop
    if perubahan.posting is null or jsonb_array_length(perubahan.isi) is distinct from 1 then
      raise exception 'Kartu tagihan dan penerimaan uang tidak cocok.';
    end if;
    kartu := layanan.ambil_kartu(sekolah, perubahan.nis, perubahan.kode, perubahan.posting[1].kelas,
      perubahan.kode = layanan.kode_tahun(perubahan.posting[1].tahun_ajaran));
    select * into kenaikan from layanan.naikkan_kartu(kartu, jsonb_populate_record(kartu, (
      select coalesce(jsonb_object_agg(kolom, nilai), '{}') from jsonb_each(perubahan.isi -> 0) as isi (kolom, nilai)
      where kolom = 'tagihan_lain' or layanan.nama_bulan(kolom) is not null
    )), perubahan.posting);
    if kenaikan.kurang then
      raise exception 'Tagihan siswa sudah berubah. Muat ulang sebelum membayar.';
    elsif kenaikan.lebih then
      raise exception 'Kartu tagihan tidak boleh melebihi uang yang diterima.';
    end if;
    baru := kenaikan.hasil;
    update public.kartu_tagihan
    set jul = baru.jul, ags = baru.ags, sep = baru.sep, okt = baru.okt, nov = baru.nov, des = baru.des,
      jan = baru.jan, feb = baru.feb, mar = baru.mar, apr = baru.apr, mei = baru.mei, jun = baru.jun,
      tagihan_lain = baru.tagihan_lain
    where id = kartu.id;
  end loop;

  insert into public.log_transaksi select * from unnest(p_transaksi);
  insert into public.log_tabungan select * from unnest(p_tabungan);
  if exists (
    select from unnest(p_tabungan)
    group by nis
    having sum(layanan.mutasi_tabungan(jenis, nominal)) < 0 and layanan.saldo_tabungan(sekolah, nis) < 0
  ) then
    raise exception 'Saldo tabungan tidak mencukupi.';
  end if;
end $$;

create function proses_pembayaran_kasir_atomik(
  p_id_sekolah text, p_transaksi_list jsonb, p_tagihan_updates jsonb, p_tabungan_list jsonb
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  transaksi public.log_transaksi[];
  tabungan public.log_tabungan[];
  -- Whoever posts signs for it, whatever name the request carries.
  kasir text := (select coalesce(nullif(nama, ''), username) from public.akun where username = akses.username());
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  perform akses.tuntut_tulis();
  select coalesce(array_agg(jsonb_populate_record(null::public.log_transaksi, baris || jsonb_build_object(
    'id', gen_random_uuid(), 'id_transaksi', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'petugas_tu', kasir,
    'tahun_ajaran', coalesce(nullif(layanan.kode_tahun(baris ->> 'tahun_ajaran'), ''), layanan.kode_tahun_aktif())
  ))), '{}') into transaksi
  from jsonb_array_elements(coalesce(p_transaksi_list, '[]')) as baris;
  select coalesce(array_agg(jsonb_populate_record(null::public.log_tabungan, baris || jsonb_build_object(
    'id', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'created_at', now(), 'petugas', kasir
  ))), '{}') into tabungan
  from jsonb_array_elements(coalesce(p_tabungan_list, '[]')) as baris;
  perform layanan.kunci_keuangan(p_id_sekolah, nis)
  from (select nis from unnest(transaksi) union select nis from unnest(tabungan) order by 1) as siswa;

  -- The answer to a posting can get lost. The same cart then comes again, and is told that all is well.
  if cardinality(transaksi) + cardinality(tabungan) > 0 and not exists (
    select to_jsonb(baris) - '{id,id_transaksi,petugas_tu}'::text[] from unnest(transaksi) as baris
    except all
    select to_jsonb(baris) - '{id,id_transaksi,petugas_tu}'::text[] from public.log_transaksi as baris
    where id_sekolah = p_id_sekolah and (nis, waktu) in (select nis, waktu from unnest(transaksi))
  ) and not exists (
    select to_jsonb(baris) - '{id,created_at,petugas}'::text[] from unnest(tabungan) as baris
    except all
    select to_jsonb(baris) - '{id,created_at,petugas}'::text[] from public.log_tabungan as baris
    where id_sekolah = p_id_sekolah and nis in (select nis from unnest(tabungan)) and keterangan like '%(Ref: TRX-%'
  ) then
    return '{"success": true}';
  end if;

  if exists (
    select from unnest(tabungan) as baris
    join public.log_tabungan as tercatat on tercatat.id_sekolah = p_id_sekolah and tercatat.nis = baris.nis
      and strpos(tercatat.keterangan, substring(baris.keterangan from 'Ref: TRX-[0-9]+-[0-9]+') || ')') > 0
  ) then
    raise exception 'Transaksi ini sudah tercatat.';
  end if;
  if exists (
    select from unnest(transaksi) as baris
    where lower(btrim(asal)) = 'tabungan'
    group by nis
    having sum(nominal_masuk) > (
      select coalesce(sum(nominal), 0) from unnest(tabungan) as tarik where tarik.nis = baris.nis and upper(jenis) <> 'SETOR'
    )
  ) then
    raise exception 'Pembayaran dari tabungan harus disertai penarikan tabungan.';
  end if;
  perform layanan.bukukan(transaksi, coalesce(p_tagihan_updates, '[]'), tabungan);
  return '{"success": true}';
end $$;
grant execute on function proses_pembayaran_kasir_atomik(text, jsonb, jsonb, jsonb) to authenticated;

-- Payments that the server settles itself: a parent's QRIS transfer, a gateway's payment. These are called by server
-- functions, which judge who asks.

-- What was paid, item by item, [{kind, key, year, name, amount}], and how much of it is still owed; null where the
-- school has set no amount. Months are told by their key, never by a name.
create function layanan.rincian_pembayaran(p_id_sekolah text, p_nis text, p_kelas text, p_rincian jsonb)
returns table (tahun text, bulan text, tagihan text, nominal bigint, terbayar bigint, sisa bigint, urut bigint)
language sql stable as $$
  select item.tahun, item.bulan, item.tagihan, item.nominal, coalesce(isi.nominal, 0),
    greatest(0, tarif - coalesce(isi.nominal, 0)), item.urut
  from (
    select tahun, bulan, case when bulan is null then kunci end as tagihan, sum(nominal)::bigint as nominal, min(urut) as urut
    from (
      select urut, kunci, (item ->> 'amount')::bigint as nominal,
        layanan.kode_tahun(coalesce(nullif(item ->> 'year', ''), layanan.kode_tahun_aktif())) as tahun,
        case when item ->> 'kind' is distinct from 'other' and layanan.nama_bulan(kunci) is not null then kunci end as bulan
      from jsonb_array_elements(p_rincian) with ordinality as rincian (item, urut),
        coalesce(nullif(item ->> 'key', ''), item ->> 'name') as kunci
    ) as terbaca
    group by tahun, bulan, case when bulan is null then kunci end
  ) as item
  left join public.kartu_tagihan as kartu
    on kartu.id_sekolah = p_id_sekolah and kartu.nis = p_nis and layanan.kode_tahun(kartu.tahun_ajaran) = item.tahun
  left join lateral layanan.isi_kartu(kartu) as isi
    on isi.bulan = item.bulan or isi.tagihan = item.tagihan
  left join lateral (
    select case when item.bulan is not null then coalesce(
        case when item.tahun <> layanan.kode_tahun_aktif() then nullif(kartu.nominal, 0) end,
        layanan.tarif_spp(p_id_sekolah, p_kelas), 150000)
      else (
        select nullif(nominal_default, 0) from public.kategori_keuangan
        where id_sekolah = p_id_sekolah and nama_tagihan = item.tagihan
        order by layanan.berlaku_untuk(target_kelas, p_kelas) desc, urut limit 1
      ) end as tarif
  ) as tarif on true
$$;

-- An item below zero would make room for another that nobody has paid.
create function layanan.rincian_cocok(p_rincian jsonb, p_jumlah bigint) returns boolean
language sql immutable as $$
  select coalesce(sum((item ->> 'amount')::bigint) = p_jumlah and min((item ->> 'amount')::bigint) > 0, false)
  from jsonb_array_elements(p_rincian) as item
$$;

-- Posts such a payment. What the counter has taken meanwhile goes into the student's savings: the money is there, and
-- the family sees it. Gives the moment that all its lines carry.
create function layanan.bukukan_pembayaran(
  p_id_sekolah text, p_nis text, p_nama_siswa text, p_kelas text, p_rincian jsonb, p_asal text, p_petugas text,
  p_reference text
) returns timestamptz
language plpgsql volatile set search_path = '' as $$
declare
  aktif constant text := layanan.kode_tahun_aktif();
  saat constant timestamptz := date_trunc('milliseconds', clock_timestamp());
  transaksi public.log_transaksi[];
  tabungan public.log_tabungan[];
  kartu jsonb;
begin
  with rincian as (
    select *, least(nominal, sisa) as dibayar, nominal - least(nominal, sisa) as lebih
    from layanan.rincian_pembayaran(p_id_sekolah, p_nis, p_kelas, p_rincian)
    where tagihan is distinct from 'Setor Tabungan'
  ),
  baris as (
    select urut, tahun, tagihan as kategori, null as keterangan, dibayar from rincian where tagihan is not null and dibayar > 0
    union all
    select null, tahun, 'SPP', 'Bulan: ' || string_agg(layanan.nama_bulan(bulan), ', ' order by urut), sum(dibayar)
    from rincian where bulan is not null and dibayar > 0
    group by tahun
  ),
  simpanan as (
    select 'Setor ' || p_asal as keterangan, nominal
    from layanan.rincian_pembayaran(p_id_sekolah, p_nis, p_kelas, p_rincian) where tagihan = 'Setor Tabungan'
    union all
    select 'Kelebihan ' || p_asal || ' ' || coalesce(tagihan, 'SPP ' || layanan.nama_bulan(bulan)), lebih
    from rincian where lebih > 0
  )
  select
    (select coalesce(array_agg(jsonb_populate_record(null::public.log_transaksi, jsonb_build_object(
      'id', gen_random_uuid(), 'id_transaksi', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'nis', p_nis,
      'nama_siswa', p_nama_siswa, 'kelas', p_kelas, 'tahun_ajaran', aktif, 'waktu', saat, 'asal', p_asal,
      'petugas_tu', p_petugas, 'nominal_masuk', dibayar, 'bulan_keterangan', keterangan,
      'kategori', kategori || case when tahun <> aktif then ' (TA ' || tahun || ')' else '' end
    )) order by urut nulls last, tahun), '{}') from baris),
    (select coalesce(array_agg(jsonb_populate_record(null::public.log_tabungan, jsonb_build_object(
      'id', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'nis', p_nis, 'nama_siswa', p_nama_siswa, 'kelas', p_kelas,
      'jenis', 'SETOR', 'nominal', nominal, 'keterangan', keterangan || ' (Ref: ' || p_reference || ')',
      'petugas', p_petugas, 'created_at', saat
    ))), '{}') from simpanan),
    (select coalesce(jsonb_agg(isi), '[]') from (
      select jsonb_build_object('nis', p_nis, 'tahun_ajaran', tahun,
          'tagihan_lain', coalesce(jsonb_object_agg(tagihan, terbayar + dibayar) filter (where tagihan is not null), '{}'))
        || coalesce(jsonb_object_agg(bulan, terbayar + dibayar) filter (where bulan is not null), '{}') as isi
      from rincian where dibayar > 0
      group by tahun
    ) as per_tahun)
  into transaksi, tabungan, kartu;
  perform layanan.bukukan(transaksi, kartu, tabungan);
  return saat;
end $$;

-- A gateway reports a payment more than once, and a late "paid" may follow "expired": the money counts, and counts once.
create function layanan.tandai_pembayaran(p_reference text, p_status text) returns text
language plpgsql volatile set search_path = '' as $$
declare
  bayar layanan.pembayaran_online;
begin
  select * into bayar from layanan.pembayaran_online where reference = p_reference for update;
  if not found then
    raise exception 'Pembayaran "%" tidak ditemukan.', p_reference;
  end if;
  if bayar.status = 'paid' or p_status = 'pending' then
    return bayar.status;
  end if;
  update layanan.pembayaran_online
  set status = p_status, paid_at = case when p_status = 'paid' then now() end
  where reference = p_reference;
  -- The connection test of the settings page belongs to no student.
  if p_status = 'paid' and bayar.nis <> 'TEST' then
    -- The money has come in whatever the items say: if they don't add up, the family finds it in its savings.
    if not layanan.rincian_cocok(bayar.items, bayar.amount) then
      bayar.items := jsonb_build_array(jsonb_build_object('key', 'Setor Tabungan', 'amount', bayar.amount));
    end if;
    perform layanan.kunci_keuangan(bayar.id_sekolah, bayar.nis);
    perform layanan.bukukan_pembayaran(bayar.id_sekolah, bayar.nis, bayar.nama_siswa, bayar.kelas, bayar.items,
      'Transfer ' || initcap(bayar.provider), 'Pembayaran Online', bayar.reference);
  end if;
  return p_status;
end $$;

create function layanan.putuskan_invoice(
  p_id_sekolah text, p_id uuid, p_setuju boolean, p_catatan text, p_petugas text
) returns qris_mandiri_invoices
language plpgsql volatile set search_path = '' as $$
declare
  tagihan public.qris_mandiri_invoices;
  saat timestamptz;
begin
  select * into tagihan from public.qris_mandiri_invoices where id = p_id and id_sekolah = p_id_sekolah for update;
  if not found then
    raise exception 'Tagihan QRIS tidak ditemukan.';
  end if;
  if tagihan.status not in ('pending', 'waiting_verification') then
    raise exception 'Pembayaran ini sudah diproses. Muat ulang daftar.';
  end if;
  if p_setuju then
    perform layanan.kunci_keuangan(p_id_sekolah, tagihan.nis);
    if not layanan.rincian_cocok(tagihan.allocations, tagihan.amount_pokok) then
      raise exception 'Rincian tagihan tidak sama dengan jumlah yang dibayar.';
    end if;
    if exists (
      select from layanan.rincian_pembayaran(p_id_sekolah, tagihan.nis, tagihan.kelas, tagihan.allocations) as rincian
      where sisa = 0 and rincian.tagihan is distinct from 'Setor Tabungan'
    ) then
      raise exception 'Tagihan ini sudah lunas.';
    end if;
    saat := layanan.bukukan_pembayaran(p_id_sekolah, tagihan.nis, tagihan.nama_siswa, tagihan.kelas, tagihan.allocations,
      'Transfer QRIS', p_petugas, tagihan.reference);
    if tagihan.kode_unik > 0 then
      insert into public.log_pemasukan_luar
        (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal, nama_pihak, keterangan, petugas)
      values (p_id_sekolah, layanan.kode_tahun_aktif(), saat, 'Kode Unik / Infaq Administrasi', 'Transfer QRIS',
        tagihan.kode_unik, tagihan.nama_siswa, 'Kode unik pembayaran QRIS ' || tagihan.reference, p_petugas);
    end if;
  end if;
  update public.qris_mandiri_invoices
  set status = case when p_setuju then 'paid' else 'rejected' end,
    verified_by = case when p_setuju then p_petugas else verified_by end,
    catatan_bendahara = coalesce(p_catatan, catatan_bendahara)
  where id = p_id
  returning * into tagihan;
  return tagihan;
end $$;
