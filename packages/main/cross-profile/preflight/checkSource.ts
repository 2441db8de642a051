/*
 * Looks for a readable sample at the source and, within one storage, for objects that would be
 * transferred again, both in one timed stage. The sample goes back to the caller, which uses it to
 * try the direct route.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { findRepetition } from '../request/overlap.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import type { Findings } from './findings.ts';
import { findSample, type Sample } from './findSample.ts';

/** Finds out whether there is something to transfer, and answers an object of it that can be read. */
export async function checkSource(
  client: S3Client,
  transfer: RequiredTransfer,
  isOneStorage: boolean,
  { result, stages, add }: Findings,
): Promise<Sample | undefined> {
  const { keys } = transfer;
  const [{ sample, isEmpty }, repetition] = await stages.run(
    keys ? 'Source object metadata' : 'Source object listing',
    () =>
      Promise.all([
        findSample(client, transfer),
        isOneStorage ? findRepetition(client, transfer) : undefined,
      ]),
  );
  if (repetition) add('same-resource', 'fail', repetition);
  // No sample does not mean empty: for the single key "a/gone", isEmpty stays false and the
  // warning is given.
  if (sample) add('source-read', 'pass', `Read access confirmed for ${sample.key}.`);
  else if (isEmpty) add('source-read', 'pass', 'The selected source is empty.');
  else add('source-read', 'warning', 'The first of the selected objects have been deleted.');
  // A listing that finds something sets no estimate, because it reads one page and cannot know the
  // total.
  if (keys) result.estimated = { objectCount: keys.length, exact: true };
  else if (isEmpty) result.estimated = { objectCount: 0, exact: true };
  return sample;
}
