import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';

/** Whether a record is this owner's. One that names no identity belongs to the profile that it names. */
export function isSameOwner(record: RecordedOwner, owner: Owner | undefined): boolean {
  if (!owner || (record.endpoint ?? owner.endpoint) !== owner.endpoint) return false;
  if (record.identity !== undefined) return record.identity === owner.identity;
  return (record.profileName || null) === (owner.profileName || null);
}
