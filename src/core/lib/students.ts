/** Stored status words of students who have left; a student with none of them is enrolled. */
export const LEAVING_STATUSES = ['Mutasi Keluar', 'Mutasi', 'Lulus', 'lulus', 'Alumni', 'Pindah'] as const;

/** For `.not('status', 'in', ENROLLED_FILTER)`: keeps the enrolled students. */
export const ENROLLED_FILTER = `(${LEAVING_STATUSES.map(status => `"${status}"`).join(',')})`;

export const isEnrolled = (status: string | null | undefined): boolean =>
  !LEAVING_STATUSES.some(leaving => leaving === status);
