/*
 * Exports and imports whole indexes through the signed-in requests, and checks the outcome with a
 * client of its own that reads and writes the same test endpoint. Each test starts with two empty
 * indexes of the same shape, "here" and "there", and a temporary folder that holds the transferred
 * file. Faults set on the endpoint break a transfer off midway, to show what is left behind in the
 * index or the folder.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type PutInputVector, S3Vectors } from '@aws-sdk/client-s3vectors';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../../test/support/temporaryFolder.ts';
import { signInToVectors } from '../testVectors.ts';

const aws = await startAwsForTests();
const region = 'eu-west-1';
const client = new S3Vectors({ region, endpoint: aws.endpoint, credentials: aws.credentials });
const vectorBucketName = 'embeddings';
const confirm = true;
/**
 * Carries `confirm` along with the address, so that one object serves the requests that read as
 * well as those that write.
 */
const indexOf = (indexName: string) => ({ region, bucketName: vectorBucketName, indexName, confirm });
const [here, there] = [indexOf('here'), indexOf('there')];

function signIn() {
  const folder = temporaryFolder();
  return { folder, ...signInToVectors({ credentials: aws.credentials, folder }) };
}

beforeEach(async () => {
  await aws.erase();
  await client.createVectorBucket({ vectorBucketName });
  for (const { indexName } of [here, there])
    await client.createIndex({
      vectorBucketName,
      indexName,
      dataType: 'float32',
      dimension: 2,
      distanceMetric: 'cosine',
      metadataConfiguration: { nonFilterableMetadataKeys: ['text'] },
    });
  aws.reset();
});

/**
 * `Math.fround` rounds to what a float32 can hold, so a value comes back just as it was put; a
 * plain 1/3 would not. The 1 beside it keeps `v0` from being all zeros, for which a cosine
 * distance has no value.
 */
const vectorOf = (number: number) => ({
  key: `v${number}`,
  data: { float32: [Math.fround(number / 3), 1] },
  metadata: { number },
});
const count = (length: number) => Array.from({ length }, (_, number) => vectorOf(number));
/**
 * Each line ends with a line break, so whatever a test appends begins a line of its own.
 */
const linesOf = (vectors: object[]) => vectors.map((vector) => `${JSON.stringify(vector)}\n`).join('');

/** All that an index holds, by its keys. */
async function contentOf({ indexName }: { indexName: string }) {
  // A map makes the comparison of two indexes independent of the order in which their vectors are
  // listed.
  const found = new Map<string | undefined, object>();
  // Ends at the first page without a token, not at an empty page.
  for (let nextToken: string | undefined; ; ) {
    const wanted = { nextToken, returnData: true, returnMetadata: true };
    const page = await client.listVectors({ vectorBucketName, indexName, ...wanted });
    for (const vector of page.vectors ?? []) found.set(vector.key, vector);
    nextToken = page.nextToken;
    if (!nextToken) return found;
  }
}

test('an index that was exported and imported elsewhere has the same vectors and metadata', async () => {
  // Lies beyond 2^53, so a step that read it as an ordinary number would round it.
  const long = { key: 'long', data: { float32: [1, 1] }, metadata: { id: 1234567890123456789n } };
  // Each "ü" takes two bytes in UTF-8, 5,000 in all, so characters and bytes cannot be mistaken
  // for each other unnoticed.
  const text = { key: 'text', data: { float32: [1, 0] }, metadata: { text: 'ü'.repeat(2_500) } };
  // More than are told at once, however many parts are read side by side.
  const vectors = [long as unknown as PutInputVector, text, ...count(6_500)];
  // 6,502 vectors make 13 calls of 500 and a last one of 2.
  for (let start = 0; start < vectors.length; start += 500)
    await client.putVectors({
      vectorBucketName,
      indexName: here.indexName,
      vectors: vectors.slice(start, start + 500),
    });
  const { api, file, folder } = signIn();
  const exported = await api.zavuVectorsExport(here);
  expect(exported).toMatchObject({ success: true, file: { path: file, vectorCount: 6_502 } });
  expect(readdirSync(folder).filter((name) => name.endsWith('.tmp'))).toEqual([]);

  // This finds the file in order for "there", so the import below can go by that instead of
  // examining it again.
  expect(await api.zavuVectorsChooseImportFile(there)).toMatchObject({
    file: { path: file, vectorCount: 6_502, faultCount: 0 },
  });
  expect(await api.zavuVectorsImport({ ...there, path: file })).toEqual({
    success: true,
    vectorCount: 6_502,
  });
  const copy = await contentOf(there);
  expect(copy.size).toBe(6_502);
  expect(copy).toEqual(await contentOf(here));
});

test('one bad line leaves the index as it was, whether it was there when the file was chosen or not', async () => {
  const { api, file } = signIn();
  const lines = linesOf(count(3_000));
  writeFileSync(file, `\uFEFF${lines}\n{"key":"v7","data":{"float32":[1,1]}}\r\nno vector`);
  expect(await api.zavuVectorsChooseImportFile(here)).toMatchObject({
    file: {
      vectorCount: 3_000,
      faultCount: 2,
      faults: [
        { line: 3_002, reason: 'Its key stands in line 8 already.' },
        { line: 3_003, reason: 'It is not JSON.' },
      ],
    },
  });
  writeFileSync(file, lines);
  expect(await api.zavuVectorsChooseImportFile(here)).toMatchObject({ file: { faultCount: 0 } });
  writeFileSync(file, `${lines}{}`);
  expect(await api.zavuVectorsImport({ ...here, path: file })).toMatchObject({
    success: false,
    error: 'Line 3001: It has no "key". Nothing was imported.',
  });
  expect(aws.requests({ service: 's3vectors', path: '/PutVectors' })).toEqual([]);
});

test('an import that was broken off is completed by the same one', async () => {
  const { api, file } = signIn();
  writeFileSync(file, linesOf(count(2_000)));
  const refused = { status: 403, code: 'AccessDeniedException', message: 'No.' };
  const endFault = aws.fault({ service: 's3vectors', path: '/PutVectors' }, { ...refused, after: 2 });
  expect(await api.zavuVectorsImport({ ...here, path: file })).toMatchObject({ error: 'No.' });
  endFault();
  const size = (await contentOf(here)).size;
  // Some vectors but not all: the refusal came in the midst of the import, and what was written
  // before it stays.
  expect(size).toBeGreaterThan(0);
  expect(size).toBeLessThan(2_000);
  expect(await api.zavuVectorsImport({ ...here, path: file })).toMatchObject({ success: true });
  // Vectors that were there already are put again under the same keys, so they are replaced and
  // not doubled.
  expect((await contentOf(here)).size).toBe(2_000);
});

test('a failed export leaves the earlier file, and nothing else', async () => {
  await client.putVectors({ vectorBucketName, indexName: here.indexName, vectors: count(300) });
  const { api, file, folder } = signIn();
  writeFileSync(file, 'earlier');
  // Taken once the earlier file is there, so the comparison at the end shows any leftover of the
  // export.
  const files = readdirSync(folder);
  const refused = { status: 403, code: 'AccessDeniedException', message: 'No.' };
  aws.fault({ service: 's3vectors', path: '/ListVectors' }, { ...refused, after: 5 });
  expect(await api.zavuVectorsExport(here)).toMatchObject({ success: false, error: 'No.' });
  expect(readFileSync(file, 'utf8')).toBe('earlier');
  expect(readdirSync(folder)).toEqual(files);
});
