export function ModuleLoader({ caption = 'Memuat modul...' }: { caption?: string }) {
  return (
    <output className="flex min-h-[60dvh] flex-col items-center justify-center gap-4">
      <span
        className="size-9 animate-spin rounded-full border-[3px] border-accent-line border-t-accent"
        aria-hidden
      />
      <span className="text-sm text-muted">{caption}</span>
    </output>
  );
}
