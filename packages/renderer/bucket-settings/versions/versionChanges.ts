import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { QueryKey } from '@tanstack/react-query';
import { RequestFailure } from '../../answers/answerOf.ts';
import { connectionKey } from '../../connections/index.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { askToConfirm } from '../../ui/index.ts';
import { newestVersionKeys } from '../newestVersionKeys.ts';

/** What is being restored, also once its list is closed: a large version takes minutes. */
const restoring = new Set<string>();

/** Makes a copy of a version the newest one. Asks once more where that would destroy what is there now. */
export function useRestoreObjectVersion() {
  const restore = useChange({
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
  const replace = useChange({
    request: (version: VersionAddress) => api.restoreObjectVersion({ ...version, mayReplaceNull: true }),
    reason: 'Restore failed',
    touches: newestOf,
  });
  return async (version: VersionAddress) => {
    const { bucketName, key, versionId } = version;
    const id = JSON.stringify([connectionKey(), bucketName, key, versionId]);
    if (restoring.has(id)) throw new Error('This version is being restored already.');
    restoring.add(id);
    try {
      return await restore(version);
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.code !== 'VersioningSuspended') throw error;
      const mayReplace = await askToConfirm({
        title: 'Replace the current "null" version for good?',
        message:
          'Versioning is suspended: the restored version takes the place of the version "null", which cannot be recovered then. Turn versioning on first to keep it.',
        details: `s3://${bucketName}/${key}`,
        confirmLabel: 'Replace it',
      });
      if (!mayReplace) throw new ReviewDeclined('Version restore canceled: nothing was replaced.');
      return await replace(version);
    } finally {
      restoring.delete(id);
    }
  };
}

interface Deletion extends VersionAddress {
  /** As it was listed; `null` for a delete marker. */
  eTag: string | null | undefined;
  /** Whether it is the newest: then the version before it is the object from now on. */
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
