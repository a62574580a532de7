import type { Database } from '../src/core/backend/database.types.ts';
import { todayWib } from '../src/core/lib/dates.ts';
import {
  GATE_ACTIONS,
  type GateAction,
  type GateReply,
  type PermitStatus,
  shortTime,
  statusesIn,
} from '../src/duty-desk/shared/permits.ts';
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, type ServerFunction } from './frame.ts';
import { textOf } from './input.ts';

interface PermitRow {
  id: string;
  id_sekolah: string;
  tanggal: string;
  status: string;
  waktu_pulang: string | null;
}

type GatePermit = Database['public']['Functions']['baca_izin_gerbang']['Returns'][number];

interface Step {
  from: string[];
  /** What it writes; `$2` is the time. */
  set: string;
  /** A slip of last week opens no gate; whoever is still out may come back. */
  onlyToday: boolean;
  refusal: string;
}

const becomes = (status: PermitStatus) => `status = '${status}'`;

const STEPS: Record<GateAction, Step> = {
  keluar: {
    from: statusesIn('waiting'),
    set: `${becomes('Belum Kembali')}, waktu_keluar = $2`,
    onlyToday: true,
    refusal: 'Izin ini tidak sedang menunggu keluar gerbang.',
  },
  kembali: {
    from: statusesIn('waiting', 'out'),
    set: `${becomes('Sudah Kembali')}, waktu_kembali = $2`,
    onlyToday: false,
    refusal: 'Siswa ini tidak tercatat sedang di luar sekolah.',
  },
  pulang: {
    from: statusesIn('home'),
    set: 'waktu_keluar = $2, waktu_kembali = $2, waktu_pulang = $2',
    onlyToday: true,
    refusal: 'Izin ini bukan izin pulang.',
  },
};

const WRONG_PINS = 10;

/** Whoever works at the school needs no PIN. Students have accounts too, and would let themselves out. */
async function isStaffOf({ account, caller, db }: FunctionCall, school: string): Promise<boolean> {
  if (!account) return false;
  const { rows } = await db.as(caller, tx =>
    tx.query<{ boleh: boolean }>(
      "select akses.sekolah_ini($1) and akses.punya('staf') and akses.boleh_tulis() as boleh",
      [school],
    ),
  );
  return rows[0]?.boleh === true;
}

/** What is wrong with a PIN, if anything. Four digits are soon guessed: whoever failed too often isn't told of a right one. */
async function pinFault({ address, db }: FunctionCall, school: string, pin: string): Promise<Refused | null> {
  return db.as(SERVICE, async tx => {
    // One guess at a time, or a hundred sent together would all find the count low.
    await tx.query('select pg_advisory_xact_lock(hashtext($1))', [`pin ${school} ${address}`]);
    const { rows } = await tx.query<{ pin: string | null; salah: number }>(
      `select layanan.objek(pengaturan_piket) ->> 'pin_gerbang' as pin,
         (select count(*)::integer from layanan.pin_salah
          where id_sekolah = $1 and alamat = $2 and waktu > now() - interval '1 hour') as salah
       from public.config where id_sekolah = $1`,
      [school, address],
    );
    const found = rows[0];
    if (!found?.pin) return new Refused('PIN Pos Satpam belum diatur oleh Meja Piket.', 403);
    if (found.salah >= WRONG_PINS)
      return new Refused('PIN salah terlalu sering. Coba lagi dalam satu jam, atau hubungi Meja Piket.', 429);
    if (found.pin === pin) return null;
    await tx.query('insert into layanan.pin_salah (id_sekolah, alamat) values ($1, $2)', [school, address]);
    return new Refused('PIN Pos Satpam salah.', 403);
  });
}

async function checkPin(call: FunctionCall, school: string): Promise<void> {
  const pin = textOf(call.body.pin, 20).trim();
  if (!pin) throw new Refused('Masukkan PIN Pos Satpam untuk memvalidasi gerbang.', 401);
  const fault = await pinFault(call, school, pin);
  if (fault) throw fault;
}

const clock = new Intl.DateTimeFormat('en-GB', { timeStyle: 'medium', timeZone: 'Asia/Jakarta' });

async function readPermit({ db }: FunctionCall, id: string): Promise<PermitRow | undefined> {
  const { rows } = await db.as(SERVICE, tx =>
    tx.query<PermitRow>(
      'select id, id_sekolah, tanggal, status, waktu_pulang from public.izin_siswa where id = $1',
      [id],
    ),
  );
  return rows[0];
}

/** Records that a student passes the gate, for a guard who knows the PIN or anybody of the staff. */
export const gatePassAction: ServerFunction = async (call): Promise<GateReply<GatePermit>> => {
  const id = textOf(call.body.id, 200);
  const action = GATE_ACTIONS.find(known => known === call.body.action);
  if (!action) throw new Refused('Langkah gerbang tidak dikenal.');
  const permit = await readPermit(call, id);
  if (!permit) throw new Refused('Data izin siswa tidak ditemukan.', 404);
  if (!(await isStaffOf(call, permit.id_sekolah))) await checkPin(call, permit.id_sekolah);

  const { from, set, onlyToday, refusal } = STEPS[action];
  if (onlyToday && permit.tanggal !== todayWib()) {
    throw new Refused('Izin ini bukan untuk hari ini. Minta siswa kembali ke Meja Piket.', 409);
  }
  const time_wib = clock.format(new Date());
  // Two guards may press at once: the second finds the step taken.
  const [changed] = await call.db.as(SERVICE, async tx => {
    const { affectedRows } = await tx.query(
      `update public.izin_siswa set ${set}
       where id = $1 and status = any ($3::text[]) and waktu_pulang is null`,
      [id, `${time_wib.slice(0, 5)}:00`, from],
    );
    // What the public page may know of it.
    return affectedRows
      ? (await tx.query<GatePermit>('select * from public.baca_izin_gerbang($1)', [id])).rows
      : [];
  });
  if (!changed) {
    const { waktu_pulang } = (await readPermit(call, id)) ?? permit;
    const gone = waktu_pulang && `Siswa ini sudah pulang lewat gerbang pukul ${shortTime(waktu_pulang)} WIB.`;
    throw new Refused(gone || refusal, 409);
  }
  return { success: true, data: changed, time_wib };
};
