/*
 * Runs the tag requests of the window against a test server, mostly once for an object and once
 * for a bucket, as both promise the same. Each test opens a session, sends changes with the tags
 * that were `seen`, and reads back what the server then has. Faults set on the server lose answers
 * or let somebody else write between two steps, which is how the merging and the repeating are
 * reached.
 */
import { PutBucketTaggingCommand, PutObjectCommand, PutObjectTaggingCommand } from '@aws-sdk/client-s3';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photo = { bucketName: 'photos', key: 'a.png' };

/**
 * The name for messages, the most tags allowed, and the requests to read, write and remove. The
 * order must match the parameters of the tests below.
 */
const owners = [
  ['object', 10, 'getObjectTagging', 'putObjectTagging', 'deleteObjectTagging'],
  ['bucket', 50, 'getBucketTagging', 'putBucketTagging', 'deleteBucketTagging'],
] as const;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
// An object must exist before S3 takes or gives tags for it.
beforeEach(async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a.png' }));
});

test.each(owners)('an %s has up to %i tags, in their order', async (owner, most, read, write, remove) => {
  using session = new TestBucketSettings(aws.credentials);
  const { api } = session;
  // One tag more than allowed. The first has an empty value, and the others have characters that
  // would suffer if they were encoded wrongly. Without the first, exactly the maximum is left.
  const tags: Tag[] = Array.from({ length: most + 1 }, (_, index) => ({
    key: `Größe ${index}`,
    value: index ? 'a+b=c' : '',
  }));
  expect(await api[read](photo)).toEqual({ success: true, tags: [] });
  const many = { success: true, tags: tags.slice(1) };
  expect(await api[write]({ ...photo, seen: [], tags: many.tags })).toEqual(many);
  expect(await api[read](photo)).toEqual(many);
  const one = { success: true, tags: tags.slice(0, 1) };
  // `seen` names all the tags that are there, so those left out count as removed by the user. With
  // an empty `seen` they would be carried over.
  expect(await api[write]({ ...photo, seen: many.tags, tags: one.tags })).toEqual(one);
  expect(await api[read](photo)).toEqual(one);

  // For an object this sends 11 tags where 10 are allowed, so the first count in changeTags
  // refuses them before anything is read.
  expect(await api[write]({ ...photo, seen: one.tags, tags })).toEqual({
    success: false,
    error: `Too many tags (${most + 1}). AWS allows a maximum of ${most} tags per ${owner}.`,
    code: 'TagLimitExceeded',
  });
  // In turn: `seen` is missing, `tags` is missing, and one key comes twice. The cast gets them
  // past the types, as only the check at run time is meant here.
  for (const edits of [{ tags: [] }, { seen: [] }, { seen: [], tags: [tags[0], tags[0]] }]) {
    expect(await api[write]({ ...photo, ...edits } as never)).toMatchObject({ code: 'ValidationError' });
  }
  // A delete that does not say what was seen is refused too, and the next read shows that the one
  // tag is still there.
  expect(await api[remove](photo as never)).toMatchObject({ code: 'ValidationError' });
  expect(await api[read](photo)).toEqual(one);

  expect(await api[remove]({ ...photo, seen: one.tags })).toEqual({ success: true, tags: [] });
  expect(await api[read](photo)).toEqual({ success: true, tags: [] });
  session.signOut();
  expect(await api[read](photo)).toMatchObject({ success: false, code: 'NotLoggedIn' });
});

test('tags of an object without a name are not those of its bucket', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const tags = [{ key: 'a', value: '1' }];
  await session.api.putBucketTagging({ ...photo, seen: [], tags });
  // Keys that are empty, missing or no text. If one got through as no key at all, the request
  // could reach the bucket's tags, which were set above so that such a slip would show.
  for (const key of ['', undefined, [], ['']] as string[]) {
    expect(await session.api.deleteObjectTagging({ ...photo, key, seen: tags })).toMatchObject({
      success: false,
    });
    expect(await session.api.putObjectTagging({ ...photo, key, seen: [], tags })).toMatchObject({
      success: false,
    });
  }
  expect(await session.api.getBucketTagging(photo)).toEqual({ success: true, tags });
});

test.each(owners)(
  'what others do to the tags of an %s meanwhile stays',
  async (owner, most, read, write, remove) => {
    using session = new TestBucketSettings(aws.credentials);
    const { api } = session;
    const tagsOf = (values: Record<string, string>) =>
      Object.entries(values).map(([key, value]) => ({ key, value }));
    // What the user saw, and below it what is there by now: others have changed team and added a
    // tag.
    const seen = tagsOf({ team: 'a', state: 'new', owner: 'me' });
    const now = tagsOf({ team: 'b', state: 'new', owner: 'me', added: 'by others' });
    await api[write]({ ...photo, seen: [], tags: now });

    // Against `seen`, the user leaves team alone, changes state, drops owner and adds mine. So
    // team keeps the "b" of the others, state becomes "done", owner goes, and "added" is carried
    // over.
    const tags = tagsOf({ team: 'a', state: 'done', mine: '' });
    const merged = {
      success: true,
      tags: tagsOf({ team: 'b', state: 'done', mine: '', added: 'by others' }),
    };
    expect(await api[write]({ ...photo, seen, tags })).toEqual(merged);
    expect(await api[read](photo)).toEqual(merged);

    // Fills the limit with keys "0", "1" and so on, none of which is there yet. The 4 tags from
    // the merge were not in `seen`, so an object would get 10 + 4 = 14, and the second count
    // refuses.
    const full = tagsOf(Object.fromEntries(Array.from({ length: most }, (_, index) => [`${index}`, ''])));
    expect(await api[write]({ ...photo, seen: [], tags: full })).toEqual({
      success: false,
      error: `The ${owner} has got more tags meanwhile. With yours there would be ${most + 4}, and ${most} are allowed. Nothing was changed.`,
      code: 'TagLimitExceeded',
    });

    // The user saw team as "a" and it is "b" by now, yet removing it still takes it away. Only the
    // tag that was not in `seen` is left.
    const left = { success: true, tags: tagsOf({ added: 'by others' }) };
    expect(await api[remove]({ ...photo, seen: tags })).toEqual(left);
    expect(await api[read](photo)).toEqual(left);
  },
);

test.each([
  ['put', 'Object'],
  ['delete', 'Object'],
  ['put', 'Bucket'],
  ['delete', 'Bucket'],
] as const)('tags that others write after the lost answer to %s%sTagging stay', async (change, owner) => {
  using session = new TestBucketSettings(aws.credentials);
  const { api } = session;
  const [a, b, theirs] = ['a', 'b', 'theirs'].map((key) => ({ key, value: '' })) as [Tag, Tag, Tag];
  const address = { Bucket: photo.bucketName, Key: photo.key };
  await api[`put${owner}Tagging`]({ ...photo, seen: [], tags: [a] });

  const operation = `${change === 'put' ? 'Put' : 'Delete'}${owner}Tagging`;
  const edits = { seen: [a], tags: change === 'put' ? [a, b] : [] };
  const save = () => api[`${change}${owner}Tagging`]({ ...photo, ...edits });
  aws.reset();
  // The server makes the change, but its answer does not arrive, so the client cannot know whether
  // it was made.
  aws.fault(operation, { cutReplyAfter: 0, times: 1 });
  const Tagging = { TagSet: [{ Key: 'theirs', Value: '' }] };
  const meanwhile = () =>
    owner === 'Object'
      ? aws.client().send(new PutObjectTaggingCommand({ ...address, Tagging }))
      : aws.client().send(new PutBucketTaggingCommand({ Bucket: photo.bucketName, Tagging }));
  // Lets the first read of the save pass, and has others write at the second one, which comes
  // after the lost answer. Repeating the change blindly would then wipe out their tag.
  aws.fault(`Get${owner}Tagging`, { after: 1, times: 1, meanwhile });
  expect(await save()).toMatchObject({ success: false, code: 'TagsChanged' });
  expect(await api[`get${owner}Tagging`](photo)).toEqual({ success: true, tags: [theirs] });

  // The same save once more, now starting from [theirs]. The tag a was seen and is gone, so it is
  // not brought back; b is added in the put, and the delete leaves theirs.
  aws.fault(operation, { cutReplyAfter: 0, times: 1 });
  const merged = { success: true, tags: change === 'put' ? [b, theirs] : [theirs] };
  expect(await save()).toEqual(merged);
  expect(await api[`get${owner}Tagging`](photo)).toEqual(merged);
});

test('tags are gone also where a server only says so', async () => {
  // The endpoint makes this a server of one's own rather than AWS.
  using session = new TestBucketSettings(aws.credentials, aws.endpoint);
  const Tagging = { TagSet: [{ Key: 'a', Value: '1' }] };
  const tag = () =>
    aws.client().send(new PutObjectTaggingCommand({ Bucket: photo.bucketName, Key: photo.key, Tagging }));
  await tag();
  // As if they had never been away.
  aws.fault('GetObjectTagging', { after: 1, times: 1, meanwhile: tag });
  const none = { success: true, tags: [] };
  // The tag is back when it is looked for after the deletion. The request must still end with no
  // tags, and the read below asks the server itself.
  expect(await session.api.deleteObjectTagging({ ...photo, seen: [{ key: 'a', value: '1' }] })).toEqual(none);
  expect(await session.api.getObjectTagging(photo)).toEqual(none);
});
