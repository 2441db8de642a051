import type { BulkOutcome } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { GovernancePreview } from '@corvane/bridge/bucket-settings/governance.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';
import type { GovernanceChange } from './governanceForm.ts';
import { useApplyGovernance } from './useApplyGovernance.ts';

/** Changes the inspected objects, and has what has become of that when some were left out or have failed. */
export function useGovernanceRun(bucketName: string, onSuccess: () => void) {
  const { push } = useToast();
  const send = useApplyGovernance();
  /** Why the run was refused as a whole. */
  const [refusal, setRefusal] = useState('');
  const [outcome, setOutcome] = useState<Omit<BulkOutcome, 'success'>>();
  const clearRefusal = () => setRefusal('');
  const { run: apply, isPending } = useSingleFlight(
    async (change: GovernanceChange, { objects, failed: leftOut }: GovernancePreview) => {
      clearRefusal();
      const targets = objects.map(({ key, versionId, eTag }) => ({ key, versionId, expectedETag: eTag }));
      try {
        const answer = await send({ bucketName, targets, change });
        const failed = [...leftOut, ...answer.failed];
        const succeeded = `${formatCount(answer.successCount)} succeeded`;
        if (!failed.length) {
          push({ variant: 'success', title: 'Bulk governance complete', message: `${succeeded}.` });
          return onSuccess();
        }
        setOutcome({ successCount: answer.successCount, failed });
        push({
          variant: 'error',
          title: answer.successCount ? 'Bulk governance partially completed' : failureTitle,
          message: `${succeeded}; ${formatCount(failed.length)} failed.`,
        });
      } catch (error) {
        if (error instanceof ReviewDeclined) return;
        const message = messageOf(error, 'The server gave no reason.');
        setRefusal(message);
        // The user may be somewhere else by now.
        push({ variant: 'error', title: failureTitle, message });
      }
    },
  );
  const clearOutcome = () => setOutcome(undefined);
  return { apply, isPending, refusal, clearRefusal, outcome, clearOutcome };
}

export const failureTitle = 'Bulk governance failed';
