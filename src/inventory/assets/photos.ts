import { bucketOf } from '@/core/backend/storage';
import { photoEnding } from './photoRules';

const BUCKET = 'inventaris-aset';
/** Stores a photo under a new name and returns its address; `path` is the name without its ending. */
async function store(path: string, photo: File): Promise<string> {
  const files = bucketOf(BUCKET);
  const { data, error } = await files.upload(`${path}.${photoEnding(photo)}`, photo, { upsert: false });
  if (error) throw new Error(error.message);
  return files.getPublicUrl(data.path).data.publicUrl;
}

export const storeAssetPhoto = (idSekolah: string, photo: File): Promise<string> =>
  store(`${idSekolah}_${Date.now()}`, photo);

/** Photos of damage and of its repair each have a folder of their own. */
export const storeDamagePhoto = (
  folder: 'kerusakan' | 'kerusakan_proses',
  idSekolah: string,
  photo: File,
): Promise<string> =>
  store(`${folder}/${idSekolah}/${Date.now()}_${Math.random().toString(36).slice(2)}`, photo);
