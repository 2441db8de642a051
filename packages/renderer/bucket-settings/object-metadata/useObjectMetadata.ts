import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { type ReadOptions, useRead } from '../../requests/index.ts';

/** All that S3 tells of an object without its content. */
export function useObjectMetadata({ bucketName, key }: ObjectAddress, options?: ReadOptions) {
  return useRead({
    key: ['objectMetadata', bucketName, key],
    request: () => api.getObjectMetadata({ bucketName, key }),
    comesFirst: true,
    staleTime: 5 * 60_000,
    ...options,
    select: ({ metadata }) => metadata,
  });
}
