/*
 * Gathers the actions on virtual drives, their caches and offline pins behind one hook, with one
 * outcome text and one open question shared by them. Most actions go through a common runner that
 * clears both, does the work, reports a failure and then reloads the drives. Some refusals open a
 * question instead of, or besides, an error. For clearing a cache and removing a pin, the same
 * call made again while its question stands counts as the consent.
 */
import type { DriveCache, OfflinePin } from '@corvane/bridge/mounted-drive/drives.ts';
import { useState } from 'react';
import { RequestFailure } from '../answers/answerOf.ts';
import { messageOf } from '../answers/messageOf.ts';
import { useProviderCapabilities } from '../connections/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../requests/index.ts';
import { type DriveForm, detailsOf, passwordsOf, toRequest, whatWritingLoses } from './driveForm.ts';

interface Outcome {
  variant: 'success' | 'danger';
  text: string;
}

interface Passwords {
  cryptPassword: string;
  cryptSaltPassword: string;
}

/** What the user is asked about a drive or a cache before it goes on. */
type DriveQuestion =
  | { kind: 'still-uploading'; mountPath: string; count: number }
  | { kind: 'delete-unsent'; cacheId: string }
  | { kind: 'other-sign-in'; cacheId: string }
  | { kind: 'delete-edited'; pinId: string };

const filesOf = (count: number) => `${count} ${count === 1 ? 'file' : 'files'}`;

/** All that can be done with drives, one thing at a time, and how the last of it has ended. */
export function useDriveActions(
  place: { bucket: string; prefix: string },
  nativeLabel: string | undefined,
  reload: () => Promise<void>,
) {
  const { isCompatible } = useProviderCapabilities();
  const [outcome, setOutcome] = useState<Outcome>();
  const [question, setQuestion] = useState<DriveQuestion>();
  const succeed = (text: string) => setOutcome({ variant: 'success', text });
  const refuse = (text: string) => setOutcome({ variant: 'danger', text });
  const fail = (error: unknown, otherwise: string) => refuse(messageOf(error, otherwise));

  /** Does one thing, says how it ended, and shows how the drives stand then. */
  const work = useSingleFlight(async (action: () => Promise<void>, otherwise: string) => {
    // The previous result and question go before the action starts, so a question set during the
    // action is the one that remains afterwards.
    setOutcome(undefined);
    setQuestion(undefined);
    try {
      await action();
    } catch (error) {
      // A declined review is the user's own choice: no error is shown, and since nothing was
      // started there is no reload either.
      if (error instanceof ReviewDeclined) return;
      fail(error, otherwise);
    }
    // Reached after success and after a reported failure, so the screen shows the state that a
    // partly finished action left behind.
    await reload();
  });

  const start = useChange({
    request: (form: DriveForm) => api.virtualDriveStart(toRequest(form, place)),
    reason: 'Mount failed',
    name: 'Virtual drive',
    // The write permissions are listed just when the form allows writing, so the review matches
    // what the mount will need.
    review: (form) => ({
      operation: 's3-virtual-drive',
      resource: `s3://${place.bucket}/${place.prefix} → ${form.mountPath}`,
      permissions: [
        's3:ListBucket',
        's3:GetObject',
        ...(form.allowWrites ? ['s3:PutObject', 's3:DeleteObject', 's3:AbortMultipartUpload'] : []),
      ],
      // Where nothing is billed, the user is asked only because of what saving there loses.
      details: isCompatible ? whatWritingLoses : detailsOf(form),
      ...(form.allowWrites && { isOnlyQuestion: true as const }),
    }),
  });
  // These changes pass no review here, unlike mounting and pinning. Their requests carry the
  // confirmation themselves where one is sent.
  const stop = useChange({ request: api.virtualDriveStop, reason: 'Unmount failed' });
  const refresh = useChange({ request: api.virtualDriveRefresh, reason: 'Could not refresh' });
  const upload = useChange({ request: api.virtualDriveUploadPending, reason: 'Upload failed' });
  const clear = useChange({ request: api.virtualDriveClearCache, reason: 'Cache removal failed' });

  const pin = useChange({
    request: (form: DriveForm) => api.virtualDrivePin({ ...place, ...passwordsOf(form), confirm: true }),
    reason: 'Offline pin failed',
    name: 'Offline pin',
    review: () => ({
      operation: 's3-offline-pin',
      resource: `s3://${place.bucket}/${place.prefix}`,
      permissions: ['s3:ListBucket', 's3:GetObject'],
      details: [
        'Downloads a managed local mirror so the pinned prefix remains available with no network connection.',
        'Refreshes skip identical files and do not delete local files that disappeared remotely.',
        nativeLabel
          ? `Applies ${nativeLabel} when the operating system permits it.`
          : 'Records native offline status metadata.',
        'Transfer totals are open-ended and use local disk space.',
      ],
    }),
  });
  const unpin = useChange({ request: api.virtualDriveUnpin, reason: 'Could not remove offline pin' });

  return {
    outcome,
    question,
    isBusy: work.isPending,
    mount: (form: DriveForm, onMounted: () => void) =>
      work.run(async () => {
        // A declined or failed start throws, so neither the success text nor onMounted follows.
        await start(form);
        const kind = form.allowWrites ? 'Read/write' : 'Read-only';
        const crypt = form.isEncrypted ? ' through rclone crypt' : '';
        const cached = form.retainsReads ? ' with a retained cached-read layer' : '';
        succeed(`${kind} virtual drive mounted${crypt}${cached}.`);
        onMounted();
      }, 'Mount failed'),
    unmount: (mountPath: string, force = false) =>
      work.run(async () => {
        try {
          // An ordinary unmount allows 60,000 ms, one minute, for uploads to finish. A forced one
          // does not wait, and files still pending are then reported as kept on this computer.
          const waitForUploadsMs = force ? 0 : 60_000;
          const { pendingUploads } = await stop({ confirm: true, mountPath, force, waitForUploadsMs });
          succeed(
            pendingUploads > 0
              ? `Virtual drive unmounted. ${filesOf(pendingUploads)} ${pendingUploads === 1 ? 'is' : 'are'} kept on this computer and will upload when you mount it again, or with Upload now.`
              : 'Virtual drive unmounted. Every change is on S3.',
          );
        } catch (error) {
          // Pending uploads are turned into a question and not thrown on, so no error text
          // appears, yet the runner still reloads. Every other error goes on to the runner.
          if (!hasCode(error, 'UPLOADS_PENDING')) throw error;
          const { pendingUploads } = error.reply as { pendingUploads?: number };
          // The reply may lack the count, and a count of 0 would contradict the refusal, so both
          // become 1.
          setQuestion({ kind: 'still-uploading', mountPath, count: pendingUploads || 1 });
        }
      }, 'Unmount failed'),
    // Works outside the common runner: isBusy stays as it is, an open question survives, and the
    // drives are not reloaded. The refresh called inside is the change defined above, not this
    // method, because a method's name is not in scope in its own body.
    async refresh(mountPath: string) {
      setOutcome(undefined);
      try {
        await refresh({ mountPath });
        succeed('Listings refreshed: the drive shows S3 as it is now.');
      } catch (error) {
        fail(error, 'Could not refresh');
      }
    },
    upload: ({ cacheId }: DriveCache, passwords: Passwords | undefined, useCurrentSignIn: boolean) =>
      work.run(async () => {
        try {
          const reply = await upload({ cacheId, confirm: true, useCurrentSignIn, ...passwords });
          // A reply that arrives normally can still carry an error next to files that did go up.
          // The defaults let missing fields count as nothing uploaded.
          const { uploaded = 0, besides = [], error } = reply as Partial<typeof reply> & { error?: string };
          const beside =
            besides.length > 0
              ? ` ${filesOf(besides.length)} went up beside what somebody else has changed: ${besides.join(', ')}`
              : '';
          // Puts exactly one full stop before the added sentence: "Disk full" and "Disk full."
          // both become "Disk full.". Files that went up beside others are named even when the
          // rest failed.
          if (error) refuse(error.replace(/\.?$/, '.') + beside);
          else succeed(`Uploaded ${filesOf(uploaded)} to S3.${beside}`);
        } catch (error) {
          // Sets the question and still throws, so the user sees the error text together with the
          // question. The answer comes back as useCurrentSignIn in a later call.
          if (hasCode(error, 'OTHER_SIGN_IN')) setQuestion({ kind: 'other-sign-in', cacheId });
          throw error;
        }
      }, 'Upload failed'),
    clear: ({ cacheId }: DriveCache) => {
      // Unsent files are given up just when the question about this very cache is open. A question
      // about another cache doesn't count, so the first press for each one is sent without the
      // discard flag.
      const discardPendingUploads = question?.kind === 'delete-unsent' && question.cacheId === cacheId;
      return work.run(async () => {
        try {
          await clear({ cacheId, confirm: true, ...(discardPendingUploads && { discardPendingUploads }) });
          succeed('Retained virtual-drive cache removed.');
        } catch (error) {
          // The refused first attempt opens the question that a second call then answers. Throwing
          // on keeps the reason visible.
          if (hasCode(error, 'UPLOADS_PENDING')) setQuestion({ kind: 'delete-unsent', cacheId });
          throw error;
        }
      }, 'Cache removal failed');
    },
    pin: (form: DriveForm) =>
      work.run(async () => {
        await pin(form);
        succeed('Offline pin refresh started in the background.');
      }, 'Offline pin failed'),
    unpin: ({ pinId }: OfflinePin) => {
      // The same two-step consent as for caches: edited files are discarded just when the open
      // question names this pin.
      const discardEdited = question?.kind === 'delete-edited' && question.pinId === pinId;
      return work.run(async () => {
        try {
          // The pin's id is sent twice, once to name it and once as the confirmation of its
          // removal.
          await unpin({ pinId, confirmation: pinId, ...(discardEdited && { discardEdited }) });
          succeed('Offline copy removed from this device.');
        } catch (error) {
          if (hasCode(error, 'EDITED_FILES')) setQuestion({ kind: 'delete-edited', pinId });
          throw error;
        }
      }, 'Could not remove offline pin');
    },
    async openPin({ pinId }: OfflinePin) {
      const reply = await api.virtualDriveOpenPin({ pinId });
      // This request bypasses the change helpers, so its reply is checked by hand. Success leaves
      // the earlier outcome as it was, and an empty error text gives way to the general one.
      if (!reply.success) refuse(reply.error || 'Could not open offline copy');
    },
    refuse,
  };
}

export type DriveActions = ReturnType<typeof useDriveActions>;

/**
 * Besides testing the code, this narrows the type, which is what lets callers read error.reply
 * afterwards.
 */
function hasCode(error: unknown, code: string): error is RequestFailure {
  return error instanceof RequestFailure && error.code === code;
}
