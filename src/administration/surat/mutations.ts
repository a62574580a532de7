import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { changedRows, failureOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { bucketOf } from '@/core/backend/storage';
import { changeSettings } from '@/core/backend/writes';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import {
  changedLetterSettings,
  keepLocalLetters,
  type LetterSettings,
  type LetterTemplateRef,
  resolveLetterSettings,
} from './letterSettings';
import { type Book, KIND_OF_BOOK, type Letters, loadLetterSettings } from './queries';

const FILES = 'berkas_surat';

const refreshRegister = () => void queryClient.invalidateQueries({ queryKey: ['surat'] });

/** Changes the named settings alone: a colleague may be adding a template at the same moment. */
const storeSettings = (idSekolah: string, change: object, merged?: string[]) =>
  changeSettings(idSekolah, 'pengaturan_persuratan', change, merged);

function showHere(idSekolah: string, change: (letters: Letters) => Letters): void {
  const { queryKey } = loadLetterSettings(idSekolah);
  const next = queryClient.setQueryData(queryKey, letters => letters && change(letters));
  if (next) keepLocalLetters(idSekolah, { settings: next.own, templates: next.templates });
}

/**
 * Stores what was changed since the form was filled from `opened`. The device keeps it also when the school's store
 * refuses it; the next save sends it again.
 */
export async function saveLetterSettings(
  idSekolah: string,
  opened: Pick<Letters, 'stored' | 'kop'>,
  draft: LetterSettings,
): Promise<void> {
  const change = changedLetterSettings(opened.stored, opened.kop, draft);
  showHere(idSekolah, letters => {
    const own = { ...letters.own, ...change };
    return { ...letters, own, settings: resolveLetterSettings(own, letters.kop) };
  });
  await storeSettings(idSekolah, change);
  showHere(idSekolah, letters => ({ ...letters, stored: { ...letters.stored, ...change } }));
}

async function upload(path: string, file: Blob, contentType: string): Promise<string> {
  const files = bucketOf(FILES);
  const { error } = await files.upload(path, file, { contentType, upsert: true });
  if (error) throw new Error(error.message);
  return files.getPublicUrl(path).data.publicUrl;
}

const endingOf = (name: string) =>
  (name.split('.').pop() || 'docx').replace(/[^a-z0-9]/gi, '').toLowerCase() || 'docx';

/** Stores a file for a letter's slot, or as a letter of its own. */
export async function addTemplate(
  idSekolah: string,
  key: string,
  file: File,
  name = file.name,
): Promise<void> {
  const storagePath = `templates/${idSekolah}/${key.replace(/[^\w-]/g, '_')}_${Date.now()}.${endingOf(file.name)}`;
  const data = await upload(storagePath, file, file.type || 'application/octet-stream');
  const entry: LetterTemplateRef = { name, data, type: file.type, storagePath };
  await storeSettings(idSekolah, { templates: { [key]: entry } }, ['templates']);
  showHere(idSekolah, letters => ({ ...letters, templates: { ...letters.templates, [key]: entry } }));
}

/** Takes the template off the list first: a list that names a missing file would stop the letter everywhere else. */
export async function deleteTemplate(
  idSekolah: string,
  key: string,
  entry: LetterTemplateRef,
): Promise<void> {
  await storeSettings(idSekolah, { templates: { [key]: null } }, ['templates']);
  showHere(idSekolah, letters => {
    const { [key]: _, ...templates } = letters.templates;
    return { ...letters, templates };
  });
  // Never another school's file, whatever an old list says.
  if (entry.storagePath?.startsWith(`templates/${idSekolah}/`))
    await bucketOf(FILES).remove([entry.storagePath]);
}

/** What a letter is made from. */
export async function readTemplateBytes({ data }: LetterTemplateRef): Promise<ArrayBuffer> {
  if (!/^https?:/i.test(data)) {
    const bytes = atob(data.slice(data.indexOf(',') + 1));
    return Uint8Array.from(bytes, letter => letter.charCodeAt(0)).buffer;
  }
  const reply = await fetch(data);
  if (!reply.ok) throw new Error(`Gagal mengunduh template (${reply.status})`);
  return reply.arrayBuffer();
}

/** Nobody knows whether the letter has arrived. */
export class Unanswered extends Error {
  override message =
    'Server tidak menjawab, jadi surat ini mungkin sudah tercatat. Ulangi langkah yang sama: surat ini tidak akan tercatat dua kali.';
}

/** Enters a letter; false when another one has its number, unless it says `nomor_sama`. */
async function insertLetter(letter: RowOf<'surat'>): Promise<boolean> {
  const add = () => supabase.from('surat').insert(letter);
  let { error, status } = await add();
  const isNumberTaken = () => error?.code === '23505' && error.message.includes('surat_nomor');
  if (error?.code === '23505' && letter.id && !isNumberTaken()) {
    // An earlier try has arrived, and only its answer was lost; what it said may have been corrected since.
    await supabase.from('surat').delete().match({ id: letter.id, id_sekolah: letter.id_sekolah });
    ({ error, status } = await add());
  }
  if (isNumberTaken()) return false;
  if (error) {
    const failure = failureOf({ error, status });
    throw isNetworkError(failure) ? new Unanswered() : failure;
  }
  refreshRegister();
  return true;
}

export interface RegisterDraft {
  nomor_surat: string;
  tanggal: string;
  asal_tujuan: string;
  perihal: string;
}

/**
 * Enters a letter by hand, with its attachment; false when its number is taken. The form's `id` keeps a repeated save from
 * entering it twice.
 */
export async function registerLetter(
  id: string,
  idSekolah: string,
  book: Book,
  draft: RegisterDraft & { nomor_sama: boolean },
  file: File | null,
): Promise<boolean> {
  const attachment = file && {
    file_name: file.name,
    file_url: await upload(`${idSekolah}/lampiran/${id}.${endingOf(file.name)}`, file, file.type),
  };
  return insertLetter({ ...draft, ...attachment, id, id_sekolah: idSekolah, jenis: KIND_OF_BOOK[book] });
}

interface IssuedLetter {
  id: string;
  id_sekolah: string;
  nomor_surat: string;
  nomor_sama: boolean;
  tanggal: string;
  asal_tujuan: string;
  perihal: string;
  file_name: string;
  verifikator: string;
}

/**
 * Stores a printed letter and enters it, so that its code can be checked; false when its number is taken. Without its file
 * it still counts.
 */
export async function storeIssuedLetter(
  { verifikator, ...letter }: IssuedLetter,
  pdf: Blob,
): Promise<boolean> {
  const path = `${letter.id_sekolah}/surat_keluar/${letter.id}.pdf`;
  const file_url = await upload(path, pdf, 'application/pdf').catch(error => {
    console.warn('Arsip PDF surat belum tersimpan:', error);
    return null;
  });
  const keterangan = JSON.stringify({ verifikator });
  return insertLetter({ ...letter, jenis: 'Keluar', keterangan, file_url, created_by: 'Sistem' });
}

/** Enters a letter made from a Word template; false when its number is taken. No other failure holds the letter up. */
export async function logOutgoingLetter(
  idSekolah: string,
  letter: { nomor: string; nomor_sama: boolean; perihal: string; tujuan: string; tanggal?: string },
): Promise<boolean> {
  return insertLetter({
    id_sekolah: idSekolah,
    jenis: 'Keluar',
    nomor_surat: letter.nomor || '-',
    nomor_sama: letter.nomor_sama,
    perihal: letter.perihal,
    asal_tujuan: letter.tujuan,
    tanggal: letter.tanggal || new Date().toISOString(),
  }).catch(error => {
    console.error('Failed to log surat keluar:', error);
    return true;
  });
}

export async function deleteLetter(idSekolah: string, id: string): Promise<void> {
  const removal = supabase.from('surat').delete().match({ id, id_sekolah: idSekolah });
  changedRows(await removal.select('id'), 'Tidak dapat menghapus surat dari server.');
  refreshRegister();
}
