/**
 * What a phase or grade learns: two objectives of the odd semester, then two of the even one. Of each two the first is
 * reported as achieved and the second as what needs more work, so they name different content. All read on after
 * "dalam", in 60 to 132 characters and without a full stop.
 */
export type YearObjectives = readonly [string, string, string, string];

export type PhaseObjectives = Partial<Record<'A' | 'B' | 'C' | 'D' | 'E' | 'F', YearObjectives>>;

/** By grade, 1 to 12. */
export type GradeObjectives = Readonly<Record<number, YearObjectives>>;
