import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inLanes } from '../../async/inLanes.ts';
import { withinTime } from '../../async/withinTime.ts';
import type { AccountClients } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { openSide } from '../openSide.ts';
import type { TransferItem, TransferStep } from '../transferItem.ts';
import type { TransferFiles } from './transferFiles.ts';
import type { TransferWork } from './transferWork.ts';

/** How long it may take, in milliseconds. */
const longestRemoval = 10_000;

/**
 * Removes what a job has half sent, and fails with all that was in the way. Answers a warning when no sign-in leads there any
 * more, or when nobody knows what to remove: otherwise the job could never be cancelled.
 */
export async function removeHalfUploads(
  { destination }: CrossProfileTransferJob,
  files: TransferFiles,
  accountClients: AccountClients,
  { dropUploads }: Pick<TransferWork, 'dropUploads'>,
): Promise<string | undefined> {
  const warningFor = (reason: string) =>
    `${reason} Parts of unfinished copies may still be in ${visibleName(destination.bucket)}, and cost money until they are removed.`;
  const items: TransferItem[] = [];
  try {
    files.read();
    for await (const item of files.unfinishedUploads()) items.push(item);
  } catch (error) {
    console.error('[cross-profile] What is kept of a transfer could not be read', error);
    return warningFor('What is kept of this transfer on this computer is damaged.');
  }
  if (items.length === 0) return undefined;
  const note = (step: TransferStep) => {
    try {
      files.note(step);
    } catch (error) {
      // Whoever asks S3 again hears that there is nothing left.
      if (!isDiskFull(error)) throw error;
    }
  };
  const errors: string[] = [];
  try {
    const work = { signal: AbortSignal.timeout(longestRemoval), onWaiting() {} };
    using side = await openSide(accountClients, destination, work);
    const drops = inLanes(8, items, (item) =>
      dropUploads(side, item, note).catch((error) => {
        if (hasCode(error, 'UnusableAccount')) throw error;
        errors.push(messageOf(error));
      }),
    );
    // What ends something is not ended by the signal.
    await withinTime(drops, longestRemoval, 'The storage did not answer in time.');
  } catch (error) {
    if (!hasCode(error, 'UnusableAccount')) throw error;
    return warningFor(messageOf(error));
  }
  if (errors.length > 0) throw new Error(errors.join('; '));
  return undefined;
}
