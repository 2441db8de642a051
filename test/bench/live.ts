/*
 * Times real ListObjectsV2 requests against a bucket named on the command line, one after the
 * other, and prints the first time apart from the median of the others. Each answer's token feeds
 * the next request until the listing ends or the allowed number is reached.
 */
import { parseArgs } from 'node:util';
import { ListObjectsV2Command, S3Client } from '@aws-sdk/client-s3';
import { formatTime, median } from './figures.ts';

const { values } = parseArgs({
  args: process.argv.slice(2),
  options: {
    bucket: { type: 'string' },
    region: { type: 'string' },
    requests: { type: 'string', default: '20' },
  },
  allowPositionals: true,
  strict: false,
});
const requests = Number(values.requests);
// Without strict parsing an option may arrive as a boolean, hence the check of the type. The
// negated range also refuses NaN, which a text such as "abc" becomes.
if (typeof values.bucket !== 'string' || !(requests >= 1 && requests <= 1000)) {
  console.error(
    'Name your bucket, and at most 1,000 requests: npm run bench -- live --bucket=NAME --requests=20',
  );
  process.exit(1);
}

// Tells how long S3 itself takes to list a bucket of the user's, who pays for that.
console.log(
  `\nListing ${values.bucket}, with at most ${requests} requests. It reads no file and changes nothing.`,
);
// A second try would be one more request.
const client = new S3Client({
  maxAttempts: 1,
  ...(typeof values.region === 'string' && { region: values.region }),
});
const times: number[] = [];
let keys = 0;
let ContinuationToken: string | undefined;
do {
  const start = performance.now();
  const page = await client.send(new ListObjectsV2Command({ Bucket: values.bucket, ContinuationToken }));
  times.push(performance.now() - start);
  keys += page.KeyCount ?? 0;
  // Undefined on the last page, which ends the loop early.
  ContinuationToken = page.NextContinuationToken;
} while (ContinuationToken && times.length < requests);
console.log(`  ${times.length} requests, ${keys} keys`);
console.log(`  The first answer, with the way there: ${formatTime(times[0]!)}`);
// The first time is left out, as it includes setting up the connection.
if (times.length > 1) console.log(`  Each further one, in the median: ${formatTime(median(times.slice(1)))}`);
