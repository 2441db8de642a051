/*
 * Checks that a stream is read whole up to its byte limit, and that one that is too large, too
 * slow or broken makes the read fail.
 */
import { PassThrough, Readable } from 'node:stream';
import { expect, it } from 'vitest';
import { streamToBuffer } from './streamToBuffer.ts';

const limits = { maxBytes: 4, timeoutMs: 60_000 };

it('reads up to the limit, and breaks off beyond it', async () => {
  // Two chunks of 2 bytes come to exactly 4, which the limit still allows.
  const chunks = [Buffer.from('ab'), Buffer.from('cd')];
  expect(String(await streamToBuffer(Readable.from(chunks), limits))).toBe('abcd');
  const endless = new PassThrough();
  endless.write('abcde');
  await expect(streamToBuffer(endless, limits)).rejects.toThrow(
    'Stream exceeded maximum buffer size of 4 bytes',
  );
  // The throw leaves the loop early, which destroys the stream.
  expect(endless.destroyed).toBe(true);
});

it('breaks off what takes too long, and fails with a stream that fails', async () => {
  const silent = new PassThrough();
  await expect(streamToBuffer(silent, { ...limits, timeoutMs: 5 })).rejects.toThrow(
    'Stream read timed out after 5ms',
  );
  const broken = new PassThrough();
  broken.destroy(new Error('cut off'));
  await expect(streamToBuffer(broken, limits)).rejects.toThrow('cut off');
});
