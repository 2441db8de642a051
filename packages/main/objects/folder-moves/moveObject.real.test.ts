/*
 * Runs the object mover against a real S3 interface and looks at both the steps it notes and what
 * the bucket holds afterwards. Each test gets a fresh session, signed in once without an endpoint
 * and once with one, and the expected evidence differs between the two. `put` seeds the bucket,
 * `move` runs one move, and `contents` reads back the result.
 */
import {
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestSession } from '../../testSession.ts';
import { createObjectMover, type MovedFolder } from './moveObject.ts';
import type { MoveStep } from './moveStep.ts';

/**
 * With `ObjectWriter` the bucket takes ACLs; where ownership is enforced by the bucket, S3 refuses
 * a put with `public-read`.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', ObjectOwnership: 'ObjectWriter' } });
let session: TestSession;
beforeEach(() => {
  session = new TestSession(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ...more }));
/** What is in the bucket, by key. */
const contents = async () => {
  // One listing page is read, which holds at most 1000 keys. An empty bucket gives `{}`.
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
  const read = async ({ Key = '' }) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key }));
    return [Key, await Body!.transformToString()];
  };
  return Object.fromEntries(await Promise.all(Contents.map(read)));
};

interface Asked extends Partial<MovedFolder> {
  key?: string;
  prior?: MoveStep | undefined;
}
/** Moves an object of `old/` to `new/`. Answers the steps that were noted, and why it stays. */
async function move({ key = 'old/a', prior, ...more }: Asked = {}) {
  const steps: MoveStep[] = [];
  const mover = createObjectMover({
    client: session.clients.getClient(),
    bucketName: 'photos',
    sourcePrefix: 'old/',
    destinationPrefix: 'new/',
    ...more,
  });
  // A rejection is returned as `error` and does not fail the test by itself; after a move that
  // went well `error` is undefined.
  const error = await mover(key, prior, (step) => steps.push(step)).catch((failure) => failure);
  return { steps, states: steps.map(({ s }) => s).join(' '), error };
}

describe.each([
  ['AWS', undefined, 'checksum'],
  ["a server of one's own", () => aws.endpoint, 'etag'],
])('at %s', (_, endpoint, evidence) => {
  // Runs after the outer `beforeEach`, so the session exists by then.
  beforeEach(() => session.signIn(aws.credentials, endpoint?.()));

  test('an object moves with all that it has', async () => {
    const more = {
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      Tagging: 'a=1',
      ACL: 'public-read',
    } as const;
    const { ETag } = await put('old/a', 'text', more);
    // `z` is the length of `text`, 4 bytes; `e` and `d` are the same because the copy is expected
    // to keep the ETag.
    const verified = { k: 'old/a', e: ETag, z: 4, d: ETag, v: evidence };
    expect((await move()).steps).toEqual([
      { k: 'old/a', s: 'copying', e: ETag, z: 4 },
      { ...verified, s: 'verified' },
      { ...verified, s: 'deleted' },
    ]);
    // Comparing the whole bucket also shows that `old/a` is gone.
    expect(await contents()).toEqual({ 'new/a': 'text' });
    const moved = { Bucket: 'photos', Key: 'new/a' };
    const { ContentType, Metadata } = more;
    expect(await aws.client().send(new HeadObjectCommand(moved))).toMatchObject({ ContentType, Metadata });
    const { TagSet } = await aws.client().send(new GetObjectTaggingCommand(moved));
    expect(TagSet).toEqual([{ Key: 'a', Value: '1' }]);
    // The owner's own grant is `FULL_CONTROL`, so `READ` can only stem from the `public-read` ACL.
    const { Grants = [] } = await aws.client().send(new GetObjectAclCommand(moved));
    expect(Grants.map(({ Permission }) => Permission)).toContain('READ');
  });
});
