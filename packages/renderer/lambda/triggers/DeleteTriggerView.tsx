/*
 * Shows which function, events and key filter a trigger has, and removes the trigger once the user
 * confirms. `useTriggerRemoval` does the work and gets `onBack` as its `onRemoved`, so leaving
 * after a removal and leaving by Cancel take the same way out. While the removal is pending, the
 * view is held and Cancel is disabled.
 */
import { s3EventLabel } from '@corvane/bridge/lambda/s3Events.ts';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { EventBadges, KeyFacts } from './TriggerFilter.tsx';
import { TriggerView } from './TriggerView.tsx';
import { useTriggerRemoval } from './useTriggerRemoval.ts';

interface Props {
  bucketName: string;
  trigger: DirectTrigger;
  onBack: () => void;
}

/** Asks before a bucket stops to call a function. */
export function DeleteTriggerView({ bucketName, trigger, onBack }: Props) {
  // Blocks only the Delete button and adds the reason above it; Cancel keeps working for a
  // read-only profile.
  const isReadOnly = useReadOnlyProfileGuard();
  // A failure arrives as `problem` and is shown above the buttons, while the trigger's details
  // stay in view.
  const { run, isPending, problem } = useTriggerRemoval(bucketName, { onRemoved: onBack });
  // The short name is for display only: the removal gets the whole `trigger`.
  const name = lambdaNameFromArn(trigger.functionArn);
  return (
    <TriggerView title="Delete Trigger?" isHeld={isPending} onBack={onBack}>
      <p>
        This will remove the S3 event notification that triggers{' '}
        <strong className="wrap-anywhere">{name}</strong>. The Lambda function itself will not be deleted.
      </p>
      <div className="grid gap-2 rounded-md border border-line px-3 py-2.5">
        <p className="wrap-anywhere select-text">
          <span className="text-muted">Function:</span> {name}
        </p>
        <EventBadges events={trigger.events.map(s3EventLabel)} />
        <KeyFacts {...trigger} />
      </div>
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      {isReadOnly && <ReadOnlyReason what="deleting triggers" />}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={isPending} onClick={onBack}>
          Cancel
        </Button>
        <Button
          variant="destructive"
          disabled={isReadOnly}
          loading={isPending}
          loadingText="Deleting…"
          onClick={() => run(trigger)}
        >
          Delete Trigger
        </Button>
      </div>
    </TriggerView>
  );
}
