import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { hasCode } from '../../awsErrors.ts';
import type { AccountClients } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { openSide } from './openSide.ts';
import type { TransferFiles } from './transferFiles.ts';
import type { TransferWork } from './transferWork.ts';

/** How long it may take, in milliseconds. */
const longestRemoval = 10_000;

/**
 * Removes what a job has half sent, and fails with all that was in the way. Answers a warning when no sign-in leads there any
 * more: a job that could never be cancelled would hold up every sign-out.
 */
export async function removeHalfUploads(
  { destination }: CrossProfileTransferJob,
  files: TransferFiles,
  accountClients: AccountClients,
  { dropUploads }: Pick<TransferWork, 'dropUploads'>,
): Promise<string | undefined> {
  if (!(await files.hasUploads())) return undefined;
  const errors: string[] = [];
  try {
    const work = { signal: AbortSignal.timeout(longestRemoval), onWaiting() {} };
    using side = await openSide(accountClients, destination, work);
    for await (const item of files.unfinishedUploads()) {
      await dropUploads(side, item, (step) => files.note(step)).catch((error) => {
        if (hasCode(error, 'UnusableAccount')) throw error;
        errors.push(messageOf(error));
      });
    }
  } catch (error) {
    if (!hasCode(error, 'UnusableAccount')) throw error;
    return `${messageOf(error)} Parts of unfinished copies may still be in ${visibleName(destination.bucket)}, and cost money until they are removed.`;
  }
  if (errors.length > 0) throw new Error(errors.join('; '));
  return undefined;
}
