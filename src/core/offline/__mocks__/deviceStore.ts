/** The device of a test, by the names of its entries. */
export const entries = new Map<string, unknown>();

export const readEntry = async (key: string) => structuredClone(entries.get(key));

export const changeEntry = async (key: string, change: (stored: unknown) => unknown) =>
  void entries.set(key, structuredClone(change(structuredClone(entries.get(key)))));
