import { CreateRoleCommand, IAMClient } from '@aws-sdk/client-iam';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { S3Vectors } from '@aws-sdk/client-s3vectors';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { signInToKnowledgeBases } from './testKnowledgeBases.ts';

const aws = await startAwsForTests();
const region = 'eu-west-1';
const roleArn = 'arn:aws:iam::123456789012:role/manuals';
const wanted = {
  name: 'Manuals',
  bucketName: 'handbook',
  prefix: 'docs/',
  roleArn,
  modelId: 'amazon.titan-embed-text-v2:0',
  vectorBucketName: 'embeddings',
  confirm: true,
} as const;
/**
 * 21 characters and 150 times 20 make 3021, the last of them a space, which is why the test
 * compares with the trimmed text.
 */
const long = `The pump has a seal. ${'It lasts for years. '.repeat(150)}`;
/**
 * Two files lie in `docs/`, one of them with bytes that cannot be read as a document. The third
 * shares the beginning `docs` but not the slash, so it shows whether the folder's border holds.
 */
const files = {
  'docs/pump.md': `Close the valve before you open the housing.\n\n${long}`,
  'docs/film.mp4': new Uint8Array([0xff, 0xfe, 0x80]),
  'docs-old/pump.md': 'Never close the valve.',
};

beforeEach(async () => {
  // The tests share their names, and the last one creates the vector bucket outright, which would
  // fail if an earlier test had left it there.
  await aws.erase();
  const s3 = aws.client({ region });
  const Bucket = wanted.bucketName;
  // S3 wants the constraint for a Region other than us-east-1. `wanted` names no Region: the
  // knowledge base goes where this bucket is found to be.
  await s3.send(
    new CreateBucketCommand({ Bucket, CreateBucketConfiguration: { LocationConstraint: region } }),
  );
  for (const [Key, Body] of Object.entries(files)) await s3.send(new PutObjectCommand({ Bucket, Key, Body }));
  const iam = new IAMClient({ region, endpoint: aws.endpoint, credentials: aws.credentials });
  // The role `functions` trusts Lambda alone, so the list of roles must leave it out.
  for (const Service of ['bedrock', 'lambda'])
    await iam.send(
      new CreateRoleCommand({
        RoleName: Service === 'bedrock' ? 'manuals' : 'functions',
        AssumeRolePolicyDocument: JSON.stringify({
          Statement: [
            { Effect: 'Allow', Action: 'sts:AssumeRole', Principal: { Service: `${Service}.amazonaws.com` } },
          ],
        }),
      }),
    );
  aws.reset();
});

const signIn = () => signInToKnowledgeBases({ credentials: aws.credentials, folder: temporaryFolder() });

/** Follows an ingestion to its end. */
async function untilEnded(
  api: ReturnType<typeof signIn>,
  source: Parameters<typeof api.zavuBedrockGetIngestionJob>[0],
) {
  // Any status but the two running ones ends this, FAILED too, so the caller has to check how it
  // ended.
  for (;;) {
    const reply = await api.zavuBedrockGetIngestionJob(source);
    if (!reply.success) throw new Error(reply.error);
    if (!['STARTING', 'IN_PROGRESS'].includes(reply.ingestionJob.status!)) return reply;
  }
}

test('makes a knowledge base that reads the folder, and only that, and names what it could not read', async () => {
  const api = signIn();
  expect(await api.zavuBedrockListRoles({ region })).toEqual({
    success: true,
    roles: [{ name: 'manuals', arn: roleArn }],
  });
  const reply = await api.zavuBedrockCreateFromPrefix(wanted);
  if (!reply.success) throw new Error(reply.error);
  const { ingestion } = reply;
  expect(ingestion).toMatchObject({ region, bucketName: 'embeddings', indexName: 'manuals' });
  // Must come before the wait. While the first ingestion runs, Bedrock answers a second start with
  // a conflict, and the same job id comes back with `wasRunning`.
  expect(await api.zavuBedrockStartIngestion({ ...ingestion, confirm: true })).toEqual({
    success: true,
    ingestionJobId: ingestion.ingestionJobId,
    wasRunning: true,
  });
  const ended = await untilEnded(api, ingestion);
  // The two scanned are `pump.md`, which is added, and `film.mp4`, which fails. A third would mean
  // that `docs-old/` was read as well.
  expect(ended).toMatchObject({ ingestionJob: { status: 'COMPLETE', scanned: 2, added: 1, failed: 1 } });
  expect(ended.failureReasons.join()).toContain('s3://handbook/docs/film.mp4');

  const client = new S3Vectors({ region, endpoint: aws.endpoint, credentials: aws.credentials });
  const { vectors = [] } = await client.listVectors({
    vectorBucketName: 'embeddings',
    indexName: 'manuals',
    returnMetadata: true,
  });
  // Its long text, too, for which there is no room in metadata to filter by.
  const texts = vectors.map(({ metadata }) => (metadata as Record<string, string>).AMAZON_BEDROCK_TEXT);
  // Sorted, as the order of listed vectors is not part of what is tested.
  expect(texts.sort()).toEqual(['Close the valve before you open the housing.', long.trim()]);
});

test('a second try goes on after what was made, and another name gets an index of its own', async () => {
  const api = signIn();
  const refused = { status: 403, code: 'AccessDeniedException', message: 'No.' };
  // Listing data sources uses the same path with another method, so PUT narrows the fault to the
  // creation. The three steps before it succeed and are named in the error.
  const isSource = { service: 'bedrock', method: 'PUT', path: /datasources\/$/ };
  const endFault = aws.fault(isSource, refused);
  expect(await api.zavuBedrockCreateFromPrefix(wanted)).toMatchObject({
    code: 'AccessDeniedException',
    error:
      'Not made: data source. No. These are there already: vector bucket embeddings, index manuals, knowledge base Manuals. Begin again to go on from there.',
  });
  endFault();
  expect(await api.zavuBedrockCreateFromPrefix(wanted)).toMatchObject({ success: true });
  const bases = await api.zavuBedrockListKnowledgeBases({ region });
  // Just one, so the second try has found the first one's knowledge base by name and not made
  // another.
  expect(bases.success && bases.knowledgeBases).toMatchObject([{ name: 'Manuals' }]);
  // Names are compared with their case, so `manuals` is not `Manuals`. Both lead to the index
  // `manuals`, though, and that has its user already.
  expect(await api.zavuBedrockCreateFromPrefix({ ...wanted, name: 'manuals' })).toMatchObject({
    code: 'IndexInUse',
  });
});

test('takes no folder that others begin like, and no index that was made for something else', async () => {
  const api = signIn();
  expect(await api.zavuBedrockCreateFromPrefix({ ...wanted, prefix: 'docs' })).toMatchObject({
    code: 'InvalidParameter',
  });
  const client = new S3Vectors({ region, endpoint: aws.endpoint, credentials: aws.credentials });
  const vectorBucketName = 'embeddings';
  await client.createVectorBucket({ vectorBucketName });
  const shape = { dataType: 'float32', dimension: 1024, distanceMetric: 'cosine' } as const;
  // Made without non-filterable metadata keys, which is enough for `ensureIndex` to refuse it,
  // whatever its dimension.
  await client.createIndex({ vectorBucketName, indexName: 'manuals', ...shape });
  expect(await api.zavuBedrockCreateFromPrefix(wanted)).toMatchObject({ code: 'IndexDoesNotFit' });
});
