/*
 * Brings together what is known of one profile and draws its card. Live runs come from
 * useSyncRuns, lasting facts from known, and the last attempts from sync and pulls, which the
 * cards of the list share. From these it works out whether the profile is active, and that decides
 * between Cancel and the buttons that start something, and which notices may be seen. Its own
 * requests, and those of SyncControls, go through one useSyncChange.
 */
import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { Pencil, Trash2 } from 'lucide-react';
import { useId, useState } from 'react';
import { Alert, askToConfirm, Button, ExactName, IconButton } from '../../ui/index.ts';
import { addressOf } from '../addressOf.ts';
import { SyncConflicts } from '../conflicts/SyncConflicts.tsx';
import type { Pulls } from '../runs/usePulls.ts';
import type { SyncNow } from '../runs/useSyncNow.ts';
import { type FolderSync, useSyncRuns } from '../useFolderSync.ts';
import { useSyncChange } from '../useSyncChange.ts';
import { LinkedFoldersNote } from './LinkedFoldersNote.tsx';
import { PendingPlan } from './PendingPlan.tsx';
import { PullButtons } from './PullButtons.tsx';
import { PullOutcome } from './PullOutcome.tsx';
import { problemsOf } from './problemsOf.ts';
import { RunProgress } from './RunProgress.tsx';
import { SyncControls } from './SyncControls.tsx';
import { SyncHistory } from './SyncHistory.tsx';
import { SyncProblems } from './SyncProblems.tsx';
import { SyncStatusBadge } from './SyncStatusBadge.tsx';
import { isPulling, isSyncing, newsOf, standingOf } from './standingOf.ts';

interface Props {
  profile: FolderSyncProfile;
  known: FolderSync;
  sync: SyncNow;
  pulls: Pulls;
  /** Nothing can be changed with the connection. */
  isReadOnly: boolean;
  onEdit: () => void;
}

/** A profile: whether it is in step, what it does now, what waits for the user, and what can be done with it. */
export function SyncProfileCard({ profile, known, sync, pulls, isReadOnly, onEdit }: Props) {
  const { id, enabled, autoSync } = profile;
  const name = visibleName(profile.name);
  const nameId = useId();
  // Narrows the shared runs to this profile. The pull problems are passed on whole, as newsOf
  // picks by id. The result may be undefined, hence the fallbacks wherever it is used.
  const runs = useSyncRuns(({ progress, errors, pullProblems }) => ({
    run: progress.find((one) => one.profileId === id),
    errors: errors.filter((one) => one.profileId === id),
    pullProblems,
  }));
  const [showsHistory, setShowsHistory] = useState(false);
  // Cancelling, deleting and the controls at the foot share this runner: one alert shows the
  // problem of any of them, and one request at a time holds back the others, save for opening the
  // folder.
  const { run: change, isPending, problem } = useSyncChange();
  // A pull is known only from its progress, a sync from the profile's own status. So a card can be
  // active before any progress has come: it then offers Cancel but has no bar.
  const isActive = isSyncing(profile) || isPulling(runs?.run);
  // Progress is dropped once the profile is no longer active, so a record left from an ended run
  // draws no bar.
  const run = isActive ? runs?.run : undefined;
  // The badge and the problem texts are both derived from this one object, so they speak of the
  // same moment.
  const news = { run, isReadOnly, ...newsOf(known, runs?.pullProblems ?? [], id) };
  const { plan, conflicts, conflictCount } = news;
  // Stricter than isReadOnly, as it also covers a request under way. Pull looks at neither: it is
  // disabled only for a paused profile.
  const isOff = isPending || isReadOnly;
  // The attempt is shared by the list. While it is pending, Sync Now is disabled on each card, but
  // only the card whose id matches shows it as loading and reports its refusal.
  const tried = sync.tried?.profile.id === id ? sync.tried : undefined;
  // Undefined until this profile has been pulled. A pull at 100 is over once a conflict is
  // detected at 120, and its outcome is hidden. Without a pull each conflict is compared with its
  // own time, which is never later, so nothing counts as over.
  const pull = pulls.pulls[id];
  // What it says of conflicts is over when others have come since.
  const isPullOver = conflicts.some(({ detectedAt }) => detectedAt > (pull?.at ?? detectedAt));
  // A refusal is over when the profile has been synced since.
  const refusal = tried?.profile.lastSyncAt === profile.lastSyncAt ? tried.problem : undefined;
  // Why a pull that was asked for has failed stands beside it.
  const problems = problemsOf(profile, news, runs?.errors ?? []).filter((text) => text !== pull?.problem);
  // Nothing is sent unless the user confirms. A failure appears in the card's alert under the
  // title given here.
  const remove = async () => {
    const isSure = await askToConfirm({
      title: 'Delete sync profile?',
      message: `Delete “${name}”? Existing S3 objects remain unchanged.`,
      confirmLabel: 'Delete profile',
    });
    if (isSure) await change(() => api.folderSyncDeleteProfile(id), 'Profile not deleted');
  };
  // While the profile is active, the problems, the plan and the pull's outcome are hidden, as they
  // speak of an earlier moment; conflicts stay. A refusal also hides the other problems. Cancel
  // ends a sync or a pull by the same call. Until the first run is confirmed, Sync Now has the
  // default look and a note explains that nothing is uploaded yet.
  return (
    <li
      aria-labelledby={nameId}
      // The keyboard goes on from here when a button has done its work and is gone.
      tabIndex={-1}
      className="grid grid-cols-1 gap-2.5 rounded-md border border-line px-4 py-3 outline-none"
    >
      <div className="flex items-start gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-1">
          <h3 id={nameId} className="wrap-anywhere select-text font-medium">
            {name}
          </h3>
          <SyncStatusBadge {...standingOf(profile, news)} />
        </div>
        <div className="-my-0.5 flex shrink-0 gap-1">
          {isActive ? (
            <Button
              variant="outline"
              size="sm"
              aria-label={`Cancel sync for ${name}`}
              disabled={isPending}
              onClick={() => change(() => pulls.cancel(id), 'Could not cancel sync')}
            >
              Cancel
            </Button>
          ) : (
            <>
              <PullButtons
                name={name}
                disabled={!enabled}
                isPending={pull?.isPending ?? false}
                onPull={(paths) => pulls.pull(profile, paths)}
              />
              <Button
                variant={isFirstRunConfirmed(profile) ? 'outline' : 'default'}
                size="sm"
                aria-label={`Sync Now: ${name}`}
                disabled={sync.isPending || isReadOnly}
                loading={sync.isPending && tried !== undefined}
                loadingText="Looking…"
                onClick={() => sync.run(profile)}
              >
                Sync Now
              </Button>
            </>
          )}
          <IconButton
            compact
            label={`Edit sync profile ${name}`}
            disabled={isActive || isReadOnly}
            onClick={onEdit}
          >
            <Pencil />
          </IconButton>
          <IconButton
            compact
            label={`Delete sync profile ${name}`}
            disabled={isActive || isOff}
            onClick={remove}
          >
            <Trash2 />
          </IconButton>
        </div>
      </div>
      <p className="wrap-anywhere max-h-20 overflow-y-auto">
        <ExactName name={profile.localPath} />{' '}
        <span className="inline-block max-w-full">
          → <ExactName name={addressOf(profile)} />
        </span>
      </p>
      {run && <RunProgress run={run} name={name} />}
      {refusal && (
        <Alert variant="destructive" title="Sync not started">
          {visibleText(refusal)}
        </Alert>
      )}
      {problem && (
        <Alert variant="destructive" title={problem.title}>
          {problem.message}
        </Alert>
      )}
      <SyncProblems profile={profile} texts={isActive || refusal ? [] : problems} />
      {plan && !isActive && <PendingPlan plan={plan} name={name} />}
      {pull && !isActive && !isPullOver && <PullOutcome pull={pull} />}
      <SyncConflicts profile={profile} conflicts={conflicts} count={conflictCount} isOff={isReadOnly} />
      {!isFirstRunConfirmed(profile) && !isActive && (
        <p className="text-muted">
          Nothing is uploaded before you have seen what the first sync does, and started it.
        </p>
      )}
      {profile.linkedFolders && <LinkedFoldersNote folders={profile.linkedFolders} />}
      {news.isPolled && enabled && autoSync && (
        <p className="text-muted text-xs">
          Changes are looked for every 5 minutes, as the system cannot watch any more files. On Linux, raise{' '}
          <code>fs.inotify.max_user_watches</code> to have them sent at once.
        </p>
      )}
      <SyncControls
        profile={profile}
        isOff={isOff}
        change={change}
        showsHistory={showsHistory}
        onShowHistory={setShowsHistory}
      />
      {showsHistory && <SyncHistory profile={profile} />}
    </li>
  );
}
