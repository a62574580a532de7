/** The notes of an update as lines: an array of texts or {title, desc}, JSON text of one, or one note per line. */
export function readReleaseNotes(stored: unknown): string[] {
  if (typeof stored === 'string') {
    try {
      const parsed: unknown = JSON.parse(stored);
      if (Array.isArray(parsed)) return readReleaseNotes(parsed);
    } catch {
      // Plain text.
    }
    return stored
      .split('\n')
      .map(line => line.trim())
      .filter(Boolean);
  }
  if (!Array.isArray(stored)) return [];
  return stored.map(note => {
    if (typeof note === 'string') return note;
    const { title, desc } = (note ?? {}) as { title?: string; desc?: string };
    return title && desc ? `${title}: ${desc}` : JSON.stringify(note);
  });
}
