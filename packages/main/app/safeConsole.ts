import type { Shell } from '@corvane/shell';

/** Lets nothing fail because the terminal that the program was started from has gone. */
export function makeConsoleSafe(log: Shell['log']): void {
  for (const [name, stream] of [['log', process.stdout] as const, ['error', process.stderr] as const]) {
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EPIPE' || error.code === 'ENOTCONN') return;
      log.error(`[SafeConsole] Error in console.${name}:`, error);
    });
  }
}
