import type { Loadable } from '@/ui/AsyncView';

type Answers<Parts> = { [Key in keyof Parts]: Parts[Key] extends Loadable<infer Data> ? Data : never };

/** What several answers come to together: known once all of them are, and failed as soon as one has. */
export function joined<const Parts extends readonly Loadable<unknown>[], Result>(
  parts: Parts,
  build: (...answers: Answers<Parts>) => Result,
): Loadable<Result> {
  const isKnown = parts.every(({ data }) => data !== undefined);
  return {
    data: isKnown ? build(...(parts.map(({ data }) => data) as Answers<Parts>)) : undefined,
    isError: parts.some(({ isError }) => isError),
    isFetching: parts.some(({ isFetching }) => isFetching),
    isPaused: parts.some(({ isPaused }) => isPaused),
    refetch: () => {
      for (const part of parts) if (part.isError || part.data === undefined) void part.refetch();
    },
  };
}
