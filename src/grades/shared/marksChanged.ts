import { queryClient } from '@/core/backend/queryClient';

/** What everybody reads of a school's saved evaluations begins with this key. */
export const SAVED_EVALUATIONS = 'inputnilai_saved_evals';

/** For the options of all that is worked out from marks and kept for a while. */
export const FROM_MARKS = { meta: { isFromMarks: true } };

/** After marks were saved, changed or deleted. Resolves once the lists of evaluations on screen have them. */
export function marksChanged(idSekolah: string): Promise<void> {
  void queryClient.invalidateQueries({ predicate: ({ meta }) => meta?.isFromMarks === true });
  return queryClient.invalidateQueries({ queryKey: [SAVED_EVALUATIONS, idSekolah] });
}
