/*
 * Reminds parents of arrears, by push notification to one student, a class or the school, or by
 * WhatsApp chat. The lists come from a screen that may be out of date, so every route reads the
 * debts again through readDebts just before sending and leaves out whoever has paid. The push
 * routes share sendNotices, which counts the outcomes and words the remarks for the closing
 * dialog. The WhatsApp route goes student by student, and remindClass repeats it with a question
 * in between.
 */
import { dialogService } from '@/core/app/dialogService';
import { callFunction } from '@/core/backend/functions';
import { chunked } from '@/core/backend/paged';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { localDate } from '@/core/lib/dates';
import { arrearsMessage, arrearsWords } from '@/core/lib/parentMessages';
import { parentPhone } from '@/core/lib/students';
import { messageOf } from '@/core/lib/text';
import { formatCurrency } from '../../shared/keuanganUtils';
import type { ArrearsClassSummary, ArrearsStudent } from './arrears';

const debtOf = ({ tunggakan, rincianTunggakan }: ArrearsStudent) => ({
  amount: formatCurrency(tunggakan),
  lines: rincianTunggakan,
});

/** What is left of the debts that the screen shows; nothing of whoever has paid since. */
export type ReadDebts = (students: readonly ArrearsStudent[]) => Promise<ArrearsStudent[]>;

/** Tells the parents what is owed; answers why the notice didn't get through, or null. */
async function sendArrearsNotice(idSekolah: string, student: ArrearsStudent): Promise<string | null> {
  const { nis, nama, kelas } = student;
  // The id carries the current time in milliseconds, so a later reminder to the same student gets
  // an id of its own.
  const { status, error } = await callFunction('notify-ortu', {
    type: 'INSERT',
    table: 'keuangan',
    record: {
      id: `KEU_${nis}_${Date.now()}`,
      id_sekolah: idSekolah,
      nis,
      nama_kelas: kelas || '-',
      modul: 'keuangan',
      status: 'Tunggakan',
      keterangan: arrearsWords(debtOf(student)),
      kelas,
      nama_siswa: nama,
      tanggal: localDate(),
    },
  });
  // Null means delivered. A failure without a text becomes an empty string, which still differs
  // from null and so isn't counted as sent.
  return status >= 200 && status < 300 ? null : (error ?? '');
}

/**
 * How many students are read again at a time. Small parts keep the debts fresh: in a long run the
 * last parents get amounts read shortly before their notice, not at the start.
 */
const AT_ONCE = 20;

/** One after another: the parents' service takes no bursts, and many parents take minutes. */
async function sendNotices(idSekolah: string, students: readonly ArrearsStudent[], readDebts: ReadDebts) {
  dialogService.loading('Mengirim...');
  let sent = 0;
  let paid = 0;
  let unread = 0;
  let refusal = '';
  for (const part of chunked(students, AT_ONCE)) {
    // A failed read skips its part and the run goes on. With 45 students the parts are 20, 20 and
    // 5; if the second can't be read, 20 count as unread and the other 25 are still handled.
    // Nobody is reminded on the strength of the old figures.
    const debtors = await readDebts(part).catch(() => null);
    if (!debtors) {
      unread += part.length;
      continue;
    }
    // Whoever is missing from the answer counts as paid, so readDebts must drop students without
    // debts rather than return them with zero.
    paid += part.length - debtors.length;
    for (const student of debtors) {
      // Awaited inside the loop on purpose: sending in parallel would be the burst that the
      // service doesn't take. The last refusal replaces earlier ones.
      const reason = await sendArrearsNotice(idSekolah, student);
      if (reason === null) sent += 1;
      else refusal = reason;
    }
  }
  // Each remark begins with a space because it is appended straight after the closing sentence;
  // without remarks the result is an empty string.
  const more = [
    ...(paid > 0 ? [` ${paid} siswa ternyata sudah lunas dan tidak diingatkan.`] : []),
    ...(unread > 0
      ? [` Tagihan terbaru ${unread} siswa belum bisa dibaca, jadi belum dikirim. Coba lagi.`]
      : []),
    // One family may lack the application; where nobody was reached, it is something else.
    ...(sent === 0 && refusal ? [` ${refusal}`] : []),
  ].join('');
  return { sent, paid, more };
}

const tellPaid = ({ nama }: ArrearsStudent) =>
  dialogService.fire('Sudah Lunas', `Tagihan ${nama} baru saja dibayar. Tidak ada yang dikirim.`, 'info');

export async function notifyStudent(
  idSekolah: string,
  student: ArrearsStudent,
  readDebts: ReadDebts,
): Promise<void> {
  const { sent, paid } = await sendNotices(idSekolah, [student], readDebts);
  // With a single student, paid is 0 or 1, so anything above 0 means this very student owes
  // nothing any more.
  if (paid > 0) return void tellPaid(student);
  await (sent > 0
    ? dialogService.fire('Berhasil', 'Notifikasi terkirim ke Vororu Dira.', 'success')
    : dialogService.fire(
        'Gagal',
        'Terjadi kesalahan saat mengirim notifikasi. Pastikan ortu sudah menginstal aplikasi.',
        'error',
      ));
}

/**
 * Resolves to true only on confirmation; the callers treat any other way out of the dialog as a
 * no.
 */
const ask = (title: string, text: string, confirmButtonText: string, icon: 'warning' | 'info') =>
  dialogService
    .fire({ title, text, icon, confirmButtonText, showCancelButton: true, cancelButtonText: 'Batal' })
    .then(({ isConfirmed }) => isConfirmed);

export async function notifyClass(
  idSekolah: string,
  { kelas, siswa }: ArrearsClassSummary,
  readDebts: ReadDebts,
): Promise<void> {
  if (siswa.length === 0) return;
  const text = `Kirim push notification tagihan ke ${siswa.length} wali murid di kelas ${kelas} via Vororu Dira?`;
  if (!(await ask('Kirim Notifikasi Kelas?', text, 'Ya, Kirim', 'warning'))) return;
  // The question named the number on the screen. The number sent can be lower, and the remarks in
  // more tell of those who paid or couldn't be read.
  const { sent, more } = await sendNotices(idSekolah, siswa, readDebts);
  await dialogService.fire('Selesai', `Berhasil mengirim ${sent} notifikasi.${more}`, 'success');
}

export async function notifySchool(
  idSekolah: string,
  classes: readonly ArrearsClassSummary[],
  readDebts: ReadDebts,
): Promise<void> {
  if (classes.length === 0) return;
  // The classes hold debtors only, so a school can have classes and still nobody to remind; that
  // case gets a message of its own instead of a question about 0 parents.
  const siswa = classes.flatMap(summary => summary.siswa);
  if (siswa.length === 0) {
    await dialogService.fire('Info', 'Tidak ada siswa yang memiliki tunggakan saat ini.', 'info');
    return;
  }
  const text = `Sistem akan mengirimkan push notification tagihan SPP dan tunggakan ke ${siswa.length} wali murid secara massal via aplikasi Vororu Dira.`;
  if (!(await ask('Kirim Notifikasi ke Vororu Dira?', text, 'Ya, Kirim Sekarang', 'warning'))) return;
  const { sent, more } = await sendNotices(idSekolah, siswa, readDebts);
  await dialogService.fire(
    'Selesai',
    `Berhasil mengirim ${sent} dari ${siswa.length} notifikasi ke Vororu Dira.${more}`,
    'success',
  );
}

/** Opens the reminder in the parents' chat, or lets the user choose one when no number is known. */
export async function openArrearsWhatsApp(
  shown: ArrearsStudent,
  school: string,
  readDebts: ReadDebts,
): Promise<void> {
  // Errors end here in a dialog and aren't passed on, so in remindClass one student's failure
  // doesn't break off the rest.
  try {
    const [student] = await readDebts([shown]);
    if (!student) return void (await tellPaid(shown));
    // Message and phone number both come from the record just read, not from the one on the
    // screen.
    await sendWhatsApp(arrearsMessage(student, debtOf(student), school), parentPhone(student), []);
  } catch (error) {
    await dialogService.fire('Tagihan terbaru belum bisa dibaca', messageOf(error), 'error');
  }
}

/** The reminders of a class, each opened after the user's word: browsers let only one through at a time. */
export async function remindClass(
  { siswa }: ArrearsClassSummary,
  school: string,
  readDebts: ReadDebts,
): Promise<void> {
  if (siswa.length === 0) return;
  const text = `Sistem akan mengirimkan pesan tagihan ke ${siswa.length} siswa secara berurutan. Browser akan membuka tab WhatsApp satu per satu.`;
  if (!(await ask('Kirim WA Massal?', text, 'Mulai Kirim', 'info'))) return;
  for (const [index, student] of siswa.entries()) {
    await openArrearsWhatsApp(student, school, readDebts);
    // After the last student there is no next one to ask about.
    if (index === siswa.length - 1) break;
    const { isConfirmed } = await dialogService.fire({
      title: 'Terkirim?',
      text: 'Lanjut ke siswa berikutnya?',
      icon: 'question',
      showCancelButton: true,
      confirmButtonText: 'Lanjut',
      cancelButtonText: 'Hentikan',
    });
    if (!isConfirmed) break;
  }
  await dialogService.fire('Selesai', 'Proses WA Massal telah selesai.', 'success');
}
