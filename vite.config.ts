import { join } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** Holds the first paint back until the interface's script has put the user's theme on the page. */
const paintInTheme: Plugin = {
  name: 'paint-in-theme',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replaceAll('<script type="module"', '$& blocking="render"'),
  },
};

/** How the interface is built; scripts/lib/bundles.ts has the shell's own pages and scripts. */
export default defineConfig({
  root: join(import.meta.dirname, 'packages/renderer'),
  plugins: [react(), tailwindcss(), paintInTheme],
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
