import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createServer } from 'vite';

const root = join(import.meta.dirname, '..', '..');

/**
 * Serves the interface from its sources, so that a journey can reach its stores: the window is launched with `env`
 * then, and `import('/app/…')` in its page gives the very module that the window uses.
 */
export async function serveInterface(): Promise<AsyncDisposable & { env: NodeJS.ProcessEnv }> {
  const server = await createServer({
    configFile: join(root, 'vite.config.ts'),
    cacheDir: join(root, 'node_modules', '.cache', 'interface-sources'),
    logLevel: 'error',
    server: { host: '127.0.0.1', port: 0, hmr: false, watch: null, fs: { allow: [root] } },
  });
  await server.listen();
  const { port } = server.httpServer!.address() as AddressInfo;
  return {
    env: { CORVANE_DEV_SERVER: `http://127.0.0.1:${port}` },
    [Symbol.asyncDispose]: () => server.close(),
  };
}
