import { useRead } from '../../requests/index.ts';

/** What the keys of cached answers begin with that a change to a distribution makes old. */
export const touchedByDistributions = () => [['cloudFront'], ['cloudFrontBucketRoutes']];

/** All distributions of the account. */
export function useDistributions() {
  return useRead({
    key: ['cloudFront', 'distributions'],
    request: () => api.listDistributions(),
    reason: 'Failed to fetch distributions',
    isGlobal: true,
  });
}
