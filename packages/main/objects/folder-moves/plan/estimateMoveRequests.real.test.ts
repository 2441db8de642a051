/*
 * Moves two real objects in a local AWS and compares the requests that were sent with what
 * estimateMoveRequests foretells. Each case pairs an ownership setting with a state of versioning,
 * as both change how often an object is looked at. Whoever adds a request to the move has to add
 * it to the estimate as well, or this test fails.
 */
import { CreateBucketCommand, PutBucketVersioningCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { planCopyParts } from '../../../s3/copying/copyParts.ts';
import { TestSession } from '../../../testing/testSession.ts';
import { createObjectMover } from '../object/moveObject.ts';
import { estimateMoveRequests } from './estimateMoveRequests.ts';

const MiB = 1024 ** 2;
const aws = await startAwsForTests();

test.each([
  ['BucketOwnerEnforced', 'Off'],
  ['ObjectWriter', 'Enabled'],
  ['BucketOwnerPreferred', 'Suspended'],
] as const)(
  'a move sends as many requests as it was said to: %s, versioning %s',
  async (ObjectOwnership, versioning) => {
    using session = new TestSession(aws.credentials);
    const bucketName = `versioning-${versioning.toLowerCase()}`;
    const setVersioning = (Status: 'Enabled' | 'Suspended') =>
      aws
        .client()
        .send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration: { Status } }));
    await aws.client().send(new CreateBucketCommand({ Bucket: bucketName, ObjectOwnership }));
    if (versioning !== 'Off') await setVersioning('Enabled');
    const sizes = { 'old/small': 1, 'old/large': 11 * MiB };
    for (const [Key, size] of Object.entries(sizes))
      await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body: Buffer.alloc(size) }));
    // Suspended only now, so that the objects were written under versioning and have version IDs
    // of their own.
    if (versioning === 'Suspended') await setVersioning('Suspended');

    // Small limits spare the test an object of 5 GB: 11 MiB is above the 6 MiB for a single copy
    // and goes in parts, 1 byte does not.
    const limits = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 10 };
    const client = session.clients.getClient();
    const folder = { client, bucketName, sourcePrefix: 'old/', destinationPrefix: 'new/', limits };
    const move = createObjectMover(folder);
    for (const key of Object.keys(sizes)) await move(key, undefined, () => {});

    // The bucket itself is asked a few things once.
    const sent = aws.requests().filter(({ key }) => key);
    // Whatever is neither a deletion nor a Head or Get falls to the puts, listings and the steps
    // of a copy in parts included.
    const {
      deletes = [],
      gets = [],
      puts = [],
    } = Object.groupBy(sent, ({ operation = '' }) =>
      operation === 'DeleteObject' ? 'deletes' : /^(Head|Get)/.test(operation) ? 'gets' : 'puts',
    );
    // For the suspended bucket, for example, 2 objects × (6 looks + 1 for the rights) + 1 for the
    // tags of the large one make 15 gets.
    expect(
      estimateMoveRequests({
        objects: 2,
        largeObjects: 1,
        copyParts: planCopyParts(11 * MiB, limits).partCount,
        pages: 0,
        usesAcls: ObjectOwnership !== 'BucketOwnerEnforced',
        versioning,
      }),
    ).toEqual({
      deleteRequests: deletes.length,
      getClassRequests: gets.length,
      // The listing counts as well.
      putClassRequests: puts.length + 1,
    });
  },
);
