/*
 * Carries out what the user asks of rows in the upload list: it calls the main process and then
 * writes the outcome to the shared `uploadRows`. Pausing and retrying act at once, while
 * cancelling and going to another folder first raise a question whose `confirm` does the work. The
 * answers to pausing, cancelling and retrying pass through `refusalOf`, so the actions deal with
 * one shape of failure. Rows are looked up by id when an action runs, since they change and may
 * leave the list.
 */
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import { endOfUpload } from '@corvane/bridge/transfers/uploadEnd.ts';
import { LINK_NEEDED, type UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';
import { askForLink } from '../url-upload/linkRequest.ts';
import { describeCounts } from './describeCounts.ts';
import { type UploadQuestion, UploadQuestionDialog } from './UploadQuestionDialog.tsx';
import { openUploadList, uploadListStore, uploadRows } from './uploadListStore.ts';
import type { ShownFolder } from './useNewObjects.ts';

/** Shows a folder of a bucket, on the connection of that profile. Answers whether it does; if not, the user knows why. */
export type NavigateToUpload = (
  bucketName: string,
  profileName: string,
  region: string,
  prefix: string,
) => Promise<boolean>;

/** What can be done with the uploads. Each takes a row's id, and keeps its identity. */
export interface UploadActions {
  /** Begins again, or goes on after a pause. */
  retry: (id: number) => void;
  pause: (id: number) => void;
  cancel: (id: number) => void;
  cancelAll: () => void;
  /** Sends again all that was cancelled. */
  retryCanceled: () => void;
  /** Goes to the folder that the file is uploaded to. */
  show: (id: number) => void;
}

/** The actions of the upload list, and the questions that they ask. The list draws these once. */
export function useUploadActions(
  shown: ShownFolder,
  onNavigateToUpload: NavigateToUpload,
): { actions: UploadActions; question: ReactNode } {
  const { push } = useToast();
  // Closing changes `state` alone. The question stays set, so the dialog keeps its texts while it
  // is closed.
  const [question, setQuestion] = useState<UploadQuestion>();
  const [state, setState] = useState<'closed' | 'open' | 'pending'>('closed');
  // The actions are made once and would otherwise see the props of the first render for good.
  const latest = useRef({ shown, onNavigateToUpload });
  useLayoutEffect(() => {
    latest.current = { shown, onNavigateToUpload };
  });

  // The initializer runs once, which keeps the identity of the actions. Whatever it captures comes
  // from the first render, so values that change must be read through `latest` or `uploadRows`.
  const [actions] = useState((): UploadActions => {
    const ask = (next: UploadQuestion) => {
      setQuestion(next);
      setState('open');
    };
    const fail = (title: string, { message }: Refusal) => push({ variant: 'error', title, message });

    const cancelNow = async (id: number) => {
      // Read before the call, so that the name is still there for the message if the row is
      // cleared meanwhile.
      const { bucketName, s3Key, owner, fileName } = uploadRows.row(id) ?? {};
      if (!bucketName || !s3Key || !owner) return;
      const refusal = await refusalOf(
        api.cancelUpload({ s3Key, bucketName, owner }),
        "Couldn't cancel the upload",
      );
      if (refusal) return fail('Cancel Failed', refusal);
      // False when the upload has completed or failed during the call; then nothing is announced.
      // A row that news has already marked as cancelled still answers true.
      if (uploadRows.stop(id, 'canceled', 'Cancelled by user'))
        push({ title: 'Upload Cancelled', message: `${fileName} will not finish uploading.` });
    };
    const cancelAllNow = async () => {
      const refusal = await refusalOf(api.cancelAllUploads(), "Couldn't cancel some uploads");
      if (refusal) return fail('Cancel Failed', refusal);
      uploadRows.stopAll('Cancelled by user');
      // Read after `stopAll`, and from the live counts instead of the view, which may lag behind:
      // the uploads just stopped are thus counted as cancelled.
      const { counts } = uploadRows;
      const ends = describeCounts(counts);
      push({ title: 'Cancelled', message: `All uploads stopped${ends && `: ${ends}`}.` });
    };

    /** As one request: the main process sends so many in turn, also after a restart. */
    const retryTogether = async (ids: readonly number[]) => {
      // The ids must not be empty, must still have rows, and must share one bucket and owner, as
      // the first row speaks for all.
      const rows = ids.map((id) => uploadRows.row(id)!);
      const { bucketName = '', owner } = rows[0]!;
      const items = rows.map(({ s3Key, filePath = '' }) => ({ name: s3Key, path: filePath }));
      // Comes before the request, so that its files are not counted twice: with 3 rows sent again
      // and 3 files reported as waiting, `active` is 3 + max(0, 3 - 3) = 3.
      uploadRows.restartTogether(ids);
      const refusal = await refusalOf(
        api.startFileUploads({ bucketName, s3BasePrefix: '', items, owner }),
        "Couldn't retry the uploads",
      );
      if (!refusal) return;
      // Back to cancelled, so that `listCanceled` finds them for another try. Rows that have
      // completed or failed meanwhile are left alone.
      for (const id of ids) uploadRows.stop(id, 'canceled');
      fail('Retry Failed', refusal);
    };

    const retry = async (id: number) => {
      const { bucketName, s3Key, filePath, owner } = uploadRows.row(id) ?? {};
      if (!bucketName || !s3Key || !filePath || !owner) return;
      // Clears the old error and progress before the call, so that news of the new run is not
      // overwritten by the reset.
      uploadRows.restart(id);
      openUploadList();
      const answer = api.retryFileUpload({ bucketName, s3Key, filePath, owner });
      const refusal = await refusalOf(answer, "Couldn't retry the upload");
      if (!refusal) return;
      uploadRows.stop(id, 'error', refusal.message);
      // A missing link is something the user can supply, so they are asked for it instead of being
      // shown a failure message.
      if (refusal.code === LINK_NEEDED) askForLink({ bucketName, s3Key, filePath });
      else fail('Retry Failed', refusal);
    };

    return {
      retry,
      retryCanceled() {
        const fromWeb = (id: number) => isWebAddress(uploadRows.row(id)?.filePath);
        const ids = uploadRows.listCanceled();
        // Uploads from the web are retried one by one; local files go as one request for each
        // bucket and owner.
        for (const id of ids.filter(fromWeb)) void retry(id);
        const files = Object.groupBy(
          ids.filter((id) => !fromWeb(id)),
          (id) => {
            const { bucketName, owner } = uploadRows.row(id)!;
            // Group keys are strings, and an owner used as one would not tell owners apart. As
            // JSON, equal owners share a group.
            return JSON.stringify([bucketName, owner]);
          },
        );
        for (const group of Object.values(files)) void retryTogether(group!);
      },
      async pause(id) {
        const { bucketName, s3Key, owner, fileName } = uploadRows.row(id) ?? {};
        if (!bucketName || !s3Key || !owner) return;
        const refusal = await refusalOf(
          api.pauseUpload({ s3Key, bucketName, owner }),
          "Couldn't pause the upload",
        );
        if (refusal) return fail('Pause Failed', refusal);
        // A paused row does not count as finished, but one that completed during the call does,
        // and keeps its status.
        if (uploadRows.stop(id, 'paused'))
          push({ title: 'Upload paused', message: `${fileName} can be resumed from this list.` });
      },
      cancel(id) {
        const { bucketName, fileName } = uploadRows.row(id) ?? {};
        if (!bucketName) return;
        ask({
          title: 'Cancel Upload?',
          message: `This will stop uploading "${fileName}". You can restart it later from this list.`,
          stayLabel: 'Keep Uploading',
          confirmLabel: 'Cancel Upload',
          isDestructive: true,
          // Hands over the id and not the row, which may have changed while the question was open.
          confirm: () => cancelNow(id),
        });
      },
      cancelAll() {
        // `active` includes files without a row but not paused ones, which `stopAll` cancels too:
        // 5 running or pending, 10 without a row and 1 paused make 16.
        const { active, counts } = uploadRows.view.getState();
        ask({
          title: 'Cancel All Uploads?',
          message: `This will cancel ${formatCount(active + counts.paused)} active upload(s). This action cannot be undone and you'll need to restart the uploads.`,
          stayLabel: 'Keep Uploading',
          confirmLabel: 'Cancel All Uploads',
          isDestructive: true,
          confirm: cancelAllNow,
        });
      },
      show(id) {
        const { bucketName, profileName, region, s3Key = '' } = uploadRows.row(id) ?? {};
        if (!bucketName || !profileName || !region)
          return push({
            title: 'Navigation Not Available',
            message: 'Bucket information not available for this upload.',
          });
        const folder = folderOf(s3Key);
        const { shown } = latest.current;
        if (shown.bucketName === bucketName && shown.region === region && shown.path === folder)
          return push({
            title: 'Already Here',
            message: `You're already viewing s3://${bucketName}/${folder}.`,
          });
        ask({
          title: 'Switch to Upload Bucket?',
          message: `This file was uploaded to ${bucketName} in the ${profileName} profile (${region}).\n\nWould you like to switch to that bucket now?`,
          stayLabel: 'Stay Here',
          confirmLabel: 'Switch to Bucket',
          isDestructive: false,
          async confirm() {
            // Read again here, since the page may have rendered anew while the question was open.
            // If the switch fails, the list stays open.
            if (!(await latest.current.onNavigateToUpload(bucketName, profileName, region, folder))) return;
            uploadListStore.setState({ isOpen: false });
            push({
              variant: 'success',
              title: 'Switched to Upload Bucket',
              message: `Now viewing ${bucketName} in ${region}.`,
            });
          },
        });
      },
    };
  });

  // The dialog is pending until the work settles, and closes even if it throws. A question raised
  // from within `confirm` would be closed along with it.
  const confirm = async () => {
    setState('pending');
    try {
      await question?.confirm();
    } finally {
      setState('closed');
    }
  };
  return {
    actions,
    question: question && (
      <UploadQuestionDialog
        question={question}
        isOpen={state !== 'closed'}
        isPending={state === 'pending'}
        onClose={() => setState('closed')}
        onConfirm={confirm}
      />
    ),
  };
}

type Answer = { success: true } | CodedFailure | UploadResult;
interface Refusal {
  message: string;
  code?: string | undefined;
}

/** Why the main process could not do it; undefined when it has, or when the user has stopped it. */
async function refusalOf(answer: Promise<Answer>, otherwise: string): Promise<Refusal | undefined> {
  try {
    const reply = await answer;
    // A reply with a key is the result of an upload. If that was cancelled, paused or skipped, it
    // has no success but is no failure to report either.
    const isStopped = 's3Key' in reply && endOfUpload(reply) !== 'error';
    if (reply.success || isStopped) return undefined;
    // An empty error text also gives way to the general one.
    return { message: reply.error || otherwise, ...('code' in reply && { code: reply.code }) };
  } catch (error) {
    // A rejected call yields no code, so it cannot lead to the question for a link.
    return { message: messageOf(error, otherwise) };
  }
}
