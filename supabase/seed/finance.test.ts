import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Database, openDatabase } from '../../backend/database.ts';
import { moment } from './clock.ts';
import { seedSampleSchools, topUpSampleSchools } from './sampleSchools.ts';

/** The database reads the same clock: what is booked by its own hand falls on the sample's day. */
const setClock = (day: string, time: string) => vi.setSystemTime(moment(day, time));

let db: Database;
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  setClock('2026-11-10', '12:00');
  db = await openDatabase();
  await seedSampleSchools(db.pg, { today: '2026-11-10', size: 'small' });
});
afterAll(() => db.close());

const rows = async <T>(sql: string) => (await db.pg.query<T>(sql)).rows;

/** Cards and income lines by student, year and bill; whatever differs, and months paid twice. */
const WRONG = `
  with isi as (
    select id_sekolah, nis, layanan.kode_tahun(tahun_ajaran) as tahun, isi.*, 1 as tanda
    from kartu_tagihan kartu, layanan.isi_kartu(kartu) isi
    union all
    select id_sekolah, nis, layanan.tahun_dibayar(kategori, tahun_ajaran, waktu), isi.*, -1
    from log_transaksi baris, layanan.isi_rincian(rincian) isi
  )
  select id_sekolah, nis, tahun, coalesce(bulan, tagihan) as apa from isi
  group by 1, 2, 3, 4 having sum(tanda * isi.nominal) <> 0
  union all
  select kartu.id_sekolah, nis, tahun_ajaran, bulan from kartu_tagihan kartu, layanan.isi_kartu(kartu) isi
  where bulan is not null and isi.nominal > kartu.nominal`;

test('what a family has paid stands on the card and in the books, also after people and later days', async () => {
  expect(await rows(WRONG)).toEqual([]);
  // Somebody tries the sample out: the sample pays no month a second time.
  const waiting = await rows<{ id_sekolah: string; id: string }>(
    "select id_sekolah, id from qris_mandiri_invoices where status = 'waiting_verification'",
  );
  expect(waiting.length).toBeGreaterThan(0);
  for (const { id_sekolah, id } of waiting) {
    await rows(`select layanan.putuskan_invoice('${id_sekolah}', '${id}', true, null, 'Tuti')`);
  }
  for (const [today, time] of [
    ['2026-11-10', '13:00'],
    ['2026-12-05', '09:00'],
    ['2027-01-04', '11:00'],
  ] as const) {
    setClock(today, time);
    await topUpSampleSchools(db.pg, { today, time });
    expect(await rows(WRONG), today).toEqual([]);
  }
  const [newest] = await rows('select max(waktu)::date::text as day from log_transaksi');
  expect(newest).toEqual({ day: '2027-01-04' });
});
