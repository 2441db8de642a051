import { endOfUpload } from '@corvane/bridge/transfers/uploadEnd.ts';
import type { UploadResult, UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { describeCounts } from './describeCounts.ts';

/**
 * The notice that all that was chosen together has ended; none when the user has ended it himself, or when all went well
 * and others still run.
 */
export function describeRequestEnd(
  { counts, results, isStopped }: UploadSessionOutcome,
  doOthersRun: boolean,
): ToastRequest | undefined {
  const { completed, skipped, error, canceled, paused } = counts;
  if (error > 0 && completed === 0)
    return { variant: 'error', title: 'Upload Failed', message: describeFailures(counts, results) };
  if (error > 0 || (canceled + paused > 0 && completed > 0 && !isStopped))
    return {
      variant: 'warning',
      title: 'Upload Incomplete',
      message: `${describeCounts(counts)}. Send the rest from the upload list.`,
    };
  if (canceled + paused > 0 || isStopped || (completed > 0 && doOthersRun)) return undefined;
  if (skipped > 0)
    return completed > 0
      ? { variant: 'success', title: 'All Done', message: 'Files that were there already were not replaced.' }
      : { title: 'Nothing uploaded', message: 'All files were there already, and were not replaced.' };
  return completed > 0
    ? { variant: 'success', title: 'All Done', message: 'All files uploaded.' }
    : undefined;
}

function describeFailures(counts: UploadSessionOutcome['counts'], results: readonly UploadResult[]): string {
  if (counts.error > 1) {
    const isAll = counts.canceled + counts.paused + counts.skipped === 0;
    return `${isAll ? 'All uploads failed' : describeCounts(counts)}. Check the upload list for details and retry.`;
  }
  const reason =
    results.find((result) => endOfUpload(result) === 'error')?.error || "Couldn't upload the file";
  // What the server of a web address says comes with its own advice.
  if (/^HTTP \d/.test(reason)) return reason;
  return `${reason.replace(/\.$/, '')}. Check the source and retry from the upload list.`;
}
