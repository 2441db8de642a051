/*
 * Reads a bucket's tags and shows them as badges once they are there; ReadValue covers loading and
 * failure.
 */
import { ReadValue, TagBadges, useBucketTagging } from '../../bucket-settings/index.ts';

/** A bucket's tags. */
export function BucketTagBadges({ bucketName }: { bucketName: string }) {
  const reading = useBucketTagging(bucketName);
  return (
    <ReadValue what="the tags" permission="s3:GetBucketTagging" reading={reading}>
      {(tags) => <TagBadges tags={tags} />}
    </ReadValue>
  );
}
