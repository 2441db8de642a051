import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';

/** Whether `withScreen` can be used. */
export const hasScreen = !spawnSync('Xvfb', ['-help']).error;

/** Runs something that needs a screen, with the DISPLAY of one that nobody sees. */
export async function withScreen<T>(use: (display: string) => Promise<T>): Promise<T> {
  const screen = spawn('Xvfb', ['-displayfd', '1'], { stdio: ['ignore', 'pipe', 'ignore'] });
  try {
    const [number] = await once(screen.stdout, 'data', { signal: AbortSignal.timeout(10_000) });
    return await use(`:${String(number).trim()}`);
  } finally {
    screen.kill();
  }
}
