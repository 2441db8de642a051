import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useRead } from '../../requests/index.ts';

/** How often it is asked whether a restore has ended, in milliseconds. */
const pollInterval = 30_000;

/**
 * How an object stands with the archive. As long as it cannot be read, that is asked again by itself: often while it is
 * being restored, and now and then before, as somebody else may begin that.
 */
export function useGlacierRestoreStatus(
  { bucketName, key, versionId }: ObjectAddress & { versionId?: string },
  { enabled = true }: { enabled?: boolean } = {},
) {
  return useRead({
    key: ['glacier-status', bucketName, key, versionId ?? ''],
    request: () => api.glacier.getRestoreStatus({ bucketName, key, versionId }),
    reason: 'Status fetch failed',
    enabled,
    staleTime: 0,
    retries: 0,
    refetchInterval({ state: { data } }) {
      if (!data || isReadable(data.restore)) return false;
      return data.restore.state === 'in-progress' ? pollInterval : 4 * pollInterval;
    },
    // Nothing is asked while the window is hidden.
    refetchOnWindowFocus: ({ state: { data } }) => data !== undefined && !isReadable(data.restore),
  });
}

/** Whether an object's content can be read. */
export function isReadable({ state }: RestoreState): boolean {
  return state === 'restored' || state === 'not-glacier';
}
