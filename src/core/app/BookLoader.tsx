import './bookLoader.css';

const COVERS: [path: string, from: string, to: string][] = [
  ['/nilai', '#818cf8', '#4f46e5'],
  ['/tatib', '#fb7185', '#e11d48'],
  ['/ibadah', '#e879f9', '#c026d3'],
  ['/piket', '#fbbf24', '#d97706'],
  ['/absensi', '#34d399', '#059669'],
];

/** The busy screen: a book in the colour of the module the user is in, its pages turning. */
export function BookLoader({ caption }: { caption: string }) {
  const [, from, to] = COVERS.find(([path]) => location.pathname.includes(path)) ?? [
    '',
    '#94a3b8',
    '#475569',
  ];
  return (
    <output className="flex flex-col items-center gap-8">
      <span className="book" style={{ background: `linear-gradient(135deg, ${from}, ${to})` }} aria-hidden>
        {Array.from({ length: 6 }, (_, page) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: six equal pages that never change places
          <span key={page} className="book-page" style={{ animationDelay: `${page * 0.35}s` }} />
        ))}
      </span>
      <span className="max-w-xs text-center font-bold text-ink text-xs uppercase tracking-[0.2em]">
        {caption}
      </span>
    </output>
  );
}
