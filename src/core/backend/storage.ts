import { StorageClient } from '@supabase/storage-js';
import { SUPABASE_URL } from './address';
import { fetchAsUser } from './client';

let files: StorageClient | undefined;

/** One kind of the school's files: photos, evidence, attachments. */
export function bucketOf(name: string) {
  files ??= new StorageClient(`${SUPABASE_URL}/storage/v1`, {}, fetchAsUser);
  return files.from(name);
}
