import { subjectKey } from '../lib/subjects';
import { plain } from '../lib/text';

export type AnyRow = Record<string, unknown>;

/** What a student's mark was known to be, by student; another may have come since, or be on its way. */
export type SeenMarks = Readonly<Record<string, readonly number[]>>;

/** What makes a row of a table the same record when it carries no `id`. */
export const OFFLINE_NATURAL_KEYS: Record<string, readonly string[]> = {
  absensi_guru: ['id_sekolah', 'username', 'tanggal'],
  nilai: ['id_sekolah', 'nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester'],
  ljk_hasil: ['id_sekolah', 'ujian_id', 'nis'],
  absensi: ['id_sekolah', 'nis', 'tanggal', 'kelas', 'mapel'],
  log_sholat: ['id_sekolah', 'nis', 'tanggal', 'sesi'],
  keterlambatan: ['id_sekolah', 'nis', 'tanggal'],
  jurnal_piket: ['id_sekolah', 'tanggal', 'kelas', 'jam_ke'],
  tugas_konfirmasi_ortu: ['id_sekolah', 'tugas_id', 'siswa_nis'],
  p5_nilai: ['id_sekolah', 'tahun_ajaran', 'semester', 'nis', 'projek_id', 'dimensi'],
};

/**
 * Tables of which the database keeps one row a key, whoever made it. One upsert writes them: two devices that save the
 * same evaluation at once agree in the end. The `id` that a device gave its row tells nothing here.
 */
export const UPSERTED_TABLES = ['jurnal_piket', 'nilai', 'p5_nilai'];

/**
 * The column in which a write says when its user pressed the button, in tables where others may change or delete the same
 * record. What waited on a device for hours must not undo what was done since: the database compares.
 */
export const MADE_AT: Record<string, 'updated_at' | 'created_at' | 'verified_at'> = {
  absensi: 'updated_at',
  bk_sesi: 'updated_at',
  catatan_guru: 'created_at',
  inventaris_laporan_kerusakan: 'updated_at',
  izin_siswa: 'updated_at',
  jurnal_akademik: 'updated_at',
  jurnal_piket: 'updated_at',
  ljk_hasil: 'updated_at',
  log_sholat: 'updated_at',
  nilai: 'updated_at',
  p5_nilai: 'updated_at',
  pengumuman: 'updated_at',
  setoran_hafalan: 'created_at',
  tugas_konfirmasi_ortu: 'verified_at',
  tugas_pr: 'created_at',
};

const MEMBER_COLUMNS = ['nis', 'siswa_nis', 'username', 'jam_ke'];

export const isFilled = (value: unknown) => value !== undefined && value !== null && value !== '';

/** Subjects and evaluations are written in several ways: the database has columns by which each is found. */
export const foundBy = (column: string, value: unknown): [column: string, value: unknown] => {
  if (column === 'mapel') return ['kunci_mapel', subjectKey(String(value))];
  return column === 'jenis' ? ['kunci_jenis', plain(String(value))] : [column, value];
};

export interface RecordKey {
  /** Tells the rows of one group apart. */
  column: string;
  /** What all rows of the group have in common. */
  shared: AnyRow;
}

/** How the stored copy of a row is found; null when the row can only be added. */
export function recordKey(table: string, row: AnyRow): RecordKey | null {
  if (!isFilled(row.id_sekolah)) return null;
  const school = { id_sekolah: row.id_sekolah };
  if (!UPSERTED_TABLES.includes(table) && row.id !== undefined && row.id !== null) {
    return { column: 'id', shared: school };
  }
  if (table === 'jurnal_akademik' && row.id_jurnal) return { column: 'id_jurnal', shared: school };
  const columns = OFFLINE_NATURAL_KEYS[table];
  if (!columns?.every(column => isFilled(row[column]))) return null;
  const member = columns.find(column => MEMBER_COLUMNS.includes(column))!;
  const rest = columns.filter(column => column !== member);
  return { column: member, shared: Object.fromEntries(rest.map(column => foundBy(column, row[column]))) };
}
