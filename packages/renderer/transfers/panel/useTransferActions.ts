import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { useCallback, useState } from 'react';
import { useBillableOperation } from '../../cost/index.ts';
import { messageOf } from '../../messageOf.ts';
import { useToast } from '../../ui/index.ts';
import type { TransferAction, TransferRow } from './rows/transferRow.ts';
import { retryReview, retryTransfer, transferRequests } from './transferRequests.ts';
import { transferActionLabels } from './transferTables.ts';

/** Does what the rows' buttons say, and reads the list anew after each. */
export function useTransferActions(refresh: () => Promise<void>) {
  const { push } = useToast();
  const confirm = useBillableOperation();
  /** The row whose action runs. */
  const [busyId, setBusyId] = useState<string>();
  /** The downloads that the user has stopped here: a retry that ends by that has not failed. */
  const [stopped] = useState(() => new Set<string>());

  const onAction = useCallback(
    async (row: TransferRow, action: TransferAction) => {
      const send = async (request: (row: TransferRow) => Promise<unknown>) => {
        const message = await failureOf(() => request(row));
        if (message && !(action === 'retry' && stopped.has(row.title)))
          push({ variant: 'error', title: `${transferActionLabels[action]} failed`, message });
      };
      if (action === 'retry') stopped.delete(row.title);
      if (action === 'cancel') stopped.add(row.title);
      setBusyId(row.id);
      if (action === 'edit-retry' || action === 'resolve-conflict') push(editEnded);
      else if (action !== 'retry') await send(transferRequests[row.kind][action]!);
      // Not awaited: it answers only when the transfer has ended.
      else if (await confirm(retryReview(row))) send(retryTransfer);
      setBusyId((id) => (id === row.id ? undefined : id));
      refresh();
    },
    [push, confirm, refresh, stopped],
  );

  return { busyId, onAction };
}

const editEnded = {
  title: 'Edit session ended',
  message:
    'This edit session was stopped, so there is nothing to retry. Open the object again to keep editing.',
};

/** What the user should know of a request's end; nothing when it has done its work, or was stopped by him. */
async function failureOf(request: () => Promise<unknown>): Promise<string | undefined> {
  const unexplained = 'The transfer could not be updated.';
  try {
    const answer = Object(await request()) as Partial<UploadResult>;
    const isFailure = answer.success === false && !answer.manuallyCanceled && !answer.paused;
    return isFailure ? answer.error || unexplained : undefined;
  } catch (error) {
    return messageOf(error, unexplained);
  }
}
