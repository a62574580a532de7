/*
 * Answers with the holidays of one year, read from a table that is part of the code, so no
 * database is involved. Each year is one block of text with a holiday per line: five characters
 * for month and day, a space, then the description. The handler finds the block by year, cuts it
 * into lines and puts the year before each date. Nothing is trimmed, skipped or sorted on the way:
 * an indent, a blank line or a wrong order in the table would reach the caller as it stands.
 */
import { Refused, type ServerFunction } from './frame.ts';
import { entryOf } from './input.ts';

/**
 * National holidays and joint leave days as the government has decreed them, 2024 to 2026. For 2027 and 2028 the
 * movable feasts are calculated: they can shift by a day, and joint leave is not decreed yet.
 */
const HOLIDAYS: Record<string, string> = {
  2024: `01-01 Tahun Baru 2024 Masehi
02-08 Isra Mikraj Nabi Muhammad SAW
02-09 Cuti Bersama Tahun Baru Imlek 2575 Kongzili
02-10 Tahun Baru Imlek 2575 Kongzili
02-14 Pemilihan Umum
03-11 Hari Suci Nyepi (Tahun Baru Saka 1946)
03-12 Cuti Bersama Hari Suci Nyepi
03-29 Wafat Isa Almasih
03-31 Hari Paskah
04-08 Cuti Bersama Idul Fitri 1445 Hijriah
04-09 Cuti Bersama Idul Fitri 1445 Hijriah
04-10 Hari Raya Idul Fitri 1445 Hijriah
04-11 Hari Raya Idul Fitri 1445 Hijriah
04-12 Cuti Bersama Idul Fitri 1445 Hijriah
04-15 Cuti Bersama Idul Fitri 1445 Hijriah
05-01 Hari Buruh Internasional
05-09 Kenaikan Isa Almasih
05-10 Cuti Bersama Kenaikan Isa Almasih
05-23 Hari Raya Waisak 2568 BE
05-24 Cuti Bersama Hari Raya Waisak
06-01 Hari Lahir Pancasila
06-17 Hari Raya Idul Adha 1445 Hijriah
06-18 Cuti Bersama Idul Adha 1445 Hijriah
07-07 Tahun Baru Islam 1446 Hijriah
08-17 Hari Kemerdekaan Republik Indonesia
09-16 Maulid Nabi Muhammad SAW
11-27 Pemilihan Kepala Daerah Serentak
12-25 Hari Raya Natal
12-26 Cuti Bersama Hari Raya Natal`,
  2025: `01-01 Tahun Baru 2025 Masehi
01-27 Isra Mikraj Nabi Muhammad SAW
01-28 Cuti Bersama Tahun Baru Imlek 2576 Kongzili
01-29 Tahun Baru Imlek 2576 Kongzili
03-28 Cuti Bersama Hari Suci Nyepi
03-29 Hari Suci Nyepi (Tahun Baru Saka 1947)
03-31 Hari Raya Idul Fitri 1446 Hijriah
04-01 Hari Raya Idul Fitri 1446 Hijriah
04-02 Cuti Bersama Idul Fitri 1446 Hijriah
04-03 Cuti Bersama Idul Fitri 1446 Hijriah
04-04 Cuti Bersama Idul Fitri 1446 Hijriah
04-07 Cuti Bersama Idul Fitri 1446 Hijriah
04-18 Wafat Yesus Kristus
04-20 Kebangkitan Yesus Kristus (Paskah)
05-01 Hari Buruh Internasional
05-12 Hari Raya Waisak 2569 BE
05-13 Cuti Bersama Hari Raya Waisak
05-29 Kenaikan Yesus Kristus
05-30 Cuti Bersama Kenaikan Yesus Kristus
06-01 Hari Lahir Pancasila
06-06 Hari Raya Idul Adha 1446 Hijriah
06-09 Cuti Bersama Idul Adha 1446 Hijriah
06-27 Tahun Baru Islam 1447 Hijriah
08-17 Hari Kemerdekaan Republik Indonesia
08-18 Cuti Bersama Hari Kemerdekaan Republik Indonesia
09-05 Maulid Nabi Muhammad SAW
12-25 Hari Raya Natal
12-26 Cuti Bersama Hari Raya Natal`,
  2026: `01-01 Tahun Baru 2026 Masehi
01-16 Isra Mikraj Nabi Muhammad SAW
02-16 Cuti Bersama Tahun Baru Imlek 2577 Kongzili
02-17 Tahun Baru Imlek 2577 Kongzili
03-18 Cuti Bersama Hari Suci Nyepi
03-19 Hari Suci Nyepi (Tahun Baru Saka 1948)
03-20 Cuti Bersama Idul Fitri 1447 Hijriah
03-21 Hari Raya Idul Fitri 1447 Hijriah
03-22 Hari Raya Idul Fitri 1447 Hijriah
03-23 Cuti Bersama Idul Fitri 1447 Hijriah
03-24 Cuti Bersama Idul Fitri 1447 Hijriah
04-03 Wafat Yesus Kristus
04-05 Kebangkitan Yesus Kristus (Paskah)
05-01 Hari Buruh Internasional
05-14 Kenaikan Yesus Kristus
05-15 Cuti Bersama Kenaikan Yesus Kristus
05-27 Hari Raya Idul Adha 1447 Hijriah
05-28 Cuti Bersama Idul Adha 1447 Hijriah
05-31 Hari Raya Waisak 2570 BE
06-01 Hari Lahir Pancasila
06-16 Tahun Baru Islam 1448 Hijriah
08-17 Hari Kemerdekaan Republik Indonesia
08-25 Maulid Nabi Muhammad SAW
12-24 Cuti Bersama Hari Raya Natal
12-25 Hari Raya Natal`,
  2027: `01-01 Tahun Baru 2027 Masehi
01-05 Isra Mikraj Nabi Muhammad SAW
02-06 Tahun Baru Imlek 2578 Kongzili
03-08 Hari Suci Nyepi (Tahun Baru Saka 1949)
03-10 Hari Raya Idul Fitri 1448 Hijriah
03-11 Hari Raya Idul Fitri 1448 Hijriah
03-26 Wafat Yesus Kristus
03-28 Kebangkitan Yesus Kristus (Paskah)
05-01 Hari Buruh Internasional
05-06 Kenaikan Yesus Kristus
05-17 Hari Raya Idul Adha 1448 Hijriah
05-20 Hari Raya Waisak 2571 BE
06-01 Hari Lahir Pancasila
06-06 Tahun Baru Islam 1449 Hijriah
08-15 Maulid Nabi Muhammad SAW
08-17 Hari Kemerdekaan Republik Indonesia
12-25 Hari Raya Natal
12-26 Isra Mikraj Nabi Muhammad SAW`,
  2028: `01-01 Tahun Baru 2028 Masehi
01-26 Tahun Baru Imlek 2579 Kongzili
02-27 Hari Raya Idul Fitri 1449 Hijriah
02-28 Hari Raya Idul Fitri 1449 Hijriah
03-26 Hari Suci Nyepi (Tahun Baru Saka 1950)
04-14 Wafat Yesus Kristus
04-16 Kebangkitan Yesus Kristus (Paskah)
05-01 Hari Buruh Internasional
05-05 Hari Raya Idul Adha 1449 Hijriah
05-09 Hari Raya Waisak 2572 BE
05-25 Kenaikan Yesus Kristus
05-26 Tahun Baru Islam 1450 Hijriah
06-01 Hari Lahir Pancasila
08-04 Maulid Nabi Muhammad SAW
08-17 Hari Kemerdekaan Republik Indonesia
12-14 Isra Mikraj Nabi Muhammad SAW
12-25 Hari Raya Natal`,
};

/**
 * Looks at neither caller nor account, so visitors who aren't logged in get the same answer. Only
 * `year` is read from the body.
 */
export const fetchHariLibur: ServerFunction = async ({ body }) => {
  // A number and its text lead to the same key: 2026 and "2026" both become "2026". A missing year
  // becomes "undefined", which isn't in the table and ends in the 404 below.
  const year = String(body.year);
  // The key is the visitor's own word. Plain indexing of an object literal would also find
  // inherited names: `constructor` would give a function, which has no `split`.
  const list = entryOf(HOLIDAYS, year);
  // The message repeats what was asked for, but no more than its first ten characters, so that a
  // long text doesn't come back whole.
  if (!list) throw new Refused(`Data libur tahun ${year.slice(0, 10)} belum tersedia.`, 404);
  // The positions are fixed: in "08-17 Hari Kemerdekaan Republik Indonesia" characters 0 to 4 are
  // "08-17", character 5 is the space, and the description starts at 6. For 2026 the date becomes
  // "2026-08-17". A month or day written with one digit would shift both parts.
  return {
    success: true,
    data: list.split('\n').map(line => ({ date: `${year}-${line.slice(0, 5)}`, description: line.slice(6) })),
  };
};
