import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useRead } from '../../requests/index.ts';

/** An object's tags, in the order in which S3 has them. */
export function useObjectTagging({ bucketName, key }: ObjectAddress) {
  return useRead({
    key: ['objectTagging', bucketName, key],
    request: () => api.getObjectTagging({ bucketName, key }),
    staleTime: 5 * 60_000,
    select: ({ tags }) => tags,
  });
}
