const COLOURS = [
  'bg-blue-100 border-blue-200',
  'bg-emerald-100 border-emerald-200',
  'bg-amber-100 border-amber-200',
  'bg-purple-100 border-purple-200',
  'bg-rose-100 border-rose-200',
  'bg-indigo-100 border-indigo-200',
  'bg-teal-100 border-teal-200',
  'bg-fuchsia-100 border-fuchsia-200',
  'bg-sky-100 border-sky-200',
];

/** The soft ground by which a subject is recognised, the same on every grid. */
export function subjectColor(mapel: string | null): string {
  if (!mapel) return 'bg-cyan-100 border-cyan-200';
  let hash = 0;
  for (let at = 0; at < mapel.length; at++) hash = mapel.charCodeAt(at) + ((hash << 5) - hash);
  return COLOURS[Math.abs(hash) % COLOURS.length]!;
}
