/*
 * Writes staff records and keeps the linked login accounts in step with them. Adding and editing
 * turn a duplicate number into a readable message, and after a write the cached staff queries are
 * marked stale. Where a login is concerned, the returned text says what became of it. The order of
 * steps matters: a newcomer's record is stored before the login is made, but the account is
 * blocked or deleted before the record is deactivated or removed.
 */
import { supabase } from '@/core/backend/client';
import { chunked } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow, storeRows, updateRow } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { writeInBatches } from '@/core/spreadsheet/importSheet';
import { createLogin, LoginRefused, NO_INITIAL_PASSWORD, readInitialPassword } from '../staff/newLogin';
import { rolesToGive } from '../staff/positionRoles';
import { isBlocked, roleText } from '../staff/roleText';
import { blockStaffAccount, deleteStaffAccount, findStaffAccount } from '../staff/staffAccount';
import { updateStaff } from '../staff/updateStaff';
import { readKnownNumbers } from './queries';
import { isFemale, type StaffDraft, type StaffMember, staffRow } from './staffMember';

/**
 * Matches by key prefix, so all cached pages and filters from loadStaffPage go stale together.
 */
const refreshStaff = () => queryClient.invalidateQueries({ queryKey: ['pegawai'] });

/**
 * Waits for the refresh, unlike the other writes here, so the promise resolves only once the lists
 * on screen have been fetched again.
 */
export async function toggleStaffPin(member: StaffMember): Promise<void> {
  await updateStaff(member, { is_pinned: !member.is_pinned });
  await refreshStaff();
}

/** A staff number stands once in a school. */
const wordsOf = ({ code, message }: { code?: string; message: string }) =>
  code === '23505' ? 'NIP/NIK sudah terdaftar' : message || 'Terdapat kesalahan.';

/** Says what has become of the login, where the change is about it. */
export async function updateStaffMember(member: StaffMember, draft: StaffDraft): Promise<string> {
  // An unset status counts as active, so leaving active duty means going from anything but false
  // to an explicit false.
  const wasActive = member.status_aktif !== false;
  if (wasActive && draft.status_aktif === false) {
    // The account is blocked and the status stored before the other fields are written. If
    // changeRecord then throws, say on a duplicate number, the deactivation still stands.
    const login = await deactivateStaff(member);
    // The copy mirrors what deactivateStaff has just stored, so the edit starts from the record's
    // present status and not from the earlier one.
    await changeRecord({ ...member, status_aktif: false }, draft);
    return login;
  }
  await changeRecord(member, draft);
  // Only a return from inactive to active goes past this line; an ordinary edit has nothing to say
  // about the login.
  if (wasActive || !draft.status_aktif) return '';
  // Taking somebody back does not unblock the account. It is only looked up, so that the message
  // can say who has to open it.
  const account = await findStaffAccount(member);
  return account && isBlocked(account.role)
    ? `Akun login @${account.username} masih diblokir. Minta pemilik sistem membukanya di menu Akun Login.`
    : '';
}

/**
 * The refresh is not awaited: the caller may go on as soon as the row is written.
 */
async function changeRecord(member: StaffMember, draft: StaffDraft): Promise<void> {
  await updateStaff(member, staffRow(member.id_sekolah, draft)).catch(error => {
    throw new Error(wordsOf(error));
  });
  void refreshStaff();
}

/**
 * The given id is spread in last, so it wins over one that staffRow might set.
 */
export async function addStaffMember(idSekolah: string, draft: StaffDraft, id: string): Promise<void> {
  await storeRows('pegawai', [{ ...staffRow(idSekolah, draft), id }]).catch(error => {
    throw new Error(wordsOf(error));
  });
  void refreshStaff();
}

/**
 * A role without an entry here appears in the message under its raw name.
 */
const ROLE_NAMES: Record<string, string> = { kepsek: 'Kepala Sekolah', admin_akademik: 'Admin Akademik' };

/** Makes the login of somebody who has just been added; says how it went. The staff record stands in any case. */
export async function addStaffLogin(
  idSekolah: string,
  draft: StaffDraft,
  username: string,
  giver: string,
): Promise<{ isMade: boolean; message: string }> {
  // The roles in given go into the new account; those in missing are merely named in the closing
  // message as still to be added by somebody else.
  const { given, missing } = rolesToGive(draft.jabatan_struktural, giver);
  try {
    const password = await readInitialPassword();
    // Thrown inside the try on purpose of sharing one path: a missing first password is reported
    // like any other failed login.
    if (!password) throw new LoginRefused(NO_INITIAL_PASSWORD, 'login');
    const account = {
      username,
      nama: draft.nama.trim(),
      role: roleText(given),
      gender: isFemale(draft.jk) ? 'P' : 'L',
    };
    await createLogin({ ...account, id_sekolah: idSekolah }, draft.nip_nik?.trim() ?? '', password);
  } catch (error) {
    const message = messageOf(error) || 'Kesalahan sistem';
    // A LoginRefused at step 'account' reads "gagal menautkan akun"; everything else, including
    // the missing password with step 'login', reads "gagal membuat akun".
    const step = error instanceof LoginRefused && error.step === 'account' ? 'menautkan' : 'membuat';
    return { isMade: false, message: `Pegawai tersimpan, tapi gagal ${step} akun: ${message}` };
  }
  void queryClient.invalidateQueries({ queryKey: ['akun'] });
  const message = `Pegawai & Akun login (@${username}) berhasil dibuat!`;
  // With kepsek and admin_akademik missing, this gives "Kepala Sekolah, Admin Akademik". With none
  // missing it is empty, and the sentence built from it goes unused.
  const roles = missing.map(role => ROLE_NAMES[role] ?? role).join(', ');
  const rest = `Hak akses ${roles} ditambahkan oleh kepala sekolah atau Admin TU di menu Tugas & Jabatan.`;
  return { isMade: true, message: missing.length > 0 ? `${message} ${rest}` : message };
}

/** Account first: of somebody who has left, the record may stay longer than the way in. Says which account it was. */
export async function deactivateStaff(member: StaffMember): Promise<string> {
  const account = await blockStaffAccount(member);
  // Not reached if blocking throws, so the record stays active and the whole step can be repeated.
  await updateStaff(member, { status_aktif: false });
  void refreshStaff();
  return account ? `Akun login @${account.username} diblokir.` : 'Tidak ada akun login yang tertaut.';
}

export async function deleteStaffPermanently(member: StaffMember): Promise<void> {
  const { id, id_sekolah, nama, status_aktif } = member;
  // Name and status as they were when deletion was confirmed, used as a condition on the next
  // write and on the final delete. That write stores the status the member already had: it serves
  // as the check, and it has to come before the account is deleted, which cannot be undone.
  const shown = { nama, status_aktif };
  // Whoever was taken back since keeps the login, too.
  await updateRow('pegawai', { id, id_sekolah }, { status_aktif }, { onlyIf: shown, left: 'belum dihapus' });
  await deleteStaffAccount(member);
  await deleteRow('pegawai', { id, id_sekolah }, shown, 'Data pegawai tidak dapat dihapus.');
  void refreshStaff();
}

/**
 * Rows per insert of an import: 45 rows make batches of 20, 20 and 5.
 */
const BATCH = 20;

/** The numbers of an import that the register has already. */
export async function knownNumbers(
  idSekolah: string,
  numbers: readonly string[],
): Promise<Set<string | null>> {
  // The numbers are asked for in chunks, one request after another, because an in filter travels
  // in the request URL and would grow with the import.
  const found = new Set<string | null>();
  for (const some of chunked(numbers))
    for (const number of await readKnownNumbers(idSekolah, some)) found.add(number);
  return found;
}

/** Adds the rows of an import; resolves to those that were refused. */
export async function importStaff(rows: readonly RowOf<'pegawai'>[], onProgress: (done: number) => void) {
  const refused = await writeInBatches(
    rows,
    async batch => {
      // The client returns database errors instead of throwing them, so the throw below is what
      // tells writeInBatches of a failure. An insert stands or falls as a whole: one duplicate
      // number turns down every row of that request.
      const { error } = await supabase.from('pegawai').insert(batch);
      if (error) throw new Error(wordsOf(error));
    },
    { size: BATCH, onProgress },
  );
  // Runs even if rows were refused, since others may have been stored.
  void refreshStaff();
  return refused;
}
