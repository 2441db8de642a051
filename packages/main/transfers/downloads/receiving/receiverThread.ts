import tls, { type SecureContext } from 'node:tls';
import { parentPort } from 'node:worker_threads';
import { onWakeUp } from '../../../async/onWakeUp.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { connectionCount, longestRange } from './limits.ts';
import type { Destination, FromReceiver, RangeRequest, ToReceiver } from './messages.ts';
import { OrderedWriter } from './orderedWriter.ts';
import { RangeConnection } from './rangeConnection.ts';

// Receives ranges of objects over several connections, and writes each object's in their order.

interface OpenFile {
  writer: OrderedWriter;
  trust: () => SecureContext;
  /** The connections that have worked for the file last. */
  connections: Set<RangeConnection>;
}

const files = new Map<number, OpenFile>();
// Memory in one piece, which the system gets back with the thread's end. Of smaller ones a part would stay.
const memory = Buffer.allocUnsafeSlow(connectionCount * longestRange);
const connections = Array.from({ length: connectionCount }, (_, index) => {
  const start = index * longestRange;
  return new RangeConnection(memory.subarray(start, start + longestRange));
});

parentPort!.on('message', (message: ToReceiver) => {
  if (message.type === 'start') start(message.file, message);
  else if (message.type === 'get') void get(message);
  else void stop(message.file);
});

onWakeUp(() => {
  for (const connection of connections) connection.close();
});

function start(file: number, { fd, position, ca }: Destination): void {
  let context: SecureContext | undefined;
  files.set(file, {
    writer: new OrderedWriter(fd, position, (filled) => post({ type: 'filled', file, position: filled })),
    // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
    trust: () => (context ??= tls.createSecureContext({ ca, allowPartialTrustChain: true })),
    connections: new Set(),
  });
}

async function get({ id, file, connection: index, request, range }: RangeRequest): Promise<void> {
  const { writer, trust, connections: own } = files.get(file)!;
  const connection = connections[index]!;
  for (const other of files.values()) other.connections.delete(connection);
  own.add(connection);
  try {
    const answer = await connection.get(request, range, trust);
    if (answer.received) await writer.write(range.start, connection.bytes(answer.received));
    post({ type: 'answer', file, id, answer });
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    post({ type: 'failure', file, id, error: new Error(messageOf(error)), code });
  }
}

/** What has arrived and has its place at the file's end is still written. */
async function stop(file: number): Promise<void> {
  const { writer, connections: own } = files.get(file)!;
  for (const connection of own) connection.close();
  await new Promise(setImmediate);
  await writer.idle();
  files.delete(file);
  post({ type: 'stopped', file });
}

function post(message: FromReceiver): void {
  parentPort!.postMessage(message);
}
