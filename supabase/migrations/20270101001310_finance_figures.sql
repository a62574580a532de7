-- Sums and lists of the finance screens. A school writes 20,000 cash book lines a year; the screens ask for figures.
-- How much has to be read depends on the arguments: where it matters, the plan is made for them each time.

-- The cash book's totals: posted lines without savings entries. A category may be named with its part. Both bounds belong to the span. "saldo_awal" is the balance
-- beneath the newest p_lewati lines, by waktu and then id_trx: what a later page begins with.
create function ringkas_bku(
  p_id_sekolah text, p_tahun_ajaran text default null, p_sumber_dana text default null, p_kategori text default null,
  p_dari timestamptz default null, p_sampai timestamptz default null,
  p_lewati integer default 0,
  out jumlah bigint, out masuk bigint, out keluar bigint, out saldo_awal bigint
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  select count(*), coalesce(sum(bku.masuk), 0), coalesce(sum(bku.keluar), 0) into jumlah, masuk, keluar
  from public.v_bku as bku
  where bku.id_sekolah = p_id_sekolah and bku.status_approval = 'CAIR' and bku.kategori not in ('Setor Tabungan', 'Tarik Tabungan')
    and (p_tahun_ajaran is null or bku.tahun_ajaran = p_tahun_ajaran)
    and (p_sumber_dana is null or bku.sumber_dana = p_sumber_dana)
    and (p_kategori is null or p_kategori in (bku.kategori, bku.nama_kategori))
    and (p_dari is null or bku.waktu >= p_dari) and (p_sampai is null or bku.waktu <= p_sampai);
  saldo_awal := masuk - keluar;
  if p_lewati > 0 then
    saldo_awal := saldo_awal - (
      select coalesce(sum(terbaru.masuk - terbaru.keluar), 0)
      from (
        select bku.masuk, bku.keluar
        from public.v_bku as bku
        where bku.id_sekolah = p_id_sekolah and bku.status_approval = 'CAIR' and bku.kategori not in ('Setor Tabungan', 'Tarik Tabungan')
          and (p_tahun_ajaran is null or bku.tahun_ajaran = p_tahun_ajaran)
          and (p_sumber_dana is null or bku.sumber_dana = p_sumber_dana)
          and (p_kategori is null or p_kategori in (bku.kategori, bku.nama_kategori))
                and (p_dari is null or bku.waktu >= p_dari) and (p_sampai is null or bku.waktu <= p_sampai)
        order by bku.waktu desc, bku.id_trx desc
        limit p_lewati
      ) as terbaru
    );
  end if;
end $$;

-- The cash book of a span by month, direction, category, wallet and state: charts, tiles and briefings are made of it.
create function rekap_bku(p_id_sekolah text, p_dari timestamptz, p_sampai timestamptz)
returns table (
  bulan text, jenis_transaksi text, kategori text, sumber_dana text, status_approval text, jumlah bigint, nominal bigint
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  return query
    select to_char(bku.waktu at time zone 'Asia/Jakarta', 'YYYY-MM') as periode, bku.jenis_transaksi, bku.kategori,
      bku.sumber_dana, bku.status_approval, count(*), sum(bku.nominal)::bigint
    from public.v_bku as bku
    where bku.id_sekolah = p_id_sekolah and bku.waktu >= p_dari and bku.waktu <= p_sampai
    group by periode, bku.jenis_transaksi, bku.kategori, bku.sumber_dana, bku.status_approval
    order by periode, bku.jenis_transaksi, bku.kategori, bku.sumber_dana, bku.status_approval;
end $$;

-- Savings: what the school holds for how many students today, and what moved within the span.
create function ringkas_tabungan(
  p_id_sekolah text, p_dari timestamptz default null, p_sampai timestamptz default null,
  out saldo bigint, out penabung bigint, out setor bigint, out tarik bigint, out harian jsonb
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  select coalesce(sum(layanan.mutasi_tabungan(jenis, nominal)), 0), count(distinct nis) into saldo, penabung
  from public.log_tabungan
  where id_sekolah = p_id_sekolah;
  select coalesce(sum(hari.setor), 0), coalesce(sum(hari.tarik), 0),
    coalesce(jsonb_agg(to_jsonb(hari) order by tanggal desc), '[]')
  into setor, tarik, harian
  from (
    select to_char(created_at at time zone 'Asia/Jakarta', 'YYYY-MM-DD') as tanggal,
      coalesce(sum(nominal) filter (where upper(jenis) = 'SETOR'), 0) as setor,
      coalesce(sum(nominal) filter (where upper(jenis) <> 'SETOR'), 0) as tarik,
      count(*) filter (where upper(jenis) = 'SETOR') as jumlah_setor,
      count(*) filter (where upper(jenis) <> 'SETOR') as jumlah_tarik
    from public.log_tabungan
    where id_sekolah = p_id_sekolah
      and (p_dari is null or created_at >= p_dari) and (p_sampai is null or created_at <= p_sampai)
    group by tanggal
  ) as hari;
end $$;

-- What has been spent on each line of a year's budget.
create function realisasi_rapbs(p_id_sekolah text, p_tahun_ajaran text) returns table (id uuid, nominal bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'keuangan');
  return query
    select rapbs.id, belanja.nominal
    from public.rapbs join layanan.belanja(p_id_sekolah) as belanja on belanja.tahun_ajaran = rapbs.tahun_ajaran
      and pos = layanan.pos_anggaran(sumber_dana, unit_kerja, kategori_utama, sub_kategori)
    where id_sekolah = p_id_sekolah and rapbs.tahun_ajaran = p_tahun_ajaran;
end $$;

-- The same for each revision, all years together. A line that is gone has its names in the revision.
create function realisasi_revisi(p_id_sekolah text) returns table (id uuid, nominal bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'keuangan');
  return query
    select revisi.id, belanja.nominal
    from public.log_revisi_anggaran as revisi
    left join public.rapbs on rapbs.id = revisi.id_rapbs
    join layanan.belanja(p_id_sekolah) as belanja on belanja.tahun_ajaran = revisi.tahun_ajaran and pos = case
      when rapbs.id is null
        then layanan.pos_anggaran(revisi.sumber_dana, revisi.unit_kerja, revisi.kategori_utama, revisi.sub_kategori)
      else layanan.pos_anggaran(rapbs.sumber_dana, rapbs.unit_kerja, rapbs.kategori_utama, rapbs.sub_kategori)
    end
    where revisi.id_sekolah = p_id_sekolah;
end $$;

-- The expenses behind one line of the budget, newest first.
create function rincian_rapbs(p_id_sekolah text, p_id uuid) returns setof log_pengeluaran
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'keuangan');
  return query
    select keluar.* from public.rapbs join public.log_pengeluaran as keluar using (id_sekolah, tahun_ajaran)
    where id_sekolah = p_id_sekolah and rapbs.id = p_id and status_approval <> 'REJECTED'
      and layanan.pos_anggaran(rapbs.sumber_dana, rapbs.unit_kerja, kategori_utama, rapbs.sub_kategori)
        = layanan.pos_anggaran(keluar.sumber_dana, keluar.unit_kerja, kategori, keluar.sub_kategori)
    order by waktu desc, keluar.id;
end $$;

-- Students as their bills depend on them. "masa" holds the months at the school, as in "2026-07/2026-11", and "spp_sejak" the
-- first month of which the fee is owed.
create function pembayar(p_id_sekolah text)
returns table (
  nis text, nama text, kelas text, status text, wa_ortu text, no_telp text, no_hp text, masa text[], spp_sejak text
)
language plpgsql stable security definer set search_path = '' as $$
declare
  sejak constant text := coalesce(to_char(layanan.awal_spp(p_id_sekolah), 'YYYY-MM'), '9999-12');
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  return query
    select siswa.nis, siswa.nama, siswa.kelas, siswa.status, siswa.wa_ortu, siswa.no_telp, siswa.no_hp, array(
      select coalesce(to_char(lower(babak), 'YYYY-MM'), '0000-01') || '/' || coalesce(to_char(upper(babak) - 1, 'YYYY-MM'), '9999-12')
      from unnest(catatan.masa) as babak
    ), sejak
    from public.siswa join layanan.masa_siswa(p_id_sekolah) as catatan using (nis)
    where id_sekolah = p_id_sekolah;
end $$;

-- Monthly fees owed on a day, by class: the running year's months up to then, also of students who haven't paid a thing
-- yet, and those of the earlier years that have a card; none of the time before the school's fee began here, or when a
-- student was away. Who has no card in June, though others have, comes in July. Where a school asks for no monthly fee,
-- nobody owes one.
create function layanan.tunggakan_spp(p_id_sekolah text, saat timestamptz) returns table (kelas text, siswa integer, nominal bigint)
language plpgsql stable set search_path = '' as $$
declare
  aktif constant text := layanan.kode_tahun_pada(saat);
  mengikuti constant boolean := layanan.kartu_mengikuti(aktif, saat);
  bulan_ini constant integer := extract(month from saat at time zone 'Asia/Jakarta' - interval '6 months');
begin
  return query
    with terdaftar as materialized (
      select nis, murid.kelas, masa
      from public.siswa as murid join layanan.masa_siswa(p_id_sekolah) using (nis)
      where id_sekolah = p_id_sekolah and layanan.terdaftar(status)
    ),
    kartu as materialized (
      select *, layanan.kode_tahun(tahun_ajaran) as kode from public.kartu_tagihan
      where id_sekolah = p_id_sekolah and layanan.kode_tahun(tahun_ajaran) <= aktif
    ),
    tahunan as materialized (
      select terdaftar.nis, terdaftar.kelas, masa, kode, lunas,
        array[jul, ags, sep, okt, nov, des, jan, feb, mar, apr, mei, jun] as dibayar,
        case when kode <> aktif or not mengikuti then nullif(kartu.nominal, 0) end as tarif,
        case when kode <> aktif then kartu.kelas when mengikuti then terdaftar.kelas
          else coalesce(kartu.kelas, terdaftar.kelas) end as kelas_tarif
      from terdaftar join kartu using (nis)
      union all
      select nis, terdaftar.kelas, masa, aktif, '{}', '{}', null, terdaftar.kelas from terdaftar
      where not exists (select from kartu where kartu.nis = terdaftar.nis and kode = aktif)
        and (mengikuti or not exists (select from kartu where kode = aktif))
    ),
    per_kelas as materialized (
      select kelas_tarif, coalesce(layanan.tarif_spp(p_id_sekolah, kelas_tarif), case when exists (
        select from public.kategori_keuangan
        where id_sekolah = p_id_sekolah and layanan.bulanan(nama_tagihan) and nominal_default > 0) then 150000 end) as tarif
      from (select distinct kelas_tarif from tahunan where tahunan.tarif is null) as ada
    ),
    bulanan as materialized (
      select kode, urut, kunci, daterange(hari, (hari + interval '1 month')::date) as rentang
      from (select distinct kode from tahunan) as ada
      cross join layanan.daftar_bulan()
      cross join lateral (
        select (make_date(2000 + left(kode, 2)::integer, 6, 1) + urut * interval '1 month')::date as hari
      ) as mulai
      where hari >= layanan.awal_spp(p_id_sekolah) and (kode <> aktif or urut <= bulan_ini)
    ),
    per_siswa as (
      select nis, coalesce(tahunan.kelas, '-') as kelas,
        sum(greatest(coalesce(tahunan.tarif, per_kelas.tarif) - coalesce(dibayar[urut], 0), 0)) as sisa
      from tahunan
      join bulanan on bulanan.kode = tahunan.kode and masa && rentang and kunci <> all (lunas)
      left join per_kelas on tahunan.tarif is null and per_kelas.kelas_tarif is not distinct from tahunan.kelas_tarif
      group by nis, tahunan.kelas
    )
    select per_siswa.kelas, count(*)::integer, sum(sisa)::bigint
    from per_siswa
    where sisa > 0
    group by per_siswa.kelas
    order by 3 desc, 1;
end $$;

create function tunggakan_spp(p_id_sekolah text) returns table (kelas text, siswa integer, nominal bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir', 'pimpinan');
  return query select * from layanan.tunggakan_spp(p_id_sekolah, now());
end $$;

-- The bill cards of those who are enrolled: the school keeps all others for good.
create function kartu_terdaftar(p_id_sekolah text) returns setof kartu_tagihan
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  return query
    select kartu.*
    from public.kartu_tagihan as kartu join public.siswa using (id_sekolah, nis)
    where kartu.id_sekolah = p_id_sekolah and layanan.terdaftar(siswa.status);
end $$;

-- Students whose cards tell less than their fee lines: only these need a repair.
create function kartu_tertinggal(p_id_sekolah text) returns table (nis text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform akses.tuntut(p_id_sekolah, 'kasir');
  return query
    select distinct kartu.nis
    from (
      select baris.nis, layanan.tahun_dibayar(baris.kategori, baris.tahun, null) as kode, sum(baris.nominal) as nominal
      from (
        select spp.nis, spp.kategori, coalesce(nullif(tahun_ajaran, ''), layanan.kode_tahun_pada(waktu)) as tahun,
          sum(nominal_masuk) as nominal
        from public.log_transaksi as spp
        where id_sekolah = p_id_sekolah and dikembalikan is null and spp.kategori ~* '^SPP\s*(\(TA [^()]*\))?$'
        group by 1, 2, 3
      ) as baris
      group by 1, 2
    ) as dibayar
    join public.kartu_tagihan as kartu
      on kartu.id_sekolah = p_id_sekolah and kartu.nis = dibayar.nis
      and layanan.kode_tahun(kartu.tahun_ajaran) = dibayar.kode
    where dibayar.nominal > coalesce(jul, 0) + coalesce(ags, 0) + coalesce(sep, 0) + coalesce(okt, 0) + coalesce(nov, 0)
      + coalesce(des, 0) + coalesce(jan, 0) + coalesce(feb, 0) + coalesce(mar, 0) + coalesce(apr, 0) + coalesce(mei, 0)
      + coalesce(jun, 0)
    order by 1;
end $$;

grant execute on function
  ringkas_bku(text, text, text, text, timestamptz, timestamptz, integer),
  rekap_bku(text, timestamptz, timestamptz),
  ringkas_tabungan(text, timestamptz, timestamptz),
  realisasi_rapbs(text, text),
  realisasi_revisi(text),
  rincian_rapbs(text, uuid),
  tunggakan_spp(text),
  kartu_tertinggal(text),
  kartu_terdaftar(text),
  pembayar(text)
  to authenticated;
