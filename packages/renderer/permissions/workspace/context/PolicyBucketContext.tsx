import { TagBadges, useBucketRegion, useBucketTagging } from '../../../bucket-settings/index.ts';
import { bucketArn } from '../../../s3Addresses.ts';
import { PropertyRow } from '../../../ui/index.ts';
import { AccessFacts } from './AccessFacts.tsx';
import { ContextFieldRow } from './ContextFieldRow.tsx';
import { ContextFacts, ContextValue } from './ContextValue.tsx';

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
        <PropertyRow
          multiline
          label="Region"
          value={
            <ContextValue what="the Region" reading={region}>
              {({ region }) => region}
            </ContextValue>
          }
        />
        <AccessFacts bucketName={bucketName} />
      </ContextFacts>
      <PropertyRow
        multiline
        label="Tags"
        value={
          <ContextValue what="the bucket's tags" permission="s3:GetBucketTagging" reading={tags}>
            {(tags) => <TagBadges tags={tags} limit={6} />}
          </ContextValue>
        }
      />
    </>
  );
}
