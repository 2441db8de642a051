/*
 * Shows four bucket settings as short facts, each read on its own, so that one failing leaves the
 * others standing. Every fact hands its reading hook to `CapabilityFact`, which mounts the part
 * that calls it only if the provider has the capability. The function inside each fact then turns
 * the data into a pill or a count.
 */
import { publicAccessBlockFlags } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { useBucketVersioning, VersioningPill } from '../../../bucket-settings/index.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { StatusPill } from '../../../ui/index.ts';
import { useGetBucketAcl } from '../../acl/useGetBucketAcl.ts';
import { useBucketCors } from '../../cors/useBucketCors.ts';
import { useGetPublicAccessBlock } from '../../public-access-block/useGetPublicAccessBlock.ts';
import { CapabilityFact } from './ContextFact.tsx';

/** What decides beside the policy who may reach the bucket and its versions. */
export function AccessFacts({ bucketName }: { bucketName: string }) {
  // The hooks are passed here and not called. Calling them in this component would send the
  // requests even to a provider that lacks the setting.
  return (
    <>
      <CapabilityFact
        label="Versioning"
        what="versioning"
        permission="s3:GetBucketVersioning"
        capability="versioning"
        place={bucketName}
        useReading={useBucketVersioning}
      >
        {({ status }) => <VersioningPill status={status} />}
      </CapabilityFact>
      <CapabilityFact
        label="Public access"
        what="Block Public Access"
        permission="s3:GetBucketPublicAccessBlock"
        capability="publicAccessBlock"
        place={bucketName}
        useReading={useGetPublicAccessBlock}
      >
        {({ config }) => {
          // A missing configuration or flag counts as off, so a bucket without any configuration
          // ends as "Not blocked".
          const blocked = publicAccessBlockFlags.filter((flag) => config?.[flag]).length;
          // The full count has to be tested first, because it would also pass the next test. With
          // `BlockPublicAcls` alone the count is 1, which gives "Partial"; 0 falls through to the
          // last line.
          if (blocked === publicAccessBlockFlags.length)
            return <StatusPill tone="good">All blocked</StatusPill>;
          if (blocked) return <StatusPill tone="warn">Partial</StatusPill>;
          return <StatusPill tone="bad">Not blocked</StatusPill>;
        }}
      </CapabilityFact>
      <CapabilityFact
        label="ACL grants"
        what="the ACL"
        permission="s3:GetBucketAcl"
        capability="acl"
        place={bucketName}
        useReading={useGetBucketAcl}
      >
        {({ acl }) => pluralizeCount(acl.grants.length, 'grant')}
      </CapabilityFact>
      <CapabilityFact
        label="CORS rules"
        what="the CORS rules"
        permission="s3:GetBucketCORS"
        capability="cors"
        place={bucketName}
        useReading={useBucketCors}
      >
        {({ rules }) => pluralizeCount(rules.length, 'rule')}
      </CapabilityFact>
    </>
  );
}
