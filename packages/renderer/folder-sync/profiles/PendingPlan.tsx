/*
 * Shows a plan that is held back until the user decides, and sends that decision over the bridge.
 * The counts in the plan choose which paragraphs appear, the reason chooses how grave the notice
 * looks, and the samples fill the lists of names. Both buttons go through one useSyncChange, so
 * they share its pending state and its problem.
 */
import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { FileNames } from '../FileNames.tsx';
import { formatSyncBytes } from '../formatSyncBytes.ts';
import { useSyncChange } from '../useSyncChange.ts';

/** What a run would do that waits for the user's consent: above all, what it would delete. */
export function PendingPlan({ plan, name }: { plan: PendingSync; name: string }) {
  // These counts cover the whole plan. They decide what is shown and are passed to FileNames as
  // the total, because the sample lists may hold fewer names than the count says.
  const { profileId, reason, uploads, deletes, renames, bytesToUpload, cacheSize } = plan;
  const { sampleUploads, sampleDeletes, sampleRenames } = plan;
  // While either decision is under way both buttons are disabled, so a plan cannot be cancelled
  // and approved at the same time from here.
  const { run: decide, isPending, problem } = useSyncChange();
  // A large deletion turns the notice red, adds how many files are synced and leaves out the names
  // of uploads and renames, though their counts stay. With 900 deletes and a cacheSize of 1000,
  // the text says that 900 files would be deleted, of 1000 that are synced.
  const isLarge = reason === 'catastrophic-delete';
  // Both decisions hand over this title, but the notice below prints only the problem's message.
  const title = 'Could not update pending sync';
  return (
    <InlineNotice
      variant={isLarge ? 'danger' : 'warning'}
      title={isLarge ? 'Large deletion paused' : 'Sync awaiting preview approval'}
    >
      <div className="grid gap-2 text-ink">
        {deletes > 0 && (
          <>
            <p className="font-medium">
              {pluralizeCount(deletes, 'file')} would be deleted from the bucket
              {isLarge && `, of ${formatCount(cacheSize)} that are synced`}:
            </p>
            <FileNames
              label={`To be deleted by ${name}`}
              files={sampleDeletes.map((file) => ({ name: file }))}
              total={deletes}
            />
          </>
        )}
        {isLarge && (
          <p>
            They are gone from the folder. If you have not deleted them, the folder may have been moved or its
            drive taken out: cancel the plan then.
          </p>
        )}
        {uploads > 0 && (
          <p>
            {pluralizeCount(uploads, 'file')} would be uploaded ({formatSyncBytes(bytesToUpload)}).
          </p>
        )}
        {uploads > 0 && !isLarge && (
          <FileNames
            label={`To be uploaded by ${name}`}
            files={sampleUploads.map((file) => ({ name: file }))}
            total={uploads}
          />
        )}
        {renames > 0 && <p>{pluralizeCount(renames, 'file')} would be renamed in the bucket.</p>}
        {renames > 0 && !isLarge && (
          <FileNames
            label={`To be renamed by ${name}`}
            files={sampleRenames.map(({ from, to }) => ({ name: from, note: `→ ${visibleName(to)}` }))}
            total={renames}
          />
        )}
        {problem && (
          <p role="alert" className="text-danger">
            {visibleText(problem.message)}
          </p>
        )}
        <div className="flex flex-wrap justify-end gap-1.5">
          <Button
            variant="outline"
            size="sm"
            aria-label={`Cancel plan of ${name}`}
            disabled={isPending}
            onClick={() => decide(() => api.folderSyncCancelPendingSync(profileId), title)}
          >
            Cancel plan
          </Button>
          <Button
            variant={deletes > 0 ? 'destructive' : 'default'}
            size="sm"
            aria-label={`Approve and run ${name}`}
            disabled={isPending}
            onClick={() => decide(() => api.folderSyncConfirmPendingSync(profileId), title)}
          >
            Approve and run
          </Button>
        </div>
      </div>
    </InlineNotice>
  );
}
