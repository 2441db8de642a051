/*
 * Shows a profile's conflicts as a notice with at most ten rows, together with the bulk actions
 * and the dialogs that the rows open. The ticks are kept here as paths, shared by the rows and the
 * bulk bar, and matched against the shown conflicts at each drawing. A row hands up its finished
 * comparison or its listed versions, and the matching dialog is drawn beside the notice.
 */
import type { ConflictCount, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import { ConflictComparison } from './ConflictComparison.tsx';
import { ConflictRow } from './ConflictRow.tsx';
import type { ShownConflict } from './compareConflict.ts';
import { MirroredDeletions } from './MirroredDeletions.tsx';
import { SelectedConflicts } from './SelectedConflicts.tsx';
import { useVersionRecovery } from './useVersionRecovery.tsx';

/**
 * Limits the rows and, with them, what a bulk choice can reach. Mirrored deletions are not bound
 * by it.
 */
const mostShown = 10;

interface Props {
  profile: FolderSyncProfile;
  /** The newest. */
  conflicts: readonly SyncConflict[];
  /** How many conflicts there are. */
  count: Pick<ConflictCount, 'total' | 'remotelyDeleted'>;
  /** Nothing can be changed now. */
  isOff: boolean;
}

/** Files that changed here and in S3: the user decides about each, or about some of those that he sees. */
export function SyncConflicts({ profile, conflicts, count, isOff }: Props) {
  // Holds paths instead of conflict objects, so a tick outlasts a reload that brings new objects
  // for the same files. A path may stay here after its conflict has gone; it has no effect until a
  // conflict with that path is shown again.
  const [selectedPaths, setSelectedPaths] = useState<ReadonlySet<string>>(new Set());
  // The dialogs stay open when the conflict is over meanwhile, and are still drawn while they fade.
  const [compared, setCompared] = useState<{ shown: ShownConflict; isOpen: boolean }>();
  // Supplies `showVersions` for the rows and the dialog that is drawn at the end.
  const versions = useVersionRecovery(profile);
  // Takes the first ten in the order given. `count.total`, not the length of this list, tells how
  // many there are: with 19 in all, the text reads "Showing 10 of 19".
  const shown = conflicts.slice(0, mostShown);
  // Adds or removes several paths at once, for one row as well as for "Select all". It works from
  // the latest known set, so that changes made in quick succession do not overwrite each other.
  const select = (changed: readonly SyncConflict[], isSelected: boolean) =>
    setSelectedPaths((known) => {
      const paths = new Set(changed.map(({ relPath }) => relPath));
      // Both calls return a new set, which React needs to notice the change. From {a, b},
      // selecting [b, c] gives {a, b, c}, and deselecting them gives {a}.
      return isSelected ? known.union(paths) : known.difference(paths);
    });
  // The dialogs are siblings of the notice, because the notice goes away with the last conflict
  // and would take them along.
  return (
    <>
      {shown.length > 0 && (
        <InlineNotice
          variant="warning"
          title="Resolve conflicts"
          // Without this role, the notice would be read out whole whenever anything in it changes.
          role="group"
          aria-label={`Conflicts of ${visibleName(profile.name)}`}
        >
          <div className="mt-0.5 grid grid-cols-1 gap-2 text-ink">
            <p className="text-xs">
              Nothing was overwritten. <b className="font-medium">Keep S3</b> puts the file from S3 in place
              of yours, <b className="font-medium">Keep local</b> sends yours to S3, and{' '}
              <b className="font-medium">Keep both</b> gives yours another name beside the one from S3.
            </p>
            <MirroredDeletions
              profile={profile}
              conflicts={conflicts}
              count={count.remotelyDeleted}
              isOff={isOff}
            />
            <div className="rounded-md border border-line bg-surface">
              {conflicts.length > 1 && (
                <SelectedConflicts
                  shown={shown}
                  // What has moved out of sight is not decided unseen.
                  selected={shown.filter(({ relPath }) => selectedPaths.has(relPath))}
                  isOff={isOff}
                  onSelect={select}
                />
              )}
              <ul className="divide-y divide-line">
                {shown.map((conflict) => (
                  <ConflictRow
                    key={conflict.relPath}
                    conflict={conflict}
                    profile={profile}
                    isOff={isOff}
                    {...(conflicts.length > 1 && {
                      selection: {
                        isSelected: selectedPaths.has(conflict.relPath),
                        // Rows get a checkbox under the same condition as the bulk bar, more than
                        // one conflict; a single one is decided in its row.
                        onSelect: (isSelected) => select([conflict], isSelected),
                      },
                    })}
                    onCompared={(shown) => setCompared({ shown, isOpen: true })}
                    onListed={versions.showVersions}
                  />
                ))}
              </ul>
            </div>
            {count.total > mostShown && (
              <p className="text-muted text-xs">
                Showing {mostShown} of {formatCount(count.total)} conflicts.
              </p>
            )}
          </div>
        </InlineNotice>
      )}
      {compared && (
        <ConflictComparison
          shown={compared.shown}
          profile={profile}
          open={compared.isOpen}
          onClose={() => setCompared({ ...compared, isOpen: false })}
        />
      )}
      {versions.dialog}
    </>
  );
}
