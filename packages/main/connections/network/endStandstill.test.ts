import { once } from 'node:events';
import http, { type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WatchfulRequestHandler } from './watchfulRequestHandler.ts';

const halfMinute = 30_000;
const server = http.createServer();
let handler: WatchfulRequestHandler;

beforeEach(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  handler = new WatchfulRequestHandler();
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
});
afterEach(() => {
  vi.useRealTimers();
  handler.destroy();
  server.closeAllConnections();
  server.close();
});

/** Begins an answer to a request with this query. The returned function sends more of it, and waits until that is there. */
async function begin(query: Record<string, string>) {
  const { port } = server.address() as AddressInfo;
  const asked = once(server, 'request') as Promise<[unknown, ServerResponse]>;
  const place = { protocol: 'http:', hostname: '127.0.0.1', port, path: '/' };
  const replied = handler.handle({ ...place, method: 'GET', headers: {}, query } as never);
  const [, answer] = await asked;
  answer.flushHeaders();
  const { body } = (await replied).response;
  let received = 0;
  body.on('data', (chunk: Buffer) => {
    received += chunk.length;
  });
  const failed = vi.fn();
  body.on('error', failed);
  const bring = async (bytes: number) => {
    const wanted = received + bytes;
    answer.write(' '.repeat(bytes));
    while (received < wanted) await nextTurn();
  };
  return { bring, failed };
}

it('waits for a listing that comes slowly, and not for one that hardly comes on', async () => {
  const { bring, failed } = await begin({ 'list-type': '2' });
  for (let count = 0; count < 20; count++) {
    await bring(1000);
    vi.advanceTimersByTime(halfMinute);
  }
  await bring(10);
  expect(failed).not.toHaveBeenCalled();
  vi.advanceTimersByTime(halfMinute);
  await expect.poll(() => failed.mock.calls).toMatchObject([[{ Code: 'TimeoutError' }]]);
});

it('lets an object’s content pause for as long as it likes', async () => {
  const { bring, failed } = await begin({ 'x-id': 'GetObject' });
  vi.advanceTimersByTime(100 * halfMinute);
  await bring(10);
  expect(failed).not.toHaveBeenCalled();
});
