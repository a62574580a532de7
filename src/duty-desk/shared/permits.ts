/** Where a permit stands, for everybody who lets a student pass. */
export type PermitGroup = 'waiting' | 'out' | 'home' | 'done';

/** What the roll makes of a permit: an own mark, a look by the teacher, or only a word beside the name. */
type OnRoll = 'excused' | 'open' | 'named';

interface Standing {
  /** Null for requests that the gate can't act on, such as those of parents. */
  gate: PermitGroup | null;
  /** Null where the student is in class, or has been since. */
  roll: OnRoll | null;
  /** The same for a day's leave that the family has asked for: the gate may have taken one child for another. */
  daysLeave?: OnRoll;
  /** Out, or about to go: what the desk keeps an eye on. */
  isActive?: true;
}

/** What each status says to everybody who decides by it. Whoever writes a new one has to tell it here. */
export const PERMIT_STATUSES = {
  'Disetujui Piket': { gate: 'waiting', roll: null, isActive: true },
  'Menunggu Keluar': { gate: 'waiting', roll: null },
  'Belum Kembali': { gate: 'out', roll: 'named', daysLeave: 'excused', isActive: true },
  'Sedang di Luar': { gate: 'out', roll: null },
  Pulang: { gate: 'home', roll: 'excused' },
  'Sudah Kembali': { gate: 'done', roll: null, daysLeave: 'open' },
  Selesai: { gate: 'done', roll: null, daysLeave: 'open' },
  'Diajukan Ortu': { gate: null, roll: 'open' },
  Disetujui: { gate: null, roll: 'excused' },
  Ditolak: { gate: null, roll: null },
  Izin: { gate: null, roll: 'named' },
  Sakit: { gate: null, roll: 'named' },
} as const satisfies Record<string, Standing>;

export type PermitStatus = keyof typeof PERMIT_STATUSES;

const standings: Partial<Record<string, Standing>> = PERMIT_STATUSES;

const namesWhere = (fits: (standing: Standing) => boolean): string[] =>
  Object.entries(PERMIT_STATUSES).flatMap(([status, standing]) => (fits(standing) ? status : []));

export const permitGroup = (status: string): PermitGroup | null => standings[status]?.gate ?? null;

export const statusesIn = (...groups: PermitGroup[]): string[] =>
  namesWhere(({ gate }) => !!gate && groups.includes(gate));

export const isActive = ({ status }: { status: string }): boolean => !!standings[status]?.isActive;

/** Of which permits the roll may have something to say. */
export const ROLL_STATUSES = namesWhere(({ roll, daysLeave }) => !!(roll || daysLeave));

const INSIDE = ['Masuk Kelas', 'Membawa Alat Elektronik', 'Atribut Tidak Lengkap'];
const OF_DESK = ['', 'Meninggalkan Kelas', ...INSIDE];

export function permitOnRoll(permit: { status: string | null; kategori_izin: string | null }): OnRoll | null {
  const { roll = null, daysLeave = roll } = standings[permit.status ?? ''] ?? {};
  return OF_DESK.includes(permit.kategori_izin ?? '') ? roll : daysLeave;
}

/** Who leaves has many reasons, the parents' own among them; a permit to enter class or to bring a telephone stays inside. */
export const passesGate = ({ kategori_izin }: { kategori_izin: string | null }): boolean =>
  !INSIDE.includes(kategori_izin ?? '');

export const GATE_ACTIONS = ['keluar', 'kembali', 'pulang'] as const;
export type GateAction = (typeof GATE_ACTIONS)[number];

/** What the gate answers to a recorded step. */
export interface GateReply<Permit> {
  success: true;
  data: Permit;
  /** HH:MM:SS in Jakarta. */
  time_wib: string;
}

/** When the student came back. Who went home never did: there the gate stores the hour of leaving once more. */
export const returnTime = (permit: { status: string; waktu_kembali: string | null }): string | null =>
  permitGroup(permit.status) === 'home' ? null : permit.waktu_kembali;

/** "07:05", as permits show their times; a dash without one. */
export const shortTime = (time: string | null | undefined): string => time?.slice(0, 5) || '-';

const ID = /^[\w-]+/;
const PLAIN_CODE = 'TAVNL:IZIN:';

/** The permit behind a scanned code; null for codes of other things. */
export function parsePermitQr(scanned: string): string | null {
  const text = scanned.trim();
  for (const lead of ['gate?id=', '/gate/']) {
    const at = text.indexOf(lead);
    if (at >= 0) return ID.exec(text.slice(at + lead.length))?.[0] ?? null;
  }
  return text.startsWith(PLAIN_CODE) ? text.slice(PLAIN_CODE.length).trim() || null : null;
}
