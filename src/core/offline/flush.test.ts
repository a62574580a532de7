import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type GradeEntry, saveGradeRows } from '@/grades/shared/gradeRows';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { learnServerClock } from '../backend/clock';
import { queryClient } from '../backend/queryClient';
import { entries } from './__mocks__/deviceStore';
import { flushOfflineQueue } from './flush';
import { writeByNaturalKey } from './naturalKeyWriter';
import { enqueueOfflineWrite, sendAgain } from './queue';
import { changeQueue, type OfflineQueueItem, useOfflineQueue } from './queueStore';

/**
 * `vi.mock` calls are lifted above the imports, so whatever their factories use has to be created
 * by `vi.hoisted`; an ordinary constant would not be initialised yet.
 */
const device = vi.hoisted(() => ({
  client: null as unknown,
  userId: '',
}));

vi.mock('../backend/client', () => ({
  storedSession: () => ({ user: { id: device.userId } }),
  // A getter, so that each use of `supabase` meets the client of whoever is signed in by then. A
  // plain property would keep the null from the moment the factory ran.
  get supabase() {
    return device.client;
  },
}));
const { notifyParents } = vi.hoisted(() => ({ notifyParents: vi.fn() }));
vi.mock('../backend/functions', () => ({ notifyParents }));
vi.mock('../app/stores', () => ({
  useOfflineStore: { getState: () => ({ setQueueCount: () => undefined }) },
}));
vi.mock('./deviceStore');

/**
 * Has no `locks`, so `inOneTab` runs the flush directly here, without asking for a lock.
 */
const online = { onLine: true };
vi.stubGlobal('navigator', online);
// A write that is queued with a connection is sent by a timer: on a busy machine that came in between the steps of a test.
vi.useFakeTimers({ toFake: ['setTimeout'] });

let school: TestBackend;
const clients: Record<string, Client> = {};
/**
 * Method and last part of the path, such as 'POST nilai'. `fault.on` is compared with the same
 * form.
 */
let requests: string[] = [];
/** Loses the answer of the next matching request after the backend has carried it out, or the request itself. */
let fault: { on: string; lose: 'answer' | 'request' } | null = null;
let isBusy = false;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMP A');
    insert into akun (username, id_sekolah, role) values ('budi', 'A', 'guru'), ('sari', 'A', 'guru');`);
  for (const name of ['budi', 'sari']) clients[name] = await school.as(name);
  const answer = school.backend.fetch;
  school.backend.fetch = async request => {
    const name = `${request.method} ${new URL(request.url).pathname.split('/').pop()}`;
    requests.push(name);
    // Only data requests are refused. If the question for the user failed too, `sendDueItems`
    // would find no owner and return before it tried an item, and no attempt would be counted.
    if (isBusy && request.url.includes('/rest/'))
      return Response.json({ message: 'Too many connections' }, { status: 503 });
    if (fault?.on !== name) return answer(request);
    const { lose } = fault;
    // Cleared before the request is lost, so that one request fails and the next attempt gets
    // through.
    fault = null;
    // Either way the sender sees the same network error. It can't tell whether its rows have been
    // stored, which is the doubt that many of these tests are about.
    if (lose === 'answer') await answer(request);
    throw new TypeError('Failed to fetch');
  };
});
afterAll(() => school.close());

/**
 * Switches both places that name the user: the client that sends, and the stored session's id.
 * Items that are queued afterwards belong to the new one.
 */
async function signIn(name: string): Promise<void> {
  device.client = clients[name];
  const { data } = await clients[name]!.auth.getSession();
  device.userId = data.session!.user.id;
}

beforeEach(async () => {
  entries.clear();
  requests = [];
  online.onLine = false;
  await signIn('budi');
});

/**
 * The items are the stored objects themselves, not copies, so a test can set a retry count or a
 * timestamp on them directly.
 */
const queue = () => [...entries.values()].flat() as OfflineQueueItem[];

async function reconnect(): Promise<void> {
  online.onLine = true;
  // The flush passes over items whose next attempt lies in the future, so each call here stands
  // for one attempt without any waiting. Items with five tries have been set aside and stay as
  // they are.
  for (const item of queue()) if (item.retryCount < 5) item.nextRetryTimestamp = 0;
  await flushOfflineQueue();
}

/**
 * Asks the database directly, past the clients, so it neither meets a `fault` nor appears in
 * `requests`.
 */
async function stored(sql: string): Promise<unknown[]> {
  return (await school.db.pg.query(sql)).rows;
}

/**
 * The prefix changes only the ids. Rolls of one class under 'ABS_1' and 'ABS_2' hold the same
 * students 0 to 2 in the same lesson, as if it had been saved twice.
 */
const roll = (kelas: string, prefix: string, count = 3) =>
  Array.from({ length: count }, (_, index) => ({
    id: `${prefix}_${index}`,
    id_sekolah: 'A',
    nis: String(index),
    kelas,
    mapel: 'IPA',
    tanggal: '05/08/2026',
    status: 'Hadir',
  }));

/**
 * An item for `changeQueue`, put into the list without `enqueueOfflineWrite`. It is due at once,
 * and its id is fixed, so a test should let one leave before it adds the next.
 */
const scanned = (payload: OfflineQueueItem['payload']): OfflineQueueItem => ({
  id: 'migrated_1',
  module: 'ibadah',
  table: 'log_sholat',
  payload,
  ownerAuthId: device.userId,
  timestamp: Date.now(),
  retryCount: 0,
  nextRetryTimestamp: 0,
});

const queueRoll = (rows: ReturnType<typeof roll>) =>
  enqueueOfflineWrite({ module: 'akademik', table: 'absensi', action: 'insert', payload: rows });

it('completes a class whose answer was lost, and holds back the class that another device saved first', async () => {
  await queueRoll(roll('VII A', 'ABS_1'));
  fault = { on: 'POST absensi', lose: 'answer' };
  await reconnect();
  expect(queue()).toMatchObject([{ retryCount: 1 }]);
  // The three rows are there since the first attempt. `insertItem` reads the lesson back, finds
  // that it says the same and counts it as written, so nothing is added.
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await stored(`select id from absensi where kelas = 'VII A' order by id`)).toHaveLength(3);

  // Its page was closed before it had heard so, and the lesson saved once more.
  await queueRoll(roll('VII A', 'ABS_2'));
  await reconnect();
  expect(queue()).toEqual([]);

  const subject = { mapel: 'Ilmu Pengetahuan Alam' };
  // The lesson must be recognised under the other subject name as well. Otherwise this roll would
  // go out as a new lesson instead of being refused for its different statuses.
  await queueRoll(roll('VII A', 'ABS_2').map(row => ({ ...row, ...subject, status: 'Sakit' })));
  await reconnect();
  expect(queue()).toMatchObject([
    { retryCount: 5, lastError: expect.stringMatching(/^DEAD_LETTER: CONFLICT:/) },
  ]);
  expect(await stored(`select id from absensi where kelas = 'VII A'`)).toHaveLength(3);
});

it('tells whoever asks during another run only once all is sent that waits by then', async () => {
  await queueRoll(roll('VII C', 'ABS_7'));
  online.onLine = true;
  const first = flushOfflineQueue();
  await queueRoll(roll('VII D', 'ABS_8'));
  // While the first run lasts, this call gets `following`, a second run after it. The first run's
  // own promise could resolve with the second class still waiting, because that run may have read
  // its list before the class was queued.
  await flushOfflineQueue();
  expect(queue()).toEqual([]);
  await first;
});

it('replaces the first save of a lesson by its correction, also when the first has arrived without an answer', async () => {
  await queueRoll(roll('IX A', 'ABS_4'));
  fault = { on: 'POST absensi', lose: 'answer' };
  await reconnect();
  online.onLine = false;
  await queueRoll(
    roll('IX A', 'ABS_5').map(row => ({ ...row, status: row.nis === '1' ? 'Sakit' : 'Hadir' })),
  );
  // The correction has taken the place of the first save. At the school the ABS_4 rows still say
  // 'Hadir' for nis 1, so the rolls differ, and yet this is no conflict: `refuseTakenLesson` is
  // also given the item's `formerIds`.
  expect(queue()).toHaveLength(1);
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await stored(`select status from absensi where kelas = 'IX A' order by nis`)).toEqual([
    { status: 'Hadir' },
    { status: 'Sakit' },
    { status: 'Hadir' },
  ]);
});

it('waits for a busy server as long as it takes', async () => {
  await queueRoll(roll('IX B', 'ABS_6'));
  isBusy = true;
  for (let attempt = 0; attempt < 7; attempt++) await reconnect();
  isBusy = false;
  // Seven refusals leave the count at 4, one short of the 5 at which an item is set aside. An
  // overloaded server therefore doesn't turn a write into one that its author has to send again by
  // hand.
  expect(queue()).toMatchObject([{ retryCount: 4, lastError: 'Too many connections' }]);
  await reconnect();
  expect(queue()).toEqual([]);
});

it('keeps a change in sight that nothing has come of, until it is sent again with success', async () => {
  const session = { id: crypto.randomUUID(), id_sekolah: 'A' };
  const write = { module: 'pengumuman', table: 'pengumuman', matchQuery: session } as const;
  await enqueueOfflineWrite({ ...write, action: 'update', payload: { judul: 'Baru' } });
  await enqueueOfflineWrite({ ...write, action: 'delete', payload: session });
  // The school has no such row. For the update that is a failure, as the change would be lost; for
  // the delete it is what was wanted, so `changeItem` lets it pass and only the update is left.
  for (let attempt = 0; attempt < 5; attempt++) await reconnect();
  const [refused] = queue();
  expect(queue()).toHaveLength(1);
  expect(refused).toMatchObject({
    retryCount: 5,
    lastError: 'DEAD_LETTER: Data yang diubah sudah dihapus dari server.',
  });
  // Without a where clause the second role goes to each account that exists by now, and they keep
  // it in the tests below.
  await school.db.pg.exec("delete from layanan.terhapus; update akun set role = 'guru, kepsek'");
  await school.db.pg.query(
    "insert into pengumuman (id, id_sekolah, judul, isi, updated_at) values ($1, 'A', 'Lama', '', '2026-01-01')",
    [session.id],
  );
  await sendAgain(refused!.id);
  expect(queue()).toEqual([]);
  expect(await stored('select judul from pengumuman')).toEqual([{ judul: 'Baru' }]);

  // The form's own request has arrived after all: the school says of its moment what its own clock does.
  await enqueueOfflineWrite({ ...write, action: 'update', payload: { judul: 'Terbaru' } });
  // The row is now dated later than the press, so an update limited to older rows finds nothing to
  // change. `changeItem` then reads the row back, leaves the moment out of the comparison, sees
  // the same `judul` and takes the item as done.
  await school.db.pg.exec(
    "update pengumuman set judul = 'Terbaru', updated_at = now() + interval '1 second'",
  );
  await reconnect();
  expect(queue()).toEqual([]);
});

it('lets screens read again once after the flush, and shows the writes as waiting until they have', async () => {
  for (const kelas of ['VIII A', 'VIII B', 'VIII C']) await queueRoll(roll(kelas, `ABS_${kelas}`));
  const waiting: number[] = [];
  // Notes how many writes the screens show at the moment of the refresh. The patience timer in
  // `sendAndRefresh` is a fake one that doesn't run out by itself, so the flush goes on only once
  // this promise resolves.
  const refresh = vi.spyOn(queryClient, 'invalidateQueries').mockImplementation(async () => {
    waiting.push(useOfflineQueue.getState().length);
  });
  await reconnect();
  refresh.mockRestore();
  // A single number means one refresh for three items. That it is 3 means the shown list was still
  // full, although the school had taken everything: `readOfflineQueue` empties it only after the
  // refresh.
  expect(waiting).toEqual([3]);
  expect(useOfflineQueue.getState()).toEqual([]);
});

it('sends an update only after the insert that it belongs to', async () => {
  const row = {
    id_jurnal: 'JRN_1',
    id_sekolah: 'A',
    username_guru: 'budi',
    kelas: 'VII A',
    materi_kegiatan: 'lama',
  };
  const matchQuery = { id_jurnal: 'JRN_1', id_sekolah: 'A' };
  await enqueueOfflineWrite({ module: 'akademik', table: 'jurnal_akademik', payload: [row] });
  await enqueueOfflineWrite({
    module: 'akademik',
    table: 'jurnal_akademik',
    action: 'update',
    payload: { materi_kegiatan: 'baru' },
    matchQuery,
  });
  fault = { on: 'POST jurnal_akademik', lose: 'request' };
  await reconnect();
  // The update has not been tried at all. Sent now, it would find no journal to change and fail,
  // so it waits behind the insert that is still on its way.
  expect(queue()).toMatchObject([{ retryCount: 1 }, { retryCount: 0 }]);
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await stored('select materi_kegiatan from jurnal_akademik')).toEqual([{ materi_kegiatan: 'baru' }]);
});

it('leaves the writes of another user of the device alone', async () => {
  await queueRoll(roll('VII B', 'ABS_3'));
  await signIn('sari');
  await reconnect();
  // No attempt was counted either: `sendDueItems` skips items of another owner before it takes
  // them.
  expect(queue()).toMatchObject([{ retryCount: 0 }]);
  expect(await stored(`select id from absensi where kelas = 'VII B'`)).toEqual([]);
  await signIn('budi');
  await reconnect();
  expect(queue()).toEqual([]);
});

it('keeps a save without an answer for its author, though another user has signed in since', async () => {
  const author = device.userId;
  online.onLine = true;
  fault = { on: 'POST nilai', lose: 'request' };
  const saving = saveGradeRows([{ id_sekolah: 'A', nis: '1', mapel: 'IPA', jenis: 'UH 2' } as GradeEntry]);
  // The session changes while the request is under way. The author has to be noted before sending;
  // read after the failure, the id would be the new user's, who would then send marks that aren't
  // theirs.
  device.userId = 'sari';
  expect(await saving).toBe('queued');
  expect(queue()).toMatchObject([{ ownerAuthId: author }]);
});

it('keeps the rolls apart that two teachers of one device have taken in the same lesson', async () => {
  await queueRoll(roll('VII C', 'ABS_8', 1));
  await signIn('sari');
  await queueRoll(roll('VII C', 'ABS_9', 1));
  // For one user the second roll would replace the first, as a correction does. The owners differ
  // here, so each keeps an item.
  expect(queue()).toMatchObject([{ payload: [{ id: 'ABS_8_0' }] }, { payload: [{ id: 'ABS_9_0' }] }]);
});

it('counts a second check-in of one day as done and keeps the first', async () => {
  const checkIn = { id_sekolah: 'A', username: 'budi', tanggal: '2026-08-05', tahun_ajaran: '2026/2027' };
  for (const [semester, status] of [
    ['Ganjil', 'Tepat'],
    ['Genap', 'Telat'],
  ]) {
    const payload = [{ ...checkIn, semester, status }];
    await enqueueOfflineWrite({ module: 'absensi', table: 'absensi_guru', action: 'insert', payload });
  }
  // The second check-in collides with the first one's row. For this table `insertItem` takes a
  // unique violation, code 23505, as done, so the item leaves the queue without changing the
  // status.
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await stored('select status from absensi_guru')).toEqual([{ status: 'Tepat' }]);
});

it('saves an evaluation twice without a second mark, a class at a time', async () => {
  const marks = (skor: number) =>
    Array.from({ length: 40 }, (_, index) => ({
      id_sekolah: 'A',
      nis: String(index),
      mapel: 'IPA',
      jenis: 'UH 1',
      tahun_ajaran: '2026/2027',
      semester: 'Ganjil',
      skor,
    }));
  await writeByNaturalKey('nilai', marks(70));
  // Two saves at the same moment. If each first looked for marks and then added what it missed,
  // both could add the same ones; the count of 40 below rules that out.
  await Promise.all([writeByNaturalKey('nilai', marks(80)), writeByNaturalKey('nilai', marks(80))]);
  // One request for each save of 40 marks, neither one per student nor a read beforehand.
  // `writeByNaturalKey` goes past the queue, so it sends although the device counts as offline.
  expect(requests).toEqual(['POST nilai', 'POST nilai', 'POST nilai']);
  expect(await stored('select count(*)::int as marks, min(skor)::int as lowest from nilai')).toEqual([
    { marks: 40, lowest: 80 },
  ]);
});

it('sends once more what may have arrived, and doubles neither a duty period nor a damage report', async () => {
  const period = { id_sekolah: 'A', tanggal: '2026-08-05', kelas: 'VII A', jam_ke: 2 };
  const report = { id: crypto.randomUUID(), id_sekolah: 'A', username_pelapor: 'budi' };
  for (const guru_inval of ['Sari', 'Tono']) {
    // The ids differ while date, class and period are the same, so the row has to be recognised by
    // these. The later entry wins and one row remains.
    const payload = [{ ...period, id: crypto.randomUUID(), guru_inval }];
    await enqueueOfflineWrite({ module: 'piket', table: 'jurnal_piket', action: 'upsert', payload });
  }
  await enqueueOfflineWrite({ module: 'sarpras', table: 'inventaris_laporan_kerusakan', payload: report });
  fault = { on: 'POST inventaris_laporan_kerusakan', lose: 'answer' };
  await reconnect();
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await stored('select guru_inval from jurnal_piket')).toEqual([{ guru_inval: 'Tono' }]);
  expect(await stored('select id from inventaris_laporan_kerusakan')).toEqual([{ id: report.id }]);
});

// Each queued write meets something the school holds by the time of the flush. The order of the
// steps carries the meaning: the marks, the duty period, the exam and the Dhuha prayer are queued
// before the colleague acts, the Dhuhur prayers after.
it('lets what a colleague has recorded since stand over what waited on the device', async () => {
  const prayer = { id_sekolah: 'A', tanggal: '2026-08-05', sesi: 'Dhuhur' };
  const projek_id = crypto.randomUUID();
  await school.db.pg.exec(`
    insert into p5_projek (id, id_sekolah, tahun_ajaran, semester, nama_projek, kelas_target)
      values ('${projek_id}', 'A', '2026/2027', 'Ganjil', 'Kebun', '[]');
    insert into log_sholat (id_sekolah, tanggal, sesi, nis, status, jam_scan) values
      ('A', '2026-08-05', 'Dhuhur', '1', 'Alpha', '12.01'), ('A', '2026-08-05', 'Dhuhur', '2', 'Udzur', '12.30'),
      ('A', '2026-08-05', 'Ashar', '1', 'Sakit', '15.01');
    insert into p5_nilai (id_sekolah, tahun_ajaran, semester, nis, projek_id, dimensi, capaian, updated_at) values
      ('A', '2026/2027', 'Ganjil', '1', '${projek_id}', 'mandiri', 'BB', '2026-08-05T12:00:00+07'),
      ('A', '2026/2027', 'Ganjil', '2', '${projek_id}', 'mandiri', 'BB', '2026-08-05T13:00:00+07');`);
  const members = ['1', '2', '3'];
  const score = {
    id_sekolah: 'A',
    mapel: 'IPS',
    jenis: 'UH 1',
    tahun_ajaran: '2026/2027',
    semester: 'Ganjil',
  };
  const period = { id_sekolah: 'A', tanggal: '2026-08-05', kelas: 'IX A', jam_ke: 1 };
  const marks = members.map(nis => ({ ...score, nis, skor: 70 }));
  await enqueueOfflineWrite({ module: 'akademik', table: 'nilai', payload: marks });
  const entry = { ...period, status_guru: 'Kosong', guru_inval: '' };
  await enqueueOfflineWrite({ module: 'piket', table: 'jurnal_piket', payload: [entry] });
  // It has arrived without an answer, and was put right at a desk.
  const exam = { id: 'U1', id_sekolah: 'A', pembuat_username: 'budi', judul: 'UH 1', opsi_jawaban: 4 };
  await enqueueOfflineWrite({ module: 'ljk', table: 'ljk_ujian', payload: { ...exam, jumlah_soal: 20 } });
  await school.db.pg.exec(`insert into ljk_ujian (id, id_sekolah, pembuat_username, judul, opsi_jawaban, jumlah_soal)
    values ('U1', 'A', 'budi', 'UH 1', 4, 25)`);
  // It has arrived without an answer, too, and was a mistake.
  const deleted = { ...prayer, sesi: 'Dhuha', nis: '1', status: 'Hadir', jam_scan: '08.35' };
  await enqueueOfflineWrite({ module: 'ibadah', table: 'log_sholat', payload: [deleted] });
  // A colleague with a connection, a little later: quick machines do both in one millisecond.
  const queuedAt = Date.now();
  while (Date.now() === queuedAt);
  await writeByNaturalKey('log_sholat', deleted);
  await school.db.pg.exec("delete from log_sholat where sesi = 'Dhuha'");
  // Entered later than the queued 70 for the same student, so 90 stays, while the other two
  // students of that item still get their 70. An item is judged row by row.
  await writeByNaturalKey('nilai', { ...score, nis: '2', skor: 90 });
  await writeByNaturalKey('jurnal_piket', { ...period, guru_inval: 'Sari' });
  await enqueueOfflineWrite({
    module: 'ibadah',
    table: 'log_sholat',
    payload: members.map(nis => ({ ...prayer, nis, status: 'Hadir', jam_scan: '12.15' })),
  });
  const mark = {
    id_sekolah: 'A',
    tahun_ajaran: '2026/2027',
    semester: 'Ganjil',
    projek_id,
    dimensi: 'mandiri',
  };
  // 05:30 UTC is 12:30 at +07, between the two stored marks. Student 1's, from 12:00, is older and
  // becomes 'SB'; student 2's, from 13:00, is newer and stays 'BB'; student 3 had none and gets
  // 'SB'.
  await enqueueOfflineWrite({
    module: 'p5',
    table: 'p5_nilai',
    payload: members.map(nis => ({ ...mark, nis, capaian: 'SB', updated_at: '2026-08-05T05:30:00.000Z' })),
  });
  // A whole class that was saved at once: its keeper didn't know yet who had gone home.
  await enqueueOfflineWrite({
    module: 'ibadah',
    table: 'log_sholat',
    payload: ['1', '2'].map(nis => ({ ...prayer, sesi: 'Ashar', nis, status: 'Hadir', jam_scan: '15.15' })),
    assumed: true,
  });
  await reconnect();
  expect(queue()).toEqual([]);
  // Two Ashar rows, then three for Dhuhur. The assumed 'Hadir' left 'Sakit' alone and only filled
  // the gap, whereas the scanned one replaced 'Alpha' but not 'Udzur'. No Dhuha row appears: the
  // flush must not bring back what was deleted after it had been queued.
  expect(await stored('select status from log_sholat order by sesi, nis')).toEqual([
    { status: 'Sakit' },
    { status: 'Hadir' },
    { status: 'Hadir' },
    { status: 'Udzur' },
    { status: 'Hadir' },
  ]);
  expect(await stored(`select skor::int from nilai where mapel = 'IPS' order by nis`)).toEqual([
    { skor: 70 },
    { skor: 90 },
    { skor: 70 },
  ]);
  expect(await stored(`select guru_inval from jurnal_piket where kelas = 'IX A'`)).toEqual([
    { guru_inval: 'Sari' },
  ]);
  // The insert collides with the id that is already there and is taken as done, so the queued 20
  // doesn't overwrite the 25.
  expect(await stored('select jumlah_soal from ljk_ujian')).toEqual([{ jumlah_soal: 25 }]);
  expect(await stored('select capaian from p5_nilai order by nis')).toEqual([
    { capaian: 'SB' },
    { capaian: 'BB' },
    { capaian: 'SB' },
  ]);
});

it('finds the newer mark, and the row that is to change, of a student whose number has changed meanwhile', async () => {
  await school.db.pg.exec(`
    insert into siswa (id_sekolah, nis, nama) values ('A', '71', 'Adi');
    insert into akun (username, id_sekolah, role) values ('tu', 'A', 'admin_tu')`);
  const mark = {
    id_sekolah: 'A',
    nis: '71',
    mapel: 'IPS',
    jenis: 'UH 7',
    tahun_ajaran: '2026/2027',
    semester: 'Ganjil',
  };
  const prayer = { id_sekolah: 'A', nis: '71', tanggal: '2026-08-07', sesi: 'Dhuhur' };
  await writeByNaturalKey('log_sholat', { ...prayer, status: 'Alpha', jam_scan: '12.00' });
  // Nobody else has a word on this one: that its student was given another number is none.
  const other = { ...mark, jenis: 'UH 8' };
  await writeByNaturalKey('nilai', { ...other, skor: 50 });
  await enqueueOfflineWrite({
    module: 'akademik',
    table: 'nilai',
    payload: [
      { ...mark, skor: 12 },
      { ...other, skor: 60 },
    ],
  });
  await enqueueOfflineWrite({
    module: 'ibadah',
    table: 'log_sholat',
    payload: [{ ...prayer, status: 'Hadir', jam_scan: '12.15' }],
  });
  const office = await school.as('tu');
  // The stored rows move to number 72, while the queued ones still say 71. Without `renumbered`
  // the flush would look under 71 and miss both the newer mark and the prayer row it should
  // change.
  expect((await office.rpc('ganti_nis', { p_id_sekolah: 'A', p_lama: '71', p_baru: '72' })).error).toBeNull();
  const queuedAt = Date.now();
  // Goes on to the next millisecond, so that the 95 is dated later than the queued 12.
  while (Date.now() === queuedAt);
  await writeByNaturalKey('nilai', { ...mark, nis: '72', skor: 95 });
  await reconnect();
  expect(queue()).toEqual([]);
  // In UH 7 the 12 gives way to the later 95. In UH 8 the queued 60 replaces the 50, though the
  // change of number touched that row after the 60 had been queued.
  expect(
    await stored("select nis, skor::int from nilai where jenis in ('UH 7', 'UH 8') order by jenis"),
  ).toEqual([
    { nis: '72', skor: 95 },
    { nis: '72', skor: 60 },
  ]);
  // A single row: the queued prayer has changed the one that was written under the former number
  // instead of adding another.
  expect(await stored("select nis, status from log_sholat where tanggal = '2026-08-07'")).toEqual([
    { nis: '72', status: 'Hadir' },
  ]);
});

it('tells the parents, once it has arrived, of what waited on a scanner’s list', async () => {
  const rows = ['1', '2'].map(nis => ({
    id_sekolah: 'A',
    nis,
    tanggal: '2026-08-08',
    sesi: 'Dhuhur',
    jam_scan: '12.15',
  }));
  // A colleague has excused the second one since.
  await writeByNaturalKey('log_sholat', { ...rows[1]!, status: 'Udzur', jam_scan: '12.30' });
  await changeQueue(items => [...items, { ...scanned(rows), tells: 'ibadah' }]);
  // The mock is shared by the whole run and `beforeEach` doesn't reset it, so calls from earlier
  // flushes have to go first.
  notifyParents.mockClear();
  await reconnect();
  await reconnect();
  // The lengths must match too: one call in two runs, with one row. The excused student's row was
  // not written, and so that family hears nothing.
  expect(notifyParents.mock.calls).toMatchObject([['ibadah', [rows[0]]]]);

  // Homework that had arrived when its page was closed: no family has heard of it.
  const homework = { id: crypto.randomUUID(), id_sekolah: 'A', kelas_id: 'X-1', mapel: 'IPA', judul: 'Sel' };
  const write = { module: 'penugasan', table: 'tugas_pr', tells: 'tugas_pr' };
  await changeQueue(items => [...items, { ...scanned([homework]), ...write }]);
  // The flush finds the homework already there. For rows whose moment is `created_at`, `sendItem`
  // therefore tells of all that it sent, and not only of what it has newly written.
  await writeByNaturalKey('tugas_pr', homework);
  notifyParents.mockClear();
  await reconnect();
  expect(notifyParents.mock.calls).toMatchObject([['tugas_pr', [homework]]]);
  expect(queue()).toEqual([]);
});

it('judges what is newer by the server’s clock, whatever the device’s says', async () => {
  const score = {
    id_sekolah: 'A',
    nis: '99',
    mapel: 'IPS',
    semester: 'Ganjil',
    jenis: 'UH 9',
    tahun_ajaran: '2026/2027',
  };
  await enqueueOfflineWrite({ module: 'akademik', table: 'nilai', payload: [{ ...score, skor: 60 }] });
  // Ten minutes fast, the phone dates its mark after the one that a colleague enters now.
  const minute = 60_000;
  // A date header that lies this many minutes behind the device makes the device count as that
  // much fast.
  const ahead = (minutes: number) =>
    learnServerClock(
      new Response(null, { headers: { date: new Date(Date.now() - minutes * minute).toUTCString() } }),
    );
  // By the device's clock the 60 is now nine minutes newer than the 88. Less the ten minutes that
  // the clock is fast, it is one minute older and has to give way. The minute between is ample for
  // a header that knows only whole seconds.
  queue()[0]!.timestamp += 9 * minute;
  await writeByNaturalKey('nilai', { ...score, skor: 88 });
  ahead(10);
  await reconnect();
  // What has been learnt about the clock outlasts the test, so it is set back for the next one.
  ahead(0);
  expect(await stored(`select skor::int from nilai where nis = '99'`)).toEqual([{ skor: 88 }]);
});

it('sends what waited under a deleted login by the new one of the same person, and by nobody else’s', async () => {
  await school.db.pg.exec(`
    insert into pegawai (id_sekolah, nip_nik, nama) values ('A', '7', 'Tono'), ('A', '8', 'Toni');
    insert into akun (username, id_sekolah, nama, role) values ('tono', 'A', 'Tono', 'guru'), ('kantor', 'A', 'Kantor', 'admin_tu')`);
  const office = await school.as('kantor');
  const makeLogin = async (username: string, p_nip_nik: string, nama: string) => {
    const asked = { p_username: username, p_id_sekolah: 'A', p_nip_nik };
    // The insert below carries no staff number. This call is the step that connects the username
    // with a person, and it has to come before the account exists.
    expect((await office.rpc('bebaskan_username', asked)).data).toBe(true);
    await school.db.pg.exec(
      `insert into akun (username, id_sekolah, nama, role) values ('${username}', 'A', '${nama}', 'guru')`,
    );
    clients[username] = await school.as(username);
  };
  clients.tono = await school.as('tono');
  await signIn('tono');
  const note = { id: crypto.randomUUID(), id_sekolah: 'A', kelas: 'X-1', teks: 'Bawa peta' };
  await enqueueOfflineWrite({
    module: 'akademik',
    table: 'catatan_guru',
    payload: [{ ...note, tanggal: '2026-08-05', username_guru: 'tono' }],
  });
  await school.db.pg.exec("delete from akun where username = 'tono'");
  // His page was still open, and the school refused it.
  queue()[0]!.retryCount = 5;
  await makeLogin('toni', '8', 'Toni');
  await signIn('toni');
  await reconnect();
  // This login has a similar name but staff number 8. The item keeps its former owner, so this
  // user's flush passes it over.
  expect(queue()).toHaveLength(1);
  await makeLogin('tono7', '7', 'Tono');
  await signIn('tono7');
  // `reconnect` leaves an item with five tries untouched. That it is sent all the same is the work
  // of `takeUpFormerLogins`, which runs before the waiting items are read.
  await reconnect();
  expect(queue()).toEqual([]);
  // The row names the new login as its teacher, not the deleted one under which it was queued.
  expect(await stored('select username_guru from catatan_guru')).toEqual([{ username_guru: 'tono7' }]);
});
