/*
 * Shows one conflict as a row and carries out what the user picks: compare the sides, list the
 * versions, or settle it with one of the choices that `choicesFor` offers. All three go through
 * the same `useSyncChange`, so one action runs at a time and its problem appears in the row.
 * Results of comparing and listing are handed to the parent, which is told through callbacks.
 */
import type { ConflictChoice, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { Alert, Button, type ButtonProps, Checkbox, ItemName } from '../../ui/index.ts';
import { useSyncChange } from '../useSyncChange.ts';
import { askBeforeDeleting } from './askBeforeDeleting.ts';
import { choicesFor } from './choicesFor.ts';
import { compareConflict, type ShownConflict } from './compareConflict.ts';
import { describeConflict } from './conflictSides.ts';
import { listVersions } from './listVersions.ts';
import type { ListedVersions } from './VersionRecovery.tsx';

interface Props {
  conflict: SyncConflict;
  profile: FolderSyncProfile;
  /** Nothing can be decided now. */
  isOff: boolean;
  /** Not given where there is nothing to be chosen from. */
  selection?: { isSelected: boolean; onSelect: (isSelected: boolean) => void };
  onCompared: (shown: ShownConflict) => void;
  onListed: (listed: ListedVersions) => void;
}

/** A conflict: what has happened to the file, and what can be done about it. */
export function ConflictRow({ conflict, profile, isOff, selection, onCompared, onListed }: Props) {
  const { profileId, relPath } = conflict;
  // For titles and labels only. Calls to the API need `relPath` as it is, since the visible form
  // may have characters replaced.
  const path = visibleName(relPath);
  const { run, isPending, problem } = useSyncChange();
  // The last action begun. It is not cleared at the end, so it means something only together with
  // `isPending`.
  const [action, setAction] = useState<ConflictChoice | 'compare' | 'versions'>();
  // The preview is returned whether it is ok or not, so that `run` can report a failed one. The
  // parent hears of it only on success, after the diff has been made.
  const compare = async () => {
    const preview = await api.folderSyncPreviewConflict(profileId, relPath);
    if (preview.ok) onCompared(await compareConflict(conflict, preview));
    return preview;
  };
  // Asks first, and a refusal leaves the row as it was. The whole conflict goes along with the
  // choice, so the call carries the state that the user saw when deciding.
  const keep = async (choice: ConflictChoice) => {
    if (!(await askBeforeDeleting([conflict], choice))) return;
    setAction(choice);
    const resolve = () => api.folderSyncResolveConflict(profileId, relPath, choice, conflict);
    await run(resolve, 'Conflict resolution failed');
  };
  // While an action runs, all buttons of the row are disabled but only the one that began it shows
  // the spinner. The choices set `disabled` again after spreading this, to add `isOff`; the order
  // matters, as the later value wins. Compare and Versions ignore `isOff`, since they decide
  // nothing.
  const look = (of: typeof action): ButtonProps => ({
    size: 'sm',
    disabled: isPending,
    loading: isPending && action === of,
  });
  return (
    <li className="flex items-start gap-2.5 px-3 py-2">
      {selection && (
        <Checkbox
          className="mt-1.5"
          aria-label={`Select conflict ${path}`}
          checked={selection.isSelected}
          disabled={isOff}
          onCheckedChange={(state) => selection.onSelect(state === true)}
        />
      )}
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <div title={path} className="min-w-0 flex-1 select-text font-mono text-code">
            <ItemName name={relPath} />
          </div>
          <div className="-mr-2.5 flex shrink-0">
            <Button
              variant="ghost"
              aria-label={`Compare ${path}`}
              {...look('compare')}
              onClick={() => {
                // Set together with the start of the run, so the spinner appears on this button
                // and not on the one used before.
                setAction('compare');
                void run(compare, 'Could not compare conflict');
              }}
            >
              Compare
            </Button>
            <Button
              variant="ghost"
              aria-label={`Show versions for ${path}`}
              {...look('versions')}
              onClick={() => {
                setAction('versions');
                void run(() => listVersions(profileId, relPath, onListed), 'Could not list versions');
              }}
            >
              Versions
            </Button>
          </div>
        </div>
        <div className="flex items-center gap-3">
          <p className="min-w-0 flex-1 text-muted text-xs">{describeConflict(conflict, profile)}</p>
          <div className="flex shrink-0 gap-1.5">
            {choicesFor(conflict).map(({ choice, label, name }) => (
              <Button
                key={choice}
                variant="outline"
                aria-label={name}
                {...look(choice)}
                disabled={isOff || isPending}
                onClick={() => keep(choice)}
              >
                {label}
              </Button>
            ))}
          </div>
        </div>
        {problem && (
          <Alert variant="destructive" title={problem.title} className="mt-1.5">
            {problem.message}
          </Alert>
        )}
      </div>
    </li>
  );
}
