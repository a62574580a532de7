export interface FullOption<T extends string = string> {
  value: T;
  label: string;
  /** A second, quieter line. */
  note?: string;
  /** Further words that `Combobox` finds it by, such as a code. */
  words?: string | null;
  disabled?: boolean;
}

/** A choice; a plain text stands for itself. */
export type Option<T extends string = string> = T | FullOption<T>;

export function fullOptions<T extends string>(options: readonly Option<T>[]): FullOption<T>[] {
  return options.map(option => (typeof option === 'string' ? { value: option, label: option } : option));
}

const FACETS = ['value', 'label', 'note', 'words', 'disabled'] as const;

export const isSameOption = (a: FullOption | null, b: FullOption | null): boolean =>
  a === b || (a !== null && b !== null && FACETS.every(facet => a[facet] === b[facet]));
