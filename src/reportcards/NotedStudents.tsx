const SHOWN = 8;

interface Entry {
  nis: string;
  nama: string;
  note: string;
}

/** For questions: the first of many students, each with what there is to say of him; the rest as a number. */
export function NotedStudents({ entries }: { entries: readonly Entry[] }) {
  const rest = entries.length - SHOWN;
  return (
    <>
      <ul className="my-3 max-h-56 divide-y divide-line overflow-y-auto rounded-control border border-line text-left text-ink">
        {entries.slice(0, SHOWN).map(({ nis, nama, note }) => (
          <li key={nis} className="flex flex-wrap items-baseline justify-between gap-x-3 px-3 py-1.5">
            <span className="min-w-0 font-medium">{nama}</span>
            <span className="text-muted text-xs tabular-nums">{note}</span>
          </li>
        ))}
      </ul>
      {rest > 0 && <p className="mb-2">+ {rest} siswa lainnya</p>}
    </>
  );
}
