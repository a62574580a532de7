const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
};
const KNOWN = [...Object.values(ENDINGS), 'jpeg'];

/** Drawings are left out: one of them can hold a script, and anybody may open what lies in this store. */
export const PHOTO_KINDS = Object.keys(ENDINGS).join();

/** The ending that a photo is stored with, whatever its file is called. */
export function photoEnding({ name, type }: Pick<File, 'name' | 'type'>): string {
  const own = /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';
  return KNOWN.includes(own) ? own : (ENDINGS[type] ?? 'jpg');
}
