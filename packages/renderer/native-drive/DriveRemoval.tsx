/*
 * Asks for the removal of a drive in up to two stages, chosen by the shared removal state. The
 * first request goes out without leave to discard; once that state lists files not yet uploaded,
 * the second stage names them and offers removal with discarding. Cancel and "Keep the drive" both
 * call askToRemove without a drive.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Button, ExactName, InlineNotice } from '../ui/index.ts';
import type { NativeDrives } from './useNativeDrives.ts';

interface Props {
  drive: DriveSummary;
  drives: NativeDrives;
}

/**
 * Limits the list, not the count: with 120 unsent files the title says 120 and the first 50 paths
 * are shown.
 */
const mostPaths = 50;

/** Asks before a drive goes, and once more when that would lose files. */
export function DriveRemoval({ drive, drives }: Props) {
  const { app, isBusy, removal, remove, askToRemove } = drives;
  // No list means that no loss is known yet, so the plain question is shown.
  const unsynced = removal?.unsynced;
  if (!unsynced) {
    return (
      <div className="flex flex-wrap items-center justify-end gap-2 border-line border-t pt-2.5">
        <p className="min-w-0 flex-1">
          Remove “{visibleName(drive.displayName)}” from {app}? Local copies are deleted; nothing on S3
          changes.
        </p>
        <Button variant="outline" size="sm" onClick={() => askToRemove()}>
          Cancel
        </Button>
        <Button variant="destructive" size="sm" disabled={isBusy} onClick={() => remove(drive, false)}>
          Remove from {app}
        </Button>
      </div>
    );
  }
  const title =
    unsynced.length === 1
      ? "1 file hasn't been uploaded yet"
      : `${unsynced.length} files haven't been uploaded yet`;
  return (
    <InlineNotice variant="warning" title={title}>
      <ul className="my-1.5 max-h-32 overflow-y-auto font-mono text-xs">
        {unsynced.slice(0, mostPaths).map((path) => (
          <li key={path}>
            <ExactName name={path} />
          </li>
        ))}
      </ul>
      Keep the drive and let them upload (Corvane needs to be open and signed in), or remove it and lose these
      changes.
      <div className="mt-2 flex gap-2">
        <Button variant="outline" size="sm" className="text-ink" onClick={() => askToRemove()}>
          Keep the drive
        </Button>
        <Button variant="destructive" size="sm" disabled={isBusy} onClick={() => remove(drive, true)}>
          Remove and discard
        </Button>
      </div>
    </InlineNotice>
  );
}
