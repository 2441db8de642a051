/*
 * Turns the state of an object into notices for the editor. It looks for obstacles first and
 * returns the first one alone, since further advice is of no use when nothing can be saved.
 * Without an obstacle it collects what saving would bring about, which may be nothing, one notice
 * or two.
 */
import { restorableClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { LARGEST_SINGLE_COPY, type ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { useGlacierRestoreStatus } from '../archive/useGlacierRestoreStatus.ts';
import { isLocked } from './isLocked.ts';

interface Circumstance {
  title: string;
  /**
   * Left out, rather than false, for a notice that is mere advice.
   */
  text: string;
  /** Nothing can be saved. */
  isObstacle?: true;
}

/** What the user should know before he changes the metadata: S3 writes the object anew for that. */
export function useRewriteCircumstances(object: ObjectAddress, found: ObjectMetadata): Circumstance[] {
  // A missing size counts as 0 and so passes the size check; a missing class is not among those
  // that can be restored.
  const { storageClass = '', contentLength = 0 } = found;
  const isReadOnly = useReadOnlyProfileGuard();
  // Called before the first return, as hooks must run in the same order on each render. `enabled`
  // limits the request to classes that can be restored.
  const restore = useGlacierRestoreStatus(object, {
    enabled: restorableClasses.includes(storageClass),
  });
  // Undefined also while the status is loading or when it could not be read; neither an obstacle
  // nor advice about the archive comes from that.
  const state = restore.isSuccess ? restore.data.restore.state : undefined;
  if (isReadOnly) {
    return [
      {
        title: 'Read-only profile: metadata editing is disabled.',
        text: 'Allow changes above the list of objects to edit metadata.',
        isObstacle: true,
      },
    ];
  }
  if (state === 'not-restored' || state === 'in-progress') {
    return [
      {
        title: state === 'in-progress' ? 'The object is being restored' : 'The object is archived',
        text: 'S3 writes an object anew to change its metadata, and cannot do that before it is restored.',
        isObstacle: true,
      },
    ];
  }
  // An object of exactly the limit passes; one byte more is an obstacle.
  if (contentLength > LARGEST_SINGLE_COPY) {
    return [
      {
        title: `The object is larger than ${formatObjectSize(LARGEST_SINGLE_COPY)}`,
        text: 'S3 writes an object anew to change its metadata, and cannot do that with one of this size.',
        isObstacle: true,
      },
    ];
  }
  const circumstances: Circumstance[] = [];
  if (state === 'restored') {
    circumstances.push({
      title: 'Saving archives the object again',
      text: 'S3 writes it anew into the archive. To read it after that, it has to be restored once more.',
    });
  }
  // Does not exclude the notice above: a restored object under legal hold gets both, the archive
  // first.
  if (isLocked(found.objectLockLegalHoldStatus, found.objectLockRetainUntilDate)) {
    circumstances.push({
      title: 'The lock stays with the version that there is now',
      text: 'Saving makes a new version, without the legal hold and the retention of this one. It only gets the default retention of the bucket, if that has any.',
    });
  }
  return circumstances;
}
