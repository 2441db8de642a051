/*
 * Reads the policy of a vector bucket and, once it is there, hands it to the policy form with a
 * way to read it again and one to replace it. A replacement carries the new policy together with
 * the one the form had seen, and the address of the bucket is added here.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { SeenPolicyForm, SettingReading } from '../../../../bucket-settings/index.ts';
import { useReplaceVectorPolicy, useVectorPolicy } from './useIndexChanges.ts';

/** Who else may reach a vector bucket. Mount it anew for each. */
export function VectorPolicy({ bucket }: { bucket: Omit<IndexAddress, 'indexName'> }) {
  const reading = useVectorPolicy(bucket);
  const replace = useReplaceVectorPolicy();
  return (
    <SettingReading
      reading={reading}
      what="policy of this vector bucket"
      permission="s3vectors:GetVectorBucketPolicy"
      loadingText="Loading policy..."
    >
      {(policy) => (
        <SeenPolicyForm
          name={bucket.bucketName}
          kind="vector bucket"
          bucketName={bucket.region}
          policy={policy}
          refetch={reading.refetch}
          replace={(policy, seen) => replace({ ...bucket, policy, seen })}
          permission="s3vectors:PutVectorBucketPolicy"
        />
      )}
    </SettingReading>
  );
}
