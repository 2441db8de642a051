import { useRead } from '../../requests/index.ts';

interface Denied {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  path: string;
  /** What the server has said. */
  denial: string | undefined;
}

/** Why a folder may not be listed. It is looked into anew each time, as somebody may just have changed something. */
export function useDiagnosis({ bucketName, path, denial }: Denied, options: { enabled: boolean }) {
  return useRead({
    key: ['permissionDiagnosis', bucketName, path, denial],
    request: () =>
      api.diagnoseS3Access({
        bucketName,
        ...(path && { key: path }),
        operation: 'list objects',
        errorMessage: denial,
      }),
    reason: 'Permission diagnosis failed',
    staleTime: 0,
    gcTime: 0,
    retries: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    ...options,
  });
}
