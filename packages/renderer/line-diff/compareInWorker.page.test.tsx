/*
 * Makes a worker fail while the older text is still being read, and expects the comparison to
 * reject with the worker's own message.
 */
import { expect, test } from 'vitest';
import { compareInWorker } from './compareInWorker.ts';

test('a comparison ends when its worker fails before the texts are read', async () => {
  const worker = new Worker('data:text/javascript,throw Error("No memory")');
  const failed = new Promise((resolve) => worker.addEventListener('error', resolve));
  const late = new Blob(['a']);
  // Holds the reading back until the error has arrived.
  late.arrayBuffer = async () => {
    await failed;
    return new ArrayBuffer(1);
  };
  await expect(compareInWorker(worker, { older: late, newer: new Blob(['b']) })).rejects.toThrow('No memory');
});
