import tls, { type SecureContext } from 'node:tls';
import { parentPort } from 'node:worker_threads';
import { messageOf } from '../../../messageOf.ts';
import { onWakeUp } from '../../../onWakeUp.ts';
import { connectionCount } from './limits.ts';
import type { Destination, FromReceiver, RangeRequest, ToReceiver } from './messages.ts';
import { OrderedWriter } from './orderedWriter.ts';
import { RangeConnection } from './rangeConnection.ts';

// Receives the ranges of one object over several connections, and writes them in the object's order.

let writer: OrderedWriter;
let trusted: string[] = [];
let context: SecureContext | undefined;
const trust = () => {
  // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
  context ??= tls.createSecureContext({ ca: trusted, allowPartialTrustChain: true });
  return context;
};
/** Their buffers serve one download after the other. */
const connections = Array.from({ length: connectionCount }, () => new RangeConnection(trust));

parentPort!.on('message', (message: ToReceiver) => {
  if (message.type === 'start') start(message);
  else if (message.type === 'get') void get(message);
  else void stop();
});

onWakeUp(hangUp);

function start({ fd, position, ca }: Destination): void {
  writer = new OrderedWriter(fd, position, (filled) => post({ type: 'filled', position: filled }));
  trusted = ca;
  context = undefined;
}

async function get({ id, connection: index, request, range }: RangeRequest): Promise<void> {
  const connection = connections[index]!;
  try {
    const answer = await connection.get(request, range);
    if (answer.received) await writer.write(range.start, connection.bytes(answer.received));
    post({ type: 'answer', id, answer });
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    post({ type: 'failure', id, error: new Error(messageOf(error)), code });
  }
}

/** What has arrived and has its place at the file's end is still written. */
async function stop(): Promise<void> {
  hangUp();
  await new Promise(setImmediate);
  await writer.idle();
  post({ type: 'stopped' });
}

function hangUp(): void {
  for (const connection of connections) connection.close();
}

function post(message: FromReceiver): void {
  parentPort!.postMessage(message);
}
