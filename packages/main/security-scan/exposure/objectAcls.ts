import { GetObjectAclCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAclCheckCounts, ObjectAclChecks } from '@corvane/bridge/security-scan/scans.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { fromS3Grant } from '../../permissions/index.ts';
import type { NewFinding } from './newFinding.ts';
import { publicGrantsIn } from './publicGrants.ts';

/** Whether an object was deleted since it was listed. */
export function isGone(error: unknown): boolean {
  return hasCode(error, 'NoSuchKey');
}

/** The rights to an object that strangers have. */
export async function readPublicGrants(client: S3Client, Bucket: string, Key: string) {
  const { Grants = [] } = await client.send(new GetObjectAclCommand({ Bucket, Key }));
  return publicGrantsIn(Grants.map(fromS3Grant));
}

interface ObjectAclCheck {
  bucket: string;
  key: string;
  counts: ObjectAclCheckCounts;
  /** Fails where the rights cannot be read. Otherwise that is only counted. */
  mustSucceed: boolean;
}

/** Finds out whether strangers have a right to an object. Fails when the object is gone. */
export async function checkObjectAclSafe(
  client: S3Client,
  { bucket, key, counts, mustSucceed }: ObjectAclCheck,
): Promise<NewFinding | undefined> {
  try {
    const [grant] = await readPublicGrants(client, bucket, key);
    counts.checked += 1;
    return (
      grant && {
        key,
        category: 'public_object_acl',
        detector: 'Public object ACL grant',
        severity: grant.severity,
        evidence: grant.text,
      }
    );
  } catch (error) {
    const isOff = hasCode(error, 'AccessControlListNotSupported');
    if (isGone(error) || (mustSucceed && !isOff)) throw error;
    counts[isOff ? 'notSupported' : 'failed'] += 1;
    return undefined;
  }
}

export function summarizeObjectAclChecks(counts: ObjectAclCheckCounts): ObjectAclChecks {
  const { checked, notSupported, failed } = counts;
  if (!failed && !notSupported) return 'checked';
  return checked || failed ? 'incomplete' : 'skipped-acls-disabled';
}
