/*
 * Chooses how the bucket's events are delivered and sets the batching that only the queue needs.
 * The selected mode decides what follows the radio group: a note about the adapter for modes that
 * wrap the event, and two amounts for SQS. The event types chosen elsewhere in the form decide
 * whether EventBridge can be picked.
 */
import type { TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import { FieldHint, RadioGroup, RadioGroupOption } from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import { deliveryModes } from '../form/optionTables.ts';
import { AmountField } from './AmountField.tsx';

/** How a bucket's events reach the function. */
export function TriggerDeliverySelector({ form, change }: FormProps) {
  const { triggerMode, eventTypes } = form;
  // One replication event among the chosen types is enough to disable EventBridge, even if the
  // others could be delivered that way.
  const hasReplication = eventTypes.some((event) => event.startsWith('s3:Replication'));
  // Words for the adapter's hint. Direct S3 delivery needs no conversion, so its entry is
  // undefined and the hint disappears.
  const sender = {
    s3: undefined,
    eventbridge: 'EventBridge events',
    sqs: 'SQS messages (failed ones are retried individually)',
  }[triggerMode];
  // Both amounts are numbers at all times: an emptied batch size counts as 1, and an emptied
  // window as 0, which means no waiting.
  return (
    <section className="grid gap-3">
      <h3 className="font-medium text-sm">Delivery</h3>
      <RadioGroup
        aria-label="Delivery"
        className="@2xl:grid-cols-3"
        value={triggerMode}
        onValueChange={(mode) => change({ triggerMode: mode as TriggerMode })}
      >
        {deliveryModes.map(({ id, title, summary, bestFor }) => (
          <RadioGroupOption
            key={id}
            card
            value={id}
            title={title}
            description={`${summary} Best for: ${bestFor}`}
            disabledReason={
              id === 'eventbridge' &&
              hasReplication &&
              "Replication events aren't delivered to EventBridge, so that option is unavailable."
            }
          />
        ))}
      </RadioGroup>
      {sender && (
        <FieldHint>
          Your handler keeps receiving the familiar event.Records[].s3 shape: Corvane packages a small adapter
          that converts {sender} before calling it.
        </FieldHint>
      )}
      {triggerMode === 'sqs' && (
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <AmountField
            label="Batch size"
            min={1}
            max={10_000}
            hint="Messages per invocation (1-10,000)."
            value={form.sqsBatchSize}
            ifEmpty={1}
            onChange={(sqsBatchSize) => change({ sqsBatchSize })}
          />
          <AmountField
            label="Batching window (seconds)"
            min={0}
            max={300}
            hint="Wait up to this long to fill a batch. Required for batches above 10."
            value={form.sqsBatchingWindowSeconds}
            ifEmpty={0}
            onChange={(sqsBatchingWindowSeconds) => change({ sqsBatchingWindowSeconds })}
          />
        </div>
      )}
    </section>
  );
}
