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
import { expect, it, onTestFinished, vi } from 'vitest';
import { PARTIAL_SUFFIX } from '../../packages/main/transfers/downloads/partialPaths.ts';
import { TestDownloads } from '../../packages/main/transfers/downloads/testDownloads.ts';
import { TestUploads } from '../../packages/main/transfers/uploads/testUploads.ts';
import { type Fault, type Match, startLocalAws } from '../aws/index.ts';

/** Chooses the files and the faults: with another CORVANE_TEST_SEED there are others. */
const seed = Number(process.env.CORVANE_TEST_SEED ?? 1);

const [KiB, MiB] = [2 ** 10, 2 ** 20];
/** One in the Region of the sign-in, and one to which every request is redirected first. */
const buckets = { near: 'us-east-1', far: 'eu-west-1' } as const;
const countInEach = 250;
/** To prepare each bucket and to look into it. */
type Clients = Record<keyof typeof buckets, S3Client>;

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
  bucketName: keyof typeof buckets;
  key: string;
  content: Buffer;
  /** What stands already where it goes. */
  old: Buffer | undefined;
}

/** What has become of one: an error when it failed. */
type Outcomes = Map<Transfer, string | undefined>;

it('brings 1,000 files across a bad line whole, or says why not and leaves the old ones', async () => {
  await using aws = await startLocalAws();
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  onTestFinished(() => void vi.unstubAllEnvs());
  // They tell of each download.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  await using uploader = new TestUploads({ credentials: aws.credentials });
  using downloader = new TestDownloads(aws.credentials);
  const uploads = makeTransfers('up');
  const downloads = makeTransfers('down');
  const clients = { near: aws.client({ region: buckets.near }), far: aws.client({ region: buckets.far }) };
  await makeBuckets(clients);
  for (const { bucketName, key, content } of uploads) uploader.write(join(bucketName, key), content);
  await Promise.all(uploads.map((transfer) => transfer.old && put(clients, transfer, transfer.old)));
  await Promise.all(downloads.map((transfer) => put(clients, transfer, transfer.content)));
  for (const transfer of downloads) {
    const path = pathOf(downloader, transfer);
    mkdirSync(dirname(path), { recursive: true });
    if (transfer.old) writeFileSync(path, transfer.old);
  }

  faults.forEach(([match, fault], index) => void aws.fault(match, { ...fault, seed: seed + index }));
  const [uploaded, downloaded] = await Promise.all([
    uploadAll(uploader, uploads),
    downloadAll(downloader, downloads),
  ]);
  aws.reset();

  const wrong: string[] = [];
  const isRight = (there: Buffer | undefined, wanted: Buffer | undefined) =>
    there && wanted ? there.equals(wanted) : there === wanted;
  const check = ({ bucketName, key, content, old }: Transfer, error: string | undefined, there?: Buffer) => {
    const what = `${bucketName}/${key} (${content.length} bytes)`;
    const wanted = error === undefined ? content : old;
    if (!isRight(there, wanted)) wrong.push(`${what}: ${there?.length} bytes, ${error ?? 'done'}`);
    if (error === '') wrong.push(`${what} does not say why it failed.`);
    if (error && !isToFail(key)) wrong.push(`${what}: ${error}`);
  };
  await Promise.all(
    [...uploaded].map(async ([transfer, error]) => check(transfer, error, await storedAt(clients, transfer))),
  );
  for (const [transfer, error] of downloaded) check(transfer, error, fileAt(downloader, transfer));
  expect(wrong, `CORVANE_TEST_SEED=${seed} repeats this`).toEqual([]);

  for (const [Bucket, client] of Object.entries(clients)) {
    const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket }));
    // One whose UploadId was lost on the way may stay behind, but it is empty and costs nothing.
    for (const { Key, UploadId } of Uploads) {
      const { Parts = [] } = await client.send(new ListPartsCommand({ Bucket, Key, UploadId }));
      expect(Parts, Key).toEqual([]);
    }
  }
  expect(await uploader.resumeJournal.getUploadState()).toEqual({});
  const files = readdirSync(downloader.folder, { recursive: true, encoding: 'utf8' });
  expect(files.filter((name) => name.includes(PARTIAL_SUFFIX) && !isToFail(name))).toEqual([]);
}, 300_000);

function makeTransfers(direction: 'up' | 'down'): Transfer[] {
  const random = randomNumbers(direction);
  return Object.keys(buckets).flatMap((bucketName) =>
    Array.from({ length: countInEach }, (_, index) => {
      const bytes = (size: number) => {
        const from = Math.floor(random() * (pool.length - size));
        return pool.subarray(from, from + size);
      };
      const content = bytes(sizeFor(random(), random()));
      const old = random() < 0.3 ? bytes(100) : undefined;
      const key = `${direction}/${index % 7}/${index}${index % 30 === 7 ? ' refused' : ''}.bin`;
      return { bucketName: bucketName as Transfer['bucketName'], key, content, old };
    }),
  );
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

async function makeBuckets(clients: Clients): Promise<void> {
  await clients.near.send(new CreateBucketCommand({ Bucket: 'near' }));
  const CreateBucketConfiguration = { LocationConstraint: buckets.far };
  await clients.far.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
}

async function put(
  clients: Clients,
  { bucketName: Bucket, key: Key }: Transfer,
  Body: Buffer,
): Promise<void> {
  await clients[Bucket].send(new PutObjectCommand({ Bucket, Key, Body }));
}

/** Uploads each bucket's folder, and replaces what is there. */
async function uploadAll(program: TestUploads, transfers: Transfer[]): Promise<Outcomes> {
  program.presses.push(0, 0);
  for (const bucketName of Object.keys(buckets)) {
    const items = [{ path: join(program.folder, bucketName, 'up'), name: 'up' }];
    const reply = await program.api.startFileUploads({ bucketName, s3BasePrefix: '', items });
    expect(reply).toEqual({ success: true });
  }
  await expect.poll(() => program.outcomes.length, { timeout: 280_000 }).toBe(2);
  const results = new Map(
    program.outcomes.flatMap(({ bucketName, results }) =>
      results.map((result) => [`${bucketName}/${result.s3Key}`, result]),
    ),
  );
  return new Map(
    transfers.map((transfer) => {
      const result = results.get(`${transfer.bucketName}/${transfer.key}`);
      return [transfer, result?.success ? undefined : (result?.error ?? '')];
    }),
  );
}

/** Downloads the objects, a few at once, to where the user has chosen before. */
async function downloadAll(program: TestDownloads, transfers: Transfer[]): Promise<Outcomes> {
  const outcomes: Outcomes = new Map();
  const waiting = [...transfers];
  const download = async () => {
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const { bucketName, key } = next;
      const destPath = pathOf(program, next);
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
      outcomes.set(next, reply.success ? undefined : reply.error);
    }
  };
  await Promise.all(Array.from({ length: 6 }, download));
  return outcomes;
}

const isToFail = (name: string) => name.includes('refused');

/** Where an object is to be downloaded to. */
const pathOf = ({ folder }: TestDownloads, { bucketName, key }: Transfer) =>
  join(folder, 'chosen', bucketName, key);

function fileAt(program: TestDownloads, transfer: Transfer): Buffer | undefined {
  const path = pathOf(program, transfer);
  return existsSync(path) ? readFileSync(path) : undefined;
}

async function storedAt(
  clients: Clients,
  { bucketName: Bucket, key: Key }: Transfer,
): Promise<Buffer | undefined> {
  try {
    const { Body } = await clients[Bucket].send(new GetObjectCommand({ Bucket, Key }));
    return Buffer.from(await Body!.transformToByteArray());
  } catch (error) {
    if ((error as Error).name === 'NoSuchKey') return undefined;
    throw error;
  }
}
