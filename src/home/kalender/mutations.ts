/*
 * Writes to the school calendar: saving and deleting single items, and replacing or filling in a
 * year's national holidays. Each write is followed by a refresh of the calendar queries, so views
 * pick up the change from there. A pull asks first, fetches the decreed days, turns them into rows
 * and swaps them in with one database call. If any of that fails, the user is offered the holidays
 * of fixed date instead, which are added to what is there.
 */
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { supabase } from '@/core/backend/client';
import { callFunction } from '@/core/backend/functions';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { settings } from '@/core/settings';
import { isHariLiburEvent } from '@/teacher-attendance/shared/recapRules';
import { type AgendaForm, type CalendarEvent, formatAgendaRange, kindOf } from './agenda';
import { type DecreedHoliday, type Holiday, holidaysIn, missingHolidays, nationalHolidays } from './holidays';
import { loadKalender } from './queries';

/**
 * Matches every query whose key begins with 'kalender'. The promise settles after the active ones
 * have been fetched again, so callers can wait for it.
 */
const refreshCalendar = () => queryClient.invalidateQueries({ queryKey: ['kalender'] });

/** Adds an item. Its `id` is made with the form: saved again after a lost answer, it is still one. */
export async function saveAgenda(idSekolah: string, id: string, form: AgendaForm): Promise<void> {
  // An empty end day is stored as null, which the calendar reads as an item of one day.
  const { tgl_mulai, tgl_akhir, nama_agenda } = form;
  const { error } = await supabase.from('kalender').upsert({
    id,
    id_sekolah: idSekolah,
    tanggal: tgl_mulai,
    tanggal_akhir: tgl_akhir || null,
    nama: nama_agenda,
    jenis: kindOf(form),
  });
  // The client returns database errors instead of throwing them; without this line a refused write
  // would pass as saved.
  if (error) throw new Error(messageOf(error));
  // Not awaited, so the form can finish as soon as the row is stored.
  void refreshCalendar();
}

/** Asks, and takes an item out of the calendar; true once it is gone. */
export async function deleteAgenda({ id_sekolah, ...event }: CalendarEvent): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Hapus Agenda?',
    text: `"${event.nama}" pada ${formatAgendaRange(event)} akan dihapus dari kalender.${isHariLiburEvent(event) ? ' Sekolah tidak lagi libur karenanya.' : ''}`,
    icon: 'warning',
    danger: true,
    restsOn: [],
    confirmButtonText: 'Ya, Hapus',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return false;
  try {
    const gone = 'Agenda tidak dapat dihapus. Muat ulang halaman, lalu coba lagi.';
    // The refresh runs after a failure too, since the list on screen may then be out of date.
    // `finally` waits for it, so the toast comes after the new list.
    await deleteRow('kalender', { id: event.id, id_sekolah }, {}, gone).finally(refreshCalendar);
    dialogService.toast('Agenda dihapus dari kalender.');
    return true;
  } catch (error) {
    // The failure is told here and turned into false, so the caller needs no catch of its own.
    tellFailure(error);
    return false;
  }
}

/** Puts the given days in the place of all days off that the year had, or changes nothing. */
async function replaceHolidays(idSekolah: string, year: number, holidays: Holiday[]): Promise<number> {
  const { data, error } = await supabase.rpc('ganti_libur_nasional', {
    p_id_sekolah: idSekolah,
    p_tahun: year,
    p_baris: holidays,
  });
  if (error) throw new Error(`DB Simpan: ${messageOf(error)}`);
  // Awaited, so the calendar is up to date before the count is announced.
  await refreshCalendar();
  return data;
}

function askHolidayApi(api: string, year: number): Promise<Response | null> {
  // The origin is only a base: a path such as "/api/libur" is resolved against it, a full address
  // keeps its own host. `set` replaces a year already in the query and leaves other parameters
  // alone.
  const address = new URL(api, location.origin);
  address.searchParams.set('year', String(year));
  // A network failure becomes null, so the caller can treat it like a reply with an error status.
  return fetch(address).catch(() => null);
}

async function fetchDecreedHolidays(year: number): Promise<DecreedHoliday[]> {
  const reply = await callFunction('fetch-hari-libur', { year }, { anonymous: true });
  // A failed reply and an empty list both lead on to the second source.
  const holidays = reply.ok ? holidaysIn(reply.data) : [];
  if (holidays.length > 0) return holidays;
  if (reply.data === null) {
    console.warn('[Kalender] Edge fetch-hari-libur tidak tersedia, mencoba endpoint langsung:', reply.error);
  }
  const { HOLIDAY_API_URL } = settings;
  // Without a second source, the first one's "not decreed yet" is the answer.
  if (!HOLIDAY_API_URL && reply.data !== null) return [];
  const answer = HOLIDAY_API_URL ? await askHolidayApi(HOLIDAY_API_URL, year) : null;
  // Null stands for a failed request, or for no second address when the first source gave no data
  // either.
  if (!answer?.ok) throw new Error('Server API Hari Libur sedang tidak dapat dijangkau');
  return holidaysIn(await answer.json());
}

async function pullHolidays(idSekolah: string, year: number): Promise<number> {
  const decreed = await fetchDecreedHolidays(year);
  // Both checks stand before the replacement, so an empty result can't wipe the year's holidays.
  // The first catches an empty answer; the second one whose entries have no usable date in this
  // year, such as only "2027-01-01" for 2026.
  if (decreed.length === 0) throw new Error(`Data libur untuk tahun ${year} belum tersedia di API`);
  const holidays = nationalHolidays(year, decreed);
  if (holidays.length === 0) throw new Error(`Format data libur tahun ${year} kosong`);
  return replaceHolidays(idSekolah, year, holidays);
}

/** Adds to what the calendar holds: feasts that somebody has pulled or typed stay. */
async function installOfflineHolidays(idSekolah: string, year: number): Promise<void> {
  dialogService.loading('Memasang Data Offline...');
  try {
    // By default the query client pauses a fetch while it believes the browser is offline, and the
    // loading dialog would wait with it. 'always' makes it try, and a failure reaches the catch
    // below.
    const events = await queryClient.fetchQuery({ ...loadKalender(idSekolah), networkMode: 'always' });
    // missingHolidays leaves out the school, which each row needs before it is stored.
    const holidays = missingHolidays(year, events).map(day => ({ ...day, id_sekolah: idSekolah }));
    if (holidays.length === 0) {
      dialogService.fire('Info', `Libur bertanggal tetap tahun ${year} sudah ada di kalender.`, 'info');
      return;
    }
    const { error } = await supabase.from('kalender').upsert(holidays);
    if (error) throw error;
    await refreshCalendar();
    dialogService.fire(
      'Berhasil!',
      `${holidays.length} data libur offline tahun ${year} berhasil dipasang! Tambahkan sendiri hari raya yang tanggalnya berubah, atau tarik lagi nanti.`,
      'success',
    );
  } catch (error) {
    dialogService.fire('Error', messageOf(error), 'error');
  }
}

/** Asks, replaces the year's national holidays by the decreed ones, and says what came of it. */
export async function pullNationalHolidays(idSekolah: string, year: number): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Tarik Libur Nasional?',
    text: `Sistem akan mengunduh data libur nasional tahun ${year} secara otomatis dari server Pemerintah.`,
    icon: 'question',
    confirmButtonText: 'Ya, Tarik Data!',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  dialogService.loading('Menyinkronkan Data...');
  try {
    const count = await pullHolidays(idSekolah, year);
    dialogService.fire('Sukses!', `${count} hari libur nasional tahun ${year} berhasil ditarik!`, 'success');
  } catch (error) {
    console.error('Error Tarik Libur:', error);
    // Any failure of the pull ends here, in fetching as well as in saving. A full stop at the end
    // of the message is removed because the sentence adds its own.
    const offer = await dialogService.fire({
      title: 'Koneksi API Terblokir',
      text: `${messageOf(error).replace(/\.$/, '')}. Sepertinya jaringan atau browser Bapak memblokir akses ke API luar. Ingin memasang libur bertanggal tetap secara offline? Hari raya yang tanggalnya berubah, seperti Idul Fitri, tidak termasuk.`,
      icon: 'warning',
      confirmButtonText: 'Ya, Pasang Offline',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (offer.isConfirmed) await installOfflineHolidays(idSekolah, year);
  }
}
