import { todayWib } from '../../src/core/lib/dates.ts';
import {
  GATE_ACTIONS,
  type GateAction,
  type GateReply,
  statusesIn,
} from '../../src/duty-desk/shared/permits.ts';
import { SERVICE } from '../caller.ts';
import { textOf } from '../input.ts';
import { type FunctionCall, Refused, type ServerFunction } from './frame.ts';

interface PermitRow {
  id: string;
  id_sekolah: string;
  tanggal: string;
  status: string;
}

interface Step {
  from: string[];
  /** What it writes; `$2` is the time. */
  set: string;
  /** A slip of last week opens no gate; whoever is still out may come back. */
  onlyToday: boolean;
  refusal: string;
}

const STEPS: Record<GateAction, Step> = {
  keluar: {
    from: statusesIn('waiting'),
    set: "status = 'Belum Kembali', waktu_keluar = $2",
    onlyToday: true,
    refusal: 'Izin ini tidak sedang menunggu keluar gerbang.',
  },
  kembali: {
    from: statusesIn('waiting', 'out'),
    set: "status = 'Sudah Kembali', waktu_kembali = $2",
    onlyToday: false,
    refusal: 'Siswa ini tidak tercatat sedang di luar sekolah.',
  },
  pulang: {
    from: statusesIn('home'),
    set: 'waktu_keluar = $2, waktu_kembali = $2',
    onlyToday: true,
    refusal: 'Izin ini bukan izin pulang.',
  },
};

const WRONG_PINS = 10;
const HOUR = 3600;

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

function countGuess(limit: FunctionCall['limit'], school: string): () => void {
  try {
    return limit(WRONG_PINS, HOUR, school);
  } catch {
    throw new Refused('PIN salah terlalu sering. Coba lagi dalam satu jam, atau hubungi Meja Piket.', 429);
  }
}

async function checkPin({ body, limit, db }: FunctionCall, school: string): Promise<void> {
  const pin = textOf(body.pin, 20).trim();
  if (!pin) throw new Refused('Masukkan PIN Pos Satpam untuk memvalidasi gerbang.', 401);
  // Four digits are soon guessed: whoever has failed too often isn't even told that one is right.
  const forgive = countGuess(limit, school);
  const { rows } = await db.as(SERVICE, tx =>
    tx.query<{ pin: string | null }>(
      "select layanan.objek(pengaturan_piket) ->> 'pin_gerbang' as pin from public.config where id_sekolah = $1",
      [school],
    ),
  );
  if (!rows[0]?.pin) {
    forgive();
    throw new Refused('PIN Pos Satpam belum diatur oleh Meja Piket.', 403);
  }
  if (rows[0].pin !== pin) throw new Refused('PIN Pos Satpam salah.', 403);
  forgive();
}

const clock = new Intl.DateTimeFormat('en-GB', { timeStyle: 'medium', timeZone: 'Asia/Jakarta' });

/** Records that a student passes the gate, for a guard who knows the PIN or anybody of the staff. */
export const gatePassAction: ServerFunction = async (call): Promise<GateReply<PermitRow>> => {
  const id = textOf(call.body.id, 200);
  const action = GATE_ACTIONS.find(known => known === call.body.action);
  if (!action) throw new Refused('Langkah gerbang tidak dikenal.');
  const { rows } = await call.db.as(SERVICE, tx =>
    tx.query<PermitRow>('select id, id_sekolah, tanggal, status from public.izin_siswa where id = $1', [id]),
  );
  const permit = rows[0];
  if (!permit) throw new Refused('Data izin siswa tidak ditemukan.', 404);
  if (!(await isStaffOf(call, permit.id_sekolah))) await checkPin(call, permit.id_sekolah);

  const { from, set, onlyToday, refusal } = STEPS[action];
  if (onlyToday && permit.tanggal !== todayWib()) {
    throw new Refused('Izin ini bukan untuk hari ini. Minta siswa kembali ke Meja Piket.', 409);
  }
  const time_wib = clock.format(new Date());
  // Two guards may press at once: the second finds the step taken.
  const changed = await call.db.as(SERVICE, tx =>
    tx.query<PermitRow>(
      `update public.izin_siswa set ${set} where id = $1 and status = any ($3::text[]) returning *`,
      [id, `${time_wib.slice(0, 5)}:00`, from],
    ),
  );
  if (!changed.rows[0]) throw new Refused(refusal, 409);
  return { success: true, data: changed.rows[0], time_wib };
};
