// @vitest-environment happy-dom
import fc from 'fast-check';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { slashDate } from '../src/core/lib/dates';
import type { SessionUser } from '../src/core/session/sessionRecord';
import type { HomeworkSignOff } from '../src/timetable/penugasan/queries';
import type { HomeworkTask } from '../src/timetable/shared/homework';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/**
 * The mock factories below are hoisted above the imports, so what they share must be hoisted with
 * them. `entries` plays the phone's storage and outlives every reopened page; `client` stays null
 * until `openPage` sets it.
 */
const device = vi.hoisted(() => ({
  entries: new Map<string, unknown>(),
  client: null as unknown,
}));

// `supabase` is a getter, so the client is looked up at each use. A plain property would keep the
// null that `device.client` holds when the factory runs.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return device.client;
  },
  // The same user id as the mocked `getUser` in `beforeAll` gives, so both ways of asking name one
  // user.
  storedSession: () => ({ user: { id: 'phone' } }),
}));
vi.mock('@/core/backend/functions', () => ({
  callFunction: async () => ({}),
  notifyParents: async () => {},
}));
// Values are cloned on the way in and out, as real storage would copy them: a page that alters an
// object it has read changes nothing stored. `changeEntry` reads, changes and writes without an
// await in between, so two changes can't interleave.
vi.mock('../src/core/offline/deviceStore', () => ({
  readEntry: async (key: string) => structuredClone(device.entries.get(key)),
  changeEntry: async (key: string, change: (stored: unknown) => unknown) =>
    void device.entries.set(key, structuredClone(change(structuredClone(device.entries.get(key))))),
}));

/**
 * What becomes of a write. 'lost request' never reaches the school, while 'lost answer' is carried
 * out although the page hears a failure. The two 'killed' kinds differ in the same way, but their
 * page hears nothing at all. 'offline' is announced through `navigator.onLine`.
 */
type Line = 'good' | 'offline' | 'lost request' | 'lost answer' | 'killed before' | 'killed after';

let school: TestBackend;
let phone: Client;
let desk: Client;
let line: Line = 'good';
const online = vi.spyOn(navigator, 'onLine', 'get');

/**
 * Stands for the answer to a page that is gone: awaiting it neither resolves nor throws, so no
 * error handling of the old page runs.
 */
const never = new Promise<never>(() => {});
/** The moments of two steps differ, also where a clock only counts milliseconds. */
const pause = (ms = 3) => new Promise(resolve => setTimeout(resolve, ms));

beforeAll(async () => {
  school = await startTestBackend();
  // The two pupils are those in `NUMBERS`, and the year and semester equal `period` below; the
  // rows that the tests save refer to both.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil');
    insert into akun (username, id_sekolah, nama, role) values ('guru', 'A', 'Sari', 'guru'), ('tu', 'A', 'Tini', 'admin_akademik');
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '1', 'Adi', 'X-1'), ('A', '2', 'Budi', 'X-1')`);
  phone = await school.as('guru');
  desk = await school.as('tu');
  const { data } = await phone.auth.getSession();
  vi.spyOn(phone.auth, 'getUser').mockResolvedValue({
    data: { user: { ...data.session!.user, id: 'phone' } },
    error: null,
  });
  // The original is kept before it is replaced, because the new function hands requests on to it.
  const answer = school.backend.fetch;
  school.backend.fetch = async request => {
    // Reads get through on every line; only writes meet the chosen fate.
    if (request.method === 'GET' || line === 'good') return answer(request);
    if (line === 'killed before') return never;
    if (line === 'lost request') throw new TypeError('Failed to fetch');
    // From here on the school has carried out the write, and only the answer can still be lost.
    // `line` is read again afterwards, so it has to keep its value until the write is done.
    await answer(request);
    if (line === 'killed after') return never;
    throw new TypeError('Failed to fetch');
  };
});
afterAll(() => school.close());

/** What a page listens to ends with it. */
let listeners: Parameters<typeof window.removeEventListener>[] = [];
/**
 * Bound before the spy is installed; calling `window.addEventListener` inside the spy would call
 * the spy again.
 */
const listen = window.addEventListener.bind(window);
vi.spyOn(window, 'addEventListener').mockImplementation((...listener: Parameters<typeof listen>) => {
  listeners.push(listener as never);
  listen(...listener);
});

/** The application's code as a page has it that has just been opened. */
async function openPage() {
  // Without this, pages closed earlier would still react to events on `window` and work on the
  // same storage as the new one. The recorded arguments are passed back unchanged, since a
  // listener is only removed for the same type, function and capture option.
  for (const listener of listeners) window.removeEventListener(...listener);
  listeners = [];
  // Drops all module state, so the imports below evaluate the application afresh, and what the new
  // page knows of earlier presses comes from the storage and the school.
  vi.resetModules();
  device.client = phone;
  const [lessons, scores, queue] = await Promise.all([
    import('../src/lessons/presensi/mutations'),
    import('../src/grades/shared/gradeRows'),
    import('../src/core/offline/flush'),
  ]);
  return { ...lessons, ...scores, ...queue };
}
type Page = Awaited<ReturnType<typeof openPage>>;

const period = { tahun_ajaran: '2026/2027', semester: 'Ganjil' };
const place = { id_sekolah: 'A', kelas: 'X-1', mapel: 'IPA', ...period };
const NUMBERS = ['1', '2'];

/** Two kinds of marks: a lesson is one record that is saved once, scores are many that are saved again and again. */
const KINDS = {
  absensi: {
    column: 'status',
    values: ['Hadir', 'Sakit', 'Alpha'] as const,
    // Sends the marks of the whole class, whichever was pressed. Every call makes new ids from the
    // time, the position and a random number, so pressing again for the same lesson brings other
    // ids than before.
    save: (page: Page, marks: ReadonlyMap<string, string>) =>
      page.savePresensiRows(
        [...marks].map(([nis, status], at) => ({
          ...place,
          id: `ABS_${nis}_${Date.now()}_${at}_${Math.floor(Math.random() * 9999)}`,
          nis,
          nama: nis,
          tanggal: slashDate(new Date()),
          jam: '07.00',
          status: status as 'Hadir',
        })),
      ),
  },
  nilai: {
    column: 'skor',
    values: ['70', '80', '95'],
    // Sends just the pupil whose score was pressed, and no id.
    save: (page: Page, marks: ReadonlyMap<string, string>, changed: string) =>
      page.saveGradeRows([
        {
          ...place,
          nis: changed,
          nama: changed,
          jenis: 'UH 1',
          skor: Number(marks.get(changed)),
          tanggal: '1/8/2026',
          nama_guru: 'Sari',
        },
      ]),
  },
} as const;

/**
 * One thing that happened to one pupil's mark, kept in order of time. A `value` of null is a
 * deletion.
 */
interface Event {
  nis: string;
  value: string | null;
  /** Its user was told that it is safe, or couldn't hear otherwise. */
  isSure: boolean;
}

/**
 * `value` is an index into the three `values` of the kind under test: 2 means 'Alpha' for absensi
 * and '95' for nilai.
 */
const step = fc.oneof(
  fc.record({
    what: fc.constant('save' as const),
    nis: fc.constantFrom(...NUMBERS),
    value: fc.nat(2),
    line: fc.constantFrom<Line>(
      'good',
      'offline',
      'lost request',
      'lost answer',
      'killed before',
      'killed after',
    ),
  }),
  fc.record({
    what: fc.constant('correct elsewhere' as const),
    nis: fc.constantFrom(...NUMBERS),
    value: fc.nat(2),
  }),
  fc.record({ what: fc.constant('delete elsewhere' as const), nis: fc.constantFrom(...NUMBERS) }),
  fc.record({
    what: fc.constant('send the queue' as const),
    line: fc.constantFrom<Line>('good', 'lost answer'),
  }),
);

/**
 * Flushes at once instead of waiting for the next retry: the waiting time is cleared in the stored
 * items themselves. Items with five or more retries are left as they are. The phone is put online
 * first, as an earlier step may have left it offline.
 */
async function send(page: Page) {
  online.mockReturnValue(true);
  const items = device.entries.get('TaviNelo_GlobalOfflineQueue') as {
    retryCount: number;
    nextRetryTimestamp: number;
  }[];
  for (const item of items ?? []) if (item.retryCount < 5) item.nextRetryTimestamp = 0;
  await page.flushOfflineQueue();
}

test.each(['absensi', 'nilai'] as const)(
  '%s: what was pressed arrives, and never replaces what was changed later',
  async table => {
    const { column, values, save } = KINDS[table];
    // Reads the table directly, with the mark as text, so that scores compare equal to the strings
    // in `values`.
    const stored = async () => {
      const sql = `select nis, id, ${column}::text as value from ${table} order by nis`;
      return (await school.db.pg.query<{ nis: string; id: string; value: string }>(sql)).rows;
    };
    // Runs 40 random sequences by default, from the fixed seed 1, so a failure comes back on the
    // next run; `RUNS` and `SEED` in the environment change that. A failing sequence is then
    // shrunk to a shorter one.
    await fc.assert(
      fc.asyncProperty(fc.array(step, { minLength: 1, maxLength: 9 }), async steps => {
        // All sequences share one database and one storage, so each has to begin by emptying both;
        // the page is opened only after that.
        await school.db.pg.exec('delete from absensi; delete from nilai; delete from layanan.terhapus');
        device.entries.clear();
        let page = await openPage();
        // A lesson starts with everybody present, because it is saved for the whole class. Scores
        // start with none and are added as they are pressed.
        const marks = new Map<string, string>(
          table === 'absensi' ? NUMBERS.map(nis => [nis, values[0]]) : [],
        );
        let events: Event[] = [];
        for (const each of steps) {
          await pause();
          // The fate of the previous step must not reach a correction or deletion made elsewhere.
          line = 'good';
          if (each.what === 'send the queue') {
            line = each.line;
            await send(page);
          } else if (each.what === 'delete elsewhere') {
            // The returned ids show whether a row was there. Deleting nothing is no event;
            // otherwise a missing mark would count as wanted although nobody removed one.
            const { data } = await desk.from(table).delete().eq('nis', each.nis).select('id');
            if (data?.length) events.push({ nis: each.nis, value: null, isSure: true });
          } else if (each.what === 'correct elsewhere') {
            // Only a row with another value is updated, so an event is noted only where the mark
            // really changed.
            const value = values[each.value]!;
            const change = { [column]: value } as never;
            const shown = desk
              .from(table)
              .update(change)
              .eq('nis', each.nis)
              .neq(column as 'id', value);
            const { data } = await shown.select('id');
            if (data?.length) events.push({ nis: each.nis, value, isSure: true });
          } else {
            const queue = (device.entries.get('TaviNelo_GlobalOfflineQueue') ?? []) as object[];
            // A lesson that the school has is only corrected in the recap.
            if (table === 'absensi' && queue.length === 0 && (await stored()).length > 0) continue;
            line = each.line;
            online.mockReturnValue(line !== 'offline');
            // With nothing queued and nothing stored, this press saves the lesson for the first
            // time, and the marks of both pupils are news. Both flags are worked out before
            // `marks` and the queue change.
            const isFirst = table === 'absensi' && queue.length === 0;
            const isChanged = marks.get(each.nis) !== values[each.value];
            marks.set(each.nis, values[each.value]!);
            // The events of this press. If the first press sets pupil 1 to 'Sakit', it yields
            // 'Sakit' for 1 and 'Hadir' for 2; a later 'Alpha' for 2, while the lesson is queued,
            // yields only that. Pressing the same value again counts for scores alone.
            const own = (isSure: boolean): Event[] =>
              [...marks]
                .filter(([nis]) => isFirst || (nis === each.nis && (isChanged || table === 'nilai')))
                .map(([nis, value]) => ({ nis, value, isSure }));
            const saving = save(page, marks, each.nis);
            // The promise of a killed page may never settle, so it isn't awaited. The page gets 60
            // ms to store and send what it can, and then a new one takes its place.
            if (line.startsWith('killed')) {
              saving.catch(() => undefined);
              await pause(60);
              events.push(...own(true));
              page = await openPage();
            } else {
              // A failure that the user was told of leaves the mark unsure: it may have arrived or
              // not. An answer that the lesson is already stored adds no event at all. The touch
              // afterwards reaches whatever the open page listens for on `window`.
              await saving.then(
                () => events.push(...own(true)),
                error => {
                  // The lesson is there already, and its user has read so.
                  if (!String(error).includes('sudah tersimpan')) events.push(...own(false));
                  window.dispatchEvent(new Event('pointerdown'));
                },
              );
            }
          }
        }
        line = 'good';
        page = await openPage();
        for (let attempt = 0; attempt < 3; attempt++) await send(page);
        // An item still at five retries or more makes every event unsure, so any value that
        // occurred, or none, is accepted for this sequence.
        const queue = (device.entries.get('TaviNelo_GlobalOfflineQueue') ?? []) as { retryCount: number }[];
        // A lesson that others have saved first is shown to its user, and waits for him.
        if (queue.some(({ retryCount }) => retryCount >= 5))
          events = events.map(event => ({ ...event, isSure: false }));
        const now = new Map((await stored()).map(({ nis, value }) => [nis, value]));
        for (const nis of NUMBERS) {
          const own = events.filter(event => event.nis === nis);
          const last = own.findLastIndex(({ isSure }) => isSure);
          // Allowed are the last sure value and whatever came after it. After 70 (sure) and 80
          // (unsure) both may be stored; once 95 follows as sure, only 95 may. With no sure event,
          // `last` is -1: every value counts, and so does having no row.
          const allowed = [
            ...(last < 0 ? [null] : []),
            ...own.slice(Math.max(last, 0)).map(({ value }) => value),
          ];
          expect(allowed, `${nis}: ${JSON.stringify(events)}`).toContain(now.get(nis) ?? null);
        }
      }),
      { numRuns: Number(process.env.RUNS ?? 40), seed: Number(process.env.SEED ?? 1), endOnFailure: false },
    );
  },
);

const guru = { ...place, username: 'guru', nama: 'Sari', role: 'guru' } as unknown as SessionUser;
/**
 * Fixed, so that pressing a form twice sends the same id, as one form that stays open does.
 */
const ID = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a11';
const queued = () => device.entries.get('TaviNelo_GlobalOfflineQueue') as { retryCount: number }[];

/** Presses a form's button on a line of this kind. Killed pages hear nothing more, and nobody has read what went wrong. */
async function press(on: Line, save: () => Promise<unknown>) {
  line = on;
  online.mockReturnValue(true);
  // Failures are swallowed here, because the tests judge by the queue and the database. A save on
  // a killed line may never settle, hence the fixed wait instead of awaiting it.
  const saving = save().catch(() => undefined);
  await (on.startsWith('killed') ? pause(100) : saving);
  line = 'good';
}

// `since` serves twice: as the assignment of an update and as the condition that checks whether it
// still holds. `save` first imports the modules of the page just opened and returns the press
// itself, so the import doesn't count towards the time a killed page has.
test.each<
  [table: string, column: string, since: string, save: (word: string) => Promise<() => Promise<unknown>>]
>([
  [
    'izin_siswa',
    'alasan',
    "status = 'Belum Kembali'",
    async reason => {
      const { savePermits } = await import('../src/duty-desk/piket/mutations');
      const { permitRows } = await import('../src/duty-desk/piket/permitForm');
      const students = [{ nis: '1', nama: 'Adi', kelas: 'X-1' }];
      const form = { students, category: 'Meninggalkan Kelas', kind: 'sementara', reason } as const;
      // The time is taken when the button is pressed, so 'dua' is later than 'satu' although both
      // carry the same id.
      return () => savePermits(permitRows(guru, { ...form, students }, () => ({ id: ID, at: new Date() })));
    },
  ],
  [
    'catatan_guru',
    'teks',
    "kelas = 'X-1'",
    async teks => {
      const { addReminder } = await import('../src/timetable/jadwal/mutations');
      return () => addReminder({ id_sekolah: 'A', ...period }, 'guru', { id: ID, kelas: 'X-1', teks });
    },
  ],
  [
    'tugas_pr',
    'judul',
    "kelas_id = 'X-1'",
    async judul => {
      const { publishHomework } = await import('../src/timetable/penugasan/mutations');
      return () => publishHomework(ID, { id_sekolah: 'A', guru_nama: 'Sari', kelas_id: 'X-1', judul });
    },
  ],
])(
  '%s: the last word of a form arrives once, and undoes nothing that was done since',
  async (table, column, since, save) => {
    device.entries.clear();
    await openPage();
    // 'satu' reaches the school, but the page hears a failure. The same form then sends 'dua',
    // which also arrives, and the page is gone before it can learn so.
    await press('lost answer', await save('satu'));
    window.dispatchEvent(new Event('pointerdown'));
    await pause(20);
    await press('killed after', await save('dua'));
    // Somebody works on the record after both words have arrived. What the next page still sends
    // from the queue must leave this as it is.
    await school.db.pg.exec(`update ${table} set ${since}`);
    await send(await openPage());
    expect(queued()).toEqual([]);
    const { rows } = await school.db.pg.query(`select ${column} as word, ${since} as "isLeft" from ${table}`);
    // One row shows that the two presses made one record, and `isLeft` that the late sending
    // didn't undo the update.
    expect(rows).toEqual([{ word: 'dua', isLeft: true }]);
  },
);

test('a late permit whose page was closed while it was sent is in the conduct book, too', async () => {
  device.entries.clear();
  // The test before has left a permit with the same `ID`.
  await school.db.pg.exec('delete from izin_siswa');
  await openPage();
  const { savePermits } = await import('../src/duty-desk/piket/mutations');
  const { conductRows, permitRows } = await import('../src/duty-desk/piket/permitForm');
  const students = [{ nis: '1', nama: 'Adi', kelas: 'X-1' }];
  const form = { students, category: 'Masuk Kelas', kind: 'sementara', reason: 'Macet' } as const;
  const entry = { id: ID, at: new Date() };
  // Permit and conduct entry are built from one `entry`, so they share id and time; the join below
  // finds them by id and pupil.
  const rows = [permitRows(guru, form, () => entry), conductRows(guru, form, () => entry)] as const;
  await press('killed before', () => savePermits(...rows));
  const page = await openPage();
  // The second flush sends what the first may leave in the queue, and the single row expected
  // below shows that nothing is booked twice.
  await send(page);
  await send(page);
  expect(queued()).toEqual([]);
  const { rows: booked } = await school.db.pg.query(
    'select pelanggaran.nis from pelanggaran join izin_siswa using (id, nis)',
  );
  expect(booked).toEqual([{ nis: '1' }]);
});

test('what a colleague has changed is replaced neither without an answer to the question nor after a refusal', async () => {
  device.entries.clear();
  // The changed first characters keep this id apart from the homework that an earlier test
  // published under `ID`. The sign-off rows aren't inserted here: the test relies on their being
  // there once the homework is.
  await school.db.pg.exec(`
    insert into tugas_pr (id_sekolah, id, kelas_id, judul) values ('A', '${ID.replace('0c', '1c')}', 'X-1', 'PR');
    update tugas_konfirmasi_ortu set catatan_guru = 'rekan', status_guru = 'revisi'`);
  const { rows } = await school.db.pg.query<HomeworkSignOff>(
    "select * from tugas_konfirmasi_ortu where siswa_nis = '1' limit 1",
  );
  // What the teacher's screen still shows: the sign-off as it was before the colleague wrote
  // 'rekan' and 'revisi'.
  const shown = { ...rows[0]!, catatan_guru: '', status_guru: 'belum_diperiksa' };
  const task = { id: shown.tugas_id, id_sekolah: 'A' } as HomeworkTask;
  for (const check of [
    { catatan: 'saya', filledFrom: { catatan_guru: '' } },
    { status: 'lengkap' as const },
  ]) {
    await openPage();
    const { saveVerifikasi } = await import('../src/timetable/penugasan/mutations');
    // The question stays on screen until the page is closed.
    void press('good', () => saveVerifikasi(task, shown, check));
    // `press` is not awaited, since it stays pending as long as the question does. The next
    // `openPage` then closes the page with the question unanswered.
    await pause(100);
  }
  await send(await openPage());
  // Both checks are kept, but at the count from which `send` no longer clears their waiting time,
  // and the colleague's values stay in the table.
  expect(queued().map(({ retryCount }) => retryCount)).toEqual([5, 5]);
  const now = await school.db.pg.query(
    `select catatan_guru, status_guru from tugas_konfirmasi_ortu where id = '${shown.id}'`,
  );
  expect(now.rows).toEqual([{ catatan_guru: 'rekan', status_guru: 'revisi' }]);
});
