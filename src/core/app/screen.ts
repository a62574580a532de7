import { type ComponentType, lazy } from 'react';

/** A screen whose code is fetched on first use. Fetched ahead with `load`, it is drawn without a loader before it. */
export function screen<Name extends string, Props>(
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
    { load, screen: name },
  );
}
