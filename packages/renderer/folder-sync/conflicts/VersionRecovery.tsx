/*
 * Lists the versions that S3 returned for a file and lets the user restore one, either into the
 * folder alone or in S3 as well. The dialog holds no state of its own: `useRestoreVersion`
 * supplies the action, the restore in progress and the problem, and is given `onClose` to end the
 * dialog. Each row turns a pressed button into a target, which the dialog joins with that row's
 * version.
 */
import type { FileVersion, RestoreTarget } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { Alert, Button } from '../../ui/index.ts';
import { formatSyncBytes } from '../formatSyncBytes.ts';
import { FileDialog } from './FileDialog.tsx';
import { useRestoreVersion } from './useRestoreVersion.ts';

/** What S3 keeps of a file. */
export interface ListedVersions {
  relPath: string;
  /**
   * May be empty, in which case the dialog shows an explanation in place of the list.
   */
  versions: readonly FileVersion[];
}

interface Props {
  listed: ListedVersions;
  profile: FolderSyncProfile;
  open: boolean;
  onClose: () => void;
}

/** A file's versions in S3, each of which can be brought back. */
export function VersionRecovery({ listed: { relPath, versions }, profile, open, onClose }: Props) {
  // `restoring` names both a version and a target while a restore runs, and is undefined
  // otherwise. Its version finds the row, and its target finds the button that shows the spinner.
  const { restore, restoring, problem } = useRestoreVersion(profile, relPath, onClose);
  return (
    <FileDialog
      open={open}
      onClose={onClose}
      title="S3 version recovery"
      relPath={relPath}
      className="max-w-xl"
    >
      {versions.length === 0 ? (
        <p className="text-muted">No versions were returned. Bucket versioning may be disabled.</p>
      ) : (
        <>
          <p className="text-muted">
            Restore local puts a version into the folder. Rollback S3 + local makes it the current one in S3,
            too; the versions after it are kept.
          </p>
          {problem && (
            <Alert variant="destructive" title="Could not restore version">
              {problem}
            </Alert>
          )}
          <ul aria-label="Versions" className="divide-y divide-line rounded-md border border-line">
            {versions.map((version) => (
              <VersionRow
                key={version.versionId}
                version={version}
                restoring={restoring?.versionId === version.versionId ? restoring.target : undefined}
                isOff={restoring !== undefined}
                onRestore={(target) => restore(version, target)}
              />
            ))}
          </ul>
        </>
      )}
    </FileDialog>
  );
}

interface VersionRowProps {
  version: FileVersion;
  /**
   * Set just for the row whose version is being restored.
   */
  restoring: RestoreTarget | undefined;
  /**
   * True for all rows during a restore, so that no second one can be started beside it.
   */
  isOff: boolean;
  onRestore: (target: RestoreTarget) => void;
}

/**
 * The keys are the targets passed to `onRestore`; the order is that of the buttons.
 */
const targetNames = { local: 'Restore local', 'remote-and-local': 'Rollback S3 + local' } as const;

function VersionRow({ version, restoring, isOff, onRestore }: VersionRowProps) {
  const { versionId, lastModified, size, isLatest, isDeleteMarker } = version;
  // The null check matters: `new Date(null)` would be shown as a time in 1970. Other values are
  // turned into ISO text for the formatter.
  const moment =
    lastModified === null ? 'Unknown time' : formatExactTime(new Date(lastModified).toISOString());
  // Used for both the text and the tooltip, since a long id is cut off in the row.
  const id = visibleName(versionId);
  // A delete marker has no content to bring back, so its row shows no size and no buttons. The
  // buttons of other rows carry the time in their accessible name, as their visible labels are the
  // same in every row.
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-2">
      <div className="min-w-0 flex-1 basis-48">
        <p className="tabular-nums">
          {moment}
          {isLatest && ' · current'}
        </p>
        <p className="flex text-muted text-xs">
          <span title={id} className="select-text truncate font-mono text-code">
            {id}
          </span>
          <span className="shrink-0 whitespace-pre tabular-nums">
            {' · '}
            {isDeleteMarker ? 'delete marker' : formatSyncBytes(size)}
          </span>
        </p>
      </div>
      {!isDeleteMarker && (
        <div className="flex gap-1.5">
          {Object.entries(targetNames).map(([target, label]) => (
            <Button
              key={target}
              variant="outline"
              size="sm"
              aria-label={`${label}: version of ${moment}`}
              disabled={isOff}
              loading={restoring === target}
              onClick={() => onRestore(target as RestoreTarget)}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
    </li>
  );
}
