import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useRead } from '../../../requests/index.ts';

/** What an object seems to be, by its headers. */
export function useObjectInfo({ bucketName, key }: ObjectAddress, enabled: boolean) {
  return useRead({
    key: ['objectInfo', bucketName, key],
    request: () => api.getObjectInfo({ bucketName, key }),
    enabled,
  });
}
