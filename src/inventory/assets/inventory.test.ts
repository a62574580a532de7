/*
 * These cases pin down the inventory's plain functions: who may manage it, how units are counted,
 * how codes are made, how scanned texts are matched, how service notes are read and which ending a
 * photo gets. None of them touches the database or storage; each hands literal values to a
 * function and compares the result.
 */
import { expect, it } from 'vitest';
import { isInventoryManager } from '../access';
import { assetLabelPayload, findScannedAsset, makeAssetCode, stickerPayload } from './assetCode';
import { countUnitsInService } from './assetHistory';
import { goodUnits, reportUnits } from './assetStock';
import { photoEnding } from './photoRules';

// Roles are matched as whole words in a comma-separated list, whatever their case. "Guru, Sarpras"
// passes through its second entry, while "sarpras2" and "admin_keuangan" fail although they
// contain a role that would pass.
it.each([
  ['Guru, Sarpras', true],
  ['kepsek', true],
  ['admin', true],
  ['tu', true],
  ['guru', false],
  ['sarpras2', false],
  ['admin_keuangan', false],
  ['', false],
])('lets %j manage the inventory: %s', (role, expected) => {
  expect(isInventoryManager({ role })).toBe(expected);
});

const asset = (jumlah: number | null, light = 0, heavy = 0, kondisi = 'baik') => ({
  jumlah,
  jumlah_rusak_ringan: light,
  jumlah_rusak_berat: heavy,
  kondisi,
});

// Three units with four damaged give 0 good ones, not -1. In the report, damage counts win over
// the condition, which decides only where both counts are zero. The four assets add up as 5 heavy;
// 3 good, 1 light and 1 heavy; 1 good for the null quantity; 1 light for the zero quantity. Null
// and zero thus each count as one unit.
it('counts units by their damage, and sums fall back on the condition of the whole', () => {
  expect(goodUnits(asset(3, 2, 2))).toBe(0);
  const broken = asset(5, 0, 0, 'rusak_berat');
  expect(goodUnits(broken)).toBe(5);
  const assets = [broken, asset(5, 1, 1, 'rusak_berat'), asset(null), asset(0, 0, 0, 'rusak_ringan')];
  expect(reportUnits(assets)).toEqual({ total: 12, good: 4, light: 2, heavy: 6 });
});

// All 9000 four-digit numbers are taken, so the next code needs five digits. The function also
// adds what it makes to the set it is given: 9000 + 1 + 3000 distinct codes make 12,001.
it('never gives out a code twice, also when a category has used up its numbers', () => {
  const taken = new Set(Array.from({ length: 9000 }, (_, i) => `MBL-2026-${i + 1000}`));
  expect(makeAssetCode('MBL', 2026, taken)).toMatch(/^MBL-2026-\d{5}$/);
  for (let i = 0; i < 3000; i++) makeAssetCode('ELK', 2026, taken);
  expect(taken.size).toBe(12_001);
});

/**
 * The lamp's own code reads like the second unit of the chairs, the quotes in the chairs' name
 * test the escaping, and the third asset can be found only by its id.
 */
const chairs = { id: 'a1', kode_inventaris: 'MBL-2024-1234', jumlah: 3, nama_barang: 'Kursi "lipat"' };
const lamp = { id: 'a2', kode_inventaris: 'MBL-2024-1234-2', jumlah: 1, nama_barang: 'Lampu' };
const bare = { id: 'a3', kode_inventaris: null, jumlah: 4, nama_barang: 'Tanpa kode' };

it('reads back what the labels and stickers of every asset carry', () => {
  for (const own of [chairs, lamp, bare]) {
    expect(findScannedAsset(stickerPayload(own), [chairs, lamp, bare])).toBe(own);
    expect(findScannedAsset(assetLabelPayload(own, 1), [chairs, lamp, bare])).toBe(own);
  }
});

// A trailing number is a unit only from 1 up to the quantity: of three chairs, -3 is found, while
// -4 and -0 are not. An asset's own full code goes before that reading, so -2 is the lamp. Broken
// JSON, a bare null and empty text give undefined instead of throwing.
it.each([
  ['MBL-2024-1234-3', chairs],
  ['MBL-2024-1234-2', lamp],
  ['a1', chairs],
  ['MBL-2024-1234-4', undefined],
  ['MBL-2024-1234-0', undefined],
  ['{"kode":null,"id":"gone"}', undefined],
  ['{broken', undefined],
  ['null', undefined],
  ['', undefined],
])('finds behind %j the right asset or none', (text, found) => {
  expect(findScannedAsset(text, [chairs, lamp, bare])).toBe(found);
});

// The 9 in the free remark must not count, nor the note about an edit. Both calls pass the newest
// note first, but the sum has to run from the oldest: 3 - 1 = 2, and then 2 - 5 stops at 0. Run
// from the newest, the first call would end at 3.
it('follows units in service through the notes, in the order in which they were written', () => {
  const notes = [
    'Mulai proses servis/perbaikan untuk 3 unit. Keterangan: untuk 9 unit',
    'Informasi aset diperbarui oleh Admin.',
    'Selesai proses perbaikan untuk 1 unit. Barang kembali berstatus Baik.',
    'Selesai proses perbaikan untuk 5 unit. Barang kembali berstatus Baik.',
  ].map((catatan, i) => ({ aksi: 'perbaikan', catatan, created_at: `2027-01-0${i + 1}T08:00:00+07:00` }));
  expect(countUnitsInService(notes.slice(0, 3).reverse())).toBe(2);
  expect(countUnitsInService(notes.toReversed())).toBe(0);
});

// Only a known ending is taken from the name, in lower case; otherwise the kind of the file
// decides. In "a.b/../c" the text after the last dot is "/c", which is not known, so no piece of a
// path gets into the stored name.
it.each([
  ['proyektor.JPG', 'image/jpeg', 'jpg'],
  ['foto', 'image/png', 'png'],
  ['halaman.html', 'image/webp', 'webp'],
  ['a.b/../c', 'image/gif', 'gif'],
])('stores %j of kind %s as .%s', (name, type, ending) => {
  expect(photoEnding({ name, type })).toBe(ending);
});
