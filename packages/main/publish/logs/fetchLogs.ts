/*
 * Collects recent rows from the log files that CloudFront puts into a bucket. It goes back hour by
 * hour to gather file names, then reads the files four at a time, and only then sorts and cuts the
 * rows, since the lanes deliver them in no fixed order. A distribution without logging to a bucket
 * gives `isLogged: false`, which differs from a logged one without visitors.
 */
import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';
import { createGunzip } from 'node:zlib';
import type { DistributionConfig } from '@aws-sdk/client-cloudfront';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { DeliveryLogRow } from '@corvane/bridge/publish/edge.ts';
import { inLanes } from '../../async/inLanes.ts';
import { bucketOrigin } from '../../delivery/index.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { readLogLines } from './readLogLines.ts';

const hour = 3_600_000;
/** So many files and rows are read at most. */
const most = { files: 20, rows: 300 };

interface Logs {
  isLogged: boolean;
  rows: DeliveryLogRow[];
}

/** What CloudFront has written down of a distribution's visitors in the last 24 hours, the newest first. */
export async function fetchLogs(
  client: () => S3Client,
  distributionId: string,
  logging: DistributionConfig['Logging'],
): Promise<Logs> {
  const bucket = bucketOrigin(logging?.Bucket)?.bucketName;
  if (!logging?.Enabled || !bucket) return { isLogged: false, rows: [] };
  const beginning = `${logging.Prefix ?? ''}${distributionId}.`;
  const found: string[] = [];
  // Their names have the hour: a distribution may have millions of them.
  for (let back = 0; back <= 24 && found.length < most.files; back++) {
    // The hour in UTC, as file names have it: at 14:30 UTC, `back = 2` gives a text that ends in
    // `-12`.
    const at = new Date(Date.now() - back * hour).toISOString().slice(0, 13).replace('T', '-');
    const { Contents = [] } = await listPage(client(), { Bucket: bucket, Prefix: `${beginning}${at}.` });
    found.push(...Contents.map(({ Key = '' }) => Key));
  }
  const rows: DeliveryLogRow[] = [];
  // One hour can bring more names than are still wanted, so the list is cut here as well.
  await inLanes(4, found.slice(0, most.files), async (Key) => {
    const { Body } = await client().send(new GetObjectCommand({ Bucket: bucket, Key }));
    const lines = createInterface({ input: (Body as Readable).pipe(createGunzip()) });
    for await (const row of readLogLines(lines)) rows.push(row);
  });
  const timeOf = ({ date, time }: DeliveryLogRow) => `${date} ${time}`;
  // The arguments are swapped to put the newest first. It has to come before the cut below, which
  // would otherwise drop rows by chance.
  rows.sort((one, other) => timeOf(other).localeCompare(timeOf(one)));
  return { isLogged: true, rows: rows.slice(0, most.rows) };
}
