import { join } from 'node:path';
import type { BuildOptions } from 'rolldown';
import type { InlineConfig, Plugin } from 'vite';
import { root } from './project.ts';

/** Holds a page's first paint back until its script has run: until then it has neither theme nor content. */
export const paintAfterScript: Plugin = {
  name: 'paint-after-script',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replaceAll('<script type="module"', '$& blocking="render"'),
  },
};

/** The bundles beside the interface, as Vite is to make them: what the shell puts into pages or shows by itself. */
export function shellBundles(): InlineConfig[] {
  return [
    script('packages/shell/page/door.ts', 'corvaneDoor', 'door.js'),
    script('packages/bridge/page/bridge.ts', 'corvaneBridge', 'bridge.js'),
    page('packages/shell/dialogs/page', 'dialogs'),
    style('packages/main/code-runner/review/page/review.css', 'review'),
    uploadPage,
  ];
}

/** What Node.js has beside the language, as far as modules use it. */
const runtimeGlobals = [
  'process, console, Promise, Buffer, URL, URLSearchParams, TextEncoder, TextDecoder, crypto',
  'AbortController, AbortSignal, Blob, ReadableStream, TransformStream, structuredClone',
  'setTimeout, clearTimeout, setInterval, clearInterval, setImmediate, queueMicrotask',
].join(', ');

/** What handlers run in, and what keeps them apart from other processes. */
export const handlerBundles: BuildOptions[] = [
  nodeProgram('packages/main/code-runner/sandbox/inside/keepApart.ts', 'keep-apart.cjs'),
  nodeProgram('packages/main/lambda/simulation/inside/main.ts', 'simulation.cjs'),
];

function nodeProgram(entry: string, fileName: string): BuildOptions {
  const file = join(root, 'build', fileName);
  return {
    input: join(root, entry),
    platform: 'node',
    output: { file, format: 'cjs', codeSplitting: false },
  };
}

/**
 * The process in which a script of the user runs, as one file with all the modules that scripts can load. It keeps for
 * itself what it then takes out of the global object.
 */
export const sandboxBundle: BuildOptions = {
  input: join(root, 'packages/main/code-runner/sandbox/inside/main.ts'),
  platform: 'node',
  output: {
    file: join(root, 'build', 'sandbox.cjs'),
    format: 'cjs',
    codeSplitting: false,
    banner: `"use strict";\nconst { ${runtimeGlobals} } = globalThis;\n{`,
    footer: '}',
  },
};

/** The typeface's main part comes with the styles, so that no text is first painted in another. */
const assetsInlineLimit = (path: string) => path.includes('-latin-wght-');

const common: InlineConfig = { configFile: false, logLevel: 'warn', publicDir: false };

/** What the pages are made of through which others upload: their browsers may be some years old. */
const uploadPage: InlineConfig = {
  ...common,
  root,
  build: {
    lib: {
      entry: join(root, 'packages/main/delivery/drop-zones/page/main.ts'),
      name: 'uploadPage',
      formats: ['iife'],
      fileName: () => 'page.js',
      cssFileName: 'page',
    },
    outDir: join(root, 'build', 'upload-page'),
    emptyOutDir: false,
    target: ['chrome94', 'firefox93', 'safari15'],
  },
};

/** A classic script that leaves the module's exports in one global variable. */
function script(entry: string, name: string, fileName: string): InlineConfig {
  return {
    ...common,
    root,
    build: {
      lib: { entry: join(root, entry), name, formats: ['iife'], fileName: () => fileName },
      outDir: join(root, 'build'),
      emptyOutDir: false,
      // Minifying would take out the `debugger` statement by which a page waits for the main process.
      minify: false,
      target: 'esnext',
    },
  };
}

/** A folder's index.html with the scripts and styles that it names, at whatever address it is served. */
function page(folder: string, outDir: string): InlineConfig {
  return {
    ...common,
    root: join(root, folder),
    base: './',
    plugins: [paintAfterScript],
    build: {
      outDir: join(root, 'build', outDir),
      emptyOutDir: false,
      target: 'esnext',
      modulePreload: { polyfill: false },
      assetsInlineLimit,
    },
  };
}

/** A style sheet under its own name, for a page that is written when it is shown. */
function style(path: string, outDir: string): InlineConfig {
  return {
    ...common,
    root,
    build: {
      rolldownOptions: { input: join(root, path), output: { assetFileNames: '[name][extname]' } },
      outDir: join(root, 'build', outDir),
      emptyOutDir: false,
      target: 'esnext',
      assetsInlineLimit,
    },
  };
}
