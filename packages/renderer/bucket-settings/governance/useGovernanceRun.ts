/*
 * Runs a change over the inspected objects and sorts its end into one of four: complete success,
 * partial or full failure with a list, refusal as a whole, or a declined review. Objects that the
 * inspection had to leave out count as failed from the start. tellEnd reports each end but the
 * declined one, while refusal and outcome hold what the dialog itself can show. onSuccess is
 * called only when nothing failed and nothing was left out.
 */
import type { BulkOutcome } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { GovernancePreview } from '@corvane/bridge/bucket-settings/governance.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { useBackgroundEnd } from '../bulk/useBackgroundEnd.ts';
import type { GovernanceChange } from './governanceForm.ts';
import { useApplyGovernance } from './useApplyGovernance.ts';

type RunOutcome = Omit<BulkOutcome, 'success'>;

/** Changes the inspected objects, and has what has become of that when some were left out or have failed. */
export function useGovernanceRun(dialog: Parameters<typeof useBackgroundEnd>[1], onSuccess: () => void) {
  const { bucketName, items } = dialog;
  const { done, apply: send } = useApplyGovernance();
  const { kept, tellEnd } = useBackgroundEnd<RunOutcome>('selection-governance', dialog);
  /** Why the run was refused as a whole. */
  const [refusal, setRefusal] = useState('');
  // Starts with the outcome kept from an earlier run, if there is one, so that its failures can
  // still be shown.
  const [outcome, setOutcome] = useState(kept);
  const clearRefusal = () => setRefusal('');
  const { run: apply, isPending } = useSingleFlight(
    async (change: GovernanceChange, { objects, failed: leftOut }: GovernancePreview) => {
      // Otherwise the reason of the last attempt would stand beside the new one while it runs.
      clearRefusal();
      // Ties each change to the object as it was inspected: one that was overwritten since has
      // another ETag.
      const targets = objects.map(({ key, versionId, eTag }) => ({ key, versionId, expectedETag: eTag }));
      try {
        const answer = await send({ bucketName, targets, change });
        // With 10 objects selected, 2 left out, 7 changed and 1 failed, this has 3 entries, and
        // the message says 7 succeeded and 3 failed.
        const failed = [...leftOut, ...answer.failed];
        const succeeded = `${formatCount(answer.successCount)} succeeded`;
        if (!failed.length) {
          tellEnd({ variant: 'success', title: 'Bulk governance complete', message: `${succeeded}.` });
          return onSuccess();
        }
        const ended = { successCount: answer.successCount, failed };
        setOutcome(ended);
        // The failures have only keys in common with the listed items, so the items to hand over
        // are found by key.
        const failedKeys = new Set(failed.map(({ key }) => key));
        const toast = {
          variant: 'error',
          title: answer.successCount ? 'Bulk governance partially completed' : failureTitle,
          message: `${succeeded}; ${formatCount(failed.length)} failed.`,
        } as const;
        // The outcome goes along with the failed items, so that it is not lost with this
        // component's state.
        tellEnd(
          toast,
          items.filter(({ key }) => failedKeys.has(key)),
          ended,
        );
      } catch (error) {
        // Declining is the user's own decision, so it is neither shown as a refusal nor reported.
        if (error instanceof ReviewDeclined) return;
        const message = messageOf(error, 'The server gave no reason.');
        setRefusal(message);
        // The user may be somewhere else by now.
        tellEnd({ variant: 'error', title: failureTitle, message });
      }
    },
  );
  const clearOutcome = () => setOutcome(undefined);
  return { apply, isPending, done, refusal, clearRefusal, outcome, clearOutcome };
}

/**
 * Declared after its use above, which works because the hook reads it only when a run ends, long
 * after the module has loaded.
 */
export const failureTitle = 'Bulk governance failed';
