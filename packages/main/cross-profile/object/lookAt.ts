import { isMissing } from '../../errors/awsErrors.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { headObject, isSameObject, type ObjectHead } from '../../s3/findObject.ts';
import type { Side } from '../transferRun.ts';

/** What one side tells of an object, or of a version of it; nothing when there is none. */
export async function lookAt(
  { client, location }: Side,
  key: string,
  versionId?: string,
): Promise<ObjectHead | undefined> {
  // Checksums prove most. Servers other than AWS may refuse to hear of them.
  const more = client.config.isCustomEndpoint ? {} : ({ ChecksumMode: 'ENABLED' } as const);
  return await withS3CopyRetry(async () => {
    try {
      return await headObject(client, location.bucket, key, versionId, more);
    } catch (error) {
      if (isMissing(error)) return undefined;
      throw error;
    }
  });
}

/** Whether nobody has written or deleted it between two looks. */
export function isAsFound(before: ObjectHead | undefined, now: ObjectHead | undefined): boolean {
  return before && now ? isSameObject(before, now) : before === now;
}
