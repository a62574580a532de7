// Placeholder until `npm run types` writes the real one.
// biome-ignore lint/suspicious/noExplicitAny: replaced by the generated file
export type Database = any;
