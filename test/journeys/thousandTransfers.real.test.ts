import { createHash, randomFillSync } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, it, onTestFinished, vi } from 'vitest';
import { S3ClientManager } from '../../packages/main/connections/index.ts';
import { ActiveDownloads } from '../../packages/main/transfers/downloads/activeDownloads.ts';
import {
  type DownloadServices,
  downloadObject,
} from '../../packages/main/transfers/downloads/downloadObject.ts';
import { TestUploads } from '../../packages/main/transfers/uploads/testUploads.ts';
import { type Fault, type LocalAws, type Match, startLocalAws } from '../aws/index.ts';

/** Chooses the files and the faults. A failure names it; with CORVANE_TEST_SEED it can be given again. */
const seed = Number(process.env.CORVANE_TEST_SEED ?? Math.floor(Math.random() * 1_000_000));

const [KiB, MiB] = [2 ** 10, 2 ** 20];
/** One in the Region of the sign-in, and one to which every request is redirected first. */
const buckets = { near: 'us-east-1', far: 'eu-west-1' };
const countInEach = 250;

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
  await using program = new TestUploads({ credentials: aws.credentials });
  const uploads = makeTransfers('up');
  const downloads = makeTransfers('down');
  await prepare(aws, program, uploads, downloads);

  faults.forEach(([match, fault], index) => void aws.fault(match, { ...fault, seed: seed + index }));
  const [uploaded, downloaded] = await Promise.all([
    uploadAll(program, uploads),
    downloadAll(program, aws, downloads),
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
  for (const [transfer, error] of uploaded) check(transfer, error, await storedAt(aws, transfer));
  for (const [transfer, error] of downloaded) check(transfer, error, fileAt(program, transfer));
  expect(wrong, `CORVANE_TEST_SEED=${seed} repeats this`).toEqual([]);

  for (const [Bucket, region] of Object.entries(buckets)) {
    const { Uploads = [] } = await aws.client({ region }).send(new ListMultipartUploadsCommand({ Bucket }));
    expect(Uploads.map(({ Key }) => Key)).toEqual([]);
  }
  const partial = readdirSync(join(program.folder, 'down'), { recursive: true, encoding: 'utf8' });
  expect(partial.filter((name) => name.includes('mirelo-part') && !isToFail(name))).toEqual([]);
  expect(await program.resumeJournal.getUploadState()).toEqual({});
}, 300_000);

function makeTransfers(direction: string): Transfer[] {
  const random = randomNumbers(direction);
  return Object.keys(buckets).flatMap((bucketName) =>
    Array.from({ length: countInEach }, (_, index) => {
      const bytes = (size: number) => {
        const from = Math.floor(random() * (pool.length - size));
        return pool.subarray(from, from + size);
      };
      const content = bytes(sizeFor(random(), random()));
      const old = random() < 0.3 ? bytes(100) : undefined;
      const key = `${direction}/${index % 7}/${index}${random() < 0.03 ? ' refused' : ''}.bin`;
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

async function prepare(
  aws: LocalAws,
  program: TestUploads,
  uploads: Transfer[],
  downloads: Transfer[],
): Promise<void> {
  for (const [Bucket, region] of Object.entries(buckets)) {
    const LocationConstraint = region === 'us-east-1' ? undefined : (region as 'eu-west-1');
    const CreateBucketConfiguration = LocationConstraint && { LocationConstraint };
    await aws.client({ region }).send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration }));
  }
  const put = async ({ bucketName: Bucket, key: Key }: Transfer, Body: Buffer) =>
    void (await aws.client({ region: buckets[Bucket] }).send(new PutObjectCommand({ Bucket, Key, Body })));
  for (const transfer of uploads) {
    program.write(join(transfer.bucketName, transfer.key), transfer.content);
    if (transfer.old) await put(transfer, transfer.old);
  }
  for (const transfer of downloads) {
    await put(transfer, transfer.content);
    const path = pathOf(program, transfer);
    mkdirSync(dirname(path), { recursive: true });
    if (transfer.old) writeFileSync(path, transfer.old);
  }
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

/** Downloads the objects, a few at once, over what is there. */
async function downloadAll(program: TestUploads, aws: LocalAws, transfers: Transfer[]): Promise<Outcomes> {
  const outcomes: Outcomes = new Map();
  const getMainWindow = () => null;
  const clients = new S3ClientManager({
    network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
    cli: { createCliCredentialProvider: () => async () => aws.credentials },
    getMainWindow,
  });
  clients.setCredentials({ ...aws.credentials, region: aws.region }, 'accessKey', 'ada');
  clients.setCurrentRegion(aws.region);
  const services = {
    clients,
    network: { networkOptionsSnapshot: () => ({}) },
    identity: { currentEditInPlaceIdentity: () => 'ada' },
    transferJournal: program.journal,
    downloads: new ActiveDownloads(),
    getMainWindow,
  };
  const waiting = [...transfers];
  const download = async () => {
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const path = pathOf(program, next);
      const shell: DownloadServices['shell'] = {
        dialogs: { showSaveDialog: async () => ({ canceled: false, path }) },
        userDataFolder: program.userDataFolder,
      };
      const reply = await downloadObject(next, { send() {} }, { ...services, shell });
      outcomes.set(next, reply.success ? undefined : reply.error);
    }
  };
  await Promise.all(Array.from({ length: 6 }, download));
  return outcomes;
}

const isToFail = (name: string) => name.includes('refused');

const pathOf = ({ folder }: TestUploads, { bucketName, key }: Transfer) =>
  join(folder, 'down', bucketName, key);

function fileAt(program: TestUploads, transfer: Transfer): Buffer | undefined {
  const path = pathOf(program, transfer);
  return existsSync(path) ? readFileSync(path) : undefined;
}

async function storedAt(
  aws: LocalAws,
  { bucketName: Bucket, key: Key }: Transfer,
): Promise<Buffer | undefined> {
  const client = aws.client({ region: buckets[Bucket] });
  try {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    return Buffer.from(await Body!.transformToByteArray());
  } catch (error) {
    if ((error as Error).name === 'NoSuchKey') return undefined;
    throw error;
  }
}
