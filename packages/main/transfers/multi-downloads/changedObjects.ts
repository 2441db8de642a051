import type { S3Client } from '@aws-sdk/client-s3';
import {
  type DownloadEntry,
  type MultiDownloadJob,
  mostFailures,
} from '@corvane/bridge/transfers/multiDownload.ts';
import type { MessageBoxOptions } from '@corvane/shell';
import { inLanes } from '../../async/inLanes.ts';
import { httpStatusOf } from '../../errors/awsErrors.ts';
import { findObject } from '../../s3/findObject.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { firstNames } from '../../text/firstNames.ts';
import { endsAll } from './jobFailures.ts';

/** What has become of the objects of a job since the user looked them over. */
interface ObjectChanges {
  /** New revisions, by the entries' index in the manifest; null for objects that cannot be downloaded. */
  revisions: Map<number, Pick<DownloadEntry, 'size' | 'eTag'> | null>;
  /** The keys of the changed objects. */
  changed: Set<string>;
  missing: Set<string>;
  archived: Set<string>;
}

const codesOfChange = ['SourceChanged', 'PreconditionFailed', 'NoSuchKey', 'NotFound', 'InvalidObjectState'];

/** Whether a job came upon objects that would fail again and again. */
export function hasFailedByChanges({ failures }: MultiDownloadJob): boolean {
  return failures.some(({ code = '' }) => codesOfChange.includes(code));
}

/** Compares what has failed of a job with what is there now. `pending` is all that it still needs. */
export async function findChanges(
  client: S3Client,
  { bucketName, failures }: MultiDownloadJob,
  pending: ReadonlyMap<number, DownloadEntry>,
): Promise<ObjectChanges> {
  const failed = new Set(failures.map(({ key }) => key));
  // More may have failed than the job remembers. Otherwise what it had not come to yet can be very much.
  const doubtful = pending
    .entries()
    .filter(([, { key }]) => failures.length >= mostFailures || failed.has(key));
  const revisions: ObjectChanges['revisions'] = new Map();
  const [changed, missing, archived] = [new Set<string>(), new Set<string>(), new Set<string>()];
  await inLanes(4, doubtful, async ([index, { key, size, eTag }]) => {
    const head = await findObject(client, bucketName, key).catch((error) => {
      if (httpStatusOf(error) === undefined || endsAll(error)) throw error;
      return 'refused' as const;
    });
    // The download will say why, while others go on.
    if (head === 'refused') return;
    if (!head || isObjectArchived(head)) {
      (head ? archived : missing).add(key);
      revisions.set(index, null);
    } else if (head.ContentLength !== size || (eTag && head.ETag !== eTag)) {
      changed.add(key);
      revisions.set(index, { size: head.ContentLength ?? 0, eTag: head.ETag });
    }
  });
  return { revisions, changed, missing, archived };
}

/** Asks whether to go on without what has become impossible. */
export function changesQuestion({ changed, missing, archived }: ObjectChanges): MessageBoxOptions {
  const parts: [ReadonlySet<string>, string][] = [
    [changed, 'Changed, and will be downloaded as they are now:'],
    [missing, 'No longer in the bucket, and will be left out:'],
    [archived, 'Archived, and will be left out unless you cancel and restore them first:'],
  ];
  return {
    type: 'question',
    title: 'Resume Download',
    message: 'Some objects are no longer as you reviewed them. Download the rest?',
    detail: parts
      .flatMap(([keys, what]) => (keys.size > 0 ? `${what}\n${firstNames(keys)}` : []))
      .join('\n\n'),
    buttons: ['Resume', 'Cancel'],
  };
}
