/*
 * Draws the foot of a profile's card: the auto-sync switch, the time of the last sync, and buttons
 * for the folder, pausing and the history. It holds no state: requests go through the change it is
 * given, and whether the history is open is kept by its parent.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, Label, Switch } from '../../ui/index.ts';
import type { useSyncChange } from '../useSyncChange.ts';
import { isSyncing } from './standingOf.ts';

interface Props {
  profile: FolderSyncProfile;
  /** Nothing can be changed now. */
  isOff: boolean;
  /**
   * The parent's own runner, so a failure started here is reported by the parent and not in this
   * row.
   */
  change: ReturnType<typeof useSyncChange>['run'];
  showsHistory: boolean;
  onShowHistory: (shows: boolean) => void;
}

/** What can be done with a profile now and then, at the foot of its card. */
export function SyncControls({ profile, isOff, change, showsHistory, onShowHistory }: Props) {
  // The switch is locked while the profile syncs, is paused or isOff. Pausing is held back by
  // isOff alone, so it stays possible during a sync, and opening the folder is never disabled
  // here. Both toggles send the state that is wanted, not a bare flip: an enabled profile sends
  // false.
  const { id, enabled, autoSync, lastSyncAt } = profile;
  const name = visibleName(profile.name);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
      <Label className="font-normal text-xs">
        <Switch
          aria-label={`Auto-sync for ${name}`}
          checked={autoSync}
          disabled={isSyncing(profile) || !enabled || isOff}
          onCheckedChange={(next) =>
            change(() => api.folderSyncToggleAutoSync(id, next), 'Auto-sync not changed')
          }
        />
        Auto-sync
      </Label>
      {lastSyncAt && <span className="text-muted text-xs">Last synced: {formatDateTime(lastSyncAt)}</span>}
      <div className="-mr-2.5 ml-auto flex flex-wrap justify-end">
        <Button
          variant="ghost"
          size="sm"
          aria-label={`Open folder: ${name}`}
          onClick={() => change(() => api.folderSyncOpenLocalFolder(id), 'Could not open local folder')}
        >
          Open folder
        </Button>
        <Button
          variant="ghost"
          size="sm"
          aria-label={`${enabled ? 'Pause' : 'Enable'} ${name}`}
          disabled={isOff}
          onClick={() =>
            change(
              () => api.folderSyncToggleEnabled(id, !enabled),
              enabled ? 'Profile not paused' : 'Profile not enabled',
            )
          }
        >
          {enabled ? 'Pause' : 'Enable'}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          aria-label={`Show history for ${name}`}
          aria-expanded={showsHistory}
          onClick={() => onShowHistory(!showsHistory)}
        >
          History
        </Button>
      </div>
    </div>
  );
}
