/*
 * Checks the order in which versions and delete markers come out when a real S3 client parses a
 * made-up XML answer. Each case sets `listed` before it sends its request, and the reply is built
 * from it only then, so the cases depend on running one after the other.
 */
import { S3Client } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { listVersionsInRow } from './listByMarkers.ts';

/** "a v2 5 latest": the version v2 of "a", of the fifth second. "d…" is a delete marker. */
let listed: string[] = [];

const aws = await startAwsForTests({
  answers: [
    {
      match: ({ operation }) => operation === 'ListObjectVersions',
      reply: () =>
        new Response(`<ListVersionsResult>${listed.map(elementOf).join('\n')}</ListVersionsResult>`),
    },
  ],
});

/**
 * "a d4 5" becomes a delete marker of 12:00:05 that is not the latest. The time has room for one
 * digit only.
 */
function elementOf(text: string): string {
  const [key, id = '', second, latest] = text.split(' ');
  const element = id.startsWith('d') ? 'DeleteMarker' : 'Version';
  const time = `2026-03-01T12:00:0${second}.000Z`;
  return `<${element}><Key>${key}</Key><VersionId>${id}</VersionId><IsLatest>${!!latest}</IsLatest>
    <LastModified>${time}</LastModified></${element}>`;
}

// An upload in parts has the time of its beginning, and may be newer than its neighbours all the same.
const row = ['a v5 1 latest', 'a d4 5', 'a d3 5', 'a v2 5', 'a v1 5', 'ä d2 6 latest', 'ä v1 6'];
/**
 * By time d1 would come before v2. That it stays last shows that the order S3 tells is not sorted
 * again.
 */
const markersLast = ['a v3 1 latest', 'a v2 5', 'a d1 6'];
/**
 * Sorted, "B" comes before "a" and "a" before "ä". Within "a", the latest d4 leads although d2 is
 * a second newer, and v3 and v1, of the same second, keep their listed order.
 */
const apart = ['a v3 5', 'a v1 5', 'ä v1 3', 'a d4 5 latest', 'a d2 6', 'ä d2 4 latest', 'B d1 1 latest'];

test.each<[what: string, listed: string[], endpoint: string | undefined, order: string]>([
  ['S3 tells a row', row, undefined, 'v5 d4 d3 v2 v1 d2 v1'],
  ['another server tells a row', row, aws.endpoint, 'v5 d4 d3 v2 v1 d2 v1'],
  ['the oldest are delete markers', markersLast, undefined, 'v3 v2 d1'],
  ['another server tells delete markers at the end', apart, aws.endpoint, 'd1 d4 d2 v3 v1 d2 v1'],
])('versions and delete markers are in their order: %s', async (_, elements, endpoint, order) => {
  listed = elements;
  // An endpoint of its own stands for another server; path style keeps the bucket out of the host
  // name.
  const client = new S3Client({ region: aws.region, ...(endpoint && { endpoint, forcePathStyle: true }) });
  const { entries } = await listVersionsInRow(client, { Bucket: 'photos' });
  expect(entries.map(({ VersionId }) => VersionId).join(' ')).toBe(order);
  expect(entries.map(({ isDeleteMarker }) => isDeleteMarker)).toEqual(
    entries.map(({ VersionId }) => VersionId?.startsWith('d')),
  );
});
