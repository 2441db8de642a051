import { hash } from 'node:crypto';
import { closeSync, existsSync, fdatasync, mkdirSync, openSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import tls, { type SecureContext } from 'node:tls';
import { promisify } from 'node:util';
import { parentPort, workerData } from 'node:worker_threads';
import { onWakeUp } from '../../../async/onWakeUp.ts';
import { hasCode } from '../../../errors/awsErrors.ts';
import { isETagOfCiphertext } from '../../../s3/eTags.ts';
import { fitsChecksum } from './fitsChecksum.ts';
import { longestWholeObject } from './limits.ts';
import { RangeConnection } from './rangeConnection.ts';
import type {
  FromObjectThread,
  ObjectThreadData,
  Outcome,
  ToObjectThread,
  WholeObject,
} from './wholeObjects.ts';

// Receives small objects, each in one piece, and puts those in their place that it finds right. It waits for the disk
// where others would go on meanwhile, as that takes longer than most disks do. For slow ones there are more threads.

/** In milliseconds. */
const reportInterval = 250;
const { ca } = workerData as ObjectThreadData;
const bringOntoDisk = promisify(fdatasync);
const connections = new Set<RangeConnection>();
const idle: RangeConnection[] = [];
let context: SecureContext | undefined;
let isStopped = false;

parentPort!.on('message', async (message: ToObjectThread) => {
  if (message === 'stop') {
    isStopped = true;
    hangUp();
    return;
  }
  const { id, object } = message;
  // Whoever asked finds out what is wrong.
  const outcome = await receive(object, (received) => post({ id, received })).catch(() => ({ written: 0 }));
  post({ id, outcome });
});

onWakeUp(hangUp);

function post(message: FromObjectThread): void {
  parentPort!.postMessage(message);
}

function hangUp(): void {
  for (const connection of connections) connection.close();
}

function trust(): SecureContext {
  // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
  context ??= tls.createSecureContext({ ca, allowPartialTrustChain: true });
  return context;
}

async function receive(object: WholeObject, onReceived: (length: number) => void): Promise<Outcome> {
  // A partial file that is there already is to be gone on with.
  if (existsSync(object.partialPath)) return { written: 0 };
  const connection = idle.pop() ?? new RangeConnection(Buffer.allocUnsafeSlow(longestWholeObject));
  connections.add(connection);
  const report = setInterval(() => onReceived(connection.received), reportInterval);
  try {
    const answer = await connection.get(object.request, { start: 0, end: object.size }, trust);
    if (answer.status !== 200) return { written: 0 };
    return await save(object, connection.bytes(answer.received), answer.headers);
  } finally {
    clearInterval(report);
    idle.push(connection);
  }
}

async function save(
  { size, md5, partialPath, finalPath, mode, isLasting }: WholeObject,
  bytes: Buffer,
  headers: Record<string, string>,
): Promise<Outcome> {
  const isWhole = bytes.length === size;
  const expected = isETagOfCiphertext({
    ServerSideEncryption: headers['x-amz-server-side-encryption'] as 'aws:kms',
    SSECustomerAlgorithm: headers['x-amz-server-side-encryption-customer-algorithm'],
  })
    ? undefined
    : md5;
  const isRight =
    !isWhole || (expected ? hash('md5', bytes) === expected : await fitsChecksum(bytes, headers));
  if (!isRight) return { written: 0 };
  const startedAt = performance.now();
  const fd = create(partialPath, mode);
  const diskTime = performance.now() - startedAt;
  try {
    writeFileSync(fd, bytes);
    // As for large objects: a power cut must not find the old file gone and the new one still on its way.
    if (isWhole && (isLasting || existsSync(finalPath))) await bringOntoDisk(fd);
  } finally {
    closeSync(fd);
  }
  if (!isWhole || isStopped) return { written: bytes.length };
  renameSync(partialPath, finalPath);
  return { written: size, verification: expected ? 'md5' : 'size', metadata: metadataOf(headers), diskTime };
}

function metadataOf(headers: Record<string, string>): Record<string, string> {
  const prefix = 'x-amz-meta-';
  const noted = Object.entries(headers).filter(([name]) => name.startsWith(prefix));
  return Object.fromEntries(noted.map(([name, value]) => [name.slice(prefix.length), value]));
}

/** Fails when somebody else has made it. */
function create(path: string, mode: number | undefined): number {
  try {
    return openSync(path, 'wx', mode);
  } catch (error) {
    if (!hasCode(error, 'ENOENT')) throw error;
    mkdirSync(dirname(path), { recursive: true });
    return openSync(path, 'wx', mode);
  }
}
