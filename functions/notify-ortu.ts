import type { Database } from '../src/core/backend/database.types.ts';
import { todayWib } from '../src/core/lib/dates.ts';
import {
  hasVerses,
  MEMORISATION_GRADES,
  MEMORISATION_KINDS,
  PRAYER_STATUSES,
  SESSIONS,
  SURAH_NAMES,
} from '../src/worship/shared/words.ts';
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction, type Transaction } from './frame.ts';
import { entryOf, isRecord, textOf } from './input.ts';
import { currentNis, tellParents } from './outbox.ts';
import {
  arrearsNotice,
  attendanceNotice,
  type Child,
  conductNotice,
  type Homework,
  homeworkNotice,
  latenessNotice,
  markNotice,
  type ParentNotice,
  permitNotice,
  prayerNotice,
  recitationNotice,
  signatureReminder,
  verdictNotice,
} from './parentNotices.ts';

type Tables = Database['public']['Tables'];

/** One kind of stored event. What parents read comes from the stored row alone: nobody sends them invented marks. */
interface Source {
  table: string;
  /** The columns of the sender's record that tell which row it is. */
  key: string[];
  /** An order for the key that several rows share: the first is meant. */
  newest?: string;
  notice(child: Child, row: Record<string, unknown>): ParentNotice;
}

/** The table's own columns, for the words that are made of them. */
const from = <Name extends keyof Tables>(
  table: Name,
  key: (keyof Tables[Name]['Row'] & string)[],
  notice: (child: Child, row: Tables[Name]['Row']) => ParentNotice,
  newest?: string,
): Source => ({ table, key, notice: notice as Source['notice'], newest });

interface Kind {
  /** Who records such events, and so may tell parents about them. */
  groups: string[];
  /** What is put right later, in a table of the whole class, is news only to a family that was told the first. */
  correctsOnly?: boolean;
  sources: Source[];
}

const NOTHING = 'Data yang akan diberitahukan tidak ditemukan.';

/** Students write such rows, too: what reaches a family holds no word of their own. */
function known(word: string | null, words: readonly string[]): string {
  const found = words.find(each => each === word);
  if (!found)
    throw new Refused('Catatan ini berisi kata yang tidak dikenal, jadi tidak dikirim ke orang tua.');
  return found;
}

/** "ayat 1–7" */
function versesOf({
  ayat_mulai,
  ayat_akhir,
}: Pick<Tables['setoran_hafalan']['Row'], 'ayat_mulai' | 'ayat_akhir'>) {
  return (
    ayat_mulai && `ayat ${ayat_akhir && ayat_akhir > ayat_mulai ? `${ayat_mulai}–${ayat_akhir}` : ayat_mulai}`
  );
}

function knownDay(tanggal: string): string {
  if (!/^\d{4}-\d\d-\d\d$/.test(tanggal)) throw new Refused('Tanggal catatan ini tidak dapat dibaca.');
  return tanggal;
}

const LATENESS = from('keterlambatan', ['nis', 'tanggal'], latenessNotice, 'created_at desc');

function noticeOfMark(child: Child, { skor, ...mark }: Tables['nilai']['Row']): ParentNotice {
  if (skor === null) throw new Refused(NOTHING, 404);
  return markNotice(child, { ...mark, skor });
}

const KINDS: Record<string, Kind> = {
  absensi: {
    groups: ['akademik', 'kantor'],
    correctsOnly: true,
    sources: [from('absensi', ['id'], attendanceNotice)],
  },
  nilai: {
    groups: ['akademik', 'kantor'],
    correctsOnly: true,
    // Who puts a mark right knows its id; who enters it, only what it is for.
    sources: [
      from('nilai', ['nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester'], noticeOfMark),
      from('nilai', ['id'], noticeOfMark),
    ],
  },
  izin_siswa: { groups: ['akademik', 'piket'], sources: [from('izin_siswa', ['id'], permitNotice)] },
  pelanggaran: {
    groups: ['kesiswaan'],
    // The discipline book sends a lateness as one of its records, under an id that is stored nowhere.
    sources: [from('pelanggaran', ['id'], conductNotice), LATENESS],
  },
  keterlambatan: { groups: ['kesiswaan'], sources: [LATENESS] },
  ibadah: {
    groups: ['akademik', 'siswa'],
    sources: [
      from('log_sholat', ['nis', 'sesi', 'tanggal'], (child, { tanggal, sesi, status }) =>
        prayerNotice(child, {
          tanggal: knownDay(tanggal),
          sesi: known(sesi, SESSIONS),
          status: known(status || 'Hadir', PRAYER_STATUSES),
        }),
      ),
    ],
  },
  setoran_hafalan: {
    groups: ['akademik', 'siswa'],
    sources: [
      from(
        'setoran_hafalan',
        ['nis', 'id'],
        (child, { id, tanggal, jenis_setoran, surah, nilai, ...verses }) => {
          const kind = known(jenis_setoran, MEMORISATION_KINDS);
          // A short prayer's name is whatever somebody typed.
          const text = SURAH_NAMES.find(each => each === surah);
          const what = [kind, text, text && hasVerses(kind) && versesOf(verses)].filter(Boolean).join(' ');
          return recitationNotice(child, {
            id,
            what,
            tanggal: knownDay(tanggal),
            grade: known(nilai, MEMORISATION_GRADES),
          });
        },
      ),
    ],
  },
};

/** Without it nobody would hear, and the sender would read of a success. */
function nisOf(row: Record<string, unknown>): string {
  const nis = textOf(row.nis);
  if (nis) return nis;
  const whose = textOf(row.nama_siswa ?? row.nama) || 'ini';
  throw new Refused(`Catatan ${whose} tidak memuat NIS, jadi orang tuanya tidak dapat diberi tahu.`);
}

async function tell(
  tx: Transaction,
  school: string,
  nis: readonly string[],
  notice: (child: Child) => ParentNotice,
  status?: 'tertunda',
) {
  const count = await tellParents(tx, 'notify-ortu', school, nis, notice, status);
  return { success: true, message: `Notifikasi dikirim ke ${count} orang tua.` };
}

async function wasTold(tx: Transaction, school: string, event: string): Promise<boolean> {
  const { rows } = await tx.query(
    'select 1 from layanan.notifikasi_keluar where id_sekolah = $1 and starts_with(id, $2) limit 1',
    [school, event],
  );
  return rows.length > 0;
}

/**
 * Whoever is late at the gate is late in his first lesson, too: whether the family has that news of this morning from the
 * other of the two.
 */
async function hasMorningNews(
  tx: Transaction,
  school: string,
  table: string,
  { nis, id, tanggal }: Record<string, unknown>,
): Promise<boolean> {
  if (table !== 'absensi' && table !== 'keterlambatan') return false;
  const { rows } = await tx.query<Tables['absensi']['Row']>(
    `select * from public.absensi where id_sekolah = $1 and nis = $2 and hari = layanan.hari($3) and mapel <> ''
       and huruf in ('H', 'T') order by jam, created_at, id limit 1`,
    [school, nis, tanggal],
  );
  const [first] = rows;
  if (first?.huruf !== 'T' || (table === 'absensi' && first.id !== id)) return false;
  const child = { nis: textOf(nis), nama_siswa: '' };
  const gate = latenessNotice(child, { tanggal: first.tanggal, jam_kedatangan: null, alasan: null });
  return wasTold(tx, school, (table === 'absensi' ? gate : attendanceNotice(child, first)).id);
}

const NEWEST = "coalesce(to_jsonb(t) ->> 'updated_at', to_jsonb(t) ->> 'created_at') desc";

async function tellOfRow(
  tx: Transaction,
  school: string,
  sources: readonly Source[],
  record: Record<string, unknown>,
  { status, isCorrection }: { status?: 'tertunda'; isCorrection: boolean },
) {
  for (const { table, key, newest, notice } of sources) {
    // Earlier copies of the application leave out the day, or name a row by an id of the notice's own: then the child's
    // newest is meant.
    const asked = key.filter(column => column in record && !/^IBD_/.test(textOf(record[column])));
    if (!asked.some(column => ['id', 'nis'].includes(column) && record[column] != null)) continue;
    const order = asked.length < key.length ? NEWEST : newest;
    const isIt = asked.map(column => {
      if (record[column] == null) return `${column} is null`;
      const [stored, sent] = [`${column}::text`, `$2::jsonb ->> '${column}'`];
      // Evaluations and their subjects keep the spelling of their first mark.
      if (table === 'nilai' && ['mapel', 'jenis'].includes(column))
        return `kunci_${column} = layanan.kunci_${column}(${sent})`;
      return `${stored} = ${sent}`;
    });
    const { rows } = await tx.query<{ row: Record<string, unknown> }>(
      `select to_jsonb(t) as row from public.${table} t where ${['id_sekolah = $1', ...isIt].join(' and ')} ${order ? `order by ${order}` : ''} limit 1`,
      [school, record],
    );
    const row = rows[0]?.row;
    if (!row) continue;
    const nis = nisOf(row);
    const { id, event = id } = notice({ nis, nama_siswa: '' }, row);
    const isNews = !isCorrection || (await wasTold(tx, school, event));
    const isKnown = await hasMorningNews(tx, school, table, row);
    const noticeOf = (child: Child) => ({ ...notice(child, row), ...(isKnown && { isCorrection: true }) });
    return tell(tx, school, isNews ? [nis] : [], noticeOf, status);
  }
  throw new Refused(NOTHING, 404);
}

interface ClassTask extends Homework {
  belum_paraf: string[];
  semua: string[];
}

async function homework(tx: Transaction, school: string, id: string): Promise<ClassTask> {
  const { rows } = await tx.query<ClassTask>(
    `select id, judul, mapel, to_char(deadline at time zone 'Asia/Jakarta', 'YYYY-MM-DD HH24.MI') as batas,
       -- Whoever has changed class since owes nothing there.
       array(select siswa_nis from public.tugas_konfirmasi_ortu
         where tugas_id = t.id and not is_confirmed and siswa_nis = any (kelas.nis)) as belum_paraf,
       kelas.nis as semua
     from public.tugas_pr t, lateral (
       select array(select nis from public.siswa s where s.id_sekolah = t.id_sekolah and s.kelas = t.kelas_id) as nis) as kelas
     where id_sekolah = $1 and id::text = $2`,
    [school, id],
  );
  if (!rows[0]) throw new Refused('Tugas tidak ditemukan.', 404);
  return rows[0];
}

async function tellOfVerdict(tx: Transaction, school: string, record: Record<string, unknown>) {
  const nis = textOf(record.siswa_nis);
  const task = await homework(tx, school, textOf(record.tugas_id));
  const { rows } = await tx.query<{ status_guru: string; catatan_guru: string | null }>(
    'select status_guru, catatan_guru from public.tugas_konfirmasi_ortu where id_sekolah = $1 and tugas_id = $2 and siswa_nis = $3',
    [school, task.id, nis],
  );
  const [checked] = rows;
  if (!checked) throw new Refused(NOTHING, 404);
  return tell(tx, school, [nis], child => verdictNotice(child, task, checked));
}

async function remindOfHomework(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  return call.db.as(SERVICE, async tx => {
    const task = await homework(tx, school, textOf(call.body.tugas_id));
    const one = await currentNis(tx, school, textOf(call.body.target_nis));
    const nis = one ? task.belum_paraf.filter(each => each === one) : task.belum_paraf;
    if (nis.length === 0)
      throw new Refused(
        'Tidak ada yang perlu diingatkan: tugas ini sudah diparaf, atau siswanya sudah pindah kelas.',
        409,
      );
    return tell(tx, school, nis, child => signatureReminder(child, task, todayWib()));
  });
}

/** Attendance comes as many single events; they leave the outbox together once the lesson is complete. */
async function releasePending(call: FunctionCall) {
  const school = textOf(call.body.id_sekolah);
  await requireWriter(call, school, 'akademik');
  const { affectedRows } = await call.db.as(SERVICE, tx =>
    tx.query(
      "update layanan.notifikasi_keluar set status = 'antre' where id_sekolah = $1 and fungsi = 'notify-ortu' and status = 'tertunda'",
      [school],
    ),
  );
  return { success: true, message: `${affectedRows ?? 0} notifikasi diproses.` };
}

export const notifyOrtu: ServerFunction = async call => {
  const { type } = call.body;
  const table = textOf(call.body.table);
  if (type === 'PENGINGAT_PR_MALAM') return remindOfHomework(call);
  if (type === 'PROCESS_PENDING_NOTIFICATIONS') return releasePending(call);
  const sent = call.body.record;
  if (!isRecord(sent)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(sent.id_sekolah);
  const inSchool = <T>(work: (tx: Transaction, record: Record<string, unknown>) => Promise<T>) =>
    call.db.as(SERVICE, async tx => {
      const record = { ...sent };
      for (const column of ['nis', 'siswa_nis'])
        if (record[column] != null) record[column] = await currentNis(tx, school, textOf(record[column]));
      return work(tx, record);
    });

  if (table === 'tugas_pr') {
    await requireWriter(call, school, 'akademik');
    return inSchool(async (tx, record) => {
      const task = await homework(tx, school, textOf(record.id));
      return tell(tx, school, task.semua, child => homeworkNotice(child, task));
    });
  }
  if (table === 'tugas_konfirmasi_ortu') {
    await requireWriter(call, school, 'akademik');
    return inSchool((tx, record) => tellOfVerdict(tx, school, record));
  }
  if (table === 'keuangan') {
    await requireWriter(call, school, 'kasir');
    const words = textOf(sent.keterangan);
    return inSchool((tx, record) =>
      tell(tx, school, [nisOf(record)], child => arrearsNotice(child, words, todayWib())),
    );
  }

  const kind = entryOf(KINDS, table);
  if (!kind) throw new Refused('Jenis notifikasi tidak dikenal.');
  await requireWriter(call, school, ...kind.groups);
  const isCorrection = type === 'UPDATE' && kind.correctsOnly === true;
  const status = table === 'absensi' && !isCorrection ? 'tertunda' : undefined;
  return inSchool((tx, record) => tellOfRow(tx, school, kind.sources, record, { status, isCorrection }));
};
