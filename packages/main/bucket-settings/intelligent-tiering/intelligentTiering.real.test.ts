/*
 * Runs the requests for Intelligent-Tiering configurations from the window's side down to an AWS
 * for tests. The bucket `photos` keeps real state for saving, replacing and deleting, while `many`
 * and `endless` get prepared answers that show how pages are read. Further tests cut off replies,
 * use a custom endpoint and send bad input; the last two also check that no request went out. Each
 * test gets a new session, which is disposed afterwards.
 */
import type {
  IntelligentTieringChoice,
  IntelligentTieringConfiguration,
} from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
const done = { success: true };
const invalid = 'ValidationError';
let session: TestBucketSettings;

/**
 * An answer with a single configuration and no tiers. Without a `next` it says that the list is
 * complete and carries no token, which makes it the last page.
 */
const page = (id: string, next: string) => `<ListBucketIntelligentTieringConfigurationsOutput>
  <IntelligentTieringConfiguration><Id>${id}</Id><Status>Enabled</Status></IntelligentTieringConfiguration>
  <IsTruncated>${!!next}</IsTruncated>${next && `<NextContinuationToken>${next}</NextContinuationToken>`}
</ListBucketIntelligentTieringConfigurationsOutput>`;
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: { bucket: 'many' },
      // The first request has no token and gets a page that points to `more`; a request with a
      // token gets the second page, which ends the list.
      reply: ({ query }) =>
        new Response(query['continuation-token'] ? page('second', '') : page('first', 'more')),
    },
    { match: { bucket: 'endless' }, reply: () => new Response(page('first', 'more')) },
  ],
});
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const save = (id: string, configuration: IntelligentTieringChoice) =>
  session.api.putBucketIntelligentTieringConfiguration({ ...photos, id, configuration });
const remove = (id: string) =>
  session.api.deleteBucketIntelligentTieringConfiguration({ ...photos, id, confirm: true });
/**
 * Gives the whole reply when it holds no configurations, so that a failed comparison shows the
 * error.
 */
const list = async () => {
  const reply = await session.api.listBucketIntelligentTieringConfigurations(photos);
  return 'configurations' in reply ? reply.configurations : reply;
};

const archive = { accessTier: 'ARCHIVE_ACCESS', days: 90 } as const;
const deepArchive = { accessTier: 'DEEP_ARCHIVE_ACCESS', days: 180 } as const;

test('configurations are added, replaced and deleted, and the others stay', async () => {
  expect(await list()).toEqual([]);
  const and = { prefix: 'films/', tags: [{ key: 'kind', value: 'raw' }] };
  // The id has spaces and an ampersand, so it must survive both the query of the request and its
  // XML. The deeper tier comes first to show that the order is kept.
  const films: IntelligentTieringConfiguration = {
    id: 'films & more',
    status: 'Disabled',
    filter: { and },
    tierings: [deepArchive, archive],
  };
  expect(await save(films.id, films)).toEqual(done);
  expect(await save('all', { filter: { prefix: 'a/' }, tierings: [archive] })).toEqual(done);
  // Replaces the configuration as a whole: the filter that was saved under this id just before is
  // gone from the list below, and nothing of it is merged.
  expect(await save('all', { tierings: [deepArchive] })).toEqual(done);
  expect(await list()).toEqual([films, { id: 'all', status: 'Enabled', tierings: [deepArchive] }]);
  expect(await remove('all')).toEqual(done);
  expect(await list()).toEqual([films]);
  expect(await remove('all')).toMatchObject({ success: false, code: 'NoSuchConfiguration' });
});

test('changes count also when their answers were lost', async () => {
  // Only puts and deletes match the pattern. The get that finds out whether a change has happened
  // still receives its reply, and that is what turns the lost answer into a success.
  aws.fault({ operation: /^(Put|Delete)BucketIntelligentTieringConfiguration$/ }, { cutReplyAfter: 0 });
  expect(await save('all', { tierings: [archive] })).toEqual(done);
  expect(await remove('all')).toEqual(done);
  expect(await list()).toEqual([]);
});

test('a list is read to its end, or not at all', async () => {
  const { listBucketIntelligentTieringConfigurations: read } = session.api;
  expect(await read({ bucketName: 'many' })).toMatchObject({
    configurations: [{ id: 'first', tierings: [] }, { id: 'second' }],
  });
  // The first page leads to `more`, and the page read with it names `more` again. Going on would
  // never end, so the request fails and the configurations read so far are not returned.
  expect(await read({ bucketName: 'endless' })).toEqual({
    success: false,
    code: 'Error',
    error: 'S3 returned a repeated Intelligent-Tiering continuation token',
  });
});

test('no compatible server is asked: it could delete the bucket in place of a configuration', async () => {
  // Giving an endpoint makes it a custom one for `holdAwsClient`, which then throws before any
  // command is sent.
  using own = new TestBucketSettings(aws.credentials, aws.endpoint);
  const { api } = own;
  const unsupported = { success: false, code: 'UNSUPPORTED_ENDPOINT' };
  const all = { ...photos, id: 'all' };
  const configuration = { tierings: [archive] };
  expect(await api.listBucketIntelligentTieringConfigurations(photos)).toMatchObject(unsupported);
  expect(await api.putBucketIntelligentTieringConfiguration({ ...all, configuration })).toMatchObject(
    unsupported,
  );
  expect(await api.deleteBucketIntelligentTieringConfiguration({ ...all, confirm: true })).toMatchObject(
    unsupported,
  );
  // The replies alone would not show this: a request could have been sent and its result turned
  // into an error.
  expect(aws.requests()).toEqual([]);
});

const unconfirmed = 'Confirm deletion of the Intelligent-Tiering configuration';
const unnamed = 'Bucket name and configuration ID are required';
// The rows also fix the order of the checks. The first deletion lacks both a bucket and a valid
// confirmation, and is told about the confirmation; the text `'true'` does not count as one.
test.each([
  ['list', { bucketName: ' ' }, invalid, 'Bucket name is required'],
  ['put', { bucketName: 'photos', id: ' ' }, invalid, unnamed],
  ['put', { id: 'all' }, invalid, unnamed],
  ['delete', { id: 'all', confirm: 'true' }, 'CONFIRMATION_REQUIRED', unconfirmed],
  ['delete', { bucketName: 'photos', confirm: true }, invalid, unnamed],
] as const)('%s refuses %j', async (name, input, code, error) => {
  const { api } = session;
  const send = {
    list: api.listBucketIntelligentTieringConfigurations,
    put: api.putBucketIntelligentTieringConfiguration,
    delete: api.deleteBucketIntelligentTieringConfiguration,
  }[name];
  // The cast lets through inputs that the request types forbid.
  expect(await send(input as never)).toEqual({ success: false, code, error });
  expect(aws.requests()).toEqual([]);
});
