import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { QueryKey } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { newestVersionKeys } from '../newestVersionKeys.ts';

/** Makes a copy of a version the newest one, after the review. Its `warning` tells what the copy lacks. */
export function useRestoreObjectVersion() {
  return useChange({
    request: (version: VersionAddress) => api.restoreObjectVersion(version),
    reason: 'Restore failed',
    name: 'Version restore',
    review: ({ bucketName, key, versionId }) => ({
      operation: 's3-copy',
      resource: `s3://${bucketName}/${key}?versionId=${versionId}`,
      usage: { objectCount: 1 },
      details: ['Copies the selected historical version into a new latest version.'],
    }),
    touches: newestOf,
  });
}

interface Deletion extends VersionAddress {
  /** As it was listed; `null` for a delete marker. */
  eTag: string | null | undefined;
  /** Then the version before it is the object from now on. */
  isLatest: boolean | undefined;
}

/** Deletes a version or a delete marker for good. */
export function useDeleteObjectVersion() {
  return useChange({
    request: ({ isLatest: _, ...version }: Deletion) => api.deleteObjectVersion(version),
    reason: 'Delete failed',
    touches: (version) => (version.isLatest ? newestOf(version) : [['objectVersions', version.bucketName]]),
  });
}

const newestOf = (object: ObjectAddress): QueryKey[] => [
  ['bucketObjects', object.bucketName],
  ...newestVersionKeys(object),
];
