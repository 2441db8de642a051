/*
 * Makes and deletes S3 Access Grants of one account. Both changes go through sendOrFind together
 * with a function that looks up at AWS whether the change is there: createGrant searches the
 * listed grants for one alike, and deleteGrant asks for the grant by its ID. Before it sends
 * anything to be created, createGrant refuses the bare sub-prefix * on a location that spans all
 * buckets.
 */
import type {
  CreateAccessGrantCommandInput,
  ListAccessGrantEntry,
  S3Control,
} from '@aws-sdk/client-s3-control';
import { areSameSettings } from '../../bucket-settings/index.ts';
import { isMissing } from '../../errors/awsErrors.ts';
import { requireInput } from '../../requests/inputs.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';

/** Makes a grant, and answers what AWS tells of it. */
export async function createGrant(
  control: S3Control,
  wanted: CreateAccessGrantCommandInput,
): Promise<ListAccessGrantEntry> {
  const { AccountId, AccessGrantsLocationId, Grantee, Permission } = wanted;
  const { AccessGrantsLocationConfiguration: keys } = wanted;
  const isWholeLocation = keys?.S3SubPrefix === '*';
  requireInput(!isWholeLocation || !(await isAllOfS3(control, wanted)), allOfS3, 'Error');
  let found: ListAccessGrantEntry | undefined;
  const findGrant = async () => {
    // AWS narrows the list by grantee and permission; the location and the sub-prefix are compared
    // below.
    const alike = { AccountId, ...Grantee, Permission };
    for await (const { AccessGrantsList = [] } of control.paginateListAccessGrants(alike))
      found ??= AccessGrantsList.find(
        (grant) =>
          grant.AccessGrantsLocationId === AccessGrantsLocationId &&
          areSameSettings(grant.AccessGrantsLocationConfiguration, keys),
      );
    return found !== undefined;
  };
  const reply = await sendOrFind(() => control.createAccessGrant(wanted), findGrant);
  // The reply goes before the grant that was found. The empty $metadata is there because a listed
  // grant has none, and whichever is used must come out without it.
  const { $metadata, ...grant } = { $metadata: {}, ...(reply ?? found) };
  return grant;
}

const allOfS3 =
  'The account-wide location s3:// needs a sub-prefix that starts with a bucket name (for example my-bucket/reports/*).';

/** Whether a location has every bucket of the account in it. */
async function isAllOfS3(
  control: S3Control,
  { AccountId, AccessGrantsLocationId = '' }: CreateAccessGrantCommandInput,
): Promise<boolean> {
  // AWS gives this name to no other.
  if (AccessGrantsLocationId.toLowerCase() === 'default') return true;
  try {
    const { LocationScope = '' } = await control.getAccessGrantsLocation({
      AccountId,
      AccessGrantsLocationId,
    });
    return /^s3:\/\/\**$/i.test(LocationScope.trim());
  } catch {
    // Who may not read locations may give grants all the same.
    return false;
  }
}

export async function deleteGrant(
  control: S3Control,
  grant: { AccountId: string; AccessGrantId: string },
): Promise<void> {
  // A grant that can still be read is not gone; if reading fails, isMissing judges the error.
  const isGone = () => control.getAccessGrant(grant).then(() => false, isMissing);
  await sendOrFind(() => control.deleteAccessGrant(grant), isGone);
}
