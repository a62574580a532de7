import { getKelasLevel, gradeOfClass } from '@/core/lib/classNames';

interface Level {
  level: string;
  members: string[];
}

/** Levels with several classes, in the order in which they come: "X", "XI", "7". */
export function levelsOf(classes: readonly string[]): Level[] {
  const levels = new Map<string, string[]>();
  for (const name of classes) {
    const level = getKelasLevel(name);
    if (gradeOfClass(name) !== null) levels.set(level, [...(levels.get(level) ?? []), name]);
  }
  return [...levels].flatMap(([level, members]) => (members.length > 1 ? [{ level, members }] : []));
}

/** An exam always has a class: the last one stays. */
export function toggledClass(chosen: readonly string[], name: string): string[] {
  if (!chosen.includes(name)) return [...chosen, name];
  return chosen.length > 1 ? chosen.filter(other => other !== name) : [...chosen];
}

export function toggledLevel(chosen: readonly string[], members: readonly string[]): string[] {
  if (!members.every(name => chosen.includes(name))) return [...new Set([...chosen, ...members])];
  const rest = chosen.filter(name => !members.includes(name));
  return rest.length > 0 ? rest : members.slice(0, 1);
}
