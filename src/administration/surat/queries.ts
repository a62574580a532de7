import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { readPage, rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { fetchMasterKopConfig, type MasterKopConfig } from '@/core/documents/masterKop';
import type { LetterPerson } from './letterKinds';
import { lastSerial } from './letterNumber';
import {
  type LetterSettings,
  readLocalLetters,
  resolveLetterSettings,
  type StoredLetters,
  type TemplateIndex,
} from './letterSettings';

export interface Letters {
  /** In force: the school's own beside those of its letterhead. */
  settings: LetterSettings;
  /** The own ones: with what this device could not hand on yet, and as the school has them. */
  own: Partial<LetterSettings>;
  stored: Partial<LetterSettings>;
  kop: MasterKopConfig;
  templates: TemplateIndex;
}

/**
 * What the school has stored; without a connection, what this device remembers of it. A device that remembers nothing
 * has to wait: letters would go out under a strange name, and a save would store it.
 */
async function readStoredLetters(
  idSekolah: string,
): Promise<StoredLetters & { stored: Partial<LetterSettings> }> {
  const { data, error } = await supabase
    .from('config')
    .select('pengaturan_persuratan')
    .eq('id_sekolah', idSekolah)
    .maybeSingle();
  const stored = data?.pengaturan_persuratan;
  if (error || !stored || typeof stored !== 'object') {
    const copy = readLocalLetters(idSekolah);
    if (error && !copy) throw new Error(error.message);
    return { settings: {}, templates: {}, ...copy, stored: (error && copy?.settings) || {} };
  }
  const { templates, ...settings } = stored as { templates?: TemplateIndex } & Partial<LetterSettings>;
  return {
    settings,
    stored: settings,
    templates: templates && typeof templates === 'object' ? templates : {},
  };
}

export const loadLetterSettings = (idSekolah: string) =>
  queryOptions({
    // Named a preview so that no device keeps it: it is filled into a form.
    queryKey: ['surat-preview', idSekolah],
    ...AROUND_THE_WORK,
    queryFn: async (): Promise<Letters> => {
      const [kop, { settings, stored, templates }] = await Promise.all([
        fetchMasterKopConfig(idSekolah),
        readStoredLetters(idSekolah),
      ]);
      return {
        settings: resolveLetterSettings(settings, kop),
        own: settings,
        stored,
        kop,
        templates,
      };
    },
    staleTime: 0,
    refetchOnWindowFocus: false,
    networkMode: 'always',
  });

export type Book = 'masuk' | 'keluar';
export const KIND_OF_BOOK = { masuk: 'Masuk', keluar: 'Keluar' } as const;

export interface LetterFilter {
  book: Book;
  search: string;
  page: number;
}

export const PAGE_SIZE = 25;

const RECORD = 'id,nomor_surat,tanggal,asal_tujuan,perihal,file_name,file_url,created_at';

async function loadLetters(idSekolah: string, { book, search, page }: LetterFilter) {
  let query = supabase
    .from('surat')
    .select(RECORD, { count: 'exact' })
    .match({ id_sekolah: idSekolah, jenis: KIND_OF_BOOK[book] });
  if (search.trim()) {
    const pattern = `%${escapePattern(search.trim())}%`;
    const columns = ['nomor_surat', 'asal_tujuan', 'perihal'];
    query = query.or(anyOf(columns.map(column => [column, 'ilike', pattern] as const)));
  }
  return readPage(query.order('created_at', { ascending: false }).order('id'), page, PAGE_SIZE);
}

export type LetterRecord = Awaited<ReturnType<typeof loadLetters>>['rows'][number];

/** One page of a book, the newest letters first. */
export const letterPage = (idSekolah: string, filter: LetterFilter) =>
  queryOptions({
    queryKey: ['surat', idSekolah, filter],
    queryFn: () => loadLetters(idSekolah, filter),
    staleTime: 0,
    placeholderData: keepPreviousData,
  });

const NEWEST = 25;

/** After how many letters the next one of a year is numbered; one without a date of its own counts by its entry. */
export async function countOutgoing(idSekolah: string, year: number): Promise<number> {
  const entered = `created_at.gte.${year}-01-01T00:00:00Z,created_at.lt.${year + 1}-01-01T00:00:00Z`;
  const letters = supabase
    .from('surat')
    .select('nomor_surat', { count: 'exact' })
    .match({ id_sekolah: idSekolah, jenis: 'Keluar' })
    .or(`tanggal.like.%${year}%,and(tanggal.is.null,${entered}),and(tanggal.eq."",${entered})`)
    .order('created_at', { ascending: false })
    .order('id');
  const { rows, total } = await readPage(letters, 1, NEWEST);
  const numbers = rows.map(({ nomor_surat }) => nomor_surat);
  return lastSerial(total, numbers, year);
}

/** Whom an outgoing letter of this number went to. */
export async function receiverOf(idSekolah: string, nomor_surat: string): Promise<string | undefined> {
  const letters = supabase
    .from('surat')
    .select('asal_tujuan')
    .match({ id_sekolah: idSekolah, jenis: 'Keluar', nomor_surat });
  const [letter] = rowsOf(await letters.limit(1));
  return letter && (letter.asal_tujuan || '-');
}

export const outgoingCount = (idSekolah: string, year: number) =>
  queryOptions({
    queryKey: ['surat', idSekolah, 'keluar', year],
    queryFn: () => countOutgoing(idSekolah, year),
    staleTime: 0,
    gcTime: 0,
  });

const SHORTEST_SEARCH = 3;
const HITS = 5;

const peopleOf = {
  siswa: () => supabase.from('siswa').select('id,nama,nis,kelas,status,tempat_lahir,tanggal_lahir'),
  // Nobody is sent anywhere who no longer works here.
  pegawai: () =>
    supabase
      .from('pegawai')
      .select('id,nama,nip_nik,status_pegawai,jabatan_struktural,jenis_ptk')
      .not('status_aktif', 'is', false),
};

/** Somebody of whom a letter speaks, as the school knows him now. */
export async function readPerson(
  idSekolah: string,
  about: 'siswa' | 'pegawai',
  id: string,
): Promise<LetterPerson | undefined> {
  const people = peopleOf[about]() as ReturnType<typeof peopleOf.siswa>;
  return rowsOf(await people.match({ id_sekolah: idSekolah, id }))[0];
}

/** People whose name holds the text; students whatever has become of them. */
export async function findPeople(
  idSekolah: string,
  about: 'siswa' | 'pegawai',
  text: string,
  signal: AbortSignal,
): Promise<LetterPerson[]> {
  const name = text.trim();
  if (name.length < SHORTEST_SEARCH) return [];
  // Both tables answer the same questions; only their columns differ.
  const people = peopleOf[about]() as ReturnType<typeof peopleOf.siswa>;
  const found = people
    .eq('id_sekolah', idSekolah)
    .ilike('nama', `%${escapePattern(name)}%`)
    .order('nama')
    .order('id')
    .limit(HITS);
  return rowsOf(await found.abortSignal(signal));
}
