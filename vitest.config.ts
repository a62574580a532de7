import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: { alias: { '@': `${import.meta.dirname}/src` } },
  test: {
    include: ['{src,functions,backend,supabase,tests,scripts}/**/*.test.{ts,tsx}'],
    // Ledgers of hundreds of steps only compute; what hangs ends here.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
