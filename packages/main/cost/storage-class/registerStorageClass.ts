/*
 * Answers two requests that belong together: one changes the class of a bucket's objects, the
 * other puts back tags that were lost in doing so. They share runs, where the first leaves the
 * lost tags under an id that its reply carries and the second has to name.
 */
import type { StorageClass } from '@aws-sdk/client-s3';
import { storageClassEvents, storageClassRequests } from '@corvane/bridge/cost/storageClass.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, isSameOwner, refuseOtherOwner } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { answerRun } from '../../requests/changeEach.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import type { CostServices } from '../services.ts';
import { changeStorageClass } from './changeStorageClass.ts';
import { restoreSavedTags } from './restoreSavedTags.ts';
import { SavedTagRuns } from './savedTags.ts';

/** In milliseconds: nobody reads faster. */
const pause = 200;

/** Answers the window's requests to move all objects of a bucket to another storage class. */
export function registerStorageClass(requests: RequestRegistry, services: CostServices): void {
  const { identity, work, getMainWindow } = services;
  const runs = new SavedTagRuns();

  const handlers = logged<typeof storageClassRequests>({
    updateBucketStorageClass: answerRun(async ({ bucketName, storageClass }) => {
      requireInput(isFilled(bucketName), 'bucketName is required');
      requireInput(isFilled(storageClass), 'storageClass is required');
      const client = holdClient(services);
      // Kept from the start of the run, to compare with whoever is signed in later.
      const owner = identity.currentOwner()!;
      // Awaited before the change begins, so that a conflict with other work is found before any
      // object is touched.
      await refuseMeeting(work, { takes: [placeOf(services, bucketName)] });
      let toldAt = 0;
      const onProgress = (done: number, total: number) => {
        // The last report is exempt, or the display might stop short of the total. After a report
        // at 1,000 ms, one at 1,100 is dropped and one at 1,250 is sent.
        if (done < total && performance.now() - toldAt < pause) return;
        toldAt = performance.now();
        // Somebody else may have a bucket of that name.
        if (!isSameOwner(owner, identity.currentOwner())) return;
        push(getMainWindow()?.page, storageClassEvents.onStorageClassUpdateProgress, {
          bucketName,
          done,
          total,
        });
      };
      // lost is kept out of the reply: the window gets the id and the number of objects, not the
      // tags.
      const { lost, ...outcome } = await changeStorageClass({
        client,
        bucketName,
        storageClass: storageClass as StorageClass,
        onProgress,
      });
      if (!lost.size) return outcome;
      const tagRestoreRunId = runs.add({ bucketName, owner, items: lost });
      return { ...outcome, tagRestoreRunId, tagRestoreAvailable: lost.size };
    }, 'Failed to update storage class'),

    storageClassRestoreSavedTags: answerRun(async ({ runId, keys }) => {
      const run = runs.get(runId);
      if (!run)
        throw codedError(
          'SnapshotNotFound',
          'The saved tags for this run are no longer available. Run the transition again to take a new snapshot.',
        );
      // Knowing the id is not enough, since the tags would be written with the present sign-in.
      if (refuseOtherOwner(run.owner, identity.currentOwner()))
        throw codedError('ProfileMismatch', 'The saved tags belong to a different AWS profile.');
      // Without a list, everything saved is chosen. With tags saved for a and b, the keys b and c
      // leave only b, and an empty list is refused below.
      const chosen = Array.isArray(keys) ? keys.filter((key) => run.items.has(key)) : [...run.items.keys()];
      requireInput(chosen.length, 'No saved tags match the selected objects.', 'ValidationError');
      const outcome = await restoreSavedTags(holdClient(services), run, chosen);
      // Not reached if the restoring throws, so the run is then left as it is.
      runs.tidy(runId);
      return outcome;
    }, 'Failed to re-apply tags'),
  });
  registerHandlers(requests, storageClassRequests)(handlers);
}
