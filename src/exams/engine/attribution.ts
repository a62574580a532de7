import type { SheetScanResult } from './types';

/** How a sheet finds its student: by its code, in the order of the list, or by the marked number. */
export type IdentifyMode = 'qr_auto' | 'auto_next' | 'nis_bubbles';

export interface SheetStudent {
  nis: string;
  nama: string;
  kelas: string;
}

export interface Attribution {
  student: SheetStudent | null;
  /** The sheet names a student whom neither the classes nor the saved results know: nobody else may get it. */
  unknownNis: string | null;
}

interface SavedResult {
  nis: string;
  nama_siswa: string | null;
  kelas: string | null;
}

/** Whose sheet this is. The chosen student counts only when the sheet itself names nobody. */
export function matchScannedStudent(
  { qrPayload, detectedNis }: Pick<SheetScanResult, 'qrPayload' | 'detectedNis'>,
  identifyMode: IdentifyMode,
  students: readonly SheetStudent[],
  savedResults: readonly SavedResult[],
  targetStudent: SheetStudent | null,
): Attribution {
  const nis =
    identifyMode === 'qr_auto' ? qrPayload?.nis : identifyMode === 'nis_bubbles' ? detectedNis : null;
  if (!nis) return { student: targetStudent, unknownNis: null };
  const known = students.find(student => student.nis === nis);
  if (known) return { student: known, unknownNis: null };
  if (identifyMode === 'nis_bubbles') {
    // Four bubbles hold only the end of a long number.
    const [first, ...others] = students.filter(student => student.nis.endsWith(nis));
    if (first) return { student: others.length === 0 ? first : targetStudent, unknownNis: null };
  }
  const saved = savedResults.find(result => result.nis === nis);
  if (!saved) return { student: null, unknownNis: nis };
  return { student: { nis, nama: saved.nama_siswa ?? '', kelas: saved.kelas ?? '' }, unknownNis: null };
}
