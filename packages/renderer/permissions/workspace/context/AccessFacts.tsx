import { publicAccessBlockFlags } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { useBucketVersioning, VersioningPill } from '../../../bucket-settings/index.ts';
import { pluralizeCount } from '../../../formatNumbers.ts';
import { StatusPill } from '../../../ui/index.ts';
import { useGetBucketAcl } from '../../acl/useGetBucketAcl.ts';
import { useBucketCors } from '../../cors/useBucketCors.ts';
import { useGetPublicAccessBlock } from '../../public-access-block/useGetPublicAccessBlock.ts';
import { CapabilityFact, ContextValue } from './ContextValue.tsx';

interface Props {
  bucketName: string;
}

/** What decides beside the policy who may reach the bucket and its versions. */
export function AccessFacts(bucket: Props) {
  return (
    <>
      <CapabilityFact label="Versioning" capability="versioning">
        <Versioning {...bucket} />
      </CapabilityFact>
      <CapabilityFact label="Public access" capability="publicAccessBlock">
        <PublicAccess {...bucket} />
      </CapabilityFact>
      <CapabilityFact label="ACL grants" capability="acl">
        <Grants {...bucket} />
      </CapabilityFact>
      <CapabilityFact label="CORS rules" capability="cors">
        <CorsRules {...bucket} />
      </CapabilityFact>
    </>
  );
}

function Versioning({ bucketName }: Props) {
  const reading = useBucketVersioning(bucketName);
  return (
    <ContextValue
      what="versioning"
      permission="s3:GetBucketVersioning"
      capability="versioning"
      reading={reading}
    >
      {({ status }) => <VersioningPill status={status} />}
    </ContextValue>
  );
}

function PublicAccess({ bucketName }: Props) {
  const reading = useGetPublicAccessBlock(bucketName);
  return (
    <ContextValue
      what="Block Public Access"
      permission="s3:GetBucketPublicAccessBlock"
      capability="publicAccessBlock"
      reading={reading}
    >
      {({ config }) => {
        const blocked = publicAccessBlockFlags.filter((flag) => config?.[flag]).length;
        if (blocked === publicAccessBlockFlags.length)
          return <StatusPill tone="good">All blocked</StatusPill>;
        if (blocked) return <StatusPill tone="warn">Partial</StatusPill>;
        return <StatusPill tone="bad">Not blocked</StatusPill>;
      }}
    </ContextValue>
  );
}

function Grants({ bucketName }: Props) {
  const reading = useGetBucketAcl(bucketName);
  return (
    <ContextValue what="the ACL" permission="s3:GetBucketAcl" capability="acl" reading={reading}>
      {({ acl }) => pluralizeCount(acl.grants.length, 'grant')}
    </ContextValue>
  );
}

function CorsRules({ bucketName }: Props) {
  const reading = useBucketCors(bucketName);
  return (
    <ContextValue what="the CORS rules" permission="s3:GetBucketCORS" capability="cors" reading={reading}>
      {({ rules }) => pluralizeCount(rules.length, 'rule')}
    </ContextValue>
  );
}
