import type { WriteStream } from 'node:tty';
import type { Shell } from '@corvane/shell';
import { oneEntry } from '@corvane/shell/storage/oneEntry.ts';

/**
 * Lets nothing that is printed drive the terminal that the program was started from, and nothing fail because that has
 * gone. Threads print through the same streams.
 */
export function makeConsoleSafe(log: Shell['log']): void {
  for (const [name, stream] of [['log', process.stdout] as const, ['error', process.stderr] as const]) {
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EPIPE' || error.code === 'ENOTCONN') return;
      log.error(`[SafeConsole] Error in console.${name}:`, error);
    });
    escapeEntries(stream);
  }
}

function escapeEntries(stream: WriteStream): void {
  const write: (text: string, ...rest: never[]) => boolean = stream.write.bind(stream);
  stream.write = (entry: string | Uint8Array, ...rest: never[]) =>
    write(oneEntry(typeof entry === 'string' ? entry : Buffer.from(entry).toString()), ...rest);
  // Colours are control characters too.
  stream.getColorDepth = () => 1;
}
