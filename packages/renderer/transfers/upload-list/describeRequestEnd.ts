import type { UploadResult, UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { isCanceledByUser, statusOfResult } from './uploadRow.ts';

/** What could not be uploaded. A file that the user has cancelled, paused or kept as it was has not failed. */
export function failuresIn({ results }: UploadSessionOutcome): UploadResult[] {
  return results.filter((result) => statusOfResult(result) === 'error' && !isCanceledByUser(result));
}

/**
 * The notice that all that was chosen together has ended; none when the user has ended it himself, or when all went well
 * and others still run.
 */
export function describeRequestEnd(
  outcome: UploadSessionOutcome,
  doOthersRun: boolean,
): ToastRequest | undefined {
  const { results } = outcome;
  const failures = failuresIn(outcome);
  const uploaded = results.filter((result) => statusOfResult(result) === 'completed').length;
  const kept = results.filter((result) => statusOfResult(result) === 'skipped').length;

  if (uploaded === 0 && failures.length > 0)
    return { variant: 'error', title: 'Upload Failed', message: describeFailures(failures) };
  if (failures.length > 0)
    return {
      title: 'Upload Complete',
      message: 'Some files failed. Check the upload list for details.',
    };
  if (uploaded + kept < results.length)
    return uploaded > 0
      ? { title: 'Upload Complete', message: 'Some files are paused or were cancelled.' }
      : undefined;
  if (uploaded > 0 && doOthersRun) return undefined;
  if (kept > 0)
    return uploaded > 0
      ? { variant: 'success', title: 'All Done', message: 'Files that were there already were not replaced.' }
      : { title: 'Nothing uploaded', message: 'All files were there already, and were not replaced.' };
  return uploaded > 0 ? { variant: 'success', title: 'All Done', message: 'All files uploaded.' } : undefined;
}

function describeFailures([first, ...others]: UploadResult[]): string {
  if (others.length > 0) return 'All uploads failed. Check the upload list for details and retry.';
  const reason = first?.error || "Couldn't upload the file";
  // What the server of a web address says comes with its own advice.
  if (/^HTTP \d/.test(reason)) return reason;
  return `${reason.replace(/\.$/, '')}. Check the source and retry from the upload list.`;
}
