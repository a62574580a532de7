import { type ComponentType, lazy, useEffect, useState } from 'react';

/** A component whose code is fetched on first use. Fetched ahead with `load`, it is drawn without a loader before it. */
export function latePart<Name extends string, Props>(
  fetchModule: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  type Loaded = { default: ComponentType<Props> };
  let loaded: Loaded | undefined;
  const load = async () => {
    loaded = { default: (await fetchModule())[name] };
    return loaded;
  };
  // biome-ignore lint/suspicious/noThenProperty: a promise would answer too late, and the loader flash by
  const atOnce = { then: (take: (module?: Loaded) => void) => take(loaded) } as Promise<Loaded>;
  return Object.assign(
    lazy(() => (loaded ? atOnce : load())),
    { load, isHere: () => loaded !== undefined },
  );
}

export interface Late {
  load: () => Promise<unknown>;
  isHere: () => boolean;
}

const IDLE_MS = 2000;

/** Fetches a part of the page once the rest has been drawn. Without a connection the page does without it. */
export function useLatePart(part: Late, isWanted = true, after = 0): boolean {
  const [isHere, setHere] = useState(part.isHere);
  useEffect(() => {
    if (!isWanted || isHere) return;
    let isGone = false;
    const fetchPart = () =>
      part.load().then(
        () => !isGone && setHere(true),
        () => undefined,
      );
    // Not every phone tells when it is idle.
    const timer = setTimeout(() => {
      if ('requestIdleCallback' in window) requestIdleCallback(fetchPart, { timeout: IDLE_MS });
      else void fetchPart();
    }, after);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [part, isWanted, isHere, after]);
  return isHere;
}

/** Nobody opens a dialog or a menu before the page is there: their code comes behind it. */
const POPUPS_AFTER_MS = 1500;

/** For whatever can wait until the first page has had line and processor to itself. */
export const afterFirstPage = new Promise<void>(resolve => setTimeout(resolve, POPUPS_AFTER_MS));

/** The same for what is opened: with its first opening at the latest, and from then on it stays. */
export function usePopupPart(part: Late, isOpen: boolean): boolean {
  const isHere = useLatePart(part, true, POPUPS_AFTER_MS);
  const [isUsed, setUsed] = useState(isOpen);
  if (isOpen && !isUsed) setUsed(true);
  return isHere || isUsed;
}
