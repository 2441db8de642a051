/*
 * Draws a bar and a line of text for a run. A waiting run turns the bar to the warning colour, and
 * its reason replaces both the phase and the current file.
 */
import type { FolderSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { ItemName, Progress } from '../../ui/index.ts';

/** How far a profile's run is, and what it waits for if it does. */
export function RunProgress({ run, name }: { run: FolderSyncProgress; name: string }) {
  const { phase, filesDone, filesTotal, bytesDone, bytesTotal, currentFile, waiting } = run;
  // Bytes are preferred: 50 of 200 gives 0.25, a bar at 25. Without a byte total, files count
  // instead, and a file total of 0 is taken as 1 so that the result is 0 and not NaN.
  const share = bytesTotal > 0 ? bytesDone / bytesTotal : filesDone / (filesTotal || 1);
  return (
    <div className="grid gap-1.5">
      <Progress
        aria-label={`Progress of ${name}`}
        value={phase === 'scanning' ? 0 : share * 100}
        {...(waiting && { indicatorClassName: 'bg-warning' })}
      />
      <div className="flex min-h-4 gap-1 text-xs">
        {waiting ? (
          <p className="text-warning">{waiting} It goes on by itself.</p>
        ) : (
          <span className="shrink-0 text-muted tabular-nums">{describePhase(run)}</span>
        )}
        {!waiting && currentFile && (
          <span className="flex min-w-0 gap-1 text-muted">
            — <ItemName name={currentFile} />
          </span>
        )}
      </div>
    </div>
  );
}

function describePhase({ phase, filesDone, filesTotal }: FolderSyncProgress): string {
  if (phase === 'scanning') return 'Scanning files...';
  if (phase === 'downloading' && filesTotal === 0) return 'Looking for changes in S3…';
  // Scanning has returned above, so each phase other than downloading is worded as an upload.
  const verb = phase === 'downloading' ? 'Downloading' : 'Uploading';
  return `${verb} ${formatCount(filesDone)}/${formatCount(filesTotal)}`;
}
