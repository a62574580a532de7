/*
 * Tables of inputs and expected answers for how exams name their classes and scan methods, and for
 * which semester shows them.
 */
import { expect, test } from 'vitest';
import {
  formatKelasLabel,
  getUjianTargetClasses,
  isExamOf,
  scanMethodLabel,
  scanMethodShortLabel,
} from './exam';

// Three names of 17 characters with two separators make 55, over the limit of 50, so the rest are
// counted. A single long name has nothing to count and is cut.
test.each([
  [[], 'X-1'],
  [[' X-1 ', 'X-1'], 'X-1'],
  [['X-1', 'X-2'], 'X-1, X-2'],
  [['XI-IPA-Unggulan-1', 'XI-IPA-Unggulan-2', 'XI-IPA-Unggulan-3'], 'XI-IPA-Unggulan-1 +2 kelas'],
  [['K'.repeat(60)], 'K'.repeat(50)],
])('the classes %j are called %j', (classes, label) => expect(formatKelasLabel(classes)).toBe(label));

// Stored classes win; the exam's own text is one name, used when they are empty.
test.each([
  [{ kelas: 'X-1, X-2', grid_config: { targetClasses: ['X-1', ' X-2', ''] } }, ['X-1', 'X-2']],
  [{ kelas: ' X-1 ', grid_config: { targetClasses: [] } }, ['X-1']],
  [{ kelas: '', grid_config: null }, []],
  [null, []],
])('%j is sat by %j', (exam, classes) => expect(getUjianTargetClasses(exam)).toEqual(classes));

// The name qr_camera fits the camera pattern too, so the QR pattern has to be tried first.
test.each([
  ['auto_smart_grid', 'Kamera Live', 'Kamera'],
  ['manual_capture', 'Manual', 'Manual'],
  ['photo_upload', 'Foto LJK', 'Foto'],
  ['omr_simulation', 'Simulasi', 'Simulasi'],
  ['qr_camera', 'Auto QR', 'QR'],
  [null, 'OMR', 'OMR'],
  ['Lain', 'Lain', 'Lain'],
])('%j was read by %s', (method, label, short) => {
  expect([scanMethodLabel(method), scanMethodShortLabel(method)]).toEqual([label, short]);
});

test.each([
  [{ tahun_ajaran: '2026/2027', semester: 'Genap' }, true],
  [{ tahun_ajaran: '2026/2027', semester: 'Ganjil' }, false],
  [{ tahun_ajaran: '2025/2026', semester: 'Genap' }, false],
  [{ tahun_ajaran: null, semester: null }, true],
])('an exam of %j is shown in the second semester: %s', (exam, isShown) =>
  expect(isExamOf({ tahun_ajaran: '2026/2027', semester: 'Genap' })(exam)).toBe(isShown),
);
