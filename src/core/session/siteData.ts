/** A browser that blocks a site's data throws at the first look at it, and every page would stay white. */
function isBlocked(): boolean {
  try {
    return !window.localStorage || !window.sessionStorage;
  } catch {
    return true;
  }
}

export const isSiteDataBlocked = isBlocked();

function memory(): Storage {
  const values = new Map<string, string>();
  return {
    get length() {
      return values.size;
    },
    key: index => [...values.keys()][index] ?? null,
    getItem: key => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, String(value)),
    removeItem: key => void values.delete(key),
    clear: () => values.clear(),
  };
}

/** Answers every question for the device's larger store as one that failed, where the browser's own would throw. */
const noStore = {
  open() {
    const request = {
      error: new DOMException('Data situs diblokir', 'SecurityError'),
      onerror: () => undefined,
    };
    queueMicrotask(() => request.onerror());
    return request;
  },
};

// Public pages need nothing from the device, and work with what lasts as long as they do.
if (isSiteDataBlocked) {
  const values = { localStorage: memory(), sessionStorage: memory(), indexedDB: noStore };
  for (const [name, value] of Object.entries(values))
    Object.defineProperty(window, name, { value, configurable: true });
}
