/*
 * Fills a fresh local AWS, looks at samples of buckets, versions and pictures, then stops the
 * server while the weather readings are still being uploaded.
 */
import { GetObjectCommand, ListBucketsCommand, ListObjectVersionsCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startLocalAws } from './index.ts';
import { fillWithSampleData } from './sampleData.ts';

test('fills an AWS with files of many kinds, and does not mind when it is stopped early', async () => {
  const aws = await startLocalAws();
  const client = aws.client();
  const { complete } = await fillWithSampleData(client);

  const { Buckets } = await client.send(new ListBucketsCommand({ Prefix: 'nordlicht-' }));
  // The list is sorted by name: documents, logs, photos, weather-station, website.
  expect(Buckets?.map((bucket) => bucket.BucketRegion)).toEqual([
    'eu-central-1',
    'us-west-2',
    'eu-central-1',
    'us-east-1',
    'us-east-1',
  ]);
  const papers = await client.send(
    new ListObjectVersionsCommand({ Bucket: 'nordlicht-documents', Prefix: 'Price' }),
  );
  // The versions span two keys; deleting `Price list (old).csv` keeps its version and adds the
  // marker.
  expect(papers).toMatchObject({ Versions: { length: 4 }, DeleteMarkers: { length: 1 } });
  const picture = await client.send(new GetObjectCommand({ Bucket: 'nordlicht-photos', Key: 'logo.png' }));
  expect(picture.ContentType).toBe('image/png');
  expect(await picture.Body!.transformToString('latin1')).toMatch(/^\x89PNG/);

  await aws.stop();
  // Stopping breaks the uploads under way, and whoever awaits `complete` learns of it.
  await expect(complete).rejects.toThrow();
});
