import { createHash, randomFillSync } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListPartsCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { PARTIAL_SUFFIX } from '../../packages/main/transfers/downloads/partialPaths.ts';
import { TestDownloads } from '../../packages/main/transfers/downloads/testDownloads.ts';
import { TestUploads } from '../../packages/main/transfers/uploads/testUploads.ts';
import { type Fault, type LocalAws, type Match, startLocalAws } from '../aws/index.ts';

/** Chooses the files and the faults: with another CORVANE_TEST_SEED there are others. */
const seed = Number(process.env.CORVANE_TEST_SEED ?? 1);

const [KiB, MiB] = [2 ** 10, 2 ** 20];
/** One in the Region of the sign-in, and one to which every request is redirected first. */
const buckets = { near: 'us-east-1', far: 'eu-west-1' } as const;
type BucketName = keyof typeof buckets;
const names = Object.keys(buckets) as BucketName[];
/** In each bucket, to go up, and as many to come down. */
const count = 250;

/** What goes wrong, and with which share of the requests. */
const faults: [match: Match, fault: Fault][] = [
  // What must fail, with all that stands there already left as it is.
  [
    { operation: /^(PutObject|CreateMultipartUpload|GetObject)$/, key: /refused/ },
    { status: 403, code: 'AccessDenied' },
  ],
  [{}, { share: 0.03, status: 503, code: 'SlowDown' }],
  [{}, { share: 0.01, status: 500, code: 'InternalError' }],
  [{}, { share: 0.05, delay: 200 }],
  [{ method: 'PUT' }, { share: 0.03, cutRequestAfter: 0 }],
  [{ method: 'PUT' }, { share: 0.03, cutRequestAfter: 3 * KiB }],
  [{ operation: 'UploadPart' }, { share: 0.05, cutRequestAfter: 2 * MiB }],
  // The answer is lost after the commit.
  [{ method: /PUT|POST|GET/ }, { share: 0.04, cutReplyAfter: 0 }],
  [{ operation: 'GetObject' }, { share: 0.05, cutReplyAfter: 3 * KiB }],
  [{ operation: 'GetObject' }, { share: 0.1, cutReplyAfter: MiB }],
  [{ operation: 'GetObject' }, { share: 0.1, ignoreRange: true }],
];

/** All contents are cut out of it. */
const pool = randomFillSync(Buffer.allocUnsafe(32 * MiB));

interface Transfer {
  key: string;
  content: Buffer;
  /** What stands already where it goes. */
  old: Buffer | undefined;
}

/** What has become of one: an error when it failed. */
type Outcomes = Map<Transfer, string | undefined>;

let aws: LocalAws;
/** To prepare each bucket and to look into it. */
let clients: Record<BucketName, S3Client>;

beforeAll(async () => {
  aws = await startLocalAws();
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  // The program tells of each download.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  clients = { near: aws.client({ region: buckets.near }), far: aws.client({ region: buckets.far }) };
  await clients.near.send(new CreateBucketCommand({ Bucket: 'near' }));
  const CreateBucketConfiguration = { LocationConstraint: buckets.far };
  await clients.far.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await aws.stop();
});

// A test for each bucket and direction, as a busy machine takes minutes for all.
it.each(names)('uploads to the %s bucket whole, or says why not and leaves the old ones', async (name) => {
  await using program = new TestUploads({ credentials: aws.credentials });
  const transfers = makeTransfers(name, 'up');
  for (const { key, content } of transfers) program.write(join(name, key), content);
  await Promise.all(transfers.map(({ key, old }) => old && put(name, key, old)));

  const outcomes = await acrossBadLine(() => uploadAll(program, name, transfers));
  const there = await Promise.all(transfers.map(({ key }) => storedAt(name, key)));
  expectRight(outcomes, there);

  const Bucket = name;
  const { Uploads = [] } = await clients[name].send(new ListMultipartUploadsCommand({ Bucket }));
  // One whose UploadId was lost on the way may stay behind, but it is empty and costs nothing.
  for (const { Key, UploadId } of Uploads) {
    const { Parts = [] } = await clients[name].send(new ListPartsCommand({ Bucket, Key, UploadId }));
    expect(Parts, Key).toEqual([]);
  }
  expect(await program.resumeJournal.getUploadState()).toEqual({});
});

it.each(names)('downloads the %s bucket whole, or says why not and leaves the old files', async (name) => {
  using program = new TestDownloads(aws.credentials);
  const transfers = makeTransfers(name, 'down');
  await Promise.all(transfers.map(({ key, content }) => put(name, key, content)));
  for (const { key, old } of transfers) {
    const path = pathOf(program, key);
    mkdirSync(dirname(path), { recursive: true });
    if (old) writeFileSync(path, old);
  }

  const outcomes = await acrossBadLine(() => downloadAll(program, name, transfers));
  expectRight(
    outcomes,
    transfers.map(({ key }) => fileAt(program, key)),
  );
  const files = readdirSync(program.folder, { recursive: true, encoding: 'utf8' });
  expect(files.filter((file) => file.includes(PARTIAL_SUFFIX) && !isToFail(file))).toEqual([]);
});

async function acrossBadLine(work: () => Promise<Outcomes>): Promise<Outcomes> {
  faults.forEach(([match, fault], index) => void aws.fault(match, { ...fault, seed: seed + index }));
  try {
    return await work();
  } finally {
    aws.reset();
  }
}

/** Compares what is there now with what belongs there, in the order of the transfers. */
function expectRight(outcomes: Outcomes, there: (Buffer | undefined)[]): void {
  expect(outcomes.size).toBe(count);
  const wrong: string[] = [];
  const isRight = (found: Buffer | undefined, wanted: Buffer | undefined) =>
    found && wanted ? found.equals(wanted) : found === wanted;
  there.forEach((found, index) => {
    const [{ key, content, old }, error] = [...outcomes][index]!;
    const what = `${key} (${content.length} bytes)`;
    if (!isRight(found, error === undefined ? content : old)) {
      wrong.push(`${what}: ${found?.length} bytes, ${error ?? 'done'}`);
    }
    if (error === '') wrong.push(`${what} does not say why it failed.`);
    if (error && !isToFail(key)) wrong.push(`${what}: ${error}`);
  });
  expect(wrong, `CORVANE_TEST_SEED=${seed} repeats this`).toEqual([]);
}

function makeTransfers(name: BucketName, direction: 'up' | 'down'): Transfer[] {
  const random = randomNumbers(`${direction} ${name}`);
  return Array.from({ length: count }, (_, index) => {
    const bytes = (size: number) => {
      const from = Math.floor(random() * (pool.length - size));
      return pool.subarray(from, from + size);
    };
    const content = bytes(sizeFor(random(), random()));
    const old = random() < 0.3 ? bytes(100) : undefined;
    const key = `${direction}/${index % 7}/${index}${index % 30 === 7 ? ' refused' : ''}.bin`;
    return { key, content, old };
  });
}

/** Mostly small ones, some empty, and some of several parts. */
function sizeFor(kind: number, share: number): number {
  if (kind < 0.05) return 0;
  if (kind < 0.85) return 1 + Math.floor(share ** 3 * 100 * KiB);
  if (kind < 0.94) return Math.floor(share * 5 * MiB);
  return 5 * MiB + Math.floor(share * 12 * MiB);
}

/** Numbers from 0 to 1, the same ones for the same seed. */
function randomNumbers(purpose: string): () => number {
  let count = 0;
  return () => createHash('md5').update(`${seed} ${purpose} ${count++}`).digest().readUInt32BE() / 2 ** 32;
}

async function put(Bucket: BucketName, Key: string, Body: Buffer): Promise<void> {
  await clients[Bucket].send(new PutObjectCommand({ Bucket, Key, Body }));
}

/** Uploads the folder of a bucket, and replaces what is there. */
async function uploadAll(program: TestUploads, bucketName: BucketName, all: Transfer[]): Promise<Outcomes> {
  program.presses.push(0);
  const items = [{ path: join(program.folder, bucketName, 'up'), name: 'up' }];
  const reply = await program.api.startFileUploads({ bucketName, s3BasePrefix: '', items });
  expect(reply).toEqual({ success: true });
  await expect.poll(() => program.outcomes.length, { timeout: 220_000 }).toBe(1);
  const results = new Map(program.outcomes[0]!.results.map((result) => [result.s3Key, result]));
  return new Map(
    all.map((transfer) => {
      const result = results.get(transfer.key);
      return [transfer, result?.success ? undefined : (result?.error ?? '')];
    }),
  );
}

/** Downloads the objects, a few at once, to where the user has chosen before. */
async function downloadAll(
  program: TestDownloads,
  bucketName: BucketName,
  all: Transfer[],
): Promise<Outcomes> {
  const errors = new Map<Transfer, string | undefined>();
  await inLanes(6, all, async (transfer) => {
    const { key } = transfer;
    const destPath = pathOf(program, key);
    program.journal.recordTransfer({
      id: `${bucketName}/${key}`,
      direction: 'download',
      status: 'interrupted',
      bucket: bucketName,
      key,
      profileName: 'work',
      localPath: destPath,
      saveDialogDestination: true,
      transferredBytes: 0,
      totalBytes: 0,
    });
    const reply = await program.api.downloadObject({ bucketName, key, destPath });
    errors.set(transfer, reply.success ? undefined : reply.error);
  });
  return new Map(all.map((transfer) => [transfer, errors.get(transfer)]));
}

const isToFail = (name: string) => name.includes('refused');

/** Where an object is to be downloaded to. */
const pathOf = ({ folder }: TestDownloads, key: string) => join(folder, 'chosen', key);

function fileAt(program: TestDownloads, key: string): Buffer | undefined {
  const path = pathOf(program, key);
  return existsSync(path) ? readFileSync(path) : undefined;
}

async function storedAt(Bucket: BucketName, Key: string): Promise<Buffer | undefined> {
  try {
    const { Body } = await clients[Bucket].send(new GetObjectCommand({ Bucket, Key }));
    return Buffer.from(await Body!.transformToByteArray());
  } catch (error) {
    if ((error as Error).name === 'NoSuchKey') return undefined;
    throw error;
  }
}
