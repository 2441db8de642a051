import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useState } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { Alert, Button, ConfirmDialog } from '../../ui/index.ts';
import { FileNames } from '../FileNames.tsx';
import { useSyncChange } from '../useSyncChange.ts';
import { goneFrom } from './conflictSides.ts';
import { resolveTogether } from './resolveTogether.ts';

const mostNamed = 100;

interface Props {
  profile: FolderSyncProfile;
  conflicts: readonly SyncConflict[];
  /** Nothing can be deleted now. */
  isOff: boolean;
}

/** Deletes here what was deleted from S3, all at once, for a profile that mirrors deletions. */
export function MirroredDeletions({ profile, conflicts, isOff }: Props) {
  const [isOpen, setOpen] = useState(false);
  const { run, isPending, problem } = useSyncChange();
  const deleted = conflicts.filter((conflict) => goneFrom(conflict) === 'remote');
  const mirror = () =>
    run(async () => {
      const reply = await resolveTogether(deleted, 'remote', 'deleted');
      setOpen(false);
      return reply;
    }, 'Not all local copies were deleted');
  return (
    <>
      {profile.remoteDeletePolicy === 'mirror' && deleted.length > 0 && (
        <Button
          variant="destructive"
          size="sm"
          className="justify-self-start"
          disabled={isOff}
          onClick={() => setOpen(true)}
        >
          Review mirrored deletions
        </Button>
      )}
      <ConfirmDialog
        open={isOpen}
        onOpenChange={setOpen}
        title="Mirror remote deletions locally?"
        description={`This deletes ${formatCount(deleted.length)} cached local file(s) that are no longer present in S3. Files outside this profile and uncached files are not touched.`}
        confirmLabel="Delete local copies"
        pendingLabel="Deleting…"
        isPending={isPending}
        onConfirm={mirror}
      >
        <FileNames
          label="Local copies to be deleted"
          files={deleted.slice(0, mostNamed).map(({ relPath }) => ({ name: relPath }))}
          total={deleted.length}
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
