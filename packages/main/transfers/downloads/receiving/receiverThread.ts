import tls, { type SecureContext } from 'node:tls';
import { parentPort, workerData } from 'node:worker_threads';
import type { FromReceiver, RangeRequest, ReceiverData, ToReceiver } from './messages.ts';
import { OrderedWriter } from './orderedWriter.ts';
import { RangeConnection } from './rangeConnection.ts';

// Receives the ranges of one object over several connections, and writes them in the object's order.

const { fd, position, connections: count, longestRange, ca }: ReceiverData = workerData;
let context: SecureContext | undefined;
const trust = () => {
  // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
  context ??= tls.createSecureContext({ ca, allowPartialTrustChain: true });
  return context;
};
const connections = Array.from({ length: count }, () => new RangeConnection(longestRange, trust));
const writer = new OrderedWriter(fd, position, (filled) => post({ type: 'filled', position: filled }));

parentPort!.on('message', (message: ToReceiver) => {
  if (message.type === 'get') void get(message);
  else void stop();
});

async function get({ id, connection: index, request, range }: RangeRequest): Promise<void> {
  const connection = connections[index]!;
  try {
    const answer = await connection.get(request, range);
    if (answer.received) await writer.write(range.start, connection.bytes(answer.received));
    post({ type: 'answer', id, answer });
  } catch (error) {
    post({ type: 'failure', id, error: error as Error, code: (error as NodeJS.ErrnoException).code });
  }
}

/** What has arrived and has its place at the file's end is still written. */
async function stop(): Promise<void> {
  for (const connection of connections) connection.close();
  await new Promise(setImmediate);
  await writer.idle();
  post({ type: 'stopped' });
}

function post(message: FromReceiver): void {
  parentPort!.postMessage(message);
}
