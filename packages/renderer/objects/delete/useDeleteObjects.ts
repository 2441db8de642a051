import type { DeleteObjectsFailure } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { RequestFailure } from '../../answers/answerOf.ts';
import { describeFailure } from '../../answers/describeFailure.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { listingsOf, showRemoved } from '../listing/cachedListings.ts';
import { formatDeleteObjectsError } from './formatDeleteObjectsError.ts';

/** One request to S3 deletes this many objects at most. */
export const DELETE_BATCH_SIZE = 1000;

interface Deletion {
  bucketName: string;
  keys: string[];
}

/**
 * Deletes objects, in groups when there are many, and stops at the first group that fails; the error tells what stayed.
 * Answers whether the bucket keeps versions of what was deleted.
 */
export function useDeleteObjects() {
  const queryClient = useQueryClient();
  const deleteGroup = useChange({ request: (group: Deletion) => api.deleteObjects(group) });
  const deleteInGroups = useChange({
    async request({ bucketName, keys }: Deletion) {
      const gone = new Set<string>();
      let deleted = 0;
      let keepsVersions = false;
      for (let start = 0; start < keys.length; start += DELETE_BATCH_SIZE) {
        const group = keys.slice(start, start + DELETE_BATCH_SIZE);
        const reply = await deleteGroup({ bucketName, keys: group }).catch(failureOf);
        deleted += reply.deleted ?? 0;
        keepsVersions ||= Boolean(reply.versioningWarning);
        // Of a group that failed as a whole, nobody knows what is gone.
        const stayed = new Set(reply.success ? [] : (reply.errors?.map(({ key }) => key) ?? group));
        for (const key of group) if (!stayed.has(key)) gone.add(key);
        if (reply.success) continue;
        const reason = formatDeleteObjectsError(reply, keys.length, deleted);
        if (reply.errors?.length) return { gone, error: reason };
        // The reason names only what was refused by itself.
        return { gone, error: `${describeKeys(bucketName, keys.slice(start))} ${reason}` };
      }
      return { gone, keepsVersions };
    },
    touches: ({ bucketName }) => listingsOf(bucketName),
    show: ({ gone, error }, { bucketName }) =>
      showRemoved(queryClient, bucketName, (key) => gone.has(key), !error),
  });
  return async (deletion: Deletion): Promise<{ keepsVersions: boolean }> => {
    const { keepsVersions = false, error } = await deleteInGroups(deletion);
    if (error) throw new Error(error);
    return { keepsVersions };
  };
}

function describeKeys(bucketName: string, keys: string[]): string {
  if (keys.length === 1) return describeFailure('delete', keys[0]!, undefined);
  return `Couldn't delete ${formatCount(keys.length)} objects from “${bucketName}”.`;
}

function failureOf(error: unknown): DeleteObjectsFailure {
  return error instanceof RequestFailure ? error.reply : { success: false, error: messageOf(error, '') };
}
