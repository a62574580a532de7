/**
 * What a family reads on its phone, in the words of a school and not of its records. One event has one id, whoever
 * sends it and however often: a correction takes the earlier notice's place.
 */

import { readAttendance } from '../src/core/lib/attendance.ts';
import { dayKey, spokenDay } from '../src/core/lib/dates.ts';
import { plain, sentence } from '../src/core/lib/text.ts';
import { conductText, givenReason } from '../src/discipline/shared/points.ts';
import { refusalNote } from '../src/homeroom/shared/refusal.ts';

export interface ParentNotice {
  id: string;
  /** The kind of event. */
  judul: string;
  pesan: string;
  /** How the ids begin that may say the same: the family hears it once. */
  event?: string;
  /** Never news, but a family that has read otherwise learns of it. */
  isCorrection?: boolean;
  /** Goes on: a later form of it is news, and corrects nothing. */
  isGrowing?: boolean;
}

export interface Child {
  nis: string;
  nama_siswa: string;
}

type Text = string | null;

/** A sentence of its own for what somebody has noted; nothing for a dash. */
function remark(label: string, text: Text | undefined): string {
  const said = text?.trim() ?? '';
  if (!/[\p{L}\p{N}]/u.test(said)) return '';
  return ` ${label}: ${sentence(said)}`;
}

const at = (jam: Text) => (jam?.trim() ? ` pukul ${jam.trim()}` : '');

const IN_LESSON = {
  Hadir: 'hadir di',
  Terlambat: 'terlambat masuk',
  Alpha: 'tidak hadir tanpa keterangan di',
} as const;

interface LessonMark {
  tanggal: string;
  jam: Text;
  mapel: Text;
  status: Text;
}

export function attendanceNotice({ nis, nama_siswa }: Child, mark: LessonMark): ParentNotice {
  const { tanggal, jam, mapel } = mark;
  const event = `presensi:${nis}:${dayKey(tanggal)}:`;
  const status = readAttendance(mark.status) ?? 'Alpha';
  const lesson = mapel?.trim() ? `pelajaran ${mapel.trim()}` : 'sekolah';
  return {
    id: `${event}${mapel ?? ''}`,
    event,
    judul: 'Presensi Siswa',
    pesan:
      status === 'Sakit' || status === 'Izin'
        ? `Ananda ${nama_siswa} tercatat ${status.toLowerCase()}, ${spokenDay(tanggal)}.`
        : // The hour is that of the roll, not that of somebody who came late.
          `Ananda ${nama_siswa} ${IN_LESSON[status]} ${lesson}, ${spokenDay(tanggal)}${status === 'Terlambat' ? '' : at(jam)}.`,
    // Of an unexcused absence the school speaks to the family itself.
    isCorrection: status === 'Alpha',
  };
}

interface Mark {
  id: string;
  mapel: Text;
  jenis: Text;
  skor: number;
}

/** Without a day: whoever corrects one mark saves those of the whole class anew, and their families would be told again. */
export function markNotice({ nis, nama_siswa }: Child, mark: Mark): ParentNotice {
  const { id, mapel, jenis, skor } = mark;
  return {
    // Evaluations and subjects may get another name.
    id: `nilai:${nis}:${id}`,
    judul: `Nilai ${mapel ?? ''}`.trim(),
    pesan: sentence(
      `Ananda ${nama_siswa} memperoleh nilai ${String(skor).replace('.', ',')} untuk ${[jenis, mapel].filter(Boolean).join(' ')}`,
    ),
  };
}

interface Permit {
  tanggal: string;
  kategori_izin: Text;
  status: string;
  alasan: Text;
}

/** "Izin sakit ananda Adi untuk 5 Januari 2027 disetujui." */
export function permitSentence(whose: string, { tanggal, kategori_izin, status, alasan }: Permit): string {
  const kind = plain(kategori_izin);
  const what = /^izin\b/.test(kind) || !kind ? kind || 'izin' : `izin ${kind}`;
  const isRefused = status === 'Ditolak';
  const why = isRefused ? remark('Alasan', refusalNote(alasan)) : '';
  // Whoever has left through the gate since, or is back, had been allowed to.
  const answer = isRefused ? 'ditolak' : 'disetujui';
  const sentence = `${what} ${whose} untuk ${spokenDay(tanggal)} ${answer}.${why}`;
  return sentence.charAt(0).toUpperCase() + sentence.slice(1);
}

export const permitNotice = ({ nama_siswa }: Child, permit: Permit & { id: string }): ParentNotice => ({
  id: `izin:${permit.id}`,
  judul: 'Izin Siswa',
  pesan: permitSentence(`ananda ${nama_siswa}`, permit),
});

interface Conduct {
  id: string;
  tanggal: string;
  tipe: Text;
  bentuk_pelanggaran: Text;
  poin: number;
}

export function conductNotice({ nama_siswa }: Child, conduct: Conduct): ParentNotice {
  const { id, tanggal, tipe, bentuk_pelanggaran: form, poin } = conduct;
  const text = conductText(tipe, form ?? '-', poin);
  return {
    id: `tatib:${id}`,
    judul: tipe === 'penghargaan' ? 'Apresiasi Karakter' : 'Tata Tertib',
    pesan: `Ananda ${nama_siswa}, ${spokenDay(tanggal)}. ${text === form ? `${text} (${poin} poin)` : text}.`,
  };
}

interface Lateness {
  tanggal: string;
  jam_kedatangan: Text;
  alasan: Text;
}

export const latenessNotice = (
  { nis, nama_siswa }: Child,
  { tanggal, jam_kedatangan, alasan }: Lateness,
): ParentNotice => ({
  id: `terlambat:${nis}:${dayKey(tanggal)}`,
  judul: 'Keterlambatan',
  pesan: `Ananda ${nama_siswa} terlambat datang ke sekolah, ${spokenDay(tanggal)}${at(jam_kedatangan)}.${remark('Alasan', givenReason(alasan))}`,
});

export const prayerNotice = (
  { nis, nama_siswa }: Child,
  { tanggal, sesi, status }: { tanggal: string; sesi: string; status: string },
): ParentNotice => ({
  id: `ibadah:${nis}:${dayKey(tanggal)}:${sesi}`,
  judul: 'Bina Ibadah',
  pesan: `Sholat ${sesi} ananda ${nama_siswa}, ${spokenDay(tanggal)}: ${status}.`,
});

export const recitationNotice = (
  { nama_siswa }: Child,
  { id, tanggal, what, grade }: { id: string; tanggal: string; what: string; grade: string },
): ParentNotice => ({
  id: `hafalan:${id}`,
  judul: 'Setoran Hafalan',
  pesan: `Setoran ${what} ananda ${nama_siswa}, ${spokenDay(tanggal)}: ${grade}.`,
});

export interface Homework {
  id: string;
  mapel: Text;
  judul: Text;
  /** "2027-01-05 07.00", as clocks at the school show it. */
  batas: Text;
}

/** Parents of several children need to know whose book to look for. */
const taskOf = ({ nama_siswa }: Child, { mapel, judul }: Homework) =>
  `PR ${mapel ? `${mapel} ` : ''}ananda ${nama_siswa}${judul ? `, "${judul}"` : ''}`;

const dueText = ({ batas }: Homework) =>
  batas ? ` Batas waktu ${spokenDay(batas)}${at(batas.slice(11))}.` : '';

export const homeworkNotice = (child: Child, task: Homework): ParentNotice => ({
  id: `pr:${task.id}:${child.nis}`,
  judul: task.mapel ? `PR Baru: ${task.mapel}` : 'PR Baru',
  pesan: `${taskOf(child, task)}.${dueText(task)}`,
});

/** At most one a day, however many are asked for. */
export const signatureReminder = (child: Child, task: Homework, today: string): ParentNotice => ({
  id: `pr-paraf:${task.id}:${child.nis}:${today}`,
  judul: 'Pengingat PR',
  pesan: `${taskOf(child, task)}, menunggu paraf Anda.${dueText(task)}`,
});

const VERDICTS = new Map([
  ['lengkap', 'sudah lengkap'],
  ['revisi', 'perlu diperbaiki'],
  ['tidak_mengerjakan', 'tidak dikerjakan'],
]);

export const verdictNotice = (
  child: Child,
  task: Homework,
  { status_guru, catatan_guru }: { status_guru: string; catatan_guru: Text },
): ParentNotice => ({
  id: `pr-hasil:${task.id}:${child.nis}`,
  judul: 'Hasil Pemeriksaan PR',
  pesan: `${taskOf(child, task)}, ${VERDICTS.get(status_guru) ?? 'sudah diperiksa'}.${remark('Catatan guru', catatan_guru)}`,
  // A book that was mended is checked again.
  isGrowing: true,
});

/** Arrears are worked out and stored nowhere: the cashier's own words, once a day. */
export const arrearsNotice = ({ nis, nama_siswa }: Child, words: string, today: string): ParentNotice => ({
  id: `tagihan:${nis}:${today}`,
  judul: 'Informasi Tagihan',
  pesan: `Ananda ${nama_siswa}, ${spokenDay(today)}. ${words}`,
  // Less is owed after a payment.
  isGrowing: true,
});

export const refusedPaymentNotice = (
  { nama_siswa }: Child,
  reference: string,
  reason: Text,
): ParentNotice => ({
  id: `qris:${reference}`,
  judul: 'Konfirmasi QRIS Ditolak',
  pesan: `Pembayaran ${reference} untuk ananda ${nama_siswa} belum dapat diterima.${remark('Alasan', reason)}`,
});

export interface Lesson {
  mapel: string;
  topik: string;
}

interface SchoolDay {
  day: string;
  kelas: string;
  learned: readonly Lesson[];
  missed: readonly Lesson[];
}

const listed = (lessons: readonly Lesson[]) => lessons.map(({ mapel, topik }) => `• ${mapel}: ${topik}`);

/** What a child learned, with something to talk about at home; whoever was away reads what to catch up on. */
export function learningNotice(
  { nis, nama_siswa }: Child,
  { day, kelas, learned, missed }: SchoolDay,
): ParentNotice {
  const [first] = learned;
  const lines = [
    ...(first ? [`Ananda ${nama_siswa} pada ${spokenDay(day)} belajar:`, ...listed(learned)] : []),
    ...(missed.length > 0
      ? [
          first
            ? 'Yang terlewat:'
            : `Pelajaran yang terlewat oleh ananda ${nama_siswa} pada ${spokenDay(day)}:`,
          ...listed(missed),
        ]
      : []),
    ...(first
      ? [sentence(`Bahan obrolan: minta ananda menceritakan satu hal dari pelajaran ${first.mapel}`)]
      : []),
  ];
  return {
    id: `catatan:${day}:${nis}`,
    judul: `Catatan Belajar Kelas ${kelas}`,
    pesan: lines.join('\n'),
    isGrowing: true,
  };
}
