import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { build, preview } from 'vite';
import { temporaryFolder } from './temporaryFolder.ts';

const root = join(import.meta.dirname, '..', '..');
const renderer = join(root, 'packages', 'renderer');

/**
 * Serves an interface whose modules with these names a journey can reach: the window is launched with `env` then, and
 * `import('/app/….js')` in its page gives the very module that the window uses.
 */
export async function serveInterface(
  ...modules: string[]
): Promise<AsyncDisposable & { env: NodeJS.ProcessEnv }> {
  const outDir = temporaryFolder();
  const input = Object.fromEntries(modules.map((name) => [name, join(renderer, name)]));
  await build({
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'error',
    build: {
      outDir,
      rolldownOptions: {
        input: { index: join(renderer, 'index.html'), ...input },
        preserveEntrySignatures: 'exports-only',
        output: { entryFileNames: '[name].js' },
      },
    },
  });
  const server = await preview({
    configFile: false,
    logLevel: 'error',
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  });
  const { port } = server.httpServer.address() as AddressInfo;
  return {
    env: { CORVANE_DEV_SERVER: `http://127.0.0.1:${port}` },
    [Symbol.asyncDispose]: () => server.close(),
  };
}
