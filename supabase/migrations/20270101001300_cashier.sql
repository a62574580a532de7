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

-- When a school set its first monthly fee here. This outlives the fee: deleted and entered anew, it forgives no debt. Whoever
-- brings payments of earlier months along enters here when the first of them was made.
create table layanan.tarif_pertama (
  id_sekolah text primary key,
  sejak timestamptz not null
);

create function layanan.catat_tarif_pertama() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if layanan.bulanan(new.nama_tagihan) and new.nominal_default > 0 then
    insert into layanan.tarif_pertama as pertama (id_sekolah, sejak)
    values (new.id_sekolah, case when tg_op = 'INSERT' and auth.uid() is null then new.created_at else now() end)
    on conflict (id_sekolah) do update set sejak = least(pertama.sejak, excluded.sejak);
  end if;
  return null;
end $$;
create trigger catat_tarif_pertama after insert or update of nama_tagihan, nominal_default on kategori_keuangan
  for each row execute function layanan.catat_tarif_pertama();

-- What the compulsory bills of a class cost; of two with one name the older counts.
create function layanan.harga_lain(p_id_sekolah text, p_kelas text) returns text
language sql stable as $$
  select coalesce(json_object_agg(nama_tagihan, nominal_default order by urut), '{}')::text
  from (
    select distinct on (layanan.lipat(nama_tagihan)) * from public.kategori_keuangan
    where id_sekolah = p_id_sekolah and sifat = 'Wajib' and not layanan.bulanan(nama_tagihan)
      and layanan.berlaku_untuk(target_kelas, p_kelas)
    order by layanan.lipat(nama_tagihan), urut
  ) as tagihan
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

-- The month from which on the fee is owed: that in which the school set its first one here, and none before the school
-- begins. Whatever was before it was settled elsewhere, and a first fee that is set in June is the next year's.
create function layanan.awal_spp(p_id_sekolah text) returns date
language sql stable as $$
  select greatest(layanan.awal_sekolah(p_id_sekolah), (
    select date_trunc('month', hari + case extract(month from hari) when 6 then interval '1 month' else interval '0' end)::date
    from layanan.tarif_pertama, lateral (select sejak at time zone 'Asia/Jakarta' as hari) as pertama
    where id_sekolah = p_id_sekolah
  ))
$$;

-- Amounts by what they are for: a month column or another bill. People write one bill's name in several ways.

create function layanan.isi_rincian(rincian jsonb) returns table (bulan text, tagihan text, nominal bigint)
language sql immutable as $$
  select case when nama is not null then kunci end, case when nama is null then kunci end, nilai::bigint
  from jsonb_each_text(rincian) as isi (kunci, nilai), layanan.nama_bulan(kunci) as nama
$$;

-- What a line pays by its words. It names its months without their shares: each counts for an equal one.
create function layanan.rincian_baris(baris log_transaksi) returns jsonb
language sql immutable as $$
  select case when upper(layanan.tagihan_dibayar(baris.kategori)) <> 'SPP'
    then jsonb_build_object(layanan.tagihan_dibayar(baris.kategori), baris.nominal_masuk)
    else (
      select coalesce(jsonb_object_agg(kunci, bagian), '{}')
      from (
        select kunci, sum(baris.nominal_masuk * ke / banyak - baris.nominal_masuk * (ke - 1) / banyak) as bagian
        from (
          select ke, cardinality(potongan) as banyak,
            (select kunci from layanan.daftar_bulan() where strpos(lower(potongan[ke]), lower(nama)) > 0
              order by urut limit 1) as kunci
          from string_to_array(baris.bulan_keterangan, ',') as potongan, generate_series(1, cardinality(potongan)) as ke
        ) as terbaca
        where kunci is not null
        group by kunci
      ) as per_bulan
    ) end
$$;

-- The counter knows the shares. Lines that come from elsewhere without them get what their words say.
create function layanan.lengkapi_rincian() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.rincian := layanan.rincian_baris(new);
  return new;
end $$;
create trigger lengkapi_rincian before insert on log_transaksi
  for each row when (new.rincian is null) execute function layanan.lengkapi_rincian();

create function layanan.isi_kartu(kartu kartu_tagihan) returns table (bulan text, tagihan text, nominal bigint)
language sql immutable as $$
  select kolom, null, nilai
  from (values ('jul', kartu.jul), ('ags', kartu.ags), ('sep', kartu.sep), ('okt', kartu.okt), ('nov', kartu.nov),
    ('des', kartu.des), ('jan', kartu.jan), ('feb', kartu.feb), ('mar', kartu.mar), ('apr', kartu.apr), ('mei', kartu.mei),
    ('jun', kartu.jun)) as isi (kolom, nilai)
  where nilai is not null
  union all
  select null, max(nama), sum(substring(nilai from '^[0-9]{1,15}')::bigint)::bigint
  from jsonb_each_text(layanan.objek(to_jsonb(kartu.tagihan_lain))) as isi (nama, nilai)
  where nilai ~ '^[0-9]{1,15}(\.[0-9]+)?$'
  group by layanan.lipat(nama)
$$;

-- Adds to the months and bills of a card, or takes from them: {month column or bill: amount}.
create function layanan.ubah_kartu(kartu kartu_tagihan, perubahan jsonb) returns kartu_tagihan
language sql immutable as $$
  with isi as (
    select bulan, (array_agg(tagihan order by baru desc))[1] as tagihan, greatest(sum(nominal), 0) as nominal,
      bool_or(baru) as baru
    from (
      select false as baru, * from layanan.isi_kartu(kartu)
      union all
      select true, * from layanan.isi_rincian(perubahan)
    ) as semua
    group by bulan, layanan.lipat(tagihan)
  )
  select jsonb_populate_record(kartu,
    coalesce(jsonb_object_agg(bulan, nominal) filter (where baru and bulan is not null), '{}')
    || case when bool_or(baru and bulan is null)
      then jsonb_build_object('tagihan_lain', (jsonb_object_agg(tagihan, nominal) filter (where bulan is null))::text)
      else '{}'
    end)
  from isi
$$;

-- The rule for bill cards: they tell what the income lines add up to. One that was restored from an old copy rises to
-- that; what a card from earlier days holds beyond it stays. Months rise only while all of them together lack money, since
-- the shares of older lines are a guess.
create function layanan.perbaiki_kartu(kartu kartu_tagihan) returns kartu_tagihan
language sql stable as $$
  with selisih as (
    select bulan, max(tagihan) as tagihan, sum(nominal) as kurang
    from (
      select bulan, tagihan, -nominal as nominal from layanan.isi_kartu(kartu)
      union all
      select isi.* from public.log_transaksi as baris, layanan.isi_rincian(baris.rincian) as isi
      where baris.id_sekolah = kartu.id_sekolah and baris.nis = kartu.nis and baris.dikembalikan is null
        and layanan.tahun_dibayar(baris.kategori, baris.tahun_ajaran, baris.waktu) = layanan.kode_tahun(kartu.tahun_ajaran)
    ) as tercatat
    group by bulan, layanan.lipat(tagihan)
  ),
  kenaikan as (
    select coalesce(bulan, tagihan) as nama, case when bulan is null then kurang else least(kurang,
      sum(kurang) over (partition by bulan is null)
      - coalesce(sum(greatest(kurang, 0)) over (partition by bulan is null order by urut
        rows between unbounded preceding and 1 preceding), 0)) end as naik
    from selisih left join layanan.daftar_bulan() on kunci = bulan
  )
  select layanan.ubah_kartu(kartu, coalesce(jsonb_object_agg(nama, naik) filter (where naik > 0), '{}')) from kenaikan
$$;

-- A screen that finds a payment missing on a card asks for its repair. What it sends may come from an old copy, or from no
-- screen at all.
create function layanan.jaga_kartu_tagihan() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  return layanan.perbaiki_kartu(old);
end $$;
create trigger jaga_kartu_tagihan before update on kartu_tagihan
  for each row when (current_user = 'authenticated') execute function layanan.jaga_kartu_tagihan();

-- A year is judged by its cards: the class in which it was spent, its last fee and the last prices of its bills. Until the
-- end of May they follow the school. In June the office promotes students and enters new fees, and neither may reach what
-- the year has cost. Both are the next year's, which some families pay for before it begins.
create function layanan.kartu_mengikuti(kode text, saat timestamptz) returns boolean
language sql stable as $$
  select kode > layanan.kode_tahun_pada(saat)
    or kode = layanan.kode_tahun_pada(saat) and extract(month from saat at time zone 'Asia/Jakarta') <> 6
$$;

-- What a month or another bill of a year costs: for whoever has left, and from June on, by the card. Null where the school
-- has set no amount.
create function layanan.harga_pos(
  kartu kartu_tagihan, p_id_sekolah text, p_kelas text, p_kode text, p_bulan text, p_tagihan text
) returns bigint
language sql stable as $$
  select case when p_bulan is not null
    then coalesce(case when tetap then nullif(kartu.nominal, 0) end, layanan.tarif_spp(p_id_sekolah, p_kelas), 150000)
    else nullif(coalesce(
      (select nilai::bigint from jsonb_each_text(layanan.objek(to_jsonb(kartu.harga_lain))) as harga (nama, nilai)
        where tetap and layanan.lipat(nama) = layanan.lipat(p_tagihan)),
      (select nominal_default from public.kategori_keuangan
        where id_sekolah = p_id_sekolah and layanan.lipat(nama_tagihan) = layanan.lipat(p_tagihan)
        order by layanan.berlaku_untuk(target_kelas, p_kelas) desc, urut limit 1)
    ), 0) end
  from (
    select not layanan.kartu_mengikuti(p_kode, now()) or exists (
      select from public.siswa where id_sekolah = p_id_sekolah and nis = kartu.nis and not layanan.terdaftar(status)) as tetap
  ) as tahun
$$;

-- What was paid in full stays paid when it becomes dearer.
create function layanan.tandai_lunas() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kode constant text := layanan.kode_tahun(new.tahun_ajaran);
  kelas_ini text := new.kelas;
  spp bigint;
begin
  if num_nonnulls(new.jul, new.ags, new.sep, new.okt, new.nov, new.des, new.jan, new.feb, new.mar, new.apr, new.mei, new.jun,
    new.tagihan_lain) = 0 then
    new.lunas := '{}';
    return new;
  end if;
  if layanan.kartu_mengikuti(kode, now()) then
    kelas_ini := coalesce((select kelas from public.siswa where id_sekolah = new.id_sekolah and nis = new.nis), new.kelas);
  end if;
  spp := layanan.harga_pos(new, new.id_sekolah, kelas_ini, kode, 'jul', null);
  new.lunas := array(
    select nama
    from layanan.isi_kartu(new) as isi, coalesce(bulan, layanan.lipat(tagihan)) as nama
    where nominal > 0 and (
      nominal >= case when bulan is not null then spp
        else layanan.harga_pos(new, new.id_sekolah, kelas_ini, kode, null, tagihan) end
      or nama = any (old.lunas) and nominal >= (
        select lama.nominal from layanan.isi_kartu(old) as lama where coalesce(lama.bulan, layanan.lipat(lama.tagihan)) = nama))
  );
  return new;
end $$;
create trigger tandai_lunas before insert or update of jul, ags, sep, okt, nov, des, jan, feb, mar, apr, mei, jun, tagihan_lain
  on kartu_tagihan for each row execute function layanan.tandai_lunas();

-- Nobody owes the time after leaving. A day that stands there already is that of an earlier leaving.
create function layanan.catat_hari_keluar() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if layanan.terdaftar(old.status) and not layanan.terdaftar(new.status)
    and (coalesce(new.tgl_mutasi, '') = '' or new.tgl_mutasi = old.tgl_mutasi) then
    new.tgl_mutasi := to_char(now() at time zone 'Asia/Jakarta', 'YYYY-MM-DD');
  end if;
  return new;
end $$;
create trigger catat_hari_keluar before update of status on siswa
  for each row when (old.status <> new.status) execute function layanan.catat_hari_keluar();

-- Completes the running year: whoever never pays has a card as well, and still owes the year when it is over. Whom the
-- office enters in June comes for the next year; all others have had a card since the first posting before.
create function layanan.lengkapi_kartu(p_id_sekolah text, saat timestamptz) returns void
language plpgsql volatile set search_path = '' as $$
declare
  kode constant text := layanan.kode_tahun_pada(saat);
  mengikuti constant boolean := layanan.kartu_mengikuti(kode, saat);
begin
  -- Where the fee begins with the next year, nobody owes this one a thing.
  if coalesce(layanan.kode_tahun_pada(layanan.awal_spp(p_id_sekolah)) > kode, not mengikuti) then
    return;
  end if;
  -- One at a time is enough, and a counter that waited for another's card could wait for ever.
  if not pg_try_advisory_xact_lock(hashtextextended('kartu/' || p_id_sekolah, 0)) then
    return;
  end if;
  with terdaftar as materialized (
    select nis, kelas from public.siswa where id_sekolah = p_id_sekolah and layanan.terdaftar(status)
  ),
  per_kelas as materialized (
    select kelas, layanan.tarif_spp(p_id_sekolah, kelas) as tarif, layanan.harga_lain(p_id_sekolah, kelas) as harga
    from (select distinct kelas from terdaftar) as ada
  ),
  murid as materialized (
    select nis, terdaftar.kelas, tarif, harga from terdaftar left join per_kelas using (kelas)
  ),
  berubah as (
    select kartu.id, murid.kelas, coalesce(tarif, nominal) as nominal, harga
    from murid join public.kartu_tagihan as kartu
      on mengikuti and id_sekolah = p_id_sekolah and kartu.nis = murid.nis and layanan.kode_tahun(tahun_ajaran) = kode
    where (kartu.kelas, nominal, harga_lain) is distinct from (murid.kelas, coalesce(tarif, nominal), harga)
    for update of kartu skip locked
  ),
  diperbarui as (
    update public.kartu_tagihan as kartu set kelas = berubah.kelas, nominal = berubah.nominal, harga_lain = berubah.harga
    from berubah where kartu.id = berubah.id
  )
  insert into public.kartu_tagihan (id_sekolah, nis, tahun_ajaran, kelas, nominal, harga_lain)
  select p_id_sekolah, nis, kode, kelas, tarif, harga from murid
  where mengikuti or not exists (
    select from public.kartu_tagihan where id_sekolah = p_id_sekolah and layanan.kode_tahun(tahun_ajaran) = kode)
  on conflict do nothing;
end $$;

create function lengkapi_kartu_tagihan(p_id_sekolah text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  perform akses.tuntut_tulis();
  perform layanan.lengkapi_kartu(p_id_sekolah, now());
end $$;
grant execute on function lengkapi_kartu_tagihan(text) to authenticated;

-- The student's card of one year, locked; a missing one is made. Its caller holds layanan.kunci_keuangan.
create function layanan.ambil_kartu(p_id_sekolah text, p_nis text, p_kode text, p_kelas text, p_aktif boolean)
returns kartu_tagihan
language plpgsql volatile set search_path = '' as $$
declare
  kartu public.kartu_tagihan;
begin
  -- Of an earlier year nobody knows the class any more.
  insert into public.kartu_tagihan (id_sekolah, nis, tahun_ajaran, kelas, nominal, harga_lain)
  values (p_id_sekolah, p_nis, p_kode, case when p_aktif then p_kelas end,
    case when p_aktif then layanan.tarif_spp(p_id_sekolah, p_kelas) end,
    case when p_aktif then layanan.harga_lain(p_id_sekolah, p_kelas) end)
  on conflict do nothing;
  select * into kartu from public.kartu_tagihan
  where id_sekolah = p_id_sekolah and nis = p_nis and layanan.kode_tahun(tahun_ajaran) = p_kode
  for update;
  return kartu;
end $$;

create function layanan.simpan_kartu(baru kartu_tagihan) returns void
language sql volatile as $$
  update public.kartu_tagihan
  set jul = baru.jul, ags = baru.ags, sep = baru.sep, okt = baru.okt, nov = baru.nov, des = baru.des,
    jan = baru.jan, feb = baru.feb, mar = baru.mar, apr = baru.apr, mei = baru.mei, jun = baru.jun,
    tagihan_lain = baru.tagihan_lain
  where id = baru.id
$$;

-- Money that goes back opens its bills again, each by what it got. Where that was guessed and a month holds less, the other
-- months of the line give the rest. Its caller holds layanan.kunci_keuangan.
create function layanan.kembalikan_pembayaran(baris log_transaksi) returns void
language plpgsql volatile set search_path = '' as $$
declare
  kartu public.kartu_tagihan;
begin
  select * into kartu from public.kartu_tagihan
  where id_sekolah = baris.id_sekolah and nis = baris.nis
    and layanan.kode_tahun(tahun_ajaran) = layanan.tahun_dibayar(baris.kategori, baris.tahun_ajaran, baris.waktu)
  for update;
  kartu := layanan.perbaiki_kartu(kartu);
  update public.log_transaksi set dikembalikan = now() where id = baris.id;
  perform layanan.simpan_kartu(layanan.ubah_kartu(kartu,
    jsonb_object_agg(nama, -turun - greatest(0, least(lebih, kurang - sebelum)))))
  from (
    select nama, turun, isi - turun as lebih, baris.nominal_masuk - sum(turun) over () as kurang,
      coalesce(sum(isi - turun) over (order by urut desc rows between unbounded preceding and 1 preceding), 0) as sebelum
    from (
      select coalesce(dibayar.bulan, dibayar.tagihan) as nama, urut, isi.nominal as isi,
        least(sum(dibayar.nominal), isi.nominal) as turun
      from layanan.isi_rincian(baris.rincian) as dibayar
      join layanan.isi_kartu(kartu) as isi
        on coalesce(isi.bulan, layanan.lipat(isi.tagihan)) = coalesce(dibayar.bulan, layanan.lipat(dibayar.tagihan))
      left join layanan.daftar_bulan() on kunci = dibayar.bulan
      group by dibayar.bulan, dibayar.tagihan, urut, isi.nominal
    ) as bagian
  ) as pengurangan;
end $$;

-- A transfer was approved and then taken back whole: its invoice waits again for the money.
create function layanan.buka_invoice(p_id_sekolah text, p_nis text, saat timestamptz) returns void
language sql volatile set search_path = '' as $$
  update public.qris_mandiri_invoices
  set status = 'waiting_verification', verified_by = null, paid_at = null
  where id_sekolah = p_id_sekolah and nis = p_nis and status = 'paid' and paid_at = saat
    and not exists (select from public.log_transaksi
      where id_sekolah = p_id_sekolah and nis = p_nis and waktu = saat and dikembalikan is null)
    and not exists (select from public.log_tabungan
      where id_sekolah = p_id_sekolah and nis = p_nis and created_at = saat)
$$;

-- The cash book takes a payment back. One from savings returns there, since its withdrawal still stands.
create function layanan.buka_tagihan() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  baris public.log_transaksi;
  nomor text;
begin
  -- The student's number may change until his books are locked: the bill is looked for under the one that he has then.
  loop
    nomor := baris.nis;
    select * into baris from public.log_transaksi
    where id_sekolah = new.id_sekolah and id_transaksi = substring(new.keterangan from 'TRX: SPP_(\S+)') and dikembalikan is null;
    if not found then
      return null;
    end if;
    exit when baris.nis is not distinct from nomor;
    perform layanan.kunci_keuangan(baris.id_sekolah, baris.nis);
  end loop;
  perform layanan.kembalikan_pembayaran(baris);
  perform layanan.buka_invoice(baris.id_sekolah, baris.nis, baris.waktu);
  if lower(btrim(baris.asal)) = 'tabungan' then
    insert into public.log_tabungan (id_sekolah, nis, nama_siswa, kelas, jenis, nominal, keterangan, petugas)
    values (baris.id_sekolah, baris.nis, baris.nama_siswa, baris.kelas, 'SETOR', baris.nominal_masuk,
      'Pengembalian ' || baris.kategori, new.petugas);
  end if;
  return null;
end $$;
create trigger buka_tagihan after insert on log_pengeluaran
  for each row when (new.kategori = 'Jurnal Penyesuaian' and new.keterangan like 'Reversal Jurnal Koreksi dari TRX: SPP_%')
  execute function layanan.buka_tagihan();

create function layanan.nama_petugas() returns text
language sql stable as $$
  select coalesce(nullif(nama, ''), username) from public.akun where username = akses.username()
$$;

-- When the posting was confirmed that a savings entry belongs to; its income lines carry the same moment.
create function layanan.saat_posting(keterangan text) returns timestamptz
language sql immutable as $$
  select timestamptz 'epoch' + interval '1 millisecond' * substring(keterangan from 'Ref: TRX-([0-9]{1,15})-')::bigint
$$;

-- A withdrawal that paid bills is voided: the cash book gives back what it received for them.
create function layanan.batalkan_pembayaran_tabungan(tarik log_tabungan) returns void
language plpgsql volatile set search_path = '' as $$
declare
  baris public.log_transaksi;
begin
  for baris in
    select * from public.log_transaksi
    where id_sekolah = tarik.id_sekolah and nis = tarik.nis and lower(btrim(asal)) = 'tabungan'
      and tarik.keterangan like 'Pembayaran Tagihan%' and waktu = layanan.saat_posting(tarik.keterangan)
  loop
    if baris.dikembalikan is not null then
      raise exception 'Pembayaran ini sudah dikembalikan ke tabungan lewat koreksi di Buku Kas.';
    end if;
    perform layanan.kembalikan_pembayaran(baris);
    insert into public.log_pengeluaran (id_sekolah, tahun_ajaran, kategori, sub_kategori, sumber_dana, nominal_keluar,
      keterangan, foto_nota, petugas)
    values (baris.id_sekolah, layanan.kode_tahun_aktif(), 'Jurnal Penyesuaian', 'Koreksi BKU', baris.asal, baris.nominal_masuk,
      'Reversal Jurnal Koreksi dari TRX: SPP_' || baris.id_transaksi || ' - Alasan: Pembayaran dari tabungan dibatalkan', '-',
      layanan.nama_petugas());
  end loop;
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
begin
  if exists (select from unnest(p_transaksi) where (nominal_masuk > 0) is not true)
    or exists (select from unnest(p_tabungan) where (nominal > 0) is not true) then
    raise exception 'Nominal harus lebih dari Rp 0';
  end if;
  if cardinality(p_transaksi) > 0 and not exists (
    select from public.log_transaksi
    where id_sekolah = sekolah and waktu between date_trunc('day', now(), 'Asia/Jakarta') and now()
  ) then
    perform layanan.lengkapi_kartu(sekolah, now());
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
    if perubahan.posting is null or jsonb_array_length(perubahan.isi) is distinct from 1
      or 1 < (select count(*) from unnest(perubahan.posting) where upper(layanan.tagihan_dibayar(kategori)) = 'SPP') then
      raise exception 'Kartu tagihan dan penerimaan uang tidak cocok.';
    end if;
    kartu := layanan.perbaiki_kartu(layanan.ambil_kartu(sekolah, perubahan.nis, perubahan.kode, perubahan.posting[1].kelas,
      perubahan.kode = layanan.kode_tahun(perubahan.posting[1].tahun_ajaran)));
    -- What months and bills shall hold afterwards tells what each gets of the money. It must be all of it, and for what the
    -- lines name: anything else comes from an old copy.
    select bool_and(case when bulan is null then naik = dibayar else (naik > 0) = (dibayar > 0) end)
        and sum(naik) = (select sum(nominal_masuk) from unnest(perubahan.posting)) as cocok,
      coalesce(jsonb_object_agg(coalesce(bulan, tagihan), naik) filter (where naik > 0), '{}') as isi,
      jsonb_object_agg(bulan, naik) filter (where bulan is not null and naik > 0) as rincian
    into kenaikan
    from (
      select bulan, max(tagihan) as tagihan, sum(dibayar) as dibayar, greatest(sum(berubah), 0) as naik
      from (
        select bulan, tagihan, nominal as berubah, 0 as dibayar
        from layanan.isi_kartu(jsonb_populate_record(null::public.kartu_tagihan, perubahan.isi -> 0))
        union all
        select bulan, tagihan, -nominal, 0 from layanan.isi_kartu(kartu)
        union all
        select isi.bulan, isi.tagihan, 0, isi.nominal
        from unnest(perubahan.posting) as baris, layanan.isi_rincian(layanan.rincian_baris(baris)) as isi
      ) as semua
      group by bulan, layanan.lipat(tagihan)
    ) as per_pos;
    if kenaikan.cocok is not true then
      raise exception 'Tagihan siswa sudah berubah. Muat ulang sebelum membayar.';
    end if;
    perform layanan.simpan_kartu(layanan.ubah_kartu(kartu, kenaikan.isi));
    insert into public.log_transaksi
    select baris.* from unnest(perubahan.posting) as dibayar, jsonb_populate_record(dibayar, jsonb_build_object('rincian',
      case when upper(layanan.tagihan_dibayar(dibayar.kategori)) = 'SPP' then kenaikan.rincian end)) as baris;
  end loop;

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
  kasir constant text := layanan.nama_petugas();
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  perform akses.tuntut_tulis();
  select coalesce(array_agg(jsonb_populate_record(null::public.log_transaksi, baris || jsonb_build_object(
    'id', gen_random_uuid(), 'id_transaksi', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'petugas_tu', kasir,
    'rincian', null, 'tahun_ajaran', coalesce(nullif(layanan.kode_tahun(baris ->> 'tahun_ajaran'), ''), layanan.kode_tahun_aktif())
  ))), '{}') into transaksi
  from jsonb_array_elements(coalesce(p_transaksi_list, '[]')) as baris;
  select coalesce(array_agg(jsonb_populate_record(null::public.log_tabungan, baris || jsonb_build_object(
    'id', gen_random_uuid(), 'id_sekolah', p_id_sekolah, 'created_at', now(), 'petugas', kasir
  ))), '{}') into tabungan
  from jsonb_array_elements(coalesce(p_tabungan_list, '[]')) as baris;
  perform layanan.kunci_keuangan(p_id_sekolah, nis)
  from (select nis from unnest(transaksi) union select nis from unnest(tabungan) order by 1) as siswa;
  -- The cart was filled before the student's number changed: its bills are looked up anew.
  if exists (
    select from layanan.nis_lama
    where id_sekolah = p_id_sekolah and lama in (select nis from unnest(transaksi) union select nis from unnest(tabungan))
  ) then
    raise exception 'NIS siswa ini baru saja diubah. Cari siswanya sekali lagi, lalu ulangi transaksinya.';
  end if;
  -- Money of a student who is gone from the master book can only be paid out.
  if exists (
    select nis from unnest(transaksi) union all select nis from unnest(tabungan) where upper(jenis) = 'SETOR'
    except select nis from public.siswa where id_sekolah = p_id_sekolah
  ) then
    raise exception 'Siswa ini sudah dihapus dari Buku Induk, sehingga uangnya tidak dapat dibukukan.';
  end if;

  -- The answer to a posting can get lost. The same cart then comes again, and is told that all is well.
  if cardinality(transaksi) + cardinality(tabungan) > 0 and not exists (
    select to_jsonb(baris) - '{id,id_transaksi,petugas_tu,dikembalikan,rincian}'::text[] from unnest(transaksi) as baris
    except all
    select to_jsonb(baris) - '{id,id_transaksi,petugas_tu,dikembalikan,rincian}'::text[] from public.log_transaksi as baris
    where id_sekolah = p_id_sekolah and (nis, waktu) in (select nis, waktu from unnest(transaksi))
  ) and not exists (
    select to_jsonb(baris) - '{id,created_at,petugas}'::text[] from unnest(tabungan) as baris
    except all
    select to_jsonb(baris) - '{id,created_at,petugas}'::text[] from public.log_tabungan as baris
    where id_sekolah = p_id_sekolah and nis in (select nis from unnest(tabungan)) and keterangan like '%(Ref: TRX-%'
  ) then
    return '{"success": true}';
  end if;

  -- The cart was changed before it came again; or somebody has voided its entry since.
  if exists (
    select from public.log_transaksi as baris
    where id_sekolah = p_id_sekolah and (nis, waktu) in (select nis, waktu from unnest(transaksi))
  ) or exists (
    select from (
      select keterangan from public.log_tabungan where id_sekolah = p_id_sekolah and nis in (select nis from unnest(tabungan))
      union all
      select details from public.audit_log where id_sekolah = p_id_sekolah and entity = 'Tabungan' and action = 'DELETE'
        and created_at >= (select min(layanan.saat_posting(keterangan)) from unnest(tabungan))
    ) as tercatat
    join unnest(tabungan) as baris
      on strpos(tercatat.keterangan, substring(baris.keterangan from 'Ref: TRX-[0-9]+-[0-9]+') || ')') > 0
  ) then
    raise exception 'Transaksi ini sudah tercatat.' using errcode = '23505';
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
    case when coalesce(item.bulan, layanan.lipat(item.tagihan)) = any (kartu.lunas) then 0
      when tarif is not null then greatest(0, tarif - coalesce(isi.nominal, 0)) end, item.urut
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
    on coalesce(isi.bulan, layanan.lipat(isi.tagihan)) = coalesce(item.bulan, layanan.lipat(item.tagihan))
  cross join lateral layanan.harga_pos(kartu, p_id_sekolah, p_kelas, item.tahun, item.bulan, item.tagihan) as tarif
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
  perform layanan.simpan_kartu(layanan.perbaiki_kartu(tersimpan))
  from public.kartu_tagihan as tersimpan where id_sekolah = p_id_sekolah and nis = p_nis;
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
    saat := layanan.bukukan_pembayaran(p_id_sekolah, tagihan.nis, tagihan.nama_siswa, tagihan.kelas, tagihan.allocations,
      'Transfer QRIS', p_petugas, tagihan.reference);
    -- One that was approved before may have left its code in the books.
    if tagihan.kode_unik > 0 and not exists (
      select from public.log_pemasukan_luar as kode
      where id_sekolah = p_id_sekolah and keterangan = 'Kode unik pembayaran QRIS ' || tagihan.reference and not exists (
        select from public.log_pengeluaran where id_sekolah = p_id_sekolah and kategori = 'Jurnal Penyesuaian'
          and keterangan like 'Reversal Jurnal Koreksi dari TRX: %' and substring(keterangan from 'TRX: (\S+)') = kode.id::text)
    ) then
      insert into public.log_pemasukan_luar
        (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal, nama_pihak, keterangan, petugas)
      values (p_id_sekolah, layanan.kode_tahun_aktif(), saat, 'Kode Unik / Infaq Administrasi', 'Transfer QRIS',
        tagihan.kode_unik, tagihan.nama_siswa, 'Kode unik pembayaran QRIS ' || tagihan.reference, p_petugas);
    end if;
  end if;
  update public.qris_mandiri_invoices
  set status = case when p_setuju then 'paid' else 'rejected' end,
    verified_by = case when p_setuju then p_petugas else verified_by end, paid_at = saat,
    catatan_bendahara = coalesce(p_catatan, catatan_bendahara)
  where id = p_id
  returning * into tagihan;
  return tagihan;
end $$;
