/*
 * Lists recent changes in buckets with versions and takes a chosen one back. The list is read
 * again every five seconds, and each row sends the id of its change, refreshes the listings of the
 * bucket and keeps the objects that could not be restored. Changes that cannot be undone from here
 * are only mentioned: those on other connections as a number, those in buckets without versions by
 * the name of the bucket.
 */
import { joinList } from '@corvane/bridge/joinList.ts';
import { nameOperation } from '@corvane/bridge/workbench/audit.ts';
import { type RecentChange, undoMinutes } from '@corvane/bridge/workbench/undo.ts';
import { useQueryClient } from '@tanstack/react-query';
import { Undo2 } from 'lucide-react';
import { useState } from 'react';
import { SettingReading, useSettingChange } from '../../bucket-settings/index.ts';
import { refreshListings } from '../../objects/index.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { formatTime } from '../../text/formatDateTime.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, ExactName, InlineNotice, NoticeButton, ObstacleButton } from '../../ui/index.ts';
import { sendWindowEvent, type WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Props extends Pick<WorkspaceProps, 'onOpenTool'> {
  hasBucket: boolean;
}

/**
 * Shared by the reading and by `touches` in the rows, so that an undo reaches the list.
 */
const changesKey = ['recentChanges'];

/** What was deleted, replaced or renamed a short while ago, each with a button that takes it back. */
export function RecentChanges({ hasBucket, onOpenTool }: Props) {
  // The changes come for all buckets of the connection, so only the button for Time Travel depends
  // on a selected bucket.
  const reading = useRead({
    key: changesKey,
    request: () => api.zavuUndoList(),
    reason: 'The changes could not be read',
    isGlobal: true,
    staleTime: 0,
    refetchInterval: 5000,
  });
  return (
    <WorkbenchPanel
      panel="undo-window"
      title="Take back recent changes"
      description={`For ${undoMinutes} minutes, in buckets that keep versions. Nothing is deleted for good, and what somebody else has written since stays.`}
      actions={
        <ObstacleButton
          variant="outline"
          size="sm"
          obstacle={hasBucket ? undefined : 'Select a bucket first'}
          onClick={() => onOpenTool('time-travel')}
        >
          Bring a folder back…
        </ObstacleButton>
      }
    >
      <SettingReading reading={reading} what="recent changes" loadingText="Loading the changes">
        {({ changes, elsewhere, withoutVersions }) => (
          <>
            {changes.length === 0 ? (
              <p className="text-muted">There is nothing to take back.</p>
            ) : (
              <ul aria-label="Recent changes" className="divide-y divide-line rounded-md border border-line">
                {changes.map((change) => (
                  <ChangeRow key={change.id} change={change} />
                ))}
              </ul>
            )}
            {elsewhere > 0 && (
              <p className="text-muted">
                {pluralizeCount(elsewhere, 'more change')} on other connections: sign in there to take{' '}
                {elsewhere === 1 ? 'it' : 'them'} back.
              </p>
            )}
            {withoutVersions.length > 0 && <WithoutVersions buckets={withoutVersions} />}
          </>
        )}
      </SettingReading>
    </WorkbenchPanel>
  );
}

/**
 * Names operations in the past tense, as they stand before 'in' and the bucket. Those that are not
 * here get their name from `nameOperation`. The keys must match the operation exactly, prefix
 * included.
 */
const names: Record<string, string> = {
  deleteObjects: 'Deleted',
  deleteFolder: 'Deleted a folder',
  renameObject: 'Renamed',
  copyObject: 'Copied',
  uploadFiles: 'Uploaded',
  'tier4:saveObjectTextContent': 'Saved',
  'tier4:crossBucketCopy': 'Copied',
};

/**
 * Shows one change and undoes it as a whole: only its id is sent, so single objects cannot be
 * picked.
 */
function ChangeRow({ change }: { change: RecentChange }) {
  const { id, at, operation, bucketName, count, keys } = change;
  const queryClient = useQueryClient();
  // Objects that the last undo could not bring back, each with its reason. A later undo replaces
  // the list, and an empty answer removes the notice.
  const [failed, setFailed] = useState<{ key: string; error: string }[]>([]);
  const apply = useChange({
    request: () => api.zavuUndoApply({ id }),
    reason: 'The change could not be taken back',
    // The audit log is named too, so that its panel on the same page does not lag behind.
    touches: () => [changesKey, ['auditLog']],
  });
  const undo = useSettingChange(
    async () => {
      const answer = await apply();
      // Comes before the check for failures, because an undo that failed for some objects may have
      // changed others, and the listing must show them.
      refreshListings(queryClient, bucketName);
      setFailed(answer.failed);
      // With two failed objects no success is reported. The row then shows '2 objects left as they
      // were' with the reasons. Only an empty list gives 'Taken back'.
      return answer.failed.length ? undefined : { title: 'Taken back', message: `In ${bucketName}` };
    },
    { title: 'Not taken back' },
  );
  // `keys` can hold fewer names than were changed. With a count of 250 and 5 keys the row lists 5
  // and adds 'and 245 more'. At 0 or below nothing is added.
  const left = count - keys.length;
  return (
    <li className="grid gap-2 px-3 py-2.5">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <p>
            <span className="font-medium">{names[operation] ?? nameOperation(operation)}</span> in{' '}
            {bucketName}
            <span className="text-muted"> at {formatTime(at)}</span>
          </p>
          <ul className="wrap-anywhere">
            {keysOf(change).map((key) => (
              <li key={key}>
                <ExactName name={key} />
              </li>
            ))}
            {left > 0 && <li className="text-muted">and {formatCount(left)} more</li>}
          </ul>
        </div>
        <Button variant="outline" size="sm" loading={undo.isPending} onClick={undo.run}>
          <Undo2 aria-hidden />
          Undo
        </Button>
      </div>
      {failed.length > 0 && (
        <InlineNotice
          variant="warning"
          title={`${pluralizeCount(failed.length, 'object')} left as they were`}
        >
          <ul className="max-h-40 overflow-y-auto">
            {failed.map(({ key, error }) => (
              <li key={key}>
                <ExactName name={key} />: {error}
              </li>
            ))}
          </ul>
        </InlineNotice>
      )}
    </li>
  );
}

/** An object gets its new name before it loses the old one. */
function keysOf({ operation, keys }: RecentChange): string[] {
  // Because of that order the new name comes first in `keys`. For `['b.txt', 'a.txt']` the row
  // reads 'a.txt → b.txt'.
  const [newKey, oldKey] = keys;
  // Only a rename with both names is joined into one line. With a single key, or for another
  // operation, the keys are listed as they are.
  return operation === 'renameObject' && oldKey !== undefined ? [`${oldKey} → ${newKey}`] : keys;
}

/** Why some changes are not in the list. */
function WithoutVersions({ buckets }: { buckets: readonly string[] }) {
  // The cast holds because the caller renders this only for a list that is not empty. The title
  // names all the buckets, but the button leads to the settings of the first one only.
  const [first] = buckets as [string];
  return (
    <InlineNotice title={`What was changed in ${joinList(buckets)} cannot be taken back`}>
      <p>Only a bucket with versioning keeps what is deleted or replaced.</p>
      <NoticeButton
        onClick={() =>
          sendWindowEvent('mirelo:sidebar-action', {
            action: 'bucket-settings',
            bucket: first,
            tab: 'versioning',
          })
        }
      >
        Versioning of {first}…
      </NoticeButton>
    </InlineNotice>
  );
}
