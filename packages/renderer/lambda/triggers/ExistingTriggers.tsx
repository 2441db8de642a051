/*
 * Lists the functions that the bucket calls, in a section that starts closed. Opening it enables
 * the reading of the triggers, and each row then offers two ways out: removing the trigger alone,
 * which the row does itself through `useTriggerRemoval`, or deleting the function as well, which
 * is left to the parent's `onDelete`. Both actions keep their own pending state, and each locks
 * the other's button while it runs.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { SquareFunction, X } from 'lucide-react';
import { useState } from 'react';
import { ReadFailure, SettingCard } from '../../bucket-settings/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { askToConfirm, Badge, Button, CollapsibleSection, ObstacleButton, Skeleton } from '../../ui/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { EventBadges, KeyFacts } from './TriggerFilter.tsx';
import { useDirectTriggers } from './useBucketTriggers.ts';
import { useTriggerRemoval } from './useTriggerRemoval.ts';

interface Props {
  bucketName: string;
  /** Deletes a function with its trigger. */
  onDelete: (functionArn: string, triggerId: string) => Promise<void>;
}

/** Which functions a bucket calls already, folded away until the user wants to see or remove them. */
export function ExistingTriggers({ bucketName, onDelete }: Props) {
  const [isOpen, setOpen] = useState(false);
  // Nothing is asked of AWS on behalf of this section while it is closed. The badge with the count
  // therefore shows only when triggers are known.
  const { reading, triggers } = useDirectTriggers(bucketName, { enabled: isOpen });
  // A failed load is handled before the empty list, so that it is not taken for a bucket without
  // triggers. A row's key falls back to its index, because a trigger's id can be empty.
  return (
    <CollapsibleSection
      title="Existing Lambda Triggers"
      badge={triggers.length > 0 && <Badge variant="secondary">{formatCount(triggers.length)}</Badge>}
      open={isOpen}
      onOpenChange={setOpen}
    >
      <div className="grid gap-3 rounded-md border border-line p-4">
        <header className="flex items-center justify-between gap-4">
          <p className="text-muted text-xs">Lambda functions triggered by this bucket</p>
          <Button
            variant="outline"
            size="sm"
            loading={reading.isFetching}
            onClick={() => void reading.refetch()}
          >
            Refresh
          </Button>
        </header>
        {reading.isPending ? (
          <Skeleton className="h-16" />
        ) : reading.isLoadingError ? (
          <ReadFailure what="the triggers" permission="s3:GetBucketNotification" reading={reading} />
        ) : triggers.length === 0 ? (
          <p className="text-muted">No Lambda triggers configured on this bucket</p>
        ) : (
          <>
            <ul aria-label="Existing Lambda Triggers" className="grid gap-3">
              {triggers.map((trigger, index) => (
                <ExistingTrigger
                  key={trigger.id || index}
                  bucketName={bucketName}
                  trigger={trigger}
                  onDelete={() => onDelete(trigger.functionArn, trigger.id)}
                />
              ))}
            </ul>
            <p className="text-muted text-xs">
              ✕ Remove trigger only · <span className="text-danger">Delete</span> = Delete function and
              trigger
            </p>
          </>
        )}
      </div>
    </CollapsibleSection>
  );
}

/**
 * A row gets `onDelete` with its own function's ARN and trigger id already filled in, so it can't
 * delete the function of another row.
 */
interface RowProps {
  bucketName: string;
  trigger: DirectTrigger;
  /** Deletes its function, too. */
  onDelete: () => Promise<void>;
}

/**
 * More than these are summed up in one last badge.
 */
const MOST_EVENTS = 3;

function ExistingTrigger({ bucketName, trigger, onDelete }: RowProps) {
  const { id, functionArn, events } = trigger;
  // Undefined when nothing is refused. Otherwise the same reason goes to both buttons, as both
  // change something in AWS.
  const obstacle = useReadOnlyRefusal()?.title;
  // The texts for success and failure are given here, since the row has no place of its own for a
  // problem.
  const removal = useTriggerRemoval(bucketName, {
    removed: { title: 'Trigger Removed', message: 'Lambda trigger has been removed from the bucket' },
    refused: 'Failed to Remove Trigger',
  });
  // Runs as soon as the button is pressed: in this row, only `remove` asks first. Wrapping it
  // gives the row the `isPending` that drives the spinner and locks the other button.
  const deletion = useSingleFlight(onDelete);
  const remove = async () => {
    // The answer is awaited before anything is sent, and a refusal leaves the trigger as it is.
    // The question names the trigger's id, because one function can have several triggers on a
    // bucket.
    const isAgreed = await askToConfirm({
      title: `Remove S3 trigger "${id}"?`,
      message: 'The bucket stops calling the function, which itself stays.',
      confirmLabel: 'Remove trigger',
    });
    if (isAgreed) await removal.run(trigger);
  };
  // Takes off the prefix to keep the badges short: `s3:ObjectCreated:*` becomes `ObjectCreated:*`.
  const names = events.map((event) => event.replace('s3:', ''));
  // Zero or less means that all names fit. With five events it is 2, so three names and `+2 more`
  // are shown; with three events it is 0, and the list stays whole.
  const more = names.length - MOST_EVENTS;
  // Each button is disabled by the other's pending state and shows a spinner for its own, so a
  // removal and a deletion of the same trigger can't be started side by side from this row.
  return (
    <SettingCard
      name={
        <span className="flex items-center gap-1.5" title={functionArn}>
          <SquareFunction aria-hidden className="size-4 shrink-0 text-muted" />
          {lambdaNameFromArn(functionArn)}
        </span>
      }
      actions={
        <>
          <ObstacleButton
            variant="ghost"
            size="sm"
            aria-label={`Remove trigger ${id} only`}
            title="Remove trigger only"
            obstacle={obstacle}
            disabled={deletion.isPending}
            loading={removal.isPending}
            onClick={remove}
          >
            <X aria-hidden />
          </ObstacleButton>
          <ObstacleButton
            variant="ghost"
            size="sm"
            className="text-danger"
            title="Delete Lambda function and trigger"
            obstacle={obstacle}
            disabled={removal.isPending}
            loading={deletion.isPending}
            onClick={deletion.run}
          >
            Delete
          </ObstacleButton>
        </>
      }
    >
      <EventBadges events={more > 0 ? [...names.slice(0, MOST_EVENTS), `+${more} more`] : names} />
      <KeyFacts {...trigger} />
    </SettingCard>
  );
}
