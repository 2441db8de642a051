/*
 * Turns the last news of a job into the title, message and variant of a notice, or into
 * `undefined` when there is nothing to tell. `useJobEnds` calls these functions once a job has
 * left its running state, then adds the action that fits the variant. Downloads and folder moves
 * are told one by one, while transfers arrive as a group whose counts are added up and whose
 * destinations are reduced to one common folder. Nothing is kept between calls.
 */
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { lastPartOf } from '../../text/lastPartOf.ts';
import { shortenName, type ToastRequest } from '../../ui/index.ts';
import { type BucketFolder, folderOf } from '../../window/index.ts';

/** How a job has ended, in words. One that was stopped on purpose has no such end. */
export type JobEnd = Required<Pick<ToastRequest, 'title' | 'message'>> & {
  /** All others than successes have left something to do. */
  variant: 'success' | 'warning' | 'error';
};

/** The end of a download of many objects. */
export function endOfDownload(job: MultiDownloadJob): JobEnd | undefined {
  const { status, destination, objectCount, completedObjects, error = '' } = job;
  const objects = pluralizeCount(objectCount, 'object');
  const saved = `${objects} saved in ${shortenName(lastPartOf(destination))}.`;
  if (status === 'completed') return { variant: 'success', title: 'Download finished', message: saved };
  if (status !== 'failed') return undefined;
  const message = `${formatCount(completedObjects)} of ${objects} downloaded. ${error}`;
  return { variant: 'error', title: 'Download not finished', message };
}

/** The end of the move of a folder. */
export function endOfMove({ status, counters, error = '', ...job }: PrefixMoveJob): JobEnd | undefined {
  const moved = pluralizeCount(counters.deleted, 'object');
  const folder = nameOfFolder(job.bucketName, job.destinationPrefix);
  if (status === 'completed')
    return { variant: 'success', title: 'Folder moved', message: `${moved} moved to ${folder}.` };
  if (status === 'completed-with-errors')
    return { variant: 'warning', title: 'Folder moved in part', message: `${moved} moved. ${error}` };
  return status === 'failed' ? { variant: 'error', title: 'Folder move failed', message: error } : undefined;
}

/**
 * Each operation needs an entry, as `endOfTransfers` takes its words from here without a fallback.
 */
const words = {
  copy: { name: 'Copy', done: 'copied' },
  move: { name: 'Move', done: 'moved' },
  'migrate-bucket': { name: 'Migration', done: 'migrated' },
};

/** The end of transfers from one bucket to another, which were begun together. */
export function endOfTransfers(jobs: readonly CrossProfileTransferJob[]): JobEnd | undefined {
  // Stopped jobs drop out here, so neither their counts nor their folders enter the notice.
  const ended = jobs.filter(({ status }) =>
    ['completed', 'completed-with-errors', 'failed'].includes(status),
  );
  const [first] = ended;
  if (!first) return undefined;
  // The first job speaks for all: `useJobEnds` groups by operation, accounts and buckets.
  const { name, done } = words[first.operation];
  const sum = (field: 'copiedObjects' | 'skippedObjects' | 'failedObjects') =>
    ended.reduce((total, job) => total + job[field], 0);
  const arrived = `${pluralizeCount(sum('copiedObjects'), 'object')} ${done}`;
  // One failed job outweighs all other outcomes; the counts still cover every ended job, but only
  // the first fault's error is shown.
  const fault = ended.find(({ status }) => status === 'failed');
  if (fault)
    return { variant: 'error', title: `${name} not finished`, message: `${arrived}. ${fault.error ?? ''}` };
  const failed = sum('failedObjects');
  if (failed > 0) {
    const message = `${arrived}, ${formatCount(failed)} failed.`;
    return { variant: 'warning', title: `${name} finished in part`, message };
  }
  if (first.managedJobId)
    return {
      variant: 'success',
      title: `${name} handed to AWS`,
      message: 'S3 Batch Operations goes on with it.',
    };
  const skipped = sum('skippedObjects');
  const others = skipped > 0 ? ` ${formatCount(skipped)} left as they were there.` : '';
  const { bucket, prefix } = placeOfTransfers(ended);
  const message = `${arrived} to ${nameOfFolder(bucket, prefix)}.${others}`;
  return { variant: 'success', title: `${name} finished`, message };
}

/** The folder that holds all that these transfers have brought. */
export function placeOfTransfers(jobs: readonly CrossProfileTransferJob[]): BucketFolder {
  // `jobs` must hold at least one: the first gives bucket, account and region for all, and
  // `reduce` has no starting value.
  const { bucket, accountId, region } = jobs[0]!.destination;
  const folders = jobs.map(({ destination: { objectKey, prefix = '' } }) => folderOf(objectKey ?? prefix));
  const prefix = folders.reduce((common, folder) => {
    let shared = common;
    // Climbs until the folder holds this one too: without its last slash, `all/trips/a` leads to
    // `all/trips/`, with which `all/trips/b/` also begins. An empty prefix ends the climb at the
    // latest, as every text starts with it.
    while (!folder.startsWith(shared)) shared = folderOf(shared.slice(0, -1));
    return shared;
  });
  return { bucket, prefix, reachedBy: { accountId, region } };
}

/**
 * At the root of a bucket there is no last part, so the bucket gives the name.
 */
const nameOfFolder = (bucket: string, prefix: string) => shortenName(lastPartOf(prefix) || bucket);
