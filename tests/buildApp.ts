import { build } from 'vite';

/** The application as users get it, built once for all journeys. */
export default async function buildApp() {
  process.env.DEMO_PASSWORD ||= 'belajar123';
  await build({ logLevel: 'error', build: { outDir: '.cache/app', emptyOutDir: true } });
}
