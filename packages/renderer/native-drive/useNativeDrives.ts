/*
 * Reads the drives of this computer and runs the actions on them for the dialog and its cards.
 * Adding, switching, refreshing and removing go through `run`, which sets the busy flag, clears
 * the old error and passes a failure on to the dialog or to the drive's card. Outcomes land in
 * `success`, `feedback` or `removal`, but the list of drives comes from the status alone, which is
 * read every five seconds while the dialog is open.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import type { NativeDriveStatus, NewDrive } from '@corvane/bridge/native-drive/requests.ts';
import { useState } from 'react';
import { explainFailure } from '../failures/index.ts';
import { dataOf, ReviewDeclined, useChange, useRead } from '../requests/index.ts';
import { type DriveTarget, reviewOfChanges, reviewOfNewDrive } from './driveReview.ts';
import { nativeFileManagerName } from './fileManager.ts';

/** What the last action with a drive has come to, on its card. */
interface DriveFeedback {
  tone: 'success' | 'info' | 'danger';
  text: string;
}

/** A drive that the user wants to remove. */
interface PendingRemoval {
  driveId: string;
  /** The files that were changed here and are not on S3; not known before it was tried. */
  unsynced?: string[];
}

const key = ['nativeDrives'];
/**
 * The reply's own text wins; the code matters only where there is none.
 */
const otherwise = (reply: { error?: string; code?: string | undefined }) =>
  reply.error ||
  (reply.code === 'NOT_SUPPORTED' ? 'Not available on this computer.' : 'Something went wrong.');
/**
 * Names the status as what a change affects. Revealing a drive and opening the settings change no
 * drive, so they go without it.
 */
const touches = () => [key];

/** The drives in Finder or Explorer, and what can be done with them: one thing at a time. */
export function useNativeDrives(isOpen: boolean) {
  const reading = useRead({
    key,
    request: () => api.nativeDriveStatus(),
    reason: otherwise,
    isGlobal: true,
    enabled: isOpen,
    refetchInterval: 5000,
  });
  const status: NativeDriveStatus | undefined = dataOf(reading);
  // Once there is a status its label counts, even a null one. With `??` the browser's platform
  // would bring a name back on a system that has no such drives.
  const fileManager = status ? status.label : nativeFileManagerName();
  const app = fileManager ?? 'Finder or Explorer';

  // Set by `run` alone. The controls have to disable themselves by it, since `run` starts whatever
  // it is given.
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [success, setSuccess] = useState('');
  const [feedback, setFeedback] = useState<Record<string, DriveFeedback>>({});
  const [removal, setRemoval] = useState<PendingRemoval>();
  // Builds on the latest state, so that reports on other drives are kept.
  const tell = (driveId: string, tone: DriveFeedback['tone'], text: string) =>
    setFeedback((before) => ({ ...before, [driveId]: { tone, text } }));

  const addDrive = useChange({
    request: (wanted: NewDrive) => api.nativeDriveAdd(wanted),
    reason: otherwise,
    touches,
    // Only an explicit false is reviewed as allowing changes; a missing `readOnly` counts as
    // read-only.
    review: (wanted) => reviewOfNewDrive(wanted, { app, allowsChanges: wanted.readOnly === false }),
    name: 'Add',
  });
  // Reviewed because this direction lets the drive change S3. The way back, `forbidChanges`, has
  // no review.
  const allowChanges = useChange({
    request: ({ id }: DriveSummary) => api.nativeDriveSetReadOnly({ driveId: id, readOnly: false }),
    reason: otherwise,
    touches,
    review: reviewOfChanges,
    name: 'Allow changes',
  });
  const forbidChanges = useChange({
    request: ({ id }: DriveSummary) => api.nativeDriveSetReadOnly({ driveId: id, readOnly: true }),
    reason: otherwise,
    touches,
  });
  const refreshDrive = useChange({
    request: (driveId: string) => api.nativeDriveRefresh({ driveId }),
    reason: otherwise,
    touches,
  });
  const revealDrive = useChange({
    request: (driveId: string) => api.nativeDriveReveal({ driveId }),
    reason: otherwise,
  });
  const openSettings = useChange({ request: () => api.nativeDriveOpenApprovalSettings(), reason: otherwise });
  const removeDrive = useChange({
    request: (input: { driveId: string; force: boolean }) => api.nativeDriveRemove(input),
    reason: otherwise,
    touches,
  });

  /** `fail` hears why it failed; that the user has declined the review is no failure. */
  const run = async (action: () => Promise<unknown>, fail: (reason: string) => void): Promise<boolean> => {
    setBusy(true);
    setError('');
    try {
      await action();
      return true;
    } catch (failure) {
      // A declined review shows no message, but the answer is still false, so that a caller can
      // tell that nothing was done.
      if (!(failure instanceof ReviewDeclined)) fail(explainFailure(failure));
      return false;
    } finally {
      setBusy(false);
    }
  };
  // Makes the `fail` that `run` expects out of a drive's id.
  const onCard = (driveId: string) => (reason: string) => tell(driveId, 'danger', reason);

  return {
    reading,
    status,
    fileManager,
    app,
    isBusy,
    error,
    success,
    feedback,
    removal,

    /** Answers whether it is there now. */
    add: ({ bucket, prefix = '', region }: DriveTarget, displayName: string, allowsChanges: boolean) =>
      run(async () => {
        // `run` clears only the error, so an earlier success would otherwise stand beside the
        // outcome of this attempt.
        setSuccess('');
        // “ Holidays ” is sent as “Holidays”, and a name of nothing but blanks as no name.
        const name = displayName.trim() || undefined;
        await addDrive({ bucket, prefix, region, displayName: name, readOnly: !allowsChanges });
      }, setError),

    switchMode: (drive: DriveSummary) =>
      run(async () => {
        // `drive` is still the one from before the change: read-only here means that changes are
        // being allowed, and the text below relies on the same old value.
        await (drive.readOnly ? allowChanges : forbidChanges)(drive);
        const text = drive.readOnly
          ? `Changes in ${app} now update S3.`
          : 'Read-only: nothing on S3 can change from here.';
        tell(drive.id, 'success', text);
      }, onCard(drive.id)),

    refresh: ({ id }: DriveSummary) =>
      run(async () => {
        const { changed } = await refreshDrive(id);
        if (changed === 0) tell(id, 'success', 'Up to date.');
        else tell(id, 'info', `${changed} ${changed === 1 ? 'change' : 'changes'} found on S3.`);
      }, onCard(id)),

    // Outside `run`, so it doesn't disable the controls, and only a failure is reported.
    reveal: ({ id }: DriveSummary) =>
      revealDrive(id).catch((failure) => tell(id, 'danger', explainFailure(failure))),

    openApprovalSettings: () => openSettings().catch((failure) => setError(explainFailure(failure))),

    // Without a drive it withdraws the question. Asking again also forgets the unsynced files of
    // an earlier attempt.
    askToRemove: (drive?: DriveSummary) => setRemoval(drive && { driveId: drive.id }),

    remove: ({ id, displayName }: DriveSummary, force: boolean) =>
      run(async () => {
        setSuccess('');
        const outcome = await removeDrive({ driveId: id, force });
        // Not a failure: the drive is still there because of files that are not on S3, and they
        // are kept for the card, from which the user can go on with `force`. `run` answers true in
        // this case too.
        if (!outcome.removed) {
          setRemoval({ driveId: id, unsynced: outcome.unsynced });
          return;
        }
        setRemoval(undefined);
        const { preservedAt } = outcome;
        // Told in the dialog rather than on the card, which goes when the drive leaves the list.
        setSuccess(
          preservedAt
            ? `“${displayName}” was removed. Changes that weren't uploaded were kept in ${preservedAt}.`
            : `“${displayName}” was removed from ${app}. Nothing on S3 was changed.`,
        );
      }, onCard(id)),
  };
}

export type NativeDrives = ReturnType<typeof useNativeDrives>;
