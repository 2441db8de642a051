import type { versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { useRead } from '../../requests/index.ts';

/** A page of the versions and deletions of all keys under a prefix. The next one begins behind its markers. */
export function useObjectVersions(page: InputOf<typeof versionRequests.listObjectVersions>) {
  return useRead({
    // What belongs to one object has its key here.
    key: ['objectVersions', page.bucketName, page.prefix, page],
    request: () => api.listObjectVersions(page),
    reason: 'Could not load object versions',
    staleTime: 0,
    retries: 0,
  });
}
