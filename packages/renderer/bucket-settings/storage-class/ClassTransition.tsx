/*
 * Lets the user pick a storage class and start moving the objects of a bucket to it, then follows
 * that run. The state of the run comes from a store by bucket name, not from this component, which
 * is why the dialog may close meanwhile. While a change runs, only its progress shows; before and
 * after, the form does, headed by the outcome of the last change if there is one.
 */
import { useState } from 'react';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { goesOnNote } from '../../text/goesOnNote.ts';
import { Button, ChoiceField, ExactName, InlineNotice, Progress } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import type { SettingTabProps } from '../dialogs/TabbedDialog.tsx';
import { TabFooter } from '../dialogs/TabFooter.tsx';
import { ChangeOutcome } from './ChangeOutcome.tsx';
import { useClassChange } from './classChangesStore.ts';
import { useChangeStorageClass } from './useChangeStorageClass.ts';

/**
 * The keys are the values handed to `start`, the texts are what the user chooses from. The type of
 * `target` follows from the keys, so a class added here can be chosen without further changes in
 * this component.
 */
const storageClassTargets = {
  INTELLIGENT_TIERING: 'Intelligent-Tiering',
  STANDARD_IA: 'Standard-IA (Infrequent Access)',
  ONEZONE_IA: 'One Zone-IA',
  GLACIER_IR: 'Glacier Instant Retrieval',
  GLACIER: 'Glacier Flexible Retrieval',
  DEEP_ARCHIVE: 'Glacier Deep Archive',
};

/** Moves all objects of a bucket to another storage class. The dialog can be closed meanwhile. */
export function ClassTransition({
  bucketName,
  openTool,
  onClose,
}: Pick<SettingTabProps, 'bucketName' | 'openTool' | 'onClose'>) {
  // Locks the choice and the button that applies it. The last outcome, and a run still under way,
  // show all the same.
  const isReadOnly = useReadOnlyProfileGuard();
  const { change } = useClassChange(bucketName);
  const start = useChangeStorageClass(bucketName, openTool);
  // Begins with the class of the last change, so that applying it once more needs no new choice.
  // `useState` reads this on the first render only: a change that turns up later does not move the
  // selection.
  const [target, setTarget] = useState(
    (change?.storageClass as keyof typeof storageClassTargets) ?? 'INTELLIGENT_TIERING',
  );
  // This return has to stay below the hooks above, which React needs in the same order on every
  // render. The button here only closes the dialog and does not stop the run.
  if (change?.isRunning)
    return (
      <>
        <Running {...change} />
        <TabFooter>
          <Button variant="outline" className="ml-auto" onClick={onClose}>
            Continue in background
          </Button>
        </TabFooter>
      </>
    );
  return (
    <div className="grid gap-4">
      {isReadOnly && <ReadOnlyReason what="changing storage classes" />}
      {change && <ChangeOutcome bucketName={bucketName} change={change} />}
      <p className="text-pretty text-muted">
        This action copies every existing object in <ExactName name={bucketName} /> in place with the new
        class. Future uploads default to STANDARD unless you change them at upload time or via a lifecycle
        rule.
      </p>
      <ChoiceField
        label="Target Storage Class"
        choices={storageClassTargets}
        value={target}
        disabled={isReadOnly}
        onChange={setTarget}
      />
      <InlineNotice variant="warning" title="Cost and rewrite impact">
        <p>
          Each object is re-copied in place (CopyObject), capped at 100,000 objects per run and skipping any
          object &gt; 5 GB. Each rewrite resets the object's timestamp and counts as a new PUT for billing. If
          the source object hasn't met its class minimum (Standard-IA / One Zone-IA: 30 days; Glacier IR /
          Glacier Flexible: 90 days; Deep Archive: 180 days), you pay the remainder. Standard-IA and One
          Zone-IA also bill a <strong>128 KB minimum per object</strong> regardless of actual size — small
          files cost more in IA than in Standard.
        </p>
        <p className="mt-2">
          <strong>Tag preservation:</strong> each object’s tags are read before its copy (one extra GET) and
          checked afterwards; any object whose tags changed is listed here with an option to re-apply the
          saved tags. Failed copies are reported per object.
        </p>
      </InlineNotice>
      <InlineNotice title="For ongoing transitions">
        For ongoing transitions (e.g. "anything older than 30 days → Standard-IA"), use{' '}
        <strong>Bucket Settings → Lifecycle</strong> instead — lifecycle rules apply continuously without
        re-uploading.
      </InlineNotice>
      <TabFooter>
        <Button variant="outline" className="ml-auto" onClick={onClose}>
          Cancel
        </Button>
        <Button disabled={isReadOnly} onClick={() => void start(target)}>
          Apply Transition
        </Button>
      </TabFooter>
    </div>
  );
}

/**
 * Until there is a `progress`, the total is not known: the bar gets no value and the text says
 * that the bucket is being listed. After that, 250 done of 1000 gives the bar 25.
 */
function Running({ progress }: { progress?: { done: number; total: number } | undefined }) {
  return (
    <div role="status" className="grid gap-2">
      <Progress
        aria-label="Objects dealt with"
        value={progress ? (100 * progress.done) / progress.total : undefined}
      />
      <p className="font-medium tabular-nums">
        {progress
          ? `${formatCount(progress.done)} of ${pluralizeCount(progress.total, 'object')}`
          : 'Listing the bucket…'}
      </p>
      <p className="text-muted">{goesOnNote}</p>
    </div>
  );
}
