/*
 * Gives the bucket's name and ARNs for copying, followed by its Region, access settings and tags.
 * Region and tags are read here and handed to `ContextFact`, while `AccessFacts` does its own
 * reading, so each value appears as soon as it has arrived.
 */
import { TagBadges, useBucketTagging } from '../../../bucket-settings/index.ts';
import { useBucketRegion } from '../../../hooks/useBucketRegion.ts';
import { bucketArn } from '../../../text/s3Addresses.ts';
import { AccessFacts } from './AccessFacts.tsx';
import { ContextFact, ContextFacts } from './ContextFact.tsx';
import { ContextFieldRow } from './ContextFieldRow.tsx';

/** What the bucket is called in policies, and what is known of it. */
export function PolicyBucketContext({ bucketName }: { bucketName: string }) {
  const arn = bucketArn(bucketName);
  const region = useBucketRegion(bucketName);
  const tags = useBucketTagging(bucketName);
  return (
    <>
      <ContextFieldRow label="Name" text={bucketName} />
      <ContextFieldRow label="ARN" text={arn} />
      <ContextFieldRow label="Objects" text={`${arn}/*`} />
      <ContextFacts>
        <ContextFact label="Region" what="the Region" reading={region}>
          {({ region }) => region}
        </ContextFact>
        <AccessFacts bucketName={bucketName} />
      </ContextFacts>
      <ContextFact label="Tags" what="the bucket's tags" permission="s3:GetBucketTagging" reading={tags}>
        {(tags) => <TagBadges tags={tags} limit={6} />}
      </ContextFact>
    </>
  );
}
