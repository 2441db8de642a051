import { join } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { paintAfterScript } from './scripts/lib/bundles.ts';

/** How the interface is built; scripts/lib/bundles.ts has the shell's own pages and scripts. */
export default defineConfig({
  root: join(import.meta.dirname, 'packages/renderer'),
  plugins: [react(), tailwindcss(), paintAfterScript],
  build: {
    outDir: '../../build/renderer',
    emptyOutDir: false,
    // The one browser that runs it is a current one.
    target: 'esnext',
    modulePreload: { polyfill: false },
    assetsInlineLimit: 0,
    // So that a report of a crash names the component that failed.
    rolldownOptions: { output: { keepNames: true } },
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
  },
});
