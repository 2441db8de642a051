/*
 * Lists a profile's recent runs and, for a run that is opened, the files it touched. SyncHistory
 * reads the runs and draws a SyncHistoryRunRow for each; the row mounts RunFiles only while open,
 * so file records are not requested before that. A click on Versions travels back up through
 * onVersions to SyncHistory, which owns the version dialog and the alert for failures.
 */
import type { SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { useRead } from '../../requests/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { Alert, Button, ExactName, InlineNotice, Section, Spinner } from '../../ui/index.ts';
import { listVersions } from '../conflicts/listVersions.ts';
import { useVersionRecovery } from '../conflicts/useVersionRecovery.tsx';
import { refusable } from '../refusable.ts';
import { useSyncChange } from '../useSyncChange.ts';
import { folderSyncRunSummary } from './folderSyncRunSummary.ts';

/** A profile's last runs. */
export function SyncHistory({ profile }: { profile: FolderSyncProfile }) {
  const { id, lastSyncStatus } = profile;
  const name = visibleName(profile.name);
  // Exports and the listing of versions share this runner, so the problem of either appears in the
  // one alert, and the export buttons are locked while it is busy.
  const { run: change, isPending, problem } = useSyncChange();
  const versions = useVersionRecovery(profile);
  // The dialog's opener is handed to listVersions, and the dialog itself is rendered once at the
  // foot of the history, not in each row.
  const showVersions = (relPath: string) =>
    change(() => listVersions(id, relPath, versions.showVersions), 'Could not list versions');
  const reading = useRead({
    // A run that has begun or ended is in it.
    key: ['folderSyncHistory', id, lastSyncStatus],
    request: () => refusable(api.folderSyncGetSyncHistory(id, 10)),
    isGlobal: true,
    staleTime: 0,
    // A change of lastSyncStatus makes a new key, which starts with no data. Keeping the earlier
    // rows until the answer comes stops the list from giving way to the spinner at each start and
    // end of a run, which would also close the opened rows.
    placeholderData: (earlier) => earlier,
    // Leaves reading.data as the bare array that the length test and the map below expect. The
    // error branch is for a first load that failed; when a later one fails, the rows already read
    // remain.
    select: ({ history }) => history,
  });
  const exportAs = (format: 'csv' | 'json') => (
    <Button
      variant="ghost"
      size="sm"
      aria-label={`Export ${format.toUpperCase()} of ${name}`}
      disabled={isPending}
      onClick={() => change(() => api.folderSyncExportReport(id, format), 'Could not export report')}
    >
      Export {format.toUpperCase()}
    </Button>
  );
  return (
    <div className="border-line border-t pt-1.5">
      <Section
        title="Recent sync history"
        actions={
          <div className="-mr-2.5 flex">
            {exportAs('csv')}
            {exportAs('json')}
          </div>
        }
      >
        {problem && (
          <Alert variant="destructive" title={problem.title} className="mb-2">
            {problem.message}
          </Alert>
        )}
        {reading.isPending ? (
          <Spinner />
        ) : reading.isLoadingError ? (
          <InlineNotice variant="danger">{reading.error.message}</InlineNotice>
        ) : reading.data.length === 0 ? (
          <p className="text-muted text-xs">No completed runs yet.</p>
        ) : (
          <ul aria-label={`Runs of ${name}`} className="grid gap-1">
            {reading.data.map((run) => (
              <SyncHistoryRunRow key={run.id} run={run} onVersions={showVersions} />
            ))}
          </ul>
        )}
      </Section>
      {versions.dialog}
    </div>
  );
}

interface RunProps {
  run: SyncHistoryEntry;
  /** Shows what S3 keeps of a file. */
  onVersions: (relPath: string) => void;
}

function SyncHistoryRunRow({ run, onVersions }: RunProps) {
  // Each row has its own state, so several runs can be open at once.
  const [isOpen, setOpen] = useState(false);
  // The start is turned into an ISO string for the formatter. It must be a valid date, as
  // toISOString throws on an invalid one. The result also tells the Files buttons apart for screen
  // readers.
  const moment = formatExactTime(new Date(run.startedAt).toISOString());
  return (
    <li>
      <div className="flex flex-wrap items-center gap-x-3 text-xs">
        <span className="tabular-nums">{moment}</span>
        <span className="mr-auto text-muted">{folderSyncRunSummary(run)}</span>
        <Button
          variant="ghost"
          size="sm"
          className="-mr-2.5"
          aria-label={`Files of ${moment}`}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          Files
        </Button>
      </div>
      {isOpen && <RunFiles run={run} onVersions={onVersions} />}
    </li>
  );
}

/**
 * Words for the recorded actions. A copy is shown as a rename, and “remove” is told from “delete”
 * by saying that it happened here. An action added to the records needs a word here too.
 */
const actionNames = {
  upload: 'upload',
  download: 'download',
  copy: 'rename',
  delete: 'delete',
  remove: 'delete here',
};

function RunFiles({ run: { id, profileId, status }, onVersions }: RunProps) {
  // The run's status is part of the key, so the files are read again once a running sync has
  // ended. No earlier rows are kept meanwhile, and the spinner shows.
  const reading = useRead({
    key: ['folderSyncRunFiles', profileId, id, status],
    request: () => refusable(api.folderSyncGetSyncFileHistory(profileId, id, 1000)),
    isGlobal: true,
    staleTime: 0,
    select: ({ files }) => files,
  });
  if (reading.isPending) return <Spinner />;
  if (reading.isLoadingError) return <InlineNotice variant="danger">{reading.error.message}</InlineNotice>;
  if (reading.data.length === 0) return <p className="text-muted text-xs">No per-file records.</p>;
  // Inside the map, id and status are the file's and hide those of the run. Only “done” gets the
  // tick; any other status gets the danger colour and “!”. A path that ends in a slash stands for
  // a folder and has no Versions button.
  return (
    <ul className="max-h-40 overflow-y-auto rounded-md border border-line px-2.5 py-1.5 text-xs">
      {reading.data.map(({ id, action, relPath, status, errorMessage }) => (
        <li key={id} className="wrap-anywhere flex items-baseline gap-2 py-0.5">
          <span className="min-w-0 flex-1">
            <span className={status === 'done' ? 'text-muted' : 'text-danger'}>
              {status === 'done' ? '✓' : '!'} {actionNames[action]}
            </span>{' '}
            <ExactName name={relPath} />
            {errorMessage && ` — ${visibleText(errorMessage)}`}
          </span>
          {!relPath.endsWith('/') && (
            <Button
              variant="link"
              aria-label={`Show versions for ${visibleName(relPath)}`}
              className="text-xs"
              onClick={() => onVersions(relPath)}
            >
              Versions
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}
