export type AnyRow = Record<string, unknown>;

/** What makes a row of a table the same record when it carries no `id`. */
export const OFFLINE_NATURAL_KEYS: Record<string, readonly string[]> = {
  absensi_guru: ['id_sekolah', 'username', 'tanggal', 'tahun_ajaran', 'semester'],
  nilai: ['id_sekolah', 'nis', 'mapel', 'jenis', 'tahun_ajaran', 'semester'],
  ljk_hasil: ['id_sekolah', 'ujian_id', 'nis'],
  absensi: ['id_sekolah', 'nis', 'tanggal', 'kelas', 'mapel'],
  log_sholat: ['id_sekolah', 'nis', 'tanggal', 'sesi'],
  keterlambatan: ['id_sekolah', 'nis', 'tanggal'],
  tugas_konfirmasi_ortu: ['id_sekolah', 'tugas_id', 'siswa_nis'],
  p5_nilai: ['id_sekolah', 'tahun_ajaran', 'semester', 'nis', 'projek_id', 'dimensi'],
};

const PERSON_COLUMNS = ['nis', 'siswa_nis', 'username'];

export const isFilled = (value: unknown) => value !== undefined && value !== null && value !== '';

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
  // Grade screens make a new id at every save: only the evaluation and the student tell a mark.
  if (table !== 'nilai' && row.id !== undefined && row.id !== null) return { column: 'id', shared: school };
  if (table === 'jurnal_akademik' && row.id_jurnal) return { column: 'id_jurnal', shared: school };
  const columns = OFFLINE_NATURAL_KEYS[table];
  if (!columns?.every(column => isFilled(row[column]))) return null;
  const person = columns.find(column => PERSON_COLUMNS.includes(column))!;
  const rest = columns.filter(column => column !== person);
  return { column: person, shared: Object.fromEntries(rest.map(column => [column, row[column]])) };
}
