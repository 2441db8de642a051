import { useRead } from '../../requests/index.ts';
import type { ObjectListItem } from '../../window/index.ts';

interface Inspected {
  bucketName: string;
  objects: readonly ObjectListItem[];
  /** The opening of the dialog, and how often its user has begun anew since. */
  requestedAt: number;
  round: number;
}

/**
 * Looks at each object. As a change is held to what the user has seen then, this is read again only when he asks for it.
 */
export function useInspection({ bucketName, objects, requestedAt, round }: Inspected, enabled: boolean) {
  return useRead({
    key: ['governancePreview', requestedAt, round],
    request: () => api.bulkObjectGovernance.preview({ bucketName, targets: objects.map(({ key }) => key) }),
    reason: 'The server gave no reason.',
    enabled,
    isGlobal: true,
    retries: 0,
    staleTime: 'static',
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
}
