/*
 * Offers a single button for removing the local copies of files that are gone from S3. Pressing it
 * notes the time and opens a confirmation; confirming fetches the profile's conflicts afresh,
 * keeps those that are gone from S3 and were found by that time, and resolves them together. The
 * conflicts passed in just supply the names to list, since they may be fewer than `count`.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Alert, Button, ConfirmDialog } from '../../ui/index.ts';
import { FileNames } from '../FileNames.tsx';
import { refusable } from '../refusable.ts';
import { useSyncChange } from '../useSyncChange.ts';
import { goneFrom } from './conflictSides.ts';
import { resolveTogether } from './resolveTogether.ts';

interface Props {
  profile: FolderSyncProfile;
  /** The newest. */
  conflicts: readonly SyncConflict[];
  /** How many files were deleted from S3. */
  count: number;
  /** Nothing can be deleted now. */
  isOff: boolean;
}

/** Deletes here what was deleted from S3, all at once, for a profile that mirrors deletions. */
export function MirroredDeletions({ profile, conflicts, count, isOff }: Props) {
  const [isOpen, setOpen] = useState(false);
  // When the confirmation was last opened, in milliseconds, to be compared with `detectedAt`. A
  // deletion noticed at 11:31 is left alone if the dialog was opened at 11:30.
  const [seenAt, setSeenAt] = useState(0);
  const { run, isPending, problem } = useSyncChange();
  const isDeleted = (conflict: SyncConflict) => goneFrom(conflict) === 'remote';
  const mirror = () =>
    run(async () => {
      // Asks for the whole list, because `conflicts` holds just the newest and would leave older
      // deletions undone.
      const all = await answerOf(refusable(api.folderSyncGetConflicts(profile.id)));
      // What was found since is not decided unseen.
      const deleted = all.conflicts.filter((one) => isDeleted(one) && one.detectedAt <= seenAt);
      // Keeping the `remote` side, where the file is gone, is what deletes the local copy.
      const reply = await resolveTogether(deleted, 'remote', 'deleted');
      // Comes after the wait, so a failure that throws leaves the dialog open with room for the
      // problem.
      setOpen(false);
      return reply;
    }, 'Not all local copies were deleted');
  return (
    <>
      {profile.remoteDeletePolicy === 'mirror' && count > 0 && (
        <Button
          variant="destructive"
          size="sm"
          className="justify-self-start"
          disabled={isOff}
          onClick={() => {
            setSeenAt(Date.now());
            setOpen(true);
          }}
        >
          Review mirrored deletions
        </Button>
      )}
      <ConfirmDialog
        open={isOpen}
        onOpenChange={setOpen}
        title="Mirror remote deletions locally?"
        description={`This deletes ${formatCount(count)} cached local file(s) that are no longer present in S3. Files outside this profile and uncached files are not touched.`}
        confirmLabel="Delete local copies"
        pendingLabel="Deleting…"
        isPending={isPending}
        onConfirm={mirror}
      >
        <FileNames
          label="Local copies to be deleted"
          files={conflicts.filter(isDeleted).map(({ relPath }) => ({ name: relPath }))}
          total={count}
        />
        {problem && (
          <Alert variant="destructive" title={problem.title} className="whitespace-pre-line">
            {problem.message}
          </Alert>
        )}
      </ConfirmDialog>
    </>
  );
}
