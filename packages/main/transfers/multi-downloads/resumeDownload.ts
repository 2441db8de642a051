/*
 * Checks a stopped job against the bucket before `startJob` claims its destination and starts it.
 * The bucket is looked at only if the job has failed because objects changed. Changes the user
 * agrees to are handed to `revise` before the start, while cancelling returns the job as it was.
 */
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { requireOwner } from '../../connections/index.ts';
import { changesQuestion, findChanges, hasFailedByChanges } from './changedObjects.ts';
import type { MultiDownloadServices } from './services.ts';
import { startJob } from './startJob.ts';

/** Goes on with a job. Where objects have changed since they were reviewed, the user decides first. */
export async function resumeDownload(id: string, services: MultiDownloadServices): Promise<MultiDownloadJob> {
  const { shell, clients, identity, getMainWindow, jobs } = services;
  const job = jobs.listJobs().find((each) => each.id === id);
  // `start` says why a job cannot be started.
  if (!job || ['running', 'packaging', 'completed'].includes(job.status)) return jobs.start(id);
  requireOwner(job, identity.currentOwner());
  if (hasFailedByChanges(job)) {
    const changes = await findChanges(clients.getClient(), job, await jobs.readPending(id));
    // With 3 objects, 2 missing and 1 archived leave nothing to fetch, so no question is asked.
    if (changes.missing.size + changes.archived.size === job.objectCount) {
      throw new Error('None of its objects can be downloaded any more. Discard it, and select again.');
    }
    if (changes.revisions.size > 0) {
      const { response } = await shell.dialogs.showMessageBox({
        parent: getMainWindow(),
        ...changesQuestion(changes),
      });
      if (response !== 0) return job;
      // Someone else may have signed in while the question was open.
      requireOwner(job, identity.currentOwner());
      await jobs.revise(id, changes.revisions);
    }
  }
  return startJob(job.destination, async () => job, services);
}
