import tls, { type SecureContext } from 'node:tls';
import { parentPort } from 'node:worker_threads';
import { onWakeUp } from '../../../async/onWakeUp.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { longestRange, receivedCount } from './limits.ts';
import type { Destination, FromReceiver, RangeRequest, ToReceiver } from './messages.ts';
import { OrderedWriter } from './orderedWriter.ts';
import { RangeConnection } from './rangeConnection.ts';

// Receives ranges of objects over several connections, and writes each object's in their order.

interface OpenFile {
  writer: OrderedWriter;
  trust: () => SecureContext;
  /** Connections that have nothing to do, the last that had in the end. */
  idle: RangeConnection[];
  /** The others, by the ids of their requests. */
  running: Map<number, RangeConnection>;
}

const files = new Map<number, OpenFile>();
// Memory in one piece, which the system gets back with the thread's end. Of smaller ones a part would stay.
const memory = Buffer.allocUnsafeSlow(receivedCount * longestRange);

parentPort!.on('message', (message: ToReceiver) => {
  if (message.type === 'start') start(message.file, message);
  else if (message.type === 'get') void get(message);
  else if (message.type === 'place') {
    const connection = files.get(message.file)?.running.get(message.id);
    const start = message.place * longestRange;
    if (connection) connection.memory = memory.subarray(start, start + longestRange);
  } else void stop(message.file);
});

onWakeUp(() => {
  for (const file of files.values()) hangUp(file);
});

function hangUp({ idle, running }: OpenFile): void {
  for (const connection of [...idle, ...running.values()]) connection.close();
}

function start(file: number, { fd, position, ca }: Destination): void {
  let context: SecureContext | undefined;
  files.set(file, {
    writer: new OrderedWriter(fd, position, (filled) => post({ type: 'filled', file, position: filled })),
    // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
    trust: () => (context ??= tls.createSecureContext({ ca, allowPartialTrustChain: true })),
    idle: [],
    running: new Map(),
  });
}

async function get({ id, file, request, range }: RangeRequest): Promise<void> {
  const { writer, trust, idle, running } = files.get(file)!;
  const connection = idle.pop() ?? new RangeConnection();
  running.set(id, connection);
  try {
    const answer = await connection.get(request, range, trust);
    if (answer.received) await writer.write(range.start, connection.bytes(answer.received));
    post({ type: 'answer', file, id, answer });
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    post({ type: 'failure', file, id, error: new Error(messageOf(error)), code });
  } finally {
    connection.memory = undefined;
    running.delete(id);
    idle.push(connection);
  }
}

/** What has arrived and has its place at the file's end is still written. */
async function stop(file: number): Promise<void> {
  const open = files.get(file)!;
  hangUp(open);
  await new Promise(setImmediate);
  await open.writer.idle();
  files.delete(file);
  post({ type: 'stopped', file });
}

function post(message: FromReceiver): void {
  parentPort!.postMessage(message);
}
