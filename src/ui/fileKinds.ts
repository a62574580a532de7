const NAMES: Record<string, string> = {
  'image/*': 'foto',
  'image/jpeg': 'JPG',
  'application/pdf': 'PDF',
};

const kindsOf = (accept: string) =>
  accept
    .split(',')
    .map(kind => kind.trim().toLowerCase())
    .filter(Boolean);

/** Whether a file is of a kind that a file chooser names ("image/*,.pdf"): what is dropped passes by its filter. */
export function isAccepted(file: { name: string; type: string }, accept: string): boolean {
  const name = file.name.toLowerCase();
  const type = file.type.toLowerCase();
  return kindsOf(accept).some(kind => {
    if (kind.startsWith('.')) return name.endsWith(kind);
    // A drawing in this format can hold scripts, which would run wherever the file is opened.
    if (kind === 'image/*') return type.startsWith('image/') && type !== 'image/svg+xml';
    return type === kind;
  });
}

/** "JPG, PNG atau PDF" */
export function describeKinds(accept: string): string {
  const names = kindsOf(accept).map(kind => NAMES[kind] ?? kind.replace(/^\.|^.*\//, '').toUpperCase());
  return new Intl.ListFormat('id', { type: 'disjunction' }).format(new Set(names));
}

/** "820 KB", "1,4 MB" */
export function describeSize(bytes: number): string {
  const [size, unit] = bytes < 1_000_000 ? [bytes / 1000, 'KB'] : [bytes / 1_000_000, 'MB'];
  return `${size.toLocaleString('id-ID', { maximumFractionDigits: unit === 'MB' ? 1 : 0 })} ${unit}`;
}
