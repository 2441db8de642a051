/*
 * Runs the log reader against a bucket that the test fills itself: `write` puts gzipped log
 * objects under hourly names, and `fetchLogs` is then given the distribution's logging settings to
 * find them. The expected rows show which files are read, in what order, and what is left out of
 * them.
 */
import { gzipSync } from 'node:zlib';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { fetchLogs } from './fetchLogs.ts';

const Bucket = 'logs';
const aws = await startAwsForTests({ bucket: { Bucket } });
const s3 = aws.client();
const logging = { Enabled: true, IncludeCookies: true, Bucket: 'logs.s3.amazonaws.com', Prefix: 'site/' };

const fields =
  '#Version: 1.0\n#Fields: date time c-ip cs-uri-stem cs-uri-query cs(Cookie) x-edge-result-type x-edge-detailed-result-type\n';

async function write(hoursAgo: number, ...lines: string[][]): Promise<void> {
  // The name carries the UTC hour, cut from the ISO form: 2027-01-02T04:10:00.000Z becomes
  // 2027-01-02-04.
  const at = new Date(Date.now() - hoursAgo * 3_600_000).toISOString().slice(0, 13).replace('T', '-');
  const Body = gzipSync(fields + lines.map((line) => line.join('\t')).join('\n'));
  await s3.send(new PutObjectCommand({ Bucket, Key: `site/E1.${at}.a1b2.gz`, Body }));
}

test('the last day of a distribution is read, without what could let somebody in', async () => {
  const visitor = '203.0.113.9';
  await write(30, ['2027-01-01', '01:00:00', visitor, '/old', '-', '-', 'Miss', 'Miss']);
  await write(2, ['2027-01-02', '03:00:00', visitor, '/a', '-', '-', 'Hit', 'Hit']);
  await write(1, ['2027-01-02', '04:00:00', visitor, '/b', 'Signature=xyz', 'session=1', 'Miss', 'Miss']);
  const row = (time: string, path: string, sent: string, result: string) => ({
    date: '2027-01-02',
    time,
    'cs-uri-stem': path,
    'cs-uri-query': sent,
    'cs(Cookie)': sent,
    'x-edge-result-type': result,
    'x-edge-detailed-result-type': result,
  });
  // The file of 30 hours ago is left out, the newest line comes first, `c-ip` is dropped, and a
  // query or cookie shows as "…" unless it was "-".
  expect(await fetchLogs(() => s3, 'E1', logging)).toEqual({
    isLogged: true,
    rows: [row('04:00:00', '/b', '…', 'Miss'), row('03:00:00', '/a', '-', 'Hit')],
  });
  expect(await fetchLogs(() => s3, 'E1', { ...logging, Enabled: false })).toEqual({
    isLogged: false,
    rows: [],
  });
});
