import { LINK_NEEDED } from '@corvane/bridge/transfers/uploads.ts';
import { useState } from 'react';
import { answerOf, RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { askAboutConflict, editInPlaceStore, useResumeEditSession } from '../../edit-in-place/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { askForLink } from '../url-upload/linkRequest.ts';
import type { TransferAction, TransferRow } from './rows/transferRow.ts';
import { retryReview, retryTransfer, transferRequests } from './transferRequests.ts';
import { transferActionLabels } from './transferTables.ts';

/** Does what the rows' buttons say, and reads the list anew after each. The function keeps its identity. */
export function useTransferActions(refresh: () => Promise<void>) {
  const { push } = useToast();
  const retry = useChange({ request: retryTransfer, name: 'Retry', review: retryReview });
  const resumeEditing = useResumeEditSession();
  /** The row whose action runs. */
  const [busyId, setBusyId] = useState<string>();
  const holdRow = async (rowId: string, act: () => Promise<void>) => {
    setBusyId(rowId);
    await act();
    setBusyId((id) => (id === rowId ? undefined : id));
  };

  const retryOrAskForLink = async (row: TransferRow) => {
    try {
      return await retry(row);
    } catch (error) {
      if (!(error instanceof RequestFailure && error.code === LINK_NEEDED)) throw error;
      return askForLink({ bucketName: row.bucket!, s3Key: row.key!, filePath: row.localPath! });
    }
  };
  /** Only its session can save an edited object. */
  const goOnEditing = async ({ id: rowId, editSessionId }: TransferRow, action: TransferAction) => {
    const session = editInPlaceStore.getState().sessions.find(({ id }) => id === editSessionId);
    if (!session) return push(editEnded);
    if (action === 'resolve-conflict' && session.status === 'conflict') return askAboutConflict(session.id);
    await holdRow(rowId, () => resumeEditing(session.id));
    refresh();
  };
  const onAction = async (row: TransferRow, action: TransferAction) => {
    const send = async (request: (row: TransferRow) => Promise<unknown>) => {
      const { failure, warning } = await outcomeOf(() => request(row));
      if (failure)
        push({ variant: 'error', title: `${transferActionLabels[action]} failed`, message: failure });
      if (warning)
        push({
          title: 'Discarded (with note)',
          message: warning,
          duration: 10_000,
          ...(row.kind === 'rename' && row.bucket && { action: showHalfUploads(row.bucket) }),
        });
      refresh();
    };
    if (action === 'edit-retry' || action === 'resolve-conflict') return goOnEditing(row, action);
    // A retry answers only when the transfer has ended, and does not hold the row until then.
    if (action === 'retry') return send(retryOrAskForLink);
    await holdRow(row.id, () => send(transferRequests[row.kind][action]!));
  };

  return { busyId, ...useSteady({ onAction }) };
}

/** Leads to what a folder move may have left in its bucket. */
const showHalfUploads = (bucket: string) => ({
  label: 'Show unfinished uploads',
  onClick: () => sendWindowEvent('mirelo:sidebar-action', { action: 'multipart-uploads', bucket }),
});

const editEnded = {
  title: 'Edit session ended',
  message:
    'This edit session was stopped, so there is nothing to retry. Open the object again to keep editing.',
};

/** What the user should know of a request's end; nothing when it has just done its work, or was stopped by him. */
async function outcomeOf(request: () => Promise<unknown>): Promise<{ failure?: string; warning?: string }> {
  try {
    const { warning } = Object(await answerOf(request()));
    return { warning };
  } catch (error) {
    const isStopped =
      error instanceof RequestFailure && Boolean(error.reply.manuallyCanceled || error.reply.paused);
    if (!isStopped && !(error instanceof ReviewDeclined))
      return { failure: messageOf(error, 'The transfer could not be updated.') };
  }
  return {};
}
