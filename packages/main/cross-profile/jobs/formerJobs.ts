import type {
  CrossProfileTransferFailure,
  CrossProfileTransferJob,
  ReviewedDestination,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { TransferStep } from '../transferItem.ts';
import { chosenItems } from './newJob.ts';
import type { TransferFiles } from './transferFiles.ts';

/** A job as earlier versions kept it, all in one record. */
export interface FormerJob extends CrossProfileTransferJob {
  checkpoint?: {
    lastKey?: string;
    /** The listing of versions goes on in the middle of this key's. */
    keyMarker?: string;
    completedExplicitKeys?: string[];
    multipartUploads?: Record<string, FormerUpload>;
  };
  keys?: string[];
  failures?: CrossProfileTransferFailure[];
  keepBothSuffix?: string;
  retryOwnTransferTokens?: string[];
  options: CrossProfileTransferJob['options'] & { reviewedDestination?: ReviewedDestination };
}

interface FormerUpload {
  sourceKey: string;
  versionId?: string;
  destinationKey: string;
  uploadId: string;
  partSize: number;
  strategy: 'direct' | 'relay';
}

/** Puts what was in a job's record into its files, and answers the row that is left of it. Can be repeated. */
export function splitFormerJob(former: FormerJob, files: TransferFiles): CrossProfileTransferJob {
  const { checkpoint = {}, keys, failures = [], keepBothSuffix, retryOwnTransferTokens, ...job } = former;
  const { reviewedDestination, ...options } = job.options;
  const uploads = Object.values(checkpoint.multipartUploads ?? {}).map(stepOf);
  const failed = new Map(failures.map((failure) => [failure.key, failure]));
  const { keyMarker } = checkpoint;
  if (keyMarker && !keys)
    failed.set(keyMarker, {
      key: keyMarker,
      error: 'An earlier version of Corvane may have transferred only a part of its versions.',
      at: job.updatedAt,
    });

  files.remove();
  const { processedObjects, copiedObjects, skippedObjects, deletedObjects, transferredBytes } = job;
  const counters = {
    // The failures are counted as they are written down.
    processedObjects: Math.max(0, processedObjects - job.failedObjects),
    copiedObjects,
    skippedObjects,
    deletedObjects,
    failedObjects: 0,
    transferredBytes,
  };
  files.create({ counters, lastKey: checkpoint.lastKey ?? keyMarker });
  if (keys) {
    const done = new Set([...(checkpoint.completedExplicitKeys ?? []), ...failed.keys()]);
    const waiting = keys.filter((key) => !done.has(key));
    files.choose(chosenItems(job, waiting, reviewedDestination));
  }
  for (const step of uploads) files.note(step);
  for (const item of chosenItems(job, [...failed.keys()], reviewedDestination)) {
    const steps = uploads.filter(({ k }) => k === item.key);
    files.fail({ ...failed.get(item.key)!, ...item, steps });
  }
  return {
    ...job,
    ...files.counters,
    options,
    // Only its end counts for the names of copies.
    ...(keepBothSuffix && { firstJobId: keepBothSuffix }),
    totalObjects: keys?.length,
    hasUnfinishedUploads: uploads.length > 0 || undefined,
  };
}

/** Without the original's ETag nobody goes on with the upload: its copy would not be known for the job's own. */
function stepOf(former: FormerUpload): TransferStep {
  const { sourceKey, versionId, destinationKey, uploadId, partSize, strategy } = former;
  const upload = { id: uploadId, key: destinationKey, eTag: '', partSize, route: strategy };
  return { k: sourceKey, v: versionId, s: 'upload', upload };
}
