/*
 * Checks letterheads from the stored record to the printed HTML: the pure rules that complete a
 * record, then reading and saving against a test backend, then the generated blocks. Database code
 * gets its connection from the mocked module, which hands out whichever `client` was signed in
 * last. The device store and the query cache are emptied before each test, but the database and
 * `client` carry over. The later tests of the second group therefore work as the teacher signed in
 * by an earlier one.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { seedSampleSchools } from '../../../supabase/seed/sampleSchools.ts';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { queryClient } from '../backend/queryClient';
import { escapeHtml } from '../lib/html';
import { withOwnSignature } from '../lib/letterhead';
import { validNipOrEmpty } from '../lib/nip';
import {
  DEFAULT_MASTER_KOP,
  fetchMasterKopConfig,
  headTitle,
  knownMasterKop,
  loadMasterKopConfig,
  pickPrincipal,
  resolveMasterKop,
  saveMasterKopConfig,
} from './masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from './masterKopHtml';

let school: TestBackend;
let client: Client;

// The mock is hoisted above the imports and set up before `client` has a value. The getter looks
// it up at each access, so assigning `client` in a test switches the user for the code under test.
vi.mock('../backend/client', () => ({
  get supabase() {
    return client;
  },
}));

/**
 * Stands in for the device's storage. A Map keeps the order of insertion, on which the check of
 * the stored keys relies.
 */
const store = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => store.get(key) ?? null,
  setItem: (key: string, value: string) => void store.set(key, value),
});
vi.stubGlobal('location', { origin: 'https://sekolah.test' });
// Keeps errors logged during the provoked failures out of the test output.
vi.spyOn(console, 'error').mockImplementation(() => {});

// Both have to go: a letterhead left in the cache or the store could answer the next test without
// any request, and the failure tests depend on requests being made.
beforeEach(() => {
  store.clear();
  queryClient.clear();
});

/**
 * Names both a kabupaten and a kota, which differ, so that the expected 'Sleman' shows the
 * kabupaten going first.
 */
const schoolRow = {
  nama_sekolah: 'MTs Negeri 2',
  alamat: 'Jl. Melati 1',
  kabupaten: 'Sleman',
  kota: 'Yogyakarta',
  app_logo: 'https://a.test/logo.png',
};
const principal = {
  nama: 'Siti, M.Pd.',
  nip_nik: '19700101 199512 2 001',
  ttd_url: 'data:image/png;base64,AA',
};

describe('the letterhead in force', () => {
  test('without a stored one comes from the school and its principal', () => {
    expect(resolveMasterKop(null, schoolRow, principal)).toEqual({
      ...DEFAULT_MASTER_KOP,
      namaSekolah: 'MTs Negeri 2',
      alamatSekolah: 'Jl. Melati 1',
      kota: 'Sleman',
      kopUrl2: 'https://a.test/logo.png',
      namaKepsek: 'Siti, M.Pd.',
      nipKepsek: '19700101 199512 2 001',
      ttdKepsekUrl: 'data:image/png;base64,AA',
      sebutanKepala: 'Kepala Madrasah',
    });
  });

  // An address that is nothing but a city counts as one. From a longer address the part with
  // 'Kab.' is taken and the postcode cut off: 'Kab. Bogor 16111' gives 'Kab. Bogor'. A 'Kec.' or a
  // bare street gives an empty string, not a guess.
  test.each([
    ['Bandung', 'Bandung'],
    ['Jl. Merdeka 1, Kab. Bogor 16111', 'Kab. Bogor'],
    ['Jl. Merdeka 1, Kec. Ciawi', ''],
    ['Jl. Anggrek 3', ''],
  ])('a school that has named no city lies in that of its address "%s": "%s"', (alamat, kota) => {
    expect(resolveMasterKop(null, { alamat }, undefined).kota).toBe(kota);
  });

  // Each row holds a name, what is stored and what must come out. An empty string is a decision of
  // the school and is kept for texts and logos, though the school row could fill them; a principal
  // of blanks is filled nevertheless.
  test.each([
    ['an emptied text stays empty', { namaSekolah: '', kota: '' }, { namaSekolah: '', kota: '' }],
    ['a removed logo stays away', { kopUrl2: '' }, { kopUrl2: '' }],
    ['a principal of blanks is filled', { namaKepsek: '  ' }, { namaKepsek: 'Siti, M.Pd.' }],
    ['a stored title wins', { sebutanKepala: 'Direktur' }, { sebutanKepala: 'Direktur' }],
    ['a banner without image is none', { mode: 'banner', bannerUrl: '' }, { mode: 'builder' }],
    ['unusable scales count as 1', { ttdScale: -2, stempelScale: 'besar' }, { ttdScale: 1, stempelScale: 1 }],
    ['other keys are dropped', { rahasia: 1 }, {}],
  ])('%s', (_, stored, expected) => {
    const kop = resolveMasterKop(stored, schoolRow, principal);
    expect(kop).toMatchObject(expected);
    // toMatchObject ignores surplus keys, so this comparison is what proves that 'rahasia' was
    // dropped.
    expect(Object.keys(kop).sort()).toEqual(Object.keys(DEFAULT_MASTER_KOP).sort());
  });

  // Only the academic titles differ between 'Siti, M.Pd.' and 'Dr. Siti, M.Pd.', so the signature
  // stays. 'Budi, S.Pd.' is someone else, and the signature must go.
  test('a new principal does not sign with the hand of the one before', () => {
    const before = resolveMasterKop(null, schoolRow, principal);
    const renamed = (namaKepsek: string) => withOwnSignature({ ...before, namaKepsek }, before).ttdKepsekUrl;
    expect(renamed('Dr. Siti, M.Pd.')).toBe(principal.ttd_url);
    expect(renamed('Budi, S.Pd.')).toBe('');
  });

  // The short forms count only as whole words, anywhere in the name: 'MA', 'MI', 'MAN' and 'MIS'
  // make a madrasah, while 'Mimika', "Ma'arif" and 'Mas' merely begin with the same letters. An
  // empty name gets the school title.
  test.each([
    ['SMA Negeri 1 Mimika', 'Kepala Sekolah'],
    ['MA Al-Hikmah', 'Kepala Madrasah'],
    ['Yayasan MI Nurul Huda', 'Kepala Madrasah'],
    ['MAN 2 Sleman', 'Kepala Madrasah'],
    ['MIS Al-Falah', 'Kepala Madrasah'],
    ["SD Ma'arif", 'Kepala Sekolah'],
    ['SMP Mas Mansyur', 'Kepala Sekolah'],
    ['', 'Kepala Sekolah'],
  ])('the head of "%s" is called %s', (name, title) => expect(headTitle(name)).toBe(title));

  // A status of null counts as present and only false as former, so 'Kini' beats 'Lama' although
  // it comes later in the list. Capitals in the position make no difference.
  test('the principal comes before deputies and other heads, the present one before the former', () => {
    const staff = [
      { nama: 'Wakil', jabatan_struktural: 'Wakil Kepala Sekolah' },
      { nama: 'Lama', jabatan_struktural: 'Kepala Sekolah', status_aktif: false },
      { nama: 'Kini', jabatan_struktural: 'KEPALA MADRASAH', status_aktif: null },
    ];
    expect(pickPrincipal(staff)?.nama).toBe('Kini');
    // With nobody better in the list, a deputy is still returned.
    expect(pickPrincipal(staff.slice(0, 1))?.nama).toBe('Wakil');
    const kindergarten = ['Kepala Tata Usaha', 'Kepala TK Melati'].map(jabatan_struktural => ({
      jabatan_struktural,
    }));
    // The head of a kindergarten is chosen over the head of administration. toBe asks for the very
    // object from the list, not a copy.
    expect(pickPrincipal(kindergarten)).toBe(kindergarten[1]);
    expect(pickPrincipal([])).toBeUndefined();
  });

  // An accepted number comes back exactly as written, separators included; a refused one gives an
  // empty string. The third row differs from the first only in having 13 where that has 01. The
  // fourth has 16 digits in place of 18, and letters in front are refused as well.
  test.each([
    ['197001011995122001', true],
    ['1970 0101-1995.21 1 001', true],
    ['197013011995122001', false],
    ['3404011234560001', false],
    ['NIP 197001011995122001', false],
    ['-', false],
    [null, false],
  ])('%s as a civil-servant number: %s', (value, valid) => {
    expect(validNipOrEmpty(value)).toBe(valid ? value : '');
  });
});

describe('reading and saving', () => {
  const TODAY = '2026-11-10';
  const SCHOOL = 'SMA_NUSANTARA';

  beforeAll(async () => {
    school = await startTestBackend({
      prepare: {
        key: `small-${TODAY}`,
        // The seed gets a fixed day, so the sample data doesn't shift with the date of the run.
        run: pg => seedSampleSchools(pg, { today: TODAY, size: 'small' }),
      },
    });
  });
  afterAll(() => school.close());

  // Reads the settings straight from the database, past the code under test, so that neither the
  // cache nor the device's copy can hide what was really stored.
  const settingsOf = async () => {
    const sql = 'select pengaturan_akademik as keys from config where id_sekolah = $1';
    const { rows } = await school.db.pg.query<{ keys: Record<string, unknown> }>(sql, [SCHOOL]);
    return rows[0]!.keys;
  };

  test('the principal stores it for everybody and leaves the other settings alone; a teacher cannot', async () => {
    const before = await settingsOf();
    client = await school.as('kepsek');
    const shown = await loadMasterKopConfig(SCHOOL);
    // One text with quotation marks and one emptied logo: the first checks that quotes survive the
    // way to the database and back, the second that an empty value is stored and not skipped.
    const change = { baris1: 'Yayasan "Baru"', kopUrl2: '' };
    const kop = { ...shown, ...change };
    await saveMasterKopConfig(SCHOOL, kop, shown);
    // The change is expected under both keys of the settings, so a save that updates only one of
    // them fails.
    const both = { kop_rapor: change, master_kop: change };
    const changed = await settingsOf();
    expect(changed).toMatchObject(both);
    // Laying the expected keys over both sides cancels them out and leaves the other settings to
    // compare. One that the save had lost or altered would show up here.
    expect({ ...changed, ...both }).toEqual({ ...before, ...both });

    client = await school.as('guru');
    expect(await fetchMasterKopConfig(SCHOOL)).toEqual(kop);
    // The rejection alone isn't enough: the next line checks that the device didn't keep 'Milik
    // guru', and the last one that the database didn't either.
    await expect(saveMasterKopConfig(SCHOOL, { ...kop, baris1: 'Milik guru' }, kop)).rejects.toBeTruthy();
    expect(JSON.parse(store.get('master_kop_active')!)).toEqual(kop);
    // An update that matches no row is no error in SQL, so a save for an unknown school has to be
    // turned into a failure explicitly.
    await expect(saveMasterKopConfig('TIDAK_ADA', kop, shown)).rejects.toBeTruthy();
    expect(await settingsOf()).toEqual(changed);
  });

  // The two readers differ on purpose: documents may print from an older copy, but an editor
  // filled from one would write old values back.
  test('without a connection documents get the letterhead last seen on the device, and the editor nothing', async () => {
    client = await school.as('guru');
    const seen = await fetchMasterKopConfig(SCHOOL);
    expect(seen.namaSekolah).not.toBe('');

    vi.spyOn(school.backend, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
    expect(await fetchMasterKopConfig(SCHOOL)).toEqual(seen);
    // The store holds a copy under 'master_kop_active' by now, but it belongs to another school
    // and must not be handed out for 'LAIN'.
    await expect(fetchMasterKopConfig('LAIN')).rejects.toBeTruthy();
    // The failed read for 'LAIN' must leave no entry. The list is in the order of writing, so it
    // also fixes which key is written first.
    expect([...store.keys()]).toEqual([`master_kop_${SCHOOL}`, 'master_kop_active']);
    await expect(loadMasterKopConfig(SCHOOL)).rejects.toBeTruthy();
    // The backend is shared by the whole group, so without this the following tests would have no
    // connection.
    vi.mocked(school.backend.fetch).mockRestore();
  });

  // A letterhead is put together from three tables. If the failure of one were taken for an empty
  // answer, defaults would replace real values, and the device would go on serving them.
  test.each(['config', 'sekolah', 'pegawai'])(
    'half a letterhead, read while the request for %s failed, is neither used nor kept',
    async table => {
      const answer = school.backend.fetch;
      // Fails only the requests for one table and passes the others on, so that the remaining
      // parts do arrive.
      school.backend.fetch = async request =>
        request.url.includes(`/rest/v1/${table}`)
          ? Promise.reject(new TypeError('Failed to fetch'))
          : answer(request);
      await expect(fetchMasterKopConfig(SCHOOL)).rejects.toThrow('Failed to fetch');
      school.backend.fetch = answer;
      expect(store.size).toBe(0);
    },
  );

  // Writing to the device throws here, so what knownMasterKop returns can't come from a stored
  // copy and must be held in memory.
  test('what was read is used where the device has no room to keep it', async () => {
    vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    const kop = await fetchMasterKopConfig(SCHOOL);
    expect(knownMasterKop(SCHOOL)).toEqual(kop);
    vi.mocked(localStorage.setItem).mockRestore();
  });

  test('without a school nothing is read', async () => {
    expect(await fetchMasterKopConfig('')).toEqual(DEFAULT_MASTER_KOP);
    expect(store.size).toBe(0);
  });
});

describe('the printed blocks', () => {
  // The angle brackets in the name are there for the escaping test; the name 'Siti' has no number
  // beside it, on which the signature checks rely.
  const kop = { ...DEFAULT_MASTER_KOP, namaSekolah: 'SMA <1>', kopUrl2: '/logo.png', namaKepsek: 'Siti' };

  // In the title all markup is escaped. The subtitle turns a line break into <br> and lets <B> and
  // &bull; through as written, while the img tag comes out as text.
  test('texts are escaped; a subtitle keeps breaks and emphasis only', () => {
    const html = generateMasterKopHtml(kop, {
      title: '<i>A</i>',
      subtitle: 'x\n<B>y</B> &bull; <img src=x>',
    });
    expect(html).toContain('SMA &lt;1&gt;');
    expect(html).toContain('&lt;i&gt;A&lt;/i&gt;');
    expect(html).toContain('x<br><B>y</B> &bull; &lt;img src=x&gt;');
  });

  // Quotation marks are removed from a data URL, so it can't end the src attribute early.
  // Addresses of other kinds, such as 'data:text/html,x', print no image at all. kopUrl2 is
  // emptied so that a leftover second logo can't satisfy or spoil the checks.
  test.each([
    ['/logo.png', 'https://sekolah.test/logo.png'],
    ['data:image/png;base64,AA"onerror="x', 'data:image/png;base64,AAonerror=x'],
    ['javascript:alert(1)', null],
    ['data:text/html,x', null],
  ])('an image from %s', (kopUrl, source) => {
    const html = generateMasterKopHtml({ ...kop, kopUrl2: '', kopUrl });
    if (source) expect(html).toContain(`<img src="${source}" alt="Logo 1"`);
    else expect(html).not.toContain('<img');
  });

  // The cast lets the unknown value 'bergelombang' past the type; it falls back to the double
  // rule. The border is dropped by 'none' or by an explicit false, not by leaving the option out.
  test.each([
    ['double', undefined, '3.5px double'],
    ['single', undefined, '2px solid'],
    ['bergelombang', undefined, '3.5px double'],
    ['none', undefined, null],
    ['double', false, null],
  ])('rule "%s" with border %s', (garisPembatas, border, rule) => {
    const html = generateMasterKopHtml({ ...kop, garisPembatas: garisPembatas as 'none' }, { border });
    if (rule) expect(html).toContain(`border-bottom:${rule}`);
    else expect(html).not.toContain('border-bottom');
  });

  // Two signers come first, then variations of the right-hand one, then a single signer.
  test('signatures: who signs, with which title, place and number', () => {
    const two = generateMasterSignatureHtml(
      { ...kop, kota: 'Sleman' },
      { nama: 'Budi' },
      { tanggal: '7 Maret 2026' },
    );
    expect(two).toContain('Mengetahui,<br>Kepala Sekolah');
    expect(two).toContain('Sleman, 7 Maret 2026<br>Petugas');
    // Neither signer has a number, so both sides print a dotted line of 47 points to write on.
    expect(two.match(/NIP\. \.{47}</g)).toHaveLength(2);

    const titled = generateMasterSignatureHtml(
      kop,
      {},
      { rightTitle: 'Guru\nKelas', tanggal: 'X', hidePetugasNip: true },
    );
    expect(titled).toContain('>Guru<br>Kelas<');
    // A title given for the right side takes the place of the line with place and date, so the 'X'
    // must not appear.
    expect(titled).not.toContain('X<br>');
    expect(titled.match(/NIP/g)).toHaveLength(1);

    const one = generateMasterSignatureHtml(kop, { jabatan: 'Kepala <TU>' }, { single: true, tanggal: 'X' });
    expect(one).toContain(`X<br>${escapeHtml('Kepala <TU>')}`);
    expect(one).toContain('>Siti<');
    // The signer's name falls back to the principal's, but with no number known a single signature
    // has no NIP line, unlike the dotted one above.
    expect(one).not.toContain('NIP');

    const numbered = { ...kop, nipKepsek: '197001011995122001' };
    // Without a name the principal signs, and the stored number belongs beneath. Once 'Budi'
    // signs, printing it would give him someone else's number.
    const single = (nama?: string) => generateMasterSignatureHtml(numbered, { nama }, { single: true });
    expect(single()).toContain('NIP. 197001011995122001');
    expect(single('Budi')).not.toContain('NIP');
  });
});
