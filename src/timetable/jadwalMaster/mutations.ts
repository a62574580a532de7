import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { changedRows, chunked, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow, storeRows, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { type PeriodSettings, type ProfileName, slotTimes } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../slots';
import { findMoveClashes, findSlotClashes, type Moves, withMoves } from './clashes';
import { keepDeviceSettings, periodSettings, timetableSlots } from './queries';
import { isOfEntry } from './slotDraft';

export type NewSlot = Omit<RowOf<'jadwal_master'>, 'id' | keyof TimetableScope>;

const GONE = 'Jadwal ini sudah dihapus pengguna lain, atau akun Anda tidak boleh mengubahnya.';

/** Own timetables, dashboards and lists of classes are read from the same lessons. */
const refresh = () => queryClient.invalidateQueries();

const audit = (action: string, details: string) => void logActivity(action, 'Jadwal Master', details);

/** Somebody else was faster with this time of a class or a teacher. */
export class Clash extends Error {}

/** The timetable as it is now: what a colleague has planned since the page was read stands in the way, too. */
const newestSlots = (scope: TimetableScope) =>
  queryClient.fetchQuery({ ...timetableSlots(scope), networkMode: 'always' });

function refuseClashes(newest: readonly TimetableSlot[], lessons: readonly (NewSlot & { id?: number })[]) {
  const clashes = lessons.flatMap(({ jam_ke, username_guru, nama_guru, ...place }) => {
    const wanted = { ...place, username_guru: username_guru ?? '', from: jam_ke, to: jam_ke };
    return findSlotClashes(newest, wanted, nama_guru || undefined);
  });
  if (clashes.length > 0) throw new Clash(clashes.join('\n'));
}

/** Stores a run of lessons, the only ones that `entry` names: one that was shortened after a lost answer loses the rest. */
export async function addSlots(
  scope: TimetableScope,
  entry: number,
  slots: readonly NewSlot[],
): Promise<void> {
  const { id_sekolah } = scope;
  const rows = slots.map((slot, at) => ({ ...slot, ...scope, id: entry + at }));
  const newest = await newestSlots(scope);
  refuseClashes(
    newest.filter(({ id }) => !isOfEntry(id, entry)),
    slots,
  );
  for (const { id } of newest.filter(({ id }) => isOfEntry(id, entry) && id >= entry + rows.length))
    await deleteRow('jadwal_master', { id, id_sekolah }, {}, GONE);
  await storeRows('jadwal_master', rows);
  const { kelas, hari } = slots[0]!;
  audit('CREATE', `Menambahkan ${slots.length} jam pelajaran baru untuk kelas ${kelas} pada ${hari}`);
  await refresh();
}

/** Stores what differs from the lesson as it was `shown`; its times only together with its place in the day. */
export async function updateSlot(scope: TimetableScope, shown: TimetableSlot, slot: NewSlot): Promise<void> {
  const { jam_mulai, jam_selesai, ...rest } = slot;
  const change = changedFields(shown, rest);
  const isMoved = change.hari !== undefined || change.jam_ke !== undefined;
  const { id_sekolah } = scope;
  if (isMoved || change.kelas !== undefined || change.username_guru !== undefined)
    refuseClashes(await newestSlots(scope), [{ ...slot, id: shown.id }]);
  await updateRow(
    'jadwal_master',
    { id: shown.id, id_sekolah },
    { ...change, ...(isMoved && { jam_mulai, jam_selesai }) },
    { filledFrom: shown, gone: GONE },
  );
  audit('UPDATE', `Memperbarui jadwal kelas ${slot.kelas} pada ${slot.hari}`);
  await refresh();
}

export async function deleteSlot(
  { id_sekolah }: TimetableScope,
  { id, hari, jam_ke, kelas, mapel, username_guru }: TimetableSlot,
): Promise<void> {
  try {
    await deleteRow('jadwal_master', { id, id_sekolah }, { hari, jam_ke, kelas, mapel, username_guru }, GONE);
    audit('DELETE', 'Menghapus sebuah jadwal pelajaran secara permanen');
  } finally {
    await refresh();
  }
}

type SlotChange = Pick<TimetableSlot, 'id' | 'jam_mulai' | 'jam_selesai'> & Partial<TimetableSlot>;

/** An answer holds a thousand rows; a longer list would look as if the rest had been deleted. */
const SLOTS_AT_ONCE = 1000;

/** Answers how many of the slots somebody else has deleted meanwhile. */
async function changeSlots(scope: TimetableScope, changes: readonly SlotChange[]): Promise<number> {
  let missing = 0;
  try {
    for (const some of chunked(changes, SLOTS_AT_ONCE)) {
      const reply = await supabase.rpc('ubah_jadwal', {
        p_id_sekolah: scope.id_sekolah,
        p_ubah: some as unknown as Json,
      });
      missing += some.length - rowsOf(reply).length;
    }
  } finally {
    await refresh();
  }
  return missing;
}

export async function saveMoves(
  scope: TimetableScope,
  moves: Moves,
  settings: PeriodSettings,
): Promise<number> {
  const known = findMoveClashes(queryClient.getQueryData(timetableSlots(scope).queryKey) ?? [], moves);
  const clashes = findMoveClashes(await newestSlots(scope), moves).filter(clash => !known.includes(clash));
  if (clashes.length > 0)
    throw new Clash(`${clashes.join('\n')}\n\nPindahkan salah satunya, lalu simpan lagi.`);
  const changes = [...moves].map(([id, place]) => ({
    id,
    ...place,
    ...slotTimes(place.jam_ke, place.hari, settings),
  }));
  const missing = await changeSlots(scope, changes);
  audit('UPDATE', 'Menyimpan perubahan posisi jadwal secara kolektif (Drag & Drop)');
  return missing;
}

/**
 * Stores when periods begin and end, as far as somebody has changed it since it was `shown`, and gives every lesson of
 * the school year and semester its new times. Lessons that were moved on the screen are stored where they lie.
 */
export async function savePeriodSettings(
  scope: TimetableScope,
  shown: PeriodSettings,
  edited: PeriodSettings,
  moves: Moves,
): Promise<void> {
  const { queryKey } = periodSettings(scope);
  const newest = await queryClient.fetchQuery({ ...periodSettings(scope), networkMode: 'always' });
  // Two people may set up the same kind of day: of its profile, too, only what was changed.
  const profile = (name: ProfileName) => ({
    ...newest[name],
    ...changedFields(shown[name], edited[name]),
  });
  const settings: PeriodSettings = {
    ...newest,
    ...changedFields(shown, edited),
    default: profile('default'),
    jumat: profile('jumat'),
    sabtu: profile('sabtu'),
  };
  const row = { ...scope, settings: settings as unknown as Json, updated_at: new Date().toISOString() };
  const stored = supabase
    .from('jadwal_settings')
    .upsert(row, { onConflict: 'id_sekolah,tahun_ajaran,semester' })
    .select('semester');
  changedRows(await stored, 'Pengaturan tidak tersimpan. Akun Anda mungkin tidak boleh mengubahnya.');
  keepDeviceSettings(settings);
  queryClient.setQueryData(queryKey, settings);
  try {
    // Read afresh: a lesson that somebody has just moved would get the times of its old period.
    const slots = withMoves(await newestSlots(scope), moves);
    const changes = slots.map(({ id, hari, jam_ke }) => ({
      id,
      ...moves.get(id),
      ...slotTimes(jam_ke, hari, settings),
    }));
    if (changes.length > 0) await changeSlots(scope, changes);
  } catch (error) {
    throw new Error(
      `Pengaturan tersimpan, tetapi jam pada jadwal yang sudah ada belum diperbarui. Simpan sekali lagi.\n${messageOf(error)}`,
    );
  }
}

/** Stores an imported timetable whole or not at all; with `replaces` in place of the period's old one. */
export async function importSlots(
  scope: TimetableScope,
  slots: readonly NewSlot[],
  replaces: boolean,
): Promise<number> {
  const { data, error } = await supabase.rpc('ganti_jadwal', {
    p_id_sekolah: scope.id_sekolah,
    p_tahun_ajaran: scope.tahun_ajaran,
    p_semester: scope.semester,
    p_baris: slots as unknown as Json,
    p_hapus_lama: replaces,
  });
  if (error) throw new Error(error.message);
  const method = replaces ? 'Ganti Semua' : 'Tambahkan Saja';
  audit('CREATE', `Mengimport ${data} jadwal dari Excel (Metode ${method})`);
  await refresh();
  return data;
}
