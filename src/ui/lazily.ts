/**
 * Makes something with its first use. For a language's rules of order and numbers: reading them takes a cheap phone up to
 * 0.1 s each, which a first page without sorted names or amounts can do without.
 */
export function lazily<Made>(make: () => Made): () => Made {
  let made: Made | undefined;
  return () => {
    made ??= make();
    return made;
  };
}
