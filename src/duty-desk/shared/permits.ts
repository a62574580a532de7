/** Where a permit stands, for everybody who lets a student pass. */
export type PermitGroup = 'waiting' | 'out' | 'home' | 'done';

const GROUPS: Record<string, PermitGroup> = {
  'Disetujui Piket': 'waiting',
  'Menunggu Keluar': 'waiting',
  'Belum Kembali': 'out',
  'Sedang di Luar': 'out',
  Pulang: 'home',
  'Sudah Kembali': 'done',
  Selesai: 'done',
};

/** Null for requests that the gate can't act on, such as those of parents. */
export const permitGroup = (status: string): PermitGroup | null => GROUPS[status] ?? null;

const INSIDE = ['Masuk Kelas', 'Membawa Alat Elektronik', 'Atribut Tidak Lengkap'];

/** Who leaves has many reasons, the parents' own among them; a permit to enter class or to bring a telephone stays inside. */
export const passesGate = ({ kategori_izin }: { kategori_izin: string | null }): boolean =>
  !INSIDE.includes(kategori_izin ?? '');

export const statusesIn = (...groups: PermitGroup[]): string[] =>
  Object.keys(GROUPS).filter(status => groups.includes(GROUPS[status]!));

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
