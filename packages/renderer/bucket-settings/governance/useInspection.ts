import { useRead } from '../../requests/index.ts';

interface Inspected {
  bucketName: string;
  keys: readonly string[];
  /** The opening of the dialog, and how often its user has begun anew since. */
  requestedAt: number;
  round: number;
}

/**
 * Looks at each object. As a change is held to what the user has seen then, this is read again only when he asks for it.
 */
export function useInspection({ bucketName, keys, requestedAt, round }: Inspected, enabled: boolean) {
  return useRead({
    key: ['governancePreview', requestedAt, round],
    request: () => api.bulkObjectGovernance.preview({ bucketName, targets: [...keys] }),
    reason: 'The server gave no reason.',
    enabled,
    isGlobal: true,
    retries: 0,
    staleTime: 'static',
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
}
