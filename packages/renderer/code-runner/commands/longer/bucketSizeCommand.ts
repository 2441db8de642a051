/*
 * Settles the time span, checks it, and writes it in UTC into a CloudWatch command.
 */
import type { CliParameters } from '../cliCommandTemplate.ts';
import { continued, option } from '../parts.ts';
import { word } from '../quoting.ts';

/**
 * In milliseconds, to be subtracted from getTime().
 */
const week = 7 * 24 * 60 * 60 * 1000;

/** Asks how large a bucket was each day, of the last seven unless told. Only its own Region knows. */
export function bucketSizeCommand(given: CliParameters): string {
  // Comes first, since a missing start is counted back from it: an end on the 8th gives a start on
  // the 1st.
  const end = given.endTime ? new Date(given.endTime) : new Date();
  const start = given.startTime ? new Date(given.startTime) : new Date(end.getTime() - week);
  // Must precede toISOString(), which throws a less helpful RangeError for an invalid date.
  if ([start, end].some((date) => Number.isNaN(date.getTime())))
    throw new Error('CloudWatch startTime and endTime must be valid dates');
  const bucket = word(`Name=BucketName,Value=${given.bucketName || 'my-bucket'}`);
  return continued(
    'aws cloudwatch get-metric-statistics',
    '--namespace AWS/S3',
    '--metric-name BucketSizeBytes',
    `--dimensions ${bucket} Name=StorageType,Value=StandardStorage`,
    `--start-time ${start.toISOString()}`,
    `--end-time ${end.toISOString()}`,
    '--period 86400',
    `--statistics Average${option('region', given.region)}`,
  );
}
