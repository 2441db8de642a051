import type { DeleteObjectsResult } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { refreshListings, showRemoved } from './cachedListings.ts';
import { formatDeleteObjectsError } from './formatDeleteObjectsError.ts';

/** One request to S3 deletes this many objects at most. */
const GROUP = 1_000;

/**
 * Deletes objects, in groups when there are many, and stops at the first group that fails; the error tells what stayed.
 * Nothing is sent twice. Answers whether the bucket keeps versions of what was deleted.
 */
export function useDeleteObjects() {
  const queryClient = useQueryClient();
  return async (bucketName: string, keys: readonly string[]): Promise<{ keepsVersions: boolean }> => {
    const connection = connectionKey();
    const gone = new Set<string>();
    let deleted = 0;
    let keepsVersions = false;
    let failure: DeleteObjectsResult | undefined;
    for (let start = 0; start < keys.length && !failure; start += GROUP) {
      const group = keys.slice(start, start + GROUP);
      const reply = await deleteGroup(bucketName, group, connection);
      deleted += reply.deleted ?? 0;
      keepsVersions ||= Boolean(reply.versioningWarning);
      if (reply.success || reply.errors) for (const key of group) gone.add(key);
      for (const { key } of reply.errors ?? []) gone.delete(key ?? '');
      if (!reply.success) failure = reply;
    }

    if (connectionKey() === connection) await showRemoved(queryClient, bucketName, (key) => gone.has(key));
    if (!failure) return { keepsVersions };
    refreshListings(queryClient, bucketName);
    throw new Error(formatDeleteObjectsError(failure, keys.length, deleted));
  };
}

async function deleteGroup(
  bucketName: string,
  keys: string[],
  connection: string,
): Promise<DeleteObjectsResult> {
  try {
    await expectConnection(connection);
    return await api.deleteObjects({ bucketName, keys });
  } catch (error) {
    return { success: false, error: messageOf(error, '') };
  }
}
