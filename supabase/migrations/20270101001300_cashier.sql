-- Postings of money: bill cards, income lines and savings entries together, or nothing at all.

-- School years of the finance rows are four digits; older rows hold "2024/2025" or "20242025" for the same year.
create function layanan.kode_tahun(tahun text) returns text
language sql immutable set search_path = '' as $$
  select case length(angka)
    when 8 then substr(angka, 3, 2) || substr(angka, 7, 2)
    when 4 then angka
    else btrim(tahun)
  end
  from (select regexp_replace(tahun, '[^0-9]', '', 'g') as angka) as terbaca
$$;

-- The finance year turns on 1 July, whatever period the lessons are in.
create function layanan.kode_tahun_aktif() returns text
language sql stable set search_path = '' as $$
  select lpad((tahun % 100)::text, 2, '0') || lpad(((tahun + 1) % 100)::text, 2, '0')
  from (select extract(year from now() at time zone 'Asia/Jakarta' - interval '6 months')::integer as tahun) as sekarang
$$;

create function layanan.tingkat_tagihan(kelas text) returns text
language sql immutable set search_path = '' as $$
  select coalesce(substring(nama from '^TK(?: [AB])?'), substring(nama from '^[^\s.-]*'), '')
  from (select upper(btrim(kelas)) as nama) as kelas
$$;

-- The monthly fee of a class; null where the school has set none.
create function layanan.tarif_spp(p_id_sekolah text, p_kelas text) returns bigint
language sql stable set search_path = '' as $$
  select nullif(nominal_default, 0)
  from (select *, layanan.baca_json(target_kelas) as tingkat from public.kategori_keuangan) as kategori
  where id_sekolah = p_id_sekolah and upper(nama_tagihan) ~ 'SPP|SYAHRIYAH'
    and (jsonb_typeof(tingkat) is distinct from 'array' or tingkat = '[]'
      or tingkat ?| array['SEMUA', layanan.tingkat_tagihan(p_kelas)])
  order by created_at, id
  limit 1
$$;

-- The student's card of one year, locked; a missing one is made. Its caller holds layanan.kunci_keuangan.
create function layanan.ambil_kartu(p_id_sekolah text, p_nis text, p_tahun text, p_kelas text, p_tahun_aktif text)
returns kartu_tagihan
language plpgsql volatile set search_path = '' as $$
declare
  kode constant text := layanan.kode_tahun(p_tahun);
  kartu public.kartu_tagihan;
begin
  select * into kartu from public.kartu_tagihan
  where id_sekolah = p_id_sekolah and nis = p_nis and layanan.kode_tahun(tahun_ajaran) = kode
  order by tahun_ajaran = kode desc, id
  limit 1
  for update;
  if not found then
    insert into public.kartu_tagihan (id_sekolah, nis, tahun_ajaran, kelas, nominal)
    values (p_id_sekolah, p_nis, kode, p_kelas,
      case when kode = layanan.kode_tahun(p_tahun_aktif) then layanan.tarif_spp(p_id_sekolah, p_kelas) end)
    returning * into kartu;
  end if;
  return kartu;
end $$;

-- The name of a month column; null for everything else, which is then a bill.
create function layanan.nama_bulan(kunci text) returns text
language sql immutable set search_path = '' as $$
  select case kunci
    when 'jul' then 'Juli' when 'ags' then 'Agustus' when 'sep' then 'September'
    when 'okt' then 'Oktober' when 'nov' then 'November' when 'des' then 'Desember'
    when 'jan' then 'Januari' when 'feb' then 'Februari' when 'mar' then 'Maret'
    when 'apr' then 'April' when 'mei' then 'Mei' when 'jun' then 'Juni'
  end
$$;

-- What has been paid on a card, month by month and bill by bill.
create function layanan.isi_kartu(kartu kartu_tagihan) returns table (bulanan boolean, nama text, dibayar bigint)
language sql immutable set search_path = '' as $$
  select true, kolom, nilai::bigint from jsonb_each_text(to_jsonb(kartu)) as isi (kolom, nilai)
  where layanan.nama_bulan(kolom) is not null
  union all
  select false, tagihan, nilai::bigint from jsonb_each_text(layanan.tagihan_lain(kartu.tagihan_lain)) as isi (tagihan, nilai)
$$;

-- One posting, all or nothing. Cards arrive with their new totals, so they tell whether the sender saw the stored ones:
-- somebody else's payment, or the same cart sent twice, leaves less of a rise than the money that came in.
--   p_transaksi  [{tahun_ajaran, waktu, nis, nama_siswa, kelas, kategori, nominal_masuk, petugas_tu, asal, bulan_keterangan}]
--   p_kartu      [{nis, tahun_ajaran, <month column>: total, tagihan_lain: {bill: total}}]
--   p_tabungan   [{nis, nama_siswa, kelas, jenis, nominal, keterangan, petugas}]
create function layanan.bukukan(p_id_sekolah text, p_transaksi jsonb, p_kartu jsonb, p_tabungan jsonb) returns void
language plpgsql volatile set search_path = '' as $$
declare
  kenaikan bigint := 0;
  perubahan jsonb;
  penerimaan jsonb;
  kartu public.kartu_tagihan;
  baru public.kartu_tagihan;
  selisih bigint;
  turun boolean;
begin
  if exists (
    select from jsonb_array_elements(p_transaksi || p_tabungan) as baris
    where (coalesce(baris ->> 'nominal_masuk', baris ->> 'nominal')::numeric > 0) is not true
  ) then
    raise exception 'Nominal harus lebih dari Rp 0';
  end if;
  perform layanan.kunci_keuangan(p_id_sekolah, nis)
  from (
    select distinct baris ->> 'nis' as nis from jsonb_array_elements(p_transaksi || p_kartu || p_tabungan) as baris order by 1
  ) as terlibat;

  for perubahan in select * from jsonb_array_elements(p_kartu) loop
    select baris into penerimaan from jsonb_array_elements(p_transaksi) as baris
    where baris ->> 'nis' = perubahan ->> 'nis' limit 1;
    kartu := layanan.ambil_kartu(p_id_sekolah, perubahan ->> 'nis', perubahan ->> 'tahun_ajaran', penerimaan ->> 'kelas',
      coalesce(penerimaan ->> 'tahun_ajaran', layanan.kode_tahun_aktif()));
    baru := jsonb_populate_record(kartu, (
      select jsonb_object_agg(kolom, nilai) from jsonb_each(perubahan) as isi (kolom, nilai)
      where layanan.nama_bulan(kolom) is not null
    ));
    if jsonb_typeof(perubahan -> 'tagihan_lain') in ('object', 'string') then
      baru.tagihan_lain := perubahan ->> 'tagihan_lain';
    end if;
    select sum(coalesce(b.dibayar, 0) - coalesce(l.dibayar, 0)), bool_or(coalesce(b.dibayar, 0) < coalesce(l.dibayar, 0))
    into selisih, turun
    from layanan.isi_kartu(kartu) as l full join layanan.isi_kartu(baru) as b using (bulanan, nama);
    if turun then
      raise exception 'Tagihan siswa sudah berubah. Muat ulang sebelum membayar.';
    end if;
    kenaikan := kenaikan + selisih;
    update public.kartu_tagihan
    set jul = baru.jul, ags = baru.ags, sep = baru.sep, okt = baru.okt, nov = baru.nov, des = baru.des,
      jan = baru.jan, feb = baru.feb, mar = baru.mar, apr = baru.apr, mei = baru.mei, jun = baru.jun,
      tagihan_lain = baru.tagihan_lain
    where id = kartu.id;
  end loop;
  if kenaikan < (select coalesce(sum((baris ->> 'nominal_masuk')::bigint), 0) from jsonb_array_elements(p_transaksi) as baris) then
    raise exception 'Tagihan siswa sudah berubah. Muat ulang sebelum membayar.';
  end if;

  insert into public.log_transaksi (
    id_sekolah, tahun_ajaran, waktu, nis, nama_siswa, kelas, kategori, nominal_masuk, petugas_tu, asal, bulan_keterangan
  )
  select p_id_sekolah, tahun_ajaran, coalesce(waktu, now()), nis, nama_siswa, kelas, kategori, nominal_masuk, petugas_tu,
    asal, bulan_keterangan
  from jsonb_populate_recordset(null::public.log_transaksi, p_transaksi);

  if exists (
    select from jsonb_array_elements(p_tabungan) as baris
    join public.log_tabungan as tercatat on tercatat.id_sekolah = p_id_sekolah and tercatat.nis = baris ->> 'nis'
      and strpos(tercatat.keterangan, substring(baris ->> 'keterangan' from 'Ref: TRX-[0-9]+-[0-9]+') || ')') > 0
  ) then
    raise exception 'Transaksi ini sudah tercatat.';
  end if;
  insert into public.log_tabungan (id_sekolah, nis, nama_siswa, kelas, jenis, nominal, keterangan, petugas)
  select p_id_sekolah, nis, nama_siswa, kelas, jenis, nominal, keterangan, petugas
  from jsonb_populate_recordset(null::public.log_tabungan, p_tabungan);
  if exists (
    select from jsonb_populate_recordset(null::public.log_tabungan, p_tabungan) as baris
    group by nis
    having sum(layanan.mutasi_tabungan(jenis, nominal)) < 0 and layanan.saldo_tabungan(p_id_sekolah, nis) < 0
  ) then
    raise exception 'Saldo tabungan tidak mencukupi.';
  end if;
end $$;

create function proses_pembayaran_kasir_atomik(
  p_id_sekolah text, p_transaksi_list jsonb, p_tagihan_updates jsonb, p_tabungan_list jsonb
) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  perform akses.tuntut_tulis();
  perform layanan.bukukan(p_id_sekolah, coalesce(p_transaksi_list, '[]'), coalesce(p_tagihan_updates, '[]'),
    coalesce(p_tabungan_list, '[]'));
  return '{"success": true}';
end $$;
grant execute on function proses_pembayaran_kasir_atomik(text, jsonb, jsonb, jsonb) to authenticated;

-- Payments that the server settles itself: a parent's QRIS transfer, a gateway's payment. These are called by server
-- functions, which judge who asks.

create function layanan.rincian_pembayaran(p_rincian jsonb)
returns table (urut bigint, tahun text, nama text, bulan text, nominal bigint)
language sql stable set search_path = '' as $$
  select urut, layanan.kode_tahun(coalesce(nullif(item ->> 'year', ''), layanan.kode_tahun_aktif())), kunci,
    layanan.nama_bulan(kunci), (item ->> 'amount')::bigint
  from jsonb_array_elements(p_rincian) with ordinality as rincian (item, urut),
    coalesce(nullif(item ->> 'key', ''), item ->> 'name') as kunci
$$;

-- Posts what was paid, [{key, year, name, amount}], where "key" is a month column or a bill's name. Gives the moment
-- that all its lines carry.
create function layanan.bukukan_pembayaran(
  p_id_sekolah text, p_nis text, p_nama_siswa text, p_kelas text, p_rincian jsonb, p_asal text, p_petugas text,
  p_reference text
) returns timestamptz
language plpgsql volatile set search_path = '' as $$
declare
  aktif constant text := layanan.kode_tahun_aktif();
  saat constant timestamptz := date_trunc('milliseconds', now());
  siswa constant jsonb := jsonb_build_object('nis', p_nis, 'nama_siswa', p_nama_siswa, 'kelas', p_kelas);
  transaksi jsonb;
  kartu jsonb := '[]';
  tabungan jsonb;
  tahun_dibayar text;
begin
  perform layanan.kunci_keuangan(p_id_sekolah, p_nis);

  select coalesce(jsonb_agg(siswa || jsonb_build_object(
    'tahun_ajaran', aktif, 'waktu', saat, 'asal', p_asal, 'petugas_tu', p_petugas, 'nominal_masuk', nominal,
    'kategori', kategori || case when tahun <> aktif then ' (TA ' || tahun || ')' else '' end, 'bulan_keterangan', keterangan
  ) order by keterangan is not null, tahun, urut), '[]') into transaksi
  from (
    select urut, tahun, nama as kategori, null as keterangan, nominal
    from layanan.rincian_pembayaran(p_rincian) where bulan is null and nama <> 'Setor Tabungan'
    union all
    select 0, tahun, 'SPP', 'Bulan: ' || string_agg(bulan, ', ' order by urut), sum(nominal)
    from layanan.rincian_pembayaran(p_rincian) where bulan is not null
    group by tahun
  ) as baris;

  for tahun_dibayar in
    select distinct tahun from layanan.rincian_pembayaran(p_rincian) where nama <> 'Setor Tabungan' order by tahun
  loop
    kartu := kartu || (
      select jsonb_build_object('nis', p_nis, 'tahun_ajaran', tahun_dibayar,
          'tagihan_lain', coalesce(jsonb_object_agg(nama, dibayar) filter (where not bulanan), '{}'))
        || coalesce(jsonb_object_agg(nama, dibayar) filter (where bulanan), '{}')
      from (
        select bulanan, nama, sum(dibayar) as dibayar
        from (
          select * from layanan.isi_kartu(layanan.ambil_kartu(p_id_sekolah, p_nis, tahun_dibayar, p_kelas, aktif))
          union all
          select bulan is not null, nama, nominal from layanan.rincian_pembayaran(p_rincian)
          where tahun = tahun_dibayar and nama <> 'Setor Tabungan'
        ) as semua
        group by bulanan, nama
      ) as total
    );
  end loop;

  select coalesce(jsonb_agg(siswa || jsonb_build_object(
    'jenis', 'SETOR', 'nominal', nominal, 'keterangan', 'Setor ' || p_asal || ' (Ref: ' || p_reference || ')', 'petugas', p_petugas
  )), '[]') into tabungan
  from layanan.rincian_pembayaran(p_rincian) where nama = 'Setor Tabungan';

  perform layanan.bukukan(p_id_sekolah, transaksi, kartu, tabungan);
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
  if bayar.status = 'paid' then
    return bayar.status;
  end if;
  update layanan.pembayaran_online
  set status = p_status, paid_at = case when p_status = 'paid' then now() end
  where reference = p_reference;
  -- The connection test of the settings page belongs to no student.
  if p_status = 'paid' and bayar.nis <> 'TEST' then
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
    if tagihan.amount_pokok <> (select coalesce(sum(nominal), 0) from layanan.rincian_pembayaran(tagihan.allocations)) then
      raise exception 'Rincian tagihan tidak sama dengan jumlah yang dibayar.';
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
