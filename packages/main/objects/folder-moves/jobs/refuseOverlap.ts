import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';

/** Where a move takes objects from, and where it brings them. */
type Folders = Pick<PrefixMoveJob, 'bucketName' | 'endpoint' | 'sourcePrefix' | 'destinationPrefix'>;

/** Fails where an earlier move has begun with the same objects, and not finished. */
export function refuseUnfinished(folders: Folders, jobs: readonly PrefixMoveJob[]): void {
  const unfinished = jobs.find(
    (job) =>
      job.status !== 'completed' &&
      isSameBucket(job, folders) &&
      touch(job.sourcePrefix, folders.sourcePrefix),
  );
  if (!unfinished) return;
  throw new Error(
    `An unfinished move of ${uriOf(unfinished, unfinished.sourcePrefix)} overlaps this folder. Resume or discard it in Transfers first.`,
  );
}

/**
 * Fails where another move works in one of the folders. One of the two could take the other's object for its own copy, and
 * both would be deleted.
 */
export function refuseMeeting(folders: Folders, jobs: readonly PrefixMoveJob[]): void {
  const prefixesOf = ({ sourcePrefix, destinationPrefix }: Folders) => [sourcePrefix, destinationPrefix];
  const other = jobs.find(
    (job) =>
      job.status === 'running' &&
      isSameBucket(job, folders) &&
      prefixesOf(job).some((one) => prefixesOf(folders).some((other) => touch(one, other))),
  );
  if (!other) return;
  throw new Error(
    `The move of ${uriOf(other, other.sourcePrefix)} to ${uriOf(other, other.destinationPrefix)} is still running and works in the same folders. Wait until it has finished, or pause it first.`,
  );
}

function isSameBucket(one: Folders, other: Folders): boolean {
  return one.bucketName === other.bucketName && one.endpoint === other.endpoint;
}

/** Whether two folders are the same, or one lies in the other. */
function touch(one: string, other: string): boolean {
  return one.startsWith(other) || other.startsWith(one);
}

function uriOf({ bucketName }: Folders, prefix: string): string {
  return visibleName(`s3://${bucketName}/${prefix}`);
}
