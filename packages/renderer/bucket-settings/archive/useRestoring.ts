import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { shortenName, useToast } from '../../ui/index.ts';
import { useBackgroundEnd } from '../bulk/useBackgroundEnd.ts';
import type { Choice } from './restoreForm.ts';
import { type RestoreOutcome, readOutcome, tellOutcome } from './restoreOutcome.ts';
import { type RestoreOrder, useInitiateBulkRestore, useInitiateRestore } from './useRestore.ts';

/** What a run over many objects has come to, and what was asked of S3 for it. */
export interface EndedRun {
  outcome: RestoreOutcome;
  choice: Choice;
}

/** Has objects restored, and tells how that went. `onStarted` hears that the one object comes back. */
export function useRestoring(dialog: Parameters<typeof useBackgroundEnd>[1], onStarted: () => void) {
  const { push } = useToast();
  const restoreOne = useInitiateRestore();
  const { done, restoreMany } = useInitiateBulkRestore();
  // What has failed stands in the Transfers panel, too.
  const { tellEnd } = useBackgroundEnd('glacier-restore', dialog);
  const [ended, setEnded] = useState<EndedRun>();

  const { run: restore, isPending } = useSingleFlight(async (order: RestoreOrder) => {
    const { items, choice, isShorter } = order;
    const name = shortenName(items[0]!.displayName);
    try {
      if (items.length > 1) {
        const outcome = readOutcome(await restoreMany(order));
        setEnded({ outcome, choice });
        return tellEnd(tellOutcome(outcome));
      }
      const { alreadyRestored } = await restoreOne(order);
      push({
        variant: 'success',
        title: alreadyRestored ? `Restore ${isShorter ? 'shortened' : 'extended'}` : 'Restore initiated',
        message: `${name} — tier: ${choice.tier}${describeStay(choice)}.`,
      });
      onStarted();
    } catch (error) {
      if (error instanceof ReviewDeclined) return;
      // The dialog shows by now that it is.
      if (error instanceof RequestFailure && error.code === 'RestoreAlreadyInProgress')
        return push({ title: 'Restoration in progress', message: `S3 is restoring “${name}” already.` });
      tellEnd({ variant: 'error', title: 'Restore failed', message: messageOf(error, '') });
    }
  });
  return { restore, isPending, done, ended, forgetRun: () => setEnded(undefined) };
}

function describeStay({ restoreMode, days = 0 }: Choice): string {
  return restoreMode === 'intelligent-tiering'
    ? ' (Intelligent-Tiering)'
    : `, ${pluralizeCount(days, 'day')}`;
}
