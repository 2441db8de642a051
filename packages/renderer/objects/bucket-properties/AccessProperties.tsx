/*
 * Shows three rows on who can reach a bucket: Block Public Access, the bucket policy and the ACL.
 * Three hooks read them separately, and each reading goes to its own ReadProperty along with the
 * permission and capability that explain a failed read. So one refused read leaves the other two
 * rows as they are. Only a successful answer reaches the child functions, which turn it into a
 * pill or a count.
 */
import { isPublicGroup } from '@corvane/bridge/permissions/acl.ts';
import { publicAccessBlockFlags } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { ReadProperty } from '../../bucket-settings/index.ts';
import { useGetBucketAcl, useGetBucketPolicy, useGetPublicAccessBlock } from '../../permissions/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { StatusPill } from '../../ui/index.ts';

/** Who can reach a bucket beside its owner. */
export function AccessProperties({ bucketName }: { bucketName: string }) {
  const block = useGetPublicAccessBlock(bucketName);
  const policy = useGetBucketPolicy(bucketName);
  const acl = useGetBucketAcl(bucketName);
  // A config of null yields undefined for the flags, so a bucket without a block reads "Partial /
  // open", just as one with three of its four flags on does. The owner's grant is counted too: a
  // bucket shared with nobody shows "1 grant".
  return (
    <>
      <ReadProperty
        label="Public access"
        what="Block Public Access"
        permission="s3:GetBucketPublicAccessBlock"
        capability="publicAccessBlock"
        unsupported="Blocking not supported"
        reading={block}
      >
        {({ config }) =>
          publicAccessBlockFlags.every((flag) => config?.[flag]) ? (
            <StatusPill tone="good">Fully blocked</StatusPill>
          ) : (
            <StatusPill tone="bad">Partial / open</StatusPill>
          )
        }
      </ReadProperty>
      <ReadProperty
        label="Bucket policy"
        what="the bucket policy"
        permission="s3:GetBucketPolicy"
        capability="bucketPolicy"
        reading={policy}
      >
        {({ policy }) => <StatusPill>{policy ? 'Attached' : 'None'}</StatusPill>}
      </ReadProperty>
      <ReadProperty
        label="ACL grants"
        what="the ACL"
        permission="s3:GetBucketAcl"
        capability="acl"
        reading={acl}
      >
        {({ acl: { grants } }) => (
          <>
            {pluralizeCount(grants.length, 'grant')}{' '}
            {grants.some(({ grantee }) => isPublicGroup(grantee.uri)) && (
              <StatusPill tone="bad">Public grantee</StatusPill>
            )}
          </>
        )}
      </ReadProperty>
    </>
  );
}
