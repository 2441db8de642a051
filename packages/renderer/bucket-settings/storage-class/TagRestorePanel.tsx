/*
 * Lists the objects whose tags differ after a storage class change and offers to write the saved
 * tags back. The button opens a confirmation, which hands the run id to `run`; that sends the
 * change through `restore` and its review. The reply is kept in `restored` for `RestoreOutcome`,
 * and its remaining count goes up through `onRemaining`. The panel does not lower its own count:
 * the button follows `outcome`, so the parent has to pass an updated one.
 */
import type { RestoredTags, StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { useState } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, ConfirmDialog, InlineNotice, useToast } from '../../ui/index.ts';
import { ObjectReasons } from './ObjectReasons.tsx';

interface Props {
  bucketName: string;
  outcome: StorageClassChange;
  /** Hears for how many objects tags are still kept. */
  onRemaining: (count: number) => void;
}

/** Names the objects whose tags a change of their storage class has cost, and puts these back. */
export function TagRestorePanel({ bucketName, outcome, onRemaining }: Props) {
  // The optional fields default to "nothing to restore": without a run id, or with 0 available,
  // the button is not shown.
  const { tagMismatchCount, tagMismatches = [], tagRestoreRunId, tagRestoreAvailable = 0 } = outcome;
  const { push } = useToast();
  const [isAsking, setIsAsking] = useState(false);
  const [restored, setRestored] = useState<RestoredTags>();
  const [fault, setFault] = useState('');
  const restore = useChange({
    request: async (runId: string) => {
      // A reply that carries counts is wrapped as a success even when some objects failed, so that
      // its lists reach `RestoreOutcome`. Other replies are passed on as they are.
      const reply = await api.storageClassRestoreSavedTags({ runId });
      return 'restored' in reply ? { success: true as const, outcome: reply } : reply;
    },
    reason: 'Could not re-apply tags',
    name: 'Re-applying tags',
    // Two requests are counted for each object, one to read its current tags and one to write the
    // saved ones: 3 objects give a `requestCount` of 6.
    review: () => ({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName} (${pluralizeCount(tagRestoreAvailable, 'object')})`,
      usage: { requestCount: 2 * tagRestoreAvailable },
      permissions: ['s3:GetObjectTagging', 's3:PutObjectTagging'],
    }),
  });
  const { run, isPending } = useSingleFlight(async (runId: string) => {
    setFault('');
    try {
      const { outcome: end } = await restore(runId);
      setRestored(end);
      onRemaining(end.remaining);
      // Needs both conditions. With 0 restored, 1 skipped and 0 remaining there is nothing left to
      // do, yet nothing was put back either, so no success is announced.
      if (end.restored > 0 && end.remaining === 0)
        push({
          variant: 'success',
          title: 'Tags re-applied',
          message: `Saved tags were re-applied in ${bucketName}.`,
        });
    } catch (error) {
      // Declining the review is the user's own choice and is not shown as a fault.
      if (!(error instanceof ReviewDeclined)) setFault(explainFailure(error));
    }
    // Stands after the `catch`, so the confirmation closes on success, failure and refusal alike
    // and uncovers the notices in the panel.
    setIsAsking(false);
  });
  const objects = pluralizeCount(tagRestoreAvailable, 'object');
  return (
    <div data-testid="tag-restore-panel" className="grid gap-3">
      <ObjectReasons
        title="Tags changed during the transition"
        objects={tagMismatches.map(({ key, reason, savedTagCount, currentTagCount = '?' }) => ({
          key,
          reason: `${reason} (${savedTagCount} saved, ${currentTagCount} now)`,
        }))}
      >
        {pluralizeCount(tagMismatchCount, 'object')} no longer {tagMismatchCount === 1 ? 'has' : 'have'} the
        tags saved before the copy.
      </ObjectReasons>
      {restored && <RestoreOutcome {...restored} />}
      {fault && <InlineNotice variant="danger">{fault}</InlineNotice>}
      {tagRestoreRunId && tagRestoreAvailable > 0 && (
        <Button
          variant="outline"
          className="justify-self-start"
          disabled={isPending}
          onClick={() => setIsAsking(true)}
        >
          Re-apply saved tags ({formatCount(tagRestoreAvailable)})
        </Button>
      )}
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="Re-apply saved tags?"
        description={`This replaces the current tag set of ${objects} in ${bucketName} with the tags saved before the transition. Each object's current tags are read first: objects whose tags were edited, or that were replaced, after the transition are left unchanged.`}
        confirmLabel="Re-apply tags"
        pendingLabel="Re-applying tags…"
        isPending={isPending}
        onConfirm={() => tagRestoreRunId && void run(tagRestoreRunId)}
      />
    </div>
  );
}

function RestoreOutcome({ restored, failed, skipped }: RestoredTags) {
  // Failures and skips are brought to one shape for `ObjectReasons`, failures first. With 2
  // restored, 1 failed and 1 skipped, the title counts 2 and the list names the other two.
  const left = [
    ...failed.map(({ key, error }) => ({ key, reason: error })),
    ...skipped.map(({ key, reason }) => ({ key, reason })),
  ];
  const title = `Re-applied saved tags to ${pluralizeCount(restored, 'object')}`;
  if (left.length === 0) return <InlineNotice variant="success" title={title} />;
  return (
    <ObjectReasons title={title} objects={left}>
      {formatCount(failed.length)} failed; {formatCount(skipped.length)} left unchanged because they changed
      after the transition.
    </ObjectReasons>
  );
}
