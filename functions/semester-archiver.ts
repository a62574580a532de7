/*
 * Closes a school's semester in steps that the caller takes one by one: a count of what would go,
 * a backup in pages, then the bundling with an optional purge. The first three actions run in a
 * transaction that begins by demanding that the period exists, and they share the conditions in
 * `TABLES`, so count and backup choose rows alike. `sejak`, handed out with the backup and sent
 * back with the purge, ties the two together: rows that changed in between stop the deletion.
 * Hand-over notes go to `saveEstafet` instead.
 */
import { SERVICE } from './caller.ts';
import type { Transaction } from './frame.ts';
import { type FunctionCall, Refused, requireGroup, requireWriter, type ServerFunction } from './frame.ts';
import { entryOf, textOf } from './input.ts';
import { saveEstafet } from './semester-archiver-estafet.ts';

interface Period {
  school: string;
  tahunAjaran: string;
  semester: string;
}

const periodOf = ({ body }: FunctionCall): Period => ({
  school: textOf(body.idSekolah, 100),
  tahunAjaran: textOf(body.tahunAjaran, 20).trim(),
  semester: textOf(body.semester, 20),
});

/** One transaction about a period that exists. */
const inPeriod = <T>(
  { db }: FunctionCall,
  { school, tahunAjaran, semester }: Period,
  work: (tx: Transaction, values: [string, string, string]) => Promise<T>,
) =>
  db.as(SERVICE, async tx => {
    // Comes first, so a misspelt year or semester is refused and doesn't pass for a period without
    // rows.
    await tx.query('select layanan.tuntut_periode($1, $2)', [tahunAjaran, semester]);
    // The order gives the placeholders their meaning: $1 school, $2 year, $3 semester. Both
    // conditions below count on it, and further values follow from $4.
    return work(tx, [school, tahunAjaran, semester]);
  });

/**
 * For tables whose rows carry their period. Those with a date alone use `BY_DATE`, which includes
 * the first day and excludes the end, so a day can't fall into two adjoining semesters.
 */
const BY_PERIOD = 'id_sekolah = $1 and tahun_ajaran = $2 and semester = $3';
const BY_DATE = `id_sekolah = $1 and tanggal >= (layanan.rentang_semester($2, $3)).mulai
  and tanggal < (layanan.rentang_semester($2, $3)).sampai`;

interface BackupTable {
  /** By what it is read on from page to page. */
  key: string;
  /**
   * A condition over $1 to $3 that is put into the SQL as it stands, so it must be fixed text and
   * never come from a request.
   */
  where: string;
  /** Loses the period's rows when it is closed: `layanan.kosongkan_periode` deletes them. */
  isPurged?: true;
}

/** What the backup holds. */
const TABLES: Record<string, BackupTable> = {
  nilai: { key: 'id', where: BY_PERIOD, isPurged: true },
  absensi: { key: 'id', where: BY_PERIOD, isPurged: true },
  jurnal_akademik: { key: 'id_jurnal', where: BY_PERIOD, isPurged: true },
  izin_siswa: { key: 'id', where: BY_DATE, isPurged: true },
  pelanggaran: { key: 'id', where: BY_PERIOD, isPurged: true },
  keterlambatan: { key: 'id', where: BY_PERIOD, isPurged: true },
  log_sholat: { key: "concat_ws('|', nis, tanggal, sesi)", where: BY_DATE, isPurged: true },
  setoran_hafalan: { key: 'id::text', where: BY_DATE, isPurged: true },
  jurnal_piket: { key: 'id::text', where: BY_DATE },
  absensi_guru: { key: 'id::text', where: BY_PERIOD },
};
/**
 * The order of the keys is also the order in which the backup walks through the tables.
 */
const TABLE_NAMES = Object.keys(TABLES);
const PURGED = TABLE_NAMES.filter(name => TABLES[name]!.isPurged);

async function preview(call: FunctionCall, period: Period) {
  await requireGroup(call, period.school);
  return inPeriod(call, period, async (tx, values) => {
    // Rows of a number that no student has can be summed up nowhere, and stay.
    const counts = PURGED.map(table => {
      // Lessons belong to a class and have no student's number to compare. The others are compared
      // with all students of the school, active or not: a graduate's marks count although he isn't
      // in `activeStudents`.
      const ofStudents = table === 'jurnal_akademik' ? '' : ' and nis in (select nis from murid)';
      return `(select count(*) from public.${table} where ${TABLES[table]!.where}${ofStudents}) as ${table}`;
    });
    const { rows } = await tx.query<Record<string, number>>(
      `with murid as materialized (
         select nis, layanan.terdaftar(status) and (nis in (select nis from layanan.anggota_periode($1, $2, $3))
             or arsip_akademik ? layanan.kunci_arsip($2, $3)) as aktif
         from public.siswa where id_sekolah = $1)
       select (select count(*) from murid where aktif) as siswa, ${counts.join(', ')}`,
      values,
    );
    // Takes the students out, so that the sum below runs over the table counts alone.
    const { siswa, ...tables } = rows[0]!;
    return {
      success: true,
      counts: {
        activeStudents: Number(siswa),
        nilaiRows: Number(tables.nilai),
        absensiRows: Number(tables.absensi),
        totalDailyRows: Object.values(tables).reduce((sum, count) => sum + Number(count), 0),
      },
    };
  });
}

const PAGE_ROWS = 20_000;

/** One page of one table: a large school holds some hundred megabytes. */
async function exportBackup(call: FunctionCall, period: Period) {
  await requireGroup(call, period.school);
  const name = textOf(call.body.tabel, 50) || TABLE_NAMES[0]!;
  // The name goes into the SQL as text, where no placeholder can stand, so it must be one of the
  // known tables before it is used.
  const table = entryOf(TABLES, name);
  if (!table) throw new Refused('Tabel cadangan tidak dikenal.');
  return inPeriod(call, period, async (tx, values) => {
    // The lowest transaction still running when the page begins: whatever is older is settled and
    // visible, whatever is newer may be missing from the backup. It is read before the rows, so a
    // change that lands in between counts as not backed up, never the other way round.
    const begun = await tx.query<{ sejak: string }>(
      'select pg_snapshot_xmin(pg_current_snapshot())::text as sejak',
    );
    // Goes on after the last key seen and not by offset, so rows added or removed between pages
    // don't shift the rest. The condition and the order must use the same expression, or rows
    // would be skipped.
    const { rows } = await tx.query<{ kunci: string; baris: unknown }>(
      `select ${table.key} as kunci, to_jsonb(t) as baris from public.${name} t
       where ${table.where} and ${table.key} > $4 order by ${table.key} limit ${PAGE_ROWS}`,
      [...values, textOf(call.body.sesudah, 500)],
    );
    const next = TABLE_NAMES[TABLE_NAMES.indexOf(name) + 1];
    // A full page may have more behind it, so the same table is asked again from its last key.
    // With 20,003 rows the second page brings 3 and leads on to the next table; with exactly
    // 20,000 it is empty and does the same.
    const last = rows.length === PAGE_ROWS ? rows.at(-1)!.kunci : null;
    return {
      success: true,
      backup: { [name]: rows.map(({ baris }) => baris) },
      sejak: begun.rows[0]!.sejak,
      berikutnya: last !== null ? { tabel: name, sesudah: last } : next ? { tabel: next } : null,
    };
  });
}

/** Final marks and hand-over of all who were here then into the archives; with `purgeDaily` the daily rows go. */
async function bundle(call: FunctionCall, period: Period) {
  const { body } = call;
  await requireWriter(call, period.school);
  // Zero or an unreadable value falls back to 75, and the rest is held within 1 to 100: 150
  // becomes 100, -5 becomes 1.
  const kkm = Math.min(100, Math.max(1, Number(body.kkmDefault) || 75));
  return inPeriod(call, period, async (tx, values) => {
    // Only a real `true` purges. Without `sejak` the procedure gets null and has no backup to
    // compare with.
    const { rows } = await tx.query<{ result: { bundled_students: number } }>(
      'select layanan.tutup_periode($1, $2, $3, $4, $5, $6, $6, $7::xid8) as result',
      [...values, kkm, textOf(body.kurikulum, 50), body.purgeDaily === true, textOf(body.sejak, 20) || null],
    );
    const { result } = rows[0]!;
    // Thrown inside the transaction, after the procedure has run, so that whatever it did is
    // undone along with it.
    if (result.bundled_students === 0)
      throw new Refused(
        'Tidak ada siswa aktif yang terdeteksi. Proses dibatalkan otomatis demi keamanan data.',
      );
    return { success: true, result };
  });
}

/** Closes a semester: looks ahead, hands out the backup, bundles. The homeroom room's hand-over notes come here too. */
export const semesterArchiver: ServerFunction = call => {
  const period = periodOf(call);
  switch (call.body.action) {
    case 'preview_bundle':
      return preview(call, period);
    case 'export_backup':
      return exportBackup(call, period);
    case 'execute_bundle':
      return bundle(call, period);
    case 'save_estafet':
      // Hands on the school alone: a note is not bound to the period in the request, which is not
      // checked here.
      return saveEstafet(call, period.school);
    default:
      // Thrown at once and not as a rejected promise, since this function isn't async; the route
      // calls it inside its `try`, which catches both.
      throw new Refused('Tindakan tidak dikenal.');
  }
};
