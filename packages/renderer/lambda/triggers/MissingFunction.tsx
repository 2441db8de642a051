/*
 * Explains that the function of a trigger was not found and offers to remove the trigger. The
 * removal runs through `useTriggerRemoval`, whose pending state holds the view and disables the
 * way back, and whose problem is shown in place so the user can try again.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { TriggerView } from './TriggerView.tsx';
import { useTriggerRemoval } from './useTriggerRemoval.ts';

interface Props {
  bucketName: string;
  trigger: DirectTrigger;
  onBack: () => void;
}

/**
 * The texts for a finished removal, kept outside the component so that each render passes the same
 * object.
 */
const removed = { title: 'Removed', message: 'Orphaned trigger removed' };

/** Stands for a function that is gone while its trigger is not. */
export function MissingFunction({ bucketName, trigger, onBack }: Props) {
  const isReadOnly = useReadOnlyProfileGuard();
  // `onBack` doubles as `onRemoved`, since a removed trigger leaves nothing to show here. A
  // read-only profile disables the removal but not the way back to the list.
  const { run, isPending, problem } = useTriggerRemoval(bucketName, { onRemoved: onBack, removed });
  return (
    <TriggerView title="Function Not Found" isHeld={isPending} onBack={onBack}>
      <p>
        The Lambda function <strong>{lambdaNameFromArn(trigger.functionArn)}</strong> no longer exists. This
        trigger is orphaned and will fail when invoked.
      </p>
      <p className="text-muted">
        You can remove this orphaned trigger to clean up your bucket's notification configuration.
      </p>
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      {isReadOnly && <ReadOnlyReason what="deleting triggers" />}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={isPending} onClick={onBack}>
          Back to List
        </Button>
        <Button variant="destructive" disabled={isReadOnly} loading={isPending} onClick={() => run(trigger)}>
          Remove Orphaned Trigger
        </Button>
      </div>
    </TriggerView>
  );
}
