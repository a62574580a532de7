import type { AnswerSheetResult } from './exam';

interface OtherMark {
  result: AnswerSheetResult;
  /** What the book of grades says. */
  mark: number;
}

export interface HandOverPlan {
  /** Scores that the book doesn't have yet. */
  added: AnswerSheetResult[];
  /** Marks that came from these sheets and have changed with the key. */
  corrected: OtherMark[];
  /** Marks that somebody has given otherwise: they are replaced only when the teacher says so. */
  foreign: OtherMark[];
}

/**
 * What handing over results would change. `stored` holds them as they were scored last, `marks` what the book of grades
 * says; null while it can't be asked.
 */
export function planHandOver(
  results: readonly AnswerSheetResult[],
  stored: ReadonlyMap<string, AnswerSheetResult>,
  marks: Readonly<Record<string, number>> | null,
): HandOverPlan {
  const plan: HandOverPlan = { added: [], corrected: [], foreign: [] };
  for (const result of results) {
    const score = Number(result.skor_akhir);
    const before = stored.get(result.nis);
    const sent = before?.is_synced_nilai ? Number(before.skor_akhir) : null;
    const mark = marks ? marks[result.nis] : (sent ?? undefined);
    if (mark === undefined) plan.added.push(result);
    else if (mark === score) {
      if (!result.is_synced_nilai) plan.added.push(result);
    } else if (mark === sent) plan.corrected.push({ result, mark });
    else plan.foreign.push({ result, mark });
  }
  return plan;
}
