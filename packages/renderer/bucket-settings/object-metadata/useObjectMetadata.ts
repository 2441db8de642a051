import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useRead } from '../../requests/index.ts';

interface Options {
  enabled?: boolean;
  /** For how many milliseconds an earlier answer will do. */
  staleTime?: number;
}

/** All that S3 tells of an object without its content. */
export function useObjectMetadata(
  { bucketName, key }: ObjectAddress,
  { enabled = true, staleTime = 5 * 60_000 }: Options = {},
) {
  return useRead({
    key: ['objectMetadata', bucketName, key],
    request: () => api.getObjectMetadata({ bucketName, key }),
    enabled,
    staleTime,
    comesFirst: true,
    select: ({ metadata }) => metadata,
  });
}
