import type { EmptyingCounts } from '@corvane/bridge/objects/emptyBucket.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

/** What of a bucket's content is gone, as in "1,000 objects deleted, 2 incomplete uploads aborted". */
export function describeEmptied({ deleted, abortedUploads }: EmptyingCounts): string {
  const objects = `${pluralizeCount(deleted, 'object')} deleted`;
  return abortedUploads > 0
    ? `${objects}, ${pluralizeCount(abortedUploads, 'incomplete upload')} aborted`
    : objects;
}
