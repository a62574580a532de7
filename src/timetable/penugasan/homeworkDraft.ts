/*
 * Holds the draft behind a homework form and turns it into a row for tugas_pr. A new draft starts
 * with tomorrow's morning deadline and passes through withChoices, which fits subject and class to
 * what the teacher may choose. Calling withChoices again when the choices change leaves typed text
 * alone. homeworkRow comes last and either refuses an incomplete draft or gives the row, without
 * an id.
 */
import { addDays, localDate } from '@/core/lib/dates';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import type { SessionUser } from '@/core/session/sessionRecord';
import { authorId } from '../shared/homework';
import { classesFor, type TeachingChoices } from './teachingChoices';

export type HomeworkKind = 'buku' | 'latihan' | 'catatan' | 'proyek';

export const HOMEWORK_KINDS: { value: HomeworkKind; icon: string; label: string; template: string }[] = [
  {
    value: 'buku',
    icon: '📚',
    label: 'PR Buku Paket',
    template: 'Buku Paket Hal. , Latihan No. . Dikerjakan di buku PR.',
  },
  {
    value: 'latihan',
    icon: '📝',
    label: 'Latihan Soal',
    template: 'Kerjakan soal latihan di lembar kerja siswa atau buku tulis.',
  },
  {
    value: 'catatan',
    icon: '📖',
    label: 'Ringkasan Bab',
    template: 'Merangkum / mencatat materi bab pada buku catatan.',
  },
  {
    value: 'proyek',
    icon: '🎯',
    label: 'Tugas Proyek',
    template: 'Tugas proyek mandiri/kelompok dikumpulkan dalam bentuk portofolio.',
  },
];

export interface HomeworkDraft {
  kind: HomeworkKind;
  mapel: string;
  kelas: string;
  judul: string;
  instruksi: string;
  /** YYYY-MM-DDTHH:MM on the device's clock; empty when cleared. */
  deadline: string;
}

/** Seven in the morning some days ahead: what is given tonight is due before school. */
export const morningIn = (days: number, now = new Date()): string => `${addDays(localDate(now), days)}T07:00`;

/** The draft with a subject and class that are offered; whatever was typed stays. */
export function withChoices(draft: HomeworkDraft, choices: TeachingChoices): HomeworkDraft {
  // The subject is settled first because the classes depend on it. With no subjects on offer it
  // becomes empty, which homeworkRow refuses.
  const mapel = choices.mapels.includes(draft.mapel) ? draft.mapel : (choices.mapels[0] ?? '');
  const classes = classesFor(choices, mapel);
  // A class that isn't taught in this subject gives way to the first that is; without any classes
  // the old one stays.
  const kelas = classes.includes(draft.kelas) ? draft.kelas : (classes[0] ?? draft.kelas);
  return { ...draft, mapel, kelas };
}

export const newHomework = (choices: TeachingChoices, now = new Date()): HomeworkDraft =>
  withChoices(
    { kind: 'buku', mapel: '', kelas: '', judul: '', instruksi: '', deadline: morningIn(1, now) },
    choices,
  );

/** The row to store; null while something is missing. */
export function homeworkRow(draft: HomeworkDraft, user: SessionUser): RowOf<'tugas_pr'> | null {
  const { mapel, kelas, deadline } = draft;
  const judul = draft.judul.trim();
  const instruksi_buku = draft.instruksi.trim();
  if (!judul || !instruksi_buku || !kelas || !mapel || !deadline) return null;
  // A deadline without a zone is read as local time: on a device at UTC+7, 2025-01-16T07:00 is
  // stored as 2025-01-16T00:00:00.000Z.
  return {
    id_sekolah: user.id_sekolah,
    guru_id: authorId(user),
    guru_nama: user.nama || user.username || 'Guru',
    kelas_id: kelas,
    mapel,
    judul,
    instruksi_buku,
    deadline: new Date(deadline).toISOString(),
  };
}
