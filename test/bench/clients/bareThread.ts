/*
 * Carries out a list of moves with two loops that share the counter `next`, and posts back the
 * ETags in the order of the moves. Each loop has its own connection and buffer, because a
 * connection handles one exchange at a time.
 */
import { closeSync, openSync, readSync, writeSync } from 'node:fs';
import { parentPort } from 'node:worker_threads';
import type { Move } from './bare.ts';
import { Connection } from './connection.ts';

// A thread of the bare client, with two connections.
parentPort!.on('message', async (moves: Move[]) => {
  const etags: string[] = [];
  let next = 0;
  const work = async () => {
    const connection = new Connection(new URL(moves[0]!.url));
    const buffer = Buffer.allocUnsafeSlow(Math.max(...moves.map(({ length }) => length)));
    while (next < moves.length) {
      // No `await` stands between reading and raising the counter, so the loops cannot take the
      // same move.
      const index = next;
      next += 1;
      etags[index] = await perform(moves[index]!, connection, buffer);
    }
    connection.close();
  };
  await Promise.all([work(), work()]);
  parentPort!.postMessage(etags);
});
// Posted after the listener is set; `moveAll` sends its moves only then.
parentPort!.postMessage('ready');

async function perform(move: Move, connection: Connection, buffer: Buffer): Promise<string> {
  const { url, method, file, from, length } = move;
  // "r+" keeps what is in the file, where "w" would erase the other parts.
  const descriptor = openSync(file, method === 'PUT' ? 'r' : 'r+');
  const { pathname, search } = new URL(url);
  const start = `${method} ${pathname}${search} HTTP/1.1`;
  let head: string;
  if (method === 'PUT') {
    const body = buffer.subarray(0, readSync(descriptor, buffer, 0, length, from));
    head = await connection.exchange([start, `content-length: ${length}`], body);
  } else {
    let at = from;
    // The end of a range is inclusive: 100 bytes from 200 are "bytes=200-299".
    const range = `range: bytes=${from}-${from + length - 1}`;
    head = await connection.exchange([start, range], undefined, (bytes) => {
      // Written synchronously, as the connection reuses the memory of these bytes for what it
      // receives next.
      at += writeSync(descriptor, bytes, 0, bytes.length, at);
    });
  }
  closeSync(descriptor);
  if (!/^HTTP\/1.1 20/.test(head)) throw new Error(head);
  return /^etag: (.*)$/im.exec(head)?.[1]?.trim() ?? '';
}
