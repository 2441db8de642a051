/** Somebody who edits objects until the program is killed, or quits as it is told to. It prints what is done. */
import { Lots } from '../sync-trials/lots.ts';
import { Writer, type WriterOptions } from './writer.ts';

const { seed, ...options }: Omit<WriterOptions, 'lots' | 'log'> & { seed: number } = JSON.parse(
  process.argv[2]!,
);
const writer = new Writer({
  ...options,
  lots: new Lots(seed),
  log: (text) => process.stdout.write(`${text}\n`),
});
let isQuitting = false;
process.on('SIGTERM', async () => {
  isQuitting = true;
  await writer.edits.work.suspend();
  process.exit();
});
await writer.resume();
await writer.work(Number.POSITIVE_INFINITY).catch((error) => {
  // The program answers nothing any more.
  if (!isQuitting) throw error;
});
