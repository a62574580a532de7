// @vitest-environment happy-dom
import PizZip from 'pizzip';
import { beforeEach, expect, test, vi } from 'vitest';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { DEFAULT_MASTER_KOP } from '@/core/documents/masterKop';
import { issueCustomLetter } from './issueLetter';
import { LETTER_KINDS, letterWords, refusalOf } from './letterKinds';
import { blankLetterNumber, lastSerial, letterDay, letterYear, nextLetterNumber } from './letterNumber';
import { letterPdf, letterQrText } from './letterPdf';
import { keepLocalLetters, readLocalLetters, resolveLetterSettings } from './letterSettings';
import { logOutgoingLetter } from './mutations';
import { fillTemplate, misspeltCodes, scanTemplateVariables } from './wordTemplate';

// No file is saved during the tests; the recorded calls show what would have been.
vi.mock('@/core/documents/hybridDownload', () => ({ hybridDownloadBlob: vi.fn(async () => true) }));
// Only the register entry is replaced; the module's other exports stay real.
vi.mock('./mutations', async original => ({
  ...(await original<object>()),
  logOutgoingLetter: vi.fn(async () => true),
}));

/**
 * The cast to a tuple lets the first and third kind be taken without a check for undefined. It
 * relies on their order in LETTER_KINDS.
 */
const [certificate, , assignment] = LETTER_KINDS as unknown as [
  (typeof LETTER_KINDS)[0],
  unknown,
  (typeof LETTER_KINDS)[0],
];
const student = { id: '1', nama: 'Siti Rahma', nis: '007', kelas: 'X-1' };
const kop = { ...DEFAULT_MASTER_KOP, namaSekolah: 'SMA A', namaKepsek: 'Asep', baris1: 'Yayasan' };

// The serial is one above the count and padded to three digits, which never cuts a longer one: 999
// letters give 1000.
test('outgoing letters of a year share one count', () => {
  expect(nextLetterNumber('421.3', 0, 2026)).toBe('421.3 / 001 / 2026');
  expect(nextLetterNumber('800', 999, 2026)).toBe('800 / 1000 / 2026');
  expect(blankLetterNumber('421', 2026)).toBe('Nomor: 421 /      / 2026');
});

// The higher of the count and the largest serial found wins. In the last row nothing matches: "10"
// is too short, "SMA" stands between serial and year, one number is of 2026 and one is null, so
// the count of 3 remains.
test.each([
  [2, ['421.3 / 002 / 2027', '800 / 001 / 2027'], 2],
  // The first of three was deleted.
  [2, ['800 / 003 / 2027', '421.3 / 002 / 2027'], 3],
  [3, ['005/10/2027', '421.3/044/SMA/2027', '421 / 090 / 2026', null], 3],
])('%i letters of 2027, the newest %j, are numbered up to %i', (count, newest, last) => {
  expect(lastSerial(count, newest, 2027)).toBe(last);
});

// An empty text gives 0 and a dash gives NaN; both are falsy and lead to the current year.
test.each([
  ['2020-12-30', 2020],
  ['', new Date().getFullYear()],
  ['-', new Date().getFullYear()],
  [null, new Date().getFullYear()],
])('a letter of "%s" is numbered among those of %i', (tanggal, year) => {
  expect(letterYear(tanggal)).toBe(year);
});

// Only a value with a "T" is turned into a local day first. Three o'clock UTC is still 5 January
// in zones from UTC-3 eastwards, so the row doesn't hang on the machine's zone there.
test.each([
  ['2026-01-05', '05 Jan 2026'],
  ['2026-01-05T03:00:00.000Z', '05 Jan 2026'],
  ['-', '-'],
  ['awal tahun', 'awal tahun'],
  [null, '-'],
])('the date "%s" stands in the register as "%s"', (stored, shown) => {
  expect(letterDay(stored)).toBe(shown);
});

// An empty stored name counts as not set and yields to the letterhead's "Asep", while the stored
// `baris1` loses although it is filled.
test('stored settings come before the letterhead, whose lines always count', () => {
  const stored = { namaSekolah: 'SMA Lama', namaKepsek: '', baris1: 'Dinas', kodeSuratAktif: '422' };
  expect(resolveLetterSettings(stored, kop)).toMatchObject({
    namaSekolah: 'SMA Lama',
    namaKepsek: 'Asep',
    baris1: 'Yayasan',
    kodeSuratAktif: '422',
    kodeSuratTugas: '800',
  });
  expect(resolveLetterSettings(null, DEFAULT_MASTER_KOP).namaSekolah).toBe('NAMA SEKOLAH');
});

// The tests share one localStorage, so copies left by one would be read by the next.
beforeEach(() => localStorage.clear());

test('a device that served another school shows nothing of it', () => {
  const letters = { settings: { namaKepsek: 'Asep' }, templates: {} };
  keepLocalLetters('A', letters);
  expect(readLocalLetters('A')).toEqual(letters);
  expect(readLocalLetters('B')).toBeNull();
  // Text that isn't JSON costs only its own part: the templates can still be read, so the result
  // is an object with empty settings and not null.
  localStorage.setItem('tavi_surat_settings', 'rusak');
  expect(readLocalLetters('A')).toEqual({ settings: {}, templates: {} });
});

const settings = resolveLetterSettings(null, kop);
const style = { printWatermark: 'asli', printFooter: '', poweredBy: 'T', appDescription: 'S' };
/**
 * The empty date makes the letter bear the present day unless a test sets another.
 */
const letter = { person: student, nomor: '1', tanggal: '', fields: {} };
const print = {
  kind: certificate,
  letter,
  nomor: '1',
  settings,
  kop: { ...kop, kota: 'Bogor' },
  address: 'https://a/validasi/9',
  style,
};

test('the code names the letter and ends with the address that checks it', () => {
  expect(letterQrText(print).split('\n')).toEqual([
    ...['E-OFFICE TAVINELO', 'No:1', 'Oleh:Siti Rahma', 'Ttd:Asep', 'URL:https://a/validasi/9'],
  ]);
});

test('a certificate speaks of days as people do, and bears the chosen one', async () => {
  const person = { ...student, tempat_lahir: 'Bogor', tanggal_lahir: '2010-01-05' };
  // jsPDF leaves page content uncompressed by default, so printed words can be searched in the
  // output.
  const text = (await letterPdf({ ...print, letter: { ...letter, person, tanggal: '2026-03-02' } })).output();
  expect(text).toContain('Bogor, 5 Januari 2010');
  expect(text).toContain('Bogor, 2 Maret 2026');
});

// The assignment doesn't certify enrolment, so a missing status is no obstacle there.
test.each([
  [certificate, 'Aktif', false],
  [certificate, 'Lulus', true],
  [assignment, undefined, false],
])('%o: a person who is "%s" is refused: %s', (kind, status, isRefused) => {
  expect(refusalOf(kind, { ...student, status }) !== null).toBe(isRefused);
});

test('a letter stays on one sheet and within its margins, however long its task and names are', async () => {
  // The repeated task wraps over several lines and pushes the signature down towards its limit.
  const fields = {
    kegiatan: 'Pelatihan Kurikulum Merdeka '.repeat(9),
    tempat: 'Aula',
    tanggal_kegiatan: '2026-01-05',
  };
  const namaKepsek = 'Prof. Dr. H. Muhammad Abdurrahman Wahid Kusumawardhana, M.Pd.';
  const signed = { ...settings, namaKepsek, nipKepsek: '' };
  const pdf = await letterPdf({
    ...print,
    kind: assignment,
    letter: { ...letter, fields },
    settings: signed,
    kop: { ...kop, kota: 'Kabupaten Kepulauan Siau Tagulandang Biaro' },
  });
  const text = pdf.output();
  // Each Td operator holds a line's position in points, counted from the bottom of the page, so
  // the smallest height belongs to the lowest line.
  const heights = [...text.matchAll(/([\d.-]+) Td/g)].map(([, height]) => Number(height));
  expect(Math.min(...heights)).toBeGreaterThan(25);
  for (const words of ['SMA A', 'SURAT TUGAS', 'Senin, 5 Januari 2026', 'NIP. '])
    expect(text).toContain(words);
  // getTextWidth measures in the current font, so the signer's bold 10 point has to be set first.
  pdf.setFont('helvetica', 'bold').setFontSize(10);
  // The match keeps the opening parenthesis of the PDF string, which slice(1) takes off. 60 is the
  // room from 130 to the right margin at 190.
  for (const line of text.match(/\((Prof|Kabupaten)[^)]*(?=\))/g)!)
    expect(pdf.getTextWidth(line.slice(1))).toBeLessThanOrEqual(60);
});

const DOCUMENT = (text: string) =>
  `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p>${text}</w:p></w:body></w:document>`;

/**
 * Builds a minimal Word file in memory: the list of content types, which names the main document,
 * and that document itself.
 */
function word(text: string): ArrayBuffer {
  const zip = new PizZip();
  zip.file(
    '[Content_Types].xml',
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>',
  );
  zip.file('word/document.xml', DOCUMENT(text));
  return zip.generate({ type: 'arraybuffer' });
}

test('a Word template names its codes, also those that Word has cut, and is filled', async () => {
  const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  // `{nama_ibu}` is cut between two runs, as Word does with edited text, and must still be found
  // whole. A repeated code is listed once, and `{no hp}` is reported as misspelt because of its
  // space.
  const template = word(run('{nama} {na') + run('ma_ibu} {nama} {no hp} {nis}'));
  expect(scanTemplateVariables(template)).toEqual(['nama', 'nama_ibu', 'nis']);
  expect(misspeltCodes(template)).toEqual(['{no hp}']);
  // Opening and closing a loop is no misspelling; a brace that isn't closed is reported up to the
  // end of its paragraph.
  expect(misspeltCodes(word('<w:p>{#siswa}{nama}{/siswa} {kelas</w:p><w:p>X</w:p>'))).toEqual(['{kelas']);
  // Names are pasted from everywhere: what no document may hold would spoil the whole letter.
  const values = { ...letterWords(certificate, letter), nama: 'Si\u0002ti\u000b <b>' };
  // `{lain}` has no value at all and `{kepentingan}` was left empty; both end as a dash.
  const filled = fillTemplate(word(run('{nama}, {kelas}, {kepentingan}, {lain}')), values);
  const text = new PizZip(await filled.arrayBuffer()).file('word/document.xml')!.asText();
  // The tags are stripped before comparing. The name's own "<b>" survives because it was escaped,
  // and the two control characters are gone.
  expect(text.replace(/<[^>]*>/g, '')).toBe('Siti &lt;b&gt;, X-1, -, -');
});

test('a letter of the school’s own says its day as letters do, and the register keeps it as a date', async () => {
  const template = {
    name: 'Undangan',
    data: `data:;base64,${Buffer.from(word('<w:t>{tanggal}</w:t>')).toString('base64')}`,
    type: '',
  };
  await issueCustomLetter('A', template, { nomor: '1', tanggal: '2027-01-15' });
  // Takes the first recorded download, so no earlier test in this run may save a file.
  const [file] = vi.mocked(hybridDownloadBlob).mock.calls[0]!;
  const text = new PizZip(await file.arrayBuffer()).file('word/document.xml')!.asText();
  expect(text).toContain('15 Januari 2027');
  // The template gets the written date, the register the day as it was entered, which is the form
  // that letterYear and letterDay can read.
  expect(logOutgoingLetter).toHaveBeenCalledWith('A', expect.objectContaining({ tanggal: '2027-01-15' }));
});
