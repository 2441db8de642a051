import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { createServer as createSocketServer } from 'node:net';
import { join, sep } from 'node:path';
import { build, createServer } from 'vite';
import { shellBundles } from './lib/bundles.ts';
import { onEndSignal } from './lib/processes.ts';
import { prepareProgram, startProgram } from './lib/program.ts';
import { root } from './lib/project.ts';

/** Runs the program while you work on it: the interface changes in place, everything else by a new start. */
prepareProgram();
const port = await freePort();
const host = '127.0.0.1';
const server = await createServer({
  configFile: join(root, 'vite.config.ts'),
  // The page has another address, so it must be told where the server is.
  server: { host, port, strictPort: true, hmr: { protocol: 'ws', host, clientPort: port } },
});
await server.listen();

/** The window reaches nothing but the main process; while developing, the page must also reach the server. */
const browserFlags = [
  process.env.CORVANE_BROWSER_FLAGS,
  '--host-resolver-rules=',
  `--proxy-bypass-list=${host}`,
  '--disable-features=LocalNetworkAccessChecks',
];

let program: ChildProcess | undefined;
let renewal = Promise.resolve();
let pause: NodeJS.Timeout | undefined;
start();
watch(join(root, 'packages'), { recursive: true }, (_event, path) => {
  if (!path || path.startsWith(`renderer${sep}`) || path.includes('.test.')) return;
  clearTimeout(pause);
  pause = setTimeout(() => {
    renewal = renewal.then(renew);
  }, 100);
});
onEndSignal((signal) => (program ? program.kill(signal) : process.exit()));

function start(): void {
  const started = startProgram({
    CORVANE_DEV_SERVER: `http://${host}:${port}`,
    CORVANE_BROWSER_FLAGS: browserFlags.join(' '),
  });
  program = started;
  started.on('exit', (code) => {
    if (program !== started) return;
    if (code === 0) process.exit();
    program = undefined;
    console.error('The program has failed. It starts again after the next change.');
  });
}

/** Ends the program as its user would, and starts it from the changed files. */
async function renew(): Promise<void> {
  const old = program;
  program = undefined;
  if (old?.kill()) await once(old, 'exit');
  try {
    await Promise.all(shellBundles().map((bundle) => build(bundle)));
    start();
  } catch (error) {
    console.error((error as Error).message);
  }
}

async function freePort(): Promise<number> {
  const socket = createSocketServer().listen(0, '127.0.0.1');
  await once(socket, 'listening');
  const { port } = socket.address() as { port: number };
  socket.close();
  return port;
}
