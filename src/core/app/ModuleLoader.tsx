/** In the device's own letters: the application's would hold up its code. */
export function ModuleLoader({ caption = 'Memuat modul...' }: { caption?: string }) {
  return (
    <output className="flex min-h-[60dvh] flex-col items-center justify-center gap-4">
      <span
        className="size-9 animate-spin rounded-full border-[3px] border-accent-line border-t-accent"
        aria-hidden
      />
      <span className="font-[system-ui] text-muted text-sm">{caption}</span>
    </output>
  );
}
