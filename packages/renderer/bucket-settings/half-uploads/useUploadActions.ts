/*
 * Carries out one agreed action on a bucket's unfinished uploads and reports it in a toast. The
 * action goes through `useSingleFlight` to `perform`, which picks the request by `kind` and
 * returns the toast for a good or partly good end. Whatever `perform` throws is caught around it
 * and worded as an error toast instead. `done` comes from `useCountedRun`, whose `follow` also
 * supplies the run id for aborting several.
 */
import type { AbortedMany, UploadTarget } from '@corvane/bridge/cost/multipartWaste.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { explainFailure } from '../../failures/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { useCountedRun } from '../bulk/useCountedRun.ts';
import { useAbortUpload, useAbortUploads, useApplyAutoAbort } from './useParkedUploads.ts';

/** What the user is asked about before it is done. */
export type UploadAction =
  | { kind: 'one'; target: UploadTarget }
  | { kind: 'selected'; targets: UploadTarget[] }
  | { kind: 'olderThan'; targets: UploadTarget[]; days: number }
  | { kind: 'rule'; days: number };

/** Does what the user has agreed to, and tells how that ended. */
export function useUploadActions(bucketName: string) {
  const { push } = useToast();
  const { done, follow } = useCountedRun();
  const abortOne = useAbortUpload();
  const abortMany = useAbortUploads();
  const applyRule = useApplyAutoAbort();

  const perform = async (action: UploadAction): Promise<ToastRequest> => {
    if (action.kind === 'one') {
      await abortOne({ bucketName, ...action.target });
      return { variant: 'success', title: 'Aborted', message: visibleName(action.target.key) };
    }
    if (action.kind === 'rule') {
      // The toast names the days from the reply, not those that were asked for.
      const { mergedExisting, days } = await applyRule({ bucketName, days: action.days });
      return {
        variant: 'success',
        title: mergedExisting ? 'Lifecycle rule updated' : 'Lifecycle rule installed',
        message: `Incomplete uploads will auto-abort after ${pluralizeCount(days, 'day')}. AWS only deletes uploads that were initiated before that age — current uploads stay until they age in.`,
      };
    }
    // Both 'selected' and 'olderThan' end up here and send the same request. The days of the
    // latter only reach the title, as in "Aborted 3 uploads older than 7d".
    const { targets } = action;
    const { outcome } = await follow((runId) => abortMany({ bucketName, targets, runId }));
    return describeAborted(outcome, action.kind === 'olderThan' ? ` older than ${action.days}d` : '');
  };
  const { run, isPending } = useSingleFlight(async (action: UploadAction) => {
    try {
      push(await perform(action));
    } catch (error) {
      push({ variant: 'error', ...describeFailure(action, explainFailure(error)) });
    }
  });
  return { run, isPending, done };
}

function describeFailure({ kind }: UploadAction, message: string): ToastRequest {
  if (kind !== 'rule') return { title: 'Abort failed', message };
  // Recognized by its wording alone, so a change to that message makes the title fall back to the
  // general one.
  const isBlocked = message.includes('already exists with unrelated settings');
  return {
    title: isBlocked ? 'Existing rule blocks this change' : 'Could not apply lifecycle rule',
    message,
  };
}

function describeAborted(outcome: AbortedMany, which: string): ToastRequest {
  const { successCount, failedCount, skippedOwnedCount, results } = outcome;
  if (successCount > 0) {
    // A count of 0 is falsy and drops out. With 3 aborted, 1 failed and 0 skipped, the toast is an
    // 'info' that says "1 could not be aborted."
    const rest = [
      failedCount && `${formatCount(failedCount)} could not be aborted`,
      skippedOwnedCount && `${formatCount(skippedOwnedCount)} skipped (in progress)`,
    ].filter(Boolean);
    return {
      variant: rest.length ? 'info' : 'success',
      title: `Aborted ${pluralizeCount(successCount, 'upload')}${which}`,
      message: rest.length ? `${rest.join('; ')}.` : 'All aborted.',
    };
  }
  // Errors of skipped targets are passed over, so the reason shown belongs to an abort that was
  // really tried.
  const reason = results.find(({ error, skippedOwned }) => error && !skippedOwned)?.error;
  return failedCount > 0
    ? { variant: 'error', title: 'Nothing aborted', message: reason ?? 'All abort attempts failed.' }
    : {
        variant: 'error',
        title: 'All targets skipped',
        message: `${formatCount(skippedOwnedCount)} were in-progress Corvane uploads and were not touched.`,
      };
}
