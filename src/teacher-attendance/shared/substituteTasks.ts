import { isSafeUrl } from '@/core/lib/html';

/** What a teacher on leave has left for a class. */
export interface SubstituteTask {
  kelas: string;
  jam_ke: string;
  mapel: string;
  tugas: string;
  file_url: string | null;
}

/** Older requests hold the list as text. What can't be read as a list holds none. */
export function readSubstituteTasks(stored: unknown): SubstituteTask[] {
  let value = stored;
  if (typeof value === 'string') {
    try {
      value = JSON.parse(value);
    } catch {
      return [];
    }
  }
  if (!Array.isArray(value)) return [];
  const text = (part: unknown) => (typeof part === 'string' || typeof part === 'number' ? String(part) : '');
  return value
    .filter(item => item && typeof item === 'object')
    .map(({ kelas, jam_ke, mapel, tugas, file_url }) => ({
      kelas: text(kelas),
      jam_ke: text(jam_ke),
      mapel: text(mapel),
      tugas: text(tugas),
      file_url: isSafeUrl(text(file_url)) ? text(file_url) : null,
    }));
}
