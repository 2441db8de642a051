/*
 * Calls the requests for vectors as a signed-in user does, against a test endpoint. A separate
 * client fills the index, and in some tests makes changes behind the back of the requests, so that
 * their answers are checked against data they did not write. Each test starts with the bucket
 * "embeddings" and its index "manuals", which holds the vectors `a` and `b`.
 */
import { BedrockRuntime } from '@aws-sdk/client-bedrock-runtime';
import { S3Vectors } from '@aws-sdk/client-s3vectors';
import { NodeHttpHandler } from '@smithy/node-http-handler';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { signInToVectors } from './testVectors.ts';

const aws = await startAwsForTests();
const region = 'eu-west-1';
const index = { region, bucketName: 'embeddings', indexName: 'manuals' };

/**
 * The same index as above, in the names that the SDK uses.
 */
const address = { vectorBucketName: index.bucketName, indexName: index.indexName };
const confirm = true;
const client = new S3Vectors({ region, endpoint: aws.endpoint, credentials: aws.credentials });

/**
 * The endpoint is left out except in the last test, which signs in as to a compatible server.
 */
const signIn = (endpoint?: string) =>
  signInToVectors({ credentials: aws.credentials, folder: temporaryFolder(), endpoint });
const signedIn = (endpoint?: string) => signIn(endpoint).api;

beforeEach(async () => {
  await aws.erase();
  await client.createVectorBucket({ vectorBucketName: index.bucketName });
  const shape = { dataType: 'float32', dimension: 2, distanceMetric: 'cosine' } as const;
  await client.createIndex({ ...address, ...shape });
  // A float32 holds these numbers exactly, so the tests can compare them without rounding. `b` has
  // no metadata, to show what is told of such a vector.
  const vectors = [
    { key: 'a', data: { float32: [0.5, -1] }, metadata: { page: 7 } },
    { key: 'b', data: { float32: [0.25, 1] } },
  ];
  await client.putVectors({ ...address, vectors });
  aws.reset();
});

test('shows buckets, indexes and vectors', async () => {
  const api = signedIn();
  const arn = 'arn:aws:s3vectors:eu-west-1:123456789012:bucket/embeddings';
  expect(await api.zavuVectorsListBuckets({ region })).toEqual({
    success: true,
    buckets: [{ name: 'embeddings', arn }],
  });
  expect(await api.zavuVectorsListIndexes({ region, bucketName: 'embeddings' })).toEqual({
    success: true,
    indexes: [{ name: 'manuals', arn: `${arn}/index/manuals` }],
  });
  expect(await api.zavuVectorsStats(index)).toEqual({
    success: true,
    dimension: 2,
    distanceMetric: 'cosine',
    unfilterableKeys: [],
    vectorCount: 2,
    hasMoreVectors: false,
  });
  // A listing leaves the values out; they come when vectors are asked for by key, as below.
  // Missing metadata is told as an empty object.
  expect(await api.zavuVectorsListVectors(index)).toEqual({
    success: true,
    vectors: [
      { key: 'a', metadata: { page: 7 } },
      { key: 'b', metadata: {} },
    ],
  });
  expect(await api.zavuVectorsGet({ ...index, keys: ['a'] })).toEqual({
    success: true,
    vectors: [{ key: 'a', metadata: { page: 7 }, values: [0.5, -1] }],
  });
});

test('shows how an index is made to who may not list its vectors', async () => {
  const refused = { status: 403, code: 'AccessDeniedException', message: 'No.' };
  aws.fault({ service: 's3vectors', path: '/ListVectors' }, refused);
  const api = signedIn();
  // The shape of the index needs no listing, so it is still told. The count is missing rather than
  // 0, which would claim that the index is empty.
  expect(await api.zavuVectorsStats(index)).toEqual({
    success: true,
    dimension: 2,
    distanceMetric: 'cosine',
    unfilterableKeys: [],
    hasMoreVectors: false,
  });
  expect(await api.zavuVectorsListVectors(index)).toEqual({
    success: false,
    error: 'No.',
    code: 'AccessDeniedException',
  });
});

test('finds the nearest vectors', async () => {
  const api = signedIn();
  // The question equals `a`, hence the distance 0. `b` points nearly the other way: its cosine is
  // -0.875 / (1.118 × 1.031), about -0.76, which makes a distance of about 1.76. Asking for 500 of
  // two vectors gives both.
  expect(await api.zavuVectorsQuery({ ...index, vector: [0.5, -1], topK: 500 })).toMatchObject({
    vectors: [{ key: 'a', distance: 0, metadata: { page: 7 } }, { key: 'b' }],
    distanceMetric: 'cosine',
  });
  // `a` has page 7, which is not greater than 7, and `b` has no page, so nothing is left although
  // both vectors lie in the index.
  const filter = { page: { $gt: 7 } };
  expect(await api.zavuVectorsQuery({ ...index, vector: [0.5, 1], filter })).toMatchObject({ vectors: [] });
});

test('finds the text that answers a question, by the model that the index was filled with', async () => {
  const indexName = 'texts';
  // The dimension has to equal the `dimensions` asked of the model below, or the index would not
  // take its vectors.
  const shape = { dataType: 'float32', dimension: 256, distanceMetric: 'cosine' } as const;
  await client.createIndex({ vectorBucketName: index.bucketName, indexName, ...shape });
  // Given the HTTP/1.1 handler explicitly, in place of whichever one this client would choose by
  // itself.
  const bedrock = new BedrockRuntime({
    region,
    endpoint: aws.endpoint,
    credentials: aws.credentials,
    requestHandler: new NodeHttpHandler(),
  });
  const modelId = 'amazon.titan-embed-text-v2:0';
  const texts = { valve: 'Close the valve before you open the housing.', oil: 'Change the oil each year.' };
  for (const [key, inputText] of Object.entries(texts)) {
    const body = JSON.stringify({ inputText, dimensions: 256, normalize: true });
    const reply = await bedrock.invokeModel({ modelId, body, contentType: 'application/json' });
    const { embedding } = JSON.parse(reply.body.transformToString());
    const vectors = [{ key, data: { float32: embedding } }];
    await client.putVectors({ vectorBucketName: index.bucketName, indexName, vectors });
  }
  const { api } = signIn();
  // Close in meaning to the text about oil, so that one has to come first. The match also fixes
  // the order and the number of the vectors.
  const question = { ...index, indexName, text: 'When do I change its oil?', modelId } as const;
  expect(await api.zavuVectorsQueryText(question)).toMatchObject({
    vectors: [{ key: 'oil' }, { key: 'valve' }],
  });
  // This model makes vectors of 1,024 numbers, which cannot be compared with the 256 of this
  // index.
  const other = { ...question, modelId: 'cohere.embed-english-v3' } as const;
  expect(await api.zavuVectorsQueryText(other)).toMatchObject({ code: 'ValidationException' });
});

test('makes an index as it is to stay, and deletes it before its bucket', async () => {
  const { api, workbench } = signIn();
  const made = { region, bucketName: 'pictures', confirm };
  const wanted = { ...made, indexName: 'cats', dimension: 3, distanceMetric: 'euclidean' };
  expect(await api.zavuVectorsCreateBucket(made)).toEqual({ success: true });
  expect(await api.zavuVectorsCreateIndex({ ...wanted, unfilterableKeys: ['text'] })).toEqual({
    success: true,
  });
  expect(await api.zavuVectorsStats(wanted)).toMatchObject({
    dimension: 3,
    distanceMetric: 'euclidean',
    unfilterableKeys: ['text'],
    vectorCount: 0,
  });
  // The bucket still holds the index "cats". The same call succeeds below, once that index is
  // gone.
  expect(await api.zavuVectorsDeleteBucket(made)).toMatchObject({ code: 'ConflictException' });
  // Without the confirmation the deletion is refused; the next line can still delete the index.
  expect(await api.zavuVectorsDeleteIndex({ ...wanted, confirm: false })).toMatchObject({ success: false });
  expect(await api.zavuVectorsDeleteIndex(wanted)).toEqual({ success: true });
  expect(await api.zavuVectorsDeleteBucket(made)).toEqual({ success: true });
  expect(workbench.audit.list().map(({ operation, resource }) => `${operation}: ${resource}`)).toContain(
    'Delete vector index: pictures/cats',
  );

  // Set after signing in, and it has to hold for the very next request. The bucket was deleted
  // above, so its name is free and the profile alone stands in the way.
  workbench.profiles.setReadOnly('work', true);
  expect(await api.zavuVectorsCreateBucket(made)).toMatchObject({ code: 'READ_ONLY_PROFILE' });
});

test('a deletion whose answer got lost was made all the same', async () => {
  // Cuts off one reply from its first byte. Whoever asks again then gets an answer, and may find
  // the index gone already, which must not be told as a failure.
  aws.fault({ service: 's3vectors', path: '/DeleteIndex' }, { cutReplyAfter: 0, times: 1 });
  expect(await signedIn().zavuVectorsDeleteIndex({ ...index, confirm })).toEqual({ success: true });
});

test('changes single vectors, and keeps long numbers from being changed', async () => {
  const api = signedIn();
  const vectors = [{ key: 'c', values: [1, 2], metadata: { page: 8 } }];
  expect(await api.zavuVectorsPut({ ...index, vectors, confirm })).toEqual({ success: true });
  expect(await api.zavuVectorsDelete({ ...index, keys: ['a'], confirm })).toEqual({ success: true });
  // Beyond 2^53, where an ordinary number would be rounded. It is therefore told as text, and
  // `hasLongNumbers` marks the vector, so that the text is not taken for the stored value. `c` has
  // no such mark.
  const long = { id: 1234567890123456789n };
  await client.putVectors({
    ...address,
    vectors: [{ key: 'd', data: { float32: [1, 1] }, metadata: long as never }],
  });
  // `a` was deleted just before: a key without a vector is left out of the answer and causes no
  // error.
  expect(await api.zavuVectorsGet({ ...index, keys: ['a', 'c', 'd'] })).toEqual({
    success: true,
    vectors: [
      { key: 'c', metadata: { page: 8 }, values: [1, 2] },
      { key: 'd', metadata: { id: '1234567890123456789' }, hasLongNumbers: true, values: [1, 1] },
    ],
  });
});

test('replaces only the policy that was shown', async () => {
  const api = signedIn();
  const bucket = { region, bucketName: 'embeddings', confirm };
  expect(await api.zavuVectorsGetPolicy(bucket)).toEqual({ success: true, policy: null });
  // A bucket that does not exist must not look like one without a policy, which gives `null` as
  // above.
  expect(await api.zavuVectorsGetPolicy({ region, bucketName: 'missing' })).toMatchObject({
    code: 'NotFoundException',
  });
  const [mine, theirs] = ['{"Id":"mine"}', '{"Id":"theirs"}'];
  // `seen` is the policy that the user was shown, here none.
  expect(await api.zavuVectorsPutPolicy({ ...bucket, policy: mine, seen: null })).toEqual({ success: true });
  // Stands for a change by somebody else after `mine` was shown. The deletion below has to notice
  // it and leave `theirs` in place.
  await client.putVectorBucketPolicy({ vectorBucketName: 'embeddings', policy: theirs });
  expect(await api.zavuVectorsDeletePolicy({ ...bucket, seen: mine })).toMatchObject({
    code: 'SettingsChanged',
  });
  expect(await api.zavuVectorsDeletePolicy({ ...bucket, seen: theirs })).toEqual({ success: true });
  expect(await api.zavuVectorsGetPolicy(bucket)).toMatchObject({ policy: null });
});

test('changes only the tags that it is told', async () => {
  const api = signedIn();
  const resourceArn = 'arn:aws:s3vectors:eu-west-1:123456789012:bucket/embeddings/index/manuals';
  const resource = { region, resourceArn, confirm };
  // The second tag has a slash in its key and an empty value, two cases that are easily lost on
  // the way to the server.
  const tags = [
    { key: 'team', value: 'pumps' },
    { key: 'a/b', value: '' },
  ];
  await api.zavuVectorsTag({ ...resource, tags });
  await api.zavuVectorsUntag({ ...resource, keys: ['a/b'] });
  // Removing one key leaves the other tag as it was.
  expect(await api.zavuVectorsListTags(resource)).toEqual({ success: true, tags: [tags[0]] });
});

test('sends no key for a compatible server to AWS', async () => {
  // Forgets the requests made by the setup, so that the empty list at the end speaks for this test
  // alone: the refusal comes before anything is sent.
  aws.reset();
  expect(await signedIn(aws.endpoint).zavuVectorsListBuckets({ region })).toMatchObject({
    code: 'UNSUPPORTED_ENDPOINT',
  });
  expect(aws.requests()).toEqual([]);
});
