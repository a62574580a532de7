import { readSex, sexWord } from '@/core/lib/students';
import type { RowOf } from '@/core/offline/naturalKeyWriter';

/** A member of staff as the register shows and edits it. */
export interface StaffMember {
  id: string;
  id_sekolah: string;
  nip_nik: string | null;
  nama: string;
  jk: string | null;
  tempat_lahir: string | null;
  tanggal_lahir: string | null;
  alamat: string | null;
  no_hp: string | null;
  mata_pelajaran: string | null;
  jabatan_struktural: string | null;
  tanggal_masuk: string | null;
  status_aktif: boolean | null;
  is_pinned: boolean;
}

export const STAFF_COLUMNS =
  'id,id_sekolah,nip_nik,nama,jk,tempat_lahir,tanggal_lahir,alamat,no_hp,mata_pelajaran,jabatan_struktural,tanggal_masuk,status_aktif,is_pinned';

export type StaffDraft = Omit<StaffMember, 'id' | 'id_sekolah' | 'is_pinned'>;

export const NEW_MEMBER: StaffDraft = {
  nip_nik: '',
  nama: '',
  jk: 'Laki-laki',
  tempat_lahir: '',
  tanggal_lahir: null,
  alamat: '',
  no_hp: '',
  mata_pelajaran: '',
  jabatan_struktural: '',
  tanggal_masuk: null,
  status_aktif: true,
};

export function staffDraft({ id, id_sekolah, is_pinned, ...draft }: StaffMember): StaffDraft {
  // Without a state of its own somebody counts as active, and is stored as such.
  return { ...draft, status_aktif: draft.status_aktif !== false };
}

/** The row of a draft. Lists put missing days last, which an empty text would not be. */
export const staffRow = (idSekolah: string, draft: StaffDraft): RowOf<'pegawai'> => ({
  ...draft,
  id_sekolah: idSekolah,
  nip_nik: draft.nip_nik?.trim(),
  nama: draft.nama.trim(),
  tanggal_lahir: draft.tanggal_lahir || null,
  tanggal_masuk: draft.tanggal_masuk || null,
});

/** Imported rows hold the letter alone. */
export const genderWord = (jk: string | null): string | null => readSex(jk) && sexWord(jk);

export const isFemale = (jk: string | null): boolean => readSex(jk) === 'P';
