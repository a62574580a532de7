import { bucketOf } from '@/core/backend/storage';
import type { WaitingFile } from '@/core/offline/queueStore';
import { photoEnding } from './photoRules';

/** A photo on its way to an address of its own. */
export type StoredPhoto = Pick<WaitingFile, 'bucket' | 'path' | 'file'>;

const photoAt = (name: string, file: File): StoredPhoto => ({
  bucket: 'inventaris-aset',
  path: `${name}.${photoEnding(file)}`,
  file,
});

/** Stores a photo, and returns its address. */
export async function storePhoto({ bucket, path, file }: StoredPhoto): Promise<string> {
  const files = bucketOf(bucket);
  const { data, error } = await files.upload(path, file, { upsert: false });
  if (error) throw new Error(error.message);
  return files.getPublicUrl(data.path).data.publicUrl;
}

export const storeAssetPhoto = (idSekolah: string, photo: File): Promise<string> =>
  storePhoto(photoAt(`${idSekolah}_${Date.now()}`, photo));

/** Photos of damage and of its repair each have a folder of their own. */
export const damagePhoto = (
  folder: 'kerusakan' | 'kerusakan_proses',
  idSekolah: string,
  photo: File,
): StoredPhoto =>
  photoAt(`${folder}/${idSekolah}/${Date.now()}_${Math.random().toString(36).slice(2)}`, photo);
