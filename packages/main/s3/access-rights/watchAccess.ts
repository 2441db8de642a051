import type { S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { CopiedAcl } from './copiedAcl.ts';
import { isOpenToAll } from './isOpenToAll.ts';

/**
 * For a write that replaces an object whose rights the user may not know: what it answers tells afterwards, for the user, if
 * not everybody can read the object any more who could before.
 */
export async function watchAccess(
  client: S3Client,
  address: ObjectAddress,
  acl: CopiedAcl | undefined,
): Promise<() => Promise<string | undefined>> {
  const wasOpen = !acl && (await isOpenToAll(client, address));
  return async () =>
    wasOpen && (await isOpenToAll(client, address)) === false
      ? 'Not everybody can read it any more: its access rights (ACL) could not be read, and were lost.'
      : undefined;
}
