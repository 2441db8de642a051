/*
 * Opens the source and destination buckets side by side, each as a named stage, and turns the
 * outcomes into findings. The two sides fail differently: a source failure is thrown and ends the
 * check, while a destination failure becomes a 'fail' finding and the answer false. The owners
 * learned on the way are kept on the shared `result`.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import type { Profiles } from './checkProfiles.ts';
import type { Findings } from './findings.ts';
import { openBucket } from './openBucket.ts';

/** Opens both buckets, and answers whether there is one at the destination. Fails when the source cannot be opened. */
export async function checkBuckets(
  clients: { source: S3Client; destination: S3Client },
  { operation, ...places }: RequiredTransfer,
  profiles: Profiles,
  { result, stages, add }: Findings,
): Promise<boolean> {
  const open = (stage: string, side: 'source' | 'destination', mayBeMissing: boolean) =>
    stages.run(stage, async () => {
      const location: CrossProfileLocation = places[side];
      const bucket = await openBucket(clients[side], location, profiles[side].awsAccountId, stages.signal);
      // Only 'migrate-bucket' lets the destination be absent; for other operations this error ends
      // up as the text of the 'fail' finding.
      if (!bucket.exists && !mayBeMissing) throw new Error(`There is no bucket named ${location.bucket}.`);
      return bucket;
    });
  // Waits for both to settle, so that a quick destination failure cannot hide the source's, which
  // is looked at first.
  const [source, destination] = await Promise.allSettled([
    open('Source bucket access', 'source', false),
    open('Destination bucket access', 'destination', operation === 'migrate-bucket'),
  ]);
  if (source.status === 'rejected') throw source.reason;
  result.sourceOwner = source.value.owner;
  add('source-bucket', 'pass', 'The source profile can access the bucket.');
  if (destination.status === 'rejected') {
    // After an abort the rejection tells nothing reliable about the bucket, so it is passed on
    // instead of being recorded.
    if (stages.signal.aborted) throw destination.reason;
    add('destination-bucket', 'fail', messageOf(destination.reason));
    return false;
  }
  const { exists, owner } = destination.value;
  result.destinationOwner = owner;
  if (exists) add('destination-bucket', 'pass', 'The destination bucket exists and is accessible.');
  else {
    const detail = 'The bucket does not exist; the migration will create it.';
    add('destination-bucket', 'warning', detail, 'Destination bucket');
  }
  return exists;
}
