import { isRecord, isSameValue } from '@/core/lib/changes';

/** One place of a list where somebody has put other questions than were there. */
interface Edit {
  at: number;
  removed: number;
  added: readonly unknown[];
}

/** What was changed in a list, question by question as long as their number is the same. */
function editsOf(before: readonly unknown[], after: readonly unknown[]): Edit[] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && isSameValue(before[start], after[start])) start++;
  let end = 0;
  while (end < shorter - start && isSameValue(before.at(-1 - end), after.at(-1 - end))) end++;
  const removed = before.length - start - end;
  const added = after.slice(start, after.length - end);
  if (removed !== added.length) return [{ at: start, removed, added }];
  return added.flatMap((item, place) =>
    isSameValue(item, before[start + place]) ? [] : [{ at: start + place, removed: 1, added: [item] }],
  );
}

const overlaps = (a: Edit, b: Edit) => a.at < b.at + b.removed && b.at < a.at + a.removed;

export interface Merged {
  value: unknown;
  /** The same question was changed on both sides; `mine` stands in the value. */
  isDisputed: boolean;
}

const holdsList = (value: unknown) => isRecord(value) && Object.values(value).some(Array.isArray);

/** Joins what was made of `before` on two devices, question by question. */
export function mergeContent(before: unknown, mine: unknown, theirs: unknown): Merged {
  if (isSameValue(before, mine)) return { value: theirs, isDisputed: false };
  if (isSameValue(before, theirs) || isSameValue(mine, theirs)) return { value: mine, isDisputed: false };
  if (Array.isArray(before) && Array.isArray(mine) && Array.isArray(theirs))
    return mergeLists(before, mine, theirs);
  if (isRecord(before) && isRecord(mine) && isRecord(theirs) && holdsList(before)) {
    const parts = Object.keys({ ...theirs, ...mine }).map(
      key => [key, mergeContent(before[key], mine[key], theirs[key])] as const,
    );
    return {
      value: Object.fromEntries(parts.map(([key, { value }]) => [key, value])),
      isDisputed: parts.some(([, { isDisputed }]) => isDisputed),
    };
  }
  return { value: mine, isDisputed: true };
}

function mergeLists(before: unknown[], mine: unknown[], theirs: unknown[]): Merged {
  let isDisputed = false;
  const own = editsOf(before, mine);
  const others = editsOf(before, theirs).filter(other => {
    const rival = own.find(edit => overlaps(edit, other));
    if (!rival) return !own.some(edit => isSameValue(edit, other));
    if (rival.removed === 1 && other.removed === 1 && rival.added.length === 1 && other.added.length === 1) {
      const merged = mergeContent(before[rival.at], rival.added[0], other.added[0]);
      rival.added = [merged.value];
      isDisputed ||= merged.isDisputed;
    } else isDisputed = true;
    return false;
  });
  const value = [...before];
  // From the end, so that the places before stay as they are. What is new at a place goes before what stands there.
  const edits = [...own, ...others].sort((a, b) => b.at - a.at || b.removed - a.removed);
  for (const { at, removed, added } of edits) value.splice(at, removed, ...added);
  return { value, isDisputed };
}
