import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { doMeet } from '../../../s3/places/jobPlaces.ts';
import type { Journey } from '../../../s3/places/mirrors.ts';
import { journeyOf } from '../plan/mirrorWarning.ts';

/** Fails where an earlier move has begun with the same objects, and not finished. */
export function refuseUnfinished({ from }: Journey, jobs: readonly PrefixMoveJob[]): void {
  // Every status except `completed` blocks, so a paused or failed job still holds its objects.
  const unfinished = jobs.find((job) => job.status !== 'completed' && doMeet(journeyOf(job).from, from));
  if (!unfinished) return;
  const uri = visibleName(`s3://${unfinished.bucketName}/${unfinished.sourcePrefix}`);
  throw new Error(
    `An unfinished move of ${uri} overlaps this folder. Resume or discard it in Transfers first.`,
  );
}
