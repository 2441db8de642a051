/*
 * Stores objects under odd and lookalike names, then takes each odd name through listing, link,
 * shares and a rename there and back. Mismatches are gathered in one list, so one failing name
 * does not hide the next. Deleting the odd names must finally leave exactly the lookalikes, which
 * shows that no call touched a neighbour.
 */
import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { lookalikes, oddNames } from '../testing/testNames.ts';
import { TestObjects } from './testObjects.ts';

const aws = await startAwsForTests();

test.each(['AWS', 'a compatible server'])(
  'every name stands for its own object alone at %s',
  async (place) => {
    // Both runs use the one server started above, so each needs a bucket of its own.
    const bucketName = place === 'AWS' ? 'aws' : 'own';
    const client = aws.client();
    await client.send(new CreateBucketCommand({ Bucket: bucketName }));
    // Each body holds its own key, so a link that leads to a lookalike shows in the content.
    await Promise.all(
      [...oddNames, ...lookalikes].map((Key) =>
        client.send(new PutObjectCommand({ Bucket: bucketName, Key, Body: `content of ${Key}` })),
      ),
    );
    using session = new TestObjects(aws.credentials, place === 'AWS' ? undefined : aws.endpoint);
    const { api } = session;

    const wrong: unknown[] = [];
    for (const key of oddNames) {
      // "a/b.txt" gives "a/". Without a slash, lastIndexOf gives -1 and the prefix is empty.
      const prefix = key.slice(0, key.lastIndexOf('/') + 1);
      const listing = await api.listObjectsForBucket({ bucketName, prefix });
      const isListed = 'objects' in listing && listing.objects.some((object) => object.key === key);
      // A folder's own marker is not listed in it.
      if (isListed === (key === prefix)) wrong.push(['listing', key]);

      const link = await api.generatePresignedUrl({ bucketName, key, expiresInSeconds: 60 });
      const content = link.success && (await (await fetch(link.url)).text());
      if (content !== `content of ${key}`) wrong.push(['link', key, content]);
      const shares = await api.sharesList({ bucketName, key });
      if (!shares.success || shares.shares.length !== 1) wrong.push(['share', key]);

      // S3 allows a key 1,024 bytes: 300 UTF-16 units take at most 900 in UTF-8, and " renamed "
      // adds 9.
      const newKey = `${key.slice(0, 300)} renamed `;
      const there = await api.renameObject({ bucketName, sourceKey: key, destinationKey: newKey });
      const back = await api.renameObject({ bucketName, sourceKey: newKey, destinationKey: key });
      if (!there.success || !back.success || 'warning' in there || 'warning' in back) {
        wrong.push(['rename', key, there, back]);
      }
    }
    expect(wrong).toEqual([]);
    expect(await api.deleteObjects({ bucketName, keys: oddNames })).toEqual({
      success: true,
      deleted: oddNames.length,
    });
    const left = await client.send(new ListObjectsV2Command({ Bucket: bucketName, EncodingType: 'url' }));
    // S3 lists by UTF-8 bytes and JavaScript sorts by UTF-16 units, so both sides are sorted here.
    expect(left.Contents?.map(({ Key = '' }) => decodeURIComponent(Key)).sort()).toEqual(
      lookalikes.toSorted(),
    );
  },
);
