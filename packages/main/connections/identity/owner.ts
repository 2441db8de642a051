import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';

/** Whether a record is this owner's. One that names no identity belongs to the profile that it names. */
export function isSameOwner(record: RecordedOwner, owner: Owner | undefined): boolean {
  if (!owner || (record.endpoint ?? owner.endpoint) !== owner.endpoint) return false;
  if (record.identity !== undefined) return record.identity === owner.identity;
  return (record.profileName || null) === (owner.profileName || null);
}

/** Why what somebody has begun cannot go on under the signed-in owner, for the user; undefined when it can. */
export function refuseOtherOwner(record: RecordedOwner, current: Owner | undefined): string | undefined {
  if (isSameOwner(record, current) || isSameAwsProfile(record, current)) return undefined;
  const { endpoint, profileName } = record;
  const place = endpoint && ` at ${endpoint === 'aws' ? 'Amazon S3' : endpoint}`;
  const isHere = endpoint === current?.endpoint && profileName === current?.profileName;
  const name = profileName ? `${isHere ? 'other keys of ' : ''}“${profileName}”` : 'another sign-in';
  return `This belongs to ${name}${place ?? ''}. Sign in there to go on with it.`;
}

/** Fails with that reason, so that from here on the signed-in owner may go on with it. */
export function requireOwner(record: RecordedOwner, current: Owner | undefined): asserts current is Owner {
  const refusal = refuseOtherOwner(record, current);
  if (refusal) throw new Error(refusal);
}

/** New keys often take the place of old ones that have expired. Only at AWS do they surely find the same buckets. */
function isSameAwsProfile({ endpoint, profileName }: RecordedOwner, current: Owner | undefined): boolean {
  const isAtAws = endpoint === 'aws' && current?.endpoint === 'aws';
  return isAtAws && Boolean(profileName) && profileName === current.profileName;
}
