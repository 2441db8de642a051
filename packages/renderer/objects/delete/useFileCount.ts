import { type ReadOptions, useRead } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';

/** Counts the files below these prefixes, anew for each look at them; it stops early where there are very many. */
export function useFileCount(bucketName: string, prefixes: readonly string[], options?: ReadOptions) {
  return useRead({
    key: ['fileCount', bucketName, prefixes],
    request: () => api.countFiles({ bucketName, prefixes }),
    select: ({ count, isComplete }) =>
      isComplete ? pluralizeCount(count, 'file') : `more than ${formatCount(count)} files`,
    staleTime: 0,
    gcTime: 0,
    retries: 0,
    ...options,
  });
}
