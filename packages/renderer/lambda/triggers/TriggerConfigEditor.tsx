/*
 * Edits the events and the key filter of one trigger. The draft starts as a copy of the trigger's
 * values, the fields change it through `change`, and `save` hands it to `useTriggerUpdate`, which
 * also knows the original trigger. A conflict with another notification and other problems are
 * shown above the buttons, and the draft stays as it was typed.
 */
import { S3_EVENT_CATEGORIES } from '@corvane/bridge/lambda/s3Events.ts';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Badge, Button, CollapsibleSection, InlineNotice, TextField, useToast } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { EventOptions } from '../events/EventOptions.tsx';
import { lambdaNameFromArn } from './arnNames.ts';
import { TriggerView } from './TriggerView.tsx';
import { useTriggerUpdate } from './useTriggerUpdate.ts';

interface Props {
  bucketName: string;
  trigger: DirectTrigger;
  onBack: () => void;
}

/** Changes for which events and keys a bucket calls a function. */
export function TriggerConfigEditor({ bucketName, trigger, onBack }: Props) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  // A trigger may have no prefix or suffix. The fallback gives the text fields a string from the
  // start.
  const { events: seenEvents, prefix: seenPrefix = '', suffix: seenSuffix = '' } = trigger;
  // The trigger is read into the state on the first render and not again, so a changed `trigger`
  // prop does not overwrite what the user has entered.
  const [edited, setEdited] = useState({ events: seenEvents, prefix: seenPrefix, suffix: seenSuffix });
  const { events, prefix, suffix } = edited;
  const { run, isPending, problem, conflict, clearConflict } = useTriggerUpdate(bucketName, trigger, onBack);
  // A reported conflict belongs to the draft that was sent, so the first change after it takes the
  // notice away. The new draft builds on `edited` from the current render; values that change
  // together should go into one call, because a second call in the same handler would undo the
  // first.
  const change = (changes: Partial<typeof edited>) => {
    clearConflict();
    setEdited({ ...edited, ...changes });
  };
  // A draft without events ends in a toast and sends nothing. The prefix and suffix are not
  // checked here.
  const save = () => {
    if (events.length > 0) void run(edited);
    else push({ variant: 'error', title: 'Error', message: 'Select at least one event' });
  };
  return (
    <TriggerView
      title={`Edit Trigger — ${lambdaNameFromArn(trigger.functionArn)}`}
      isHeld={isPending}
      onBack={onBack}
    >
      <section aria-label="S3 Events" className="grid gap-2">
        <h4 className="font-medium">S3 Events</h4>
        <div className="grid gap-3 rounded-md border border-line px-4 py-3">
          {S3_EVENT_CATEGORIES.map((category) => {
            // Counts the chosen events of this category: two chosen out of three give a badge with
            // 2, and none gives no badge. The total below counts `events` directly, so an event
            // that is in no category shows up there but in none of the badges.
            const count = category.events.filter(({ value }) => events.includes(value)).length;
            // `next` replaces the whole selection, not just the part of this category.
            // EventOptions therefore gets all chosen events in `chosen`, or those of the other
            // categories would be lost.
            return (
              <CollapsibleSection
                key={category.id}
                title={category.label}
                badge={count > 0 && <Badge variant="secondary">{count}</Badge>}
              >
                <div className="grid grid-cols-2 gap-2">
                  <EventOptions
                    events={category.events}
                    chosen={events}
                    onChange={(next) => change({ events: next })}
                  />
                </div>
              </CollapsibleSection>
            );
          })}
        </div>
        <p role="status" className="text-muted text-xs">
          {formatCount(events.length)} event{events.length !== 1 && 's'} selected
        </p>
      </section>
      <div className="grid grid-cols-2 gap-4">
        <TextField
          label="Key Prefix Filter"
          placeholder="e.g. uploads/"
          className="font-mono"
          value={prefix}
          onChange={(next) => change({ prefix: next })}
        />
        <TextField
          label="Key Suffix Filter"
          placeholder="e.g. .jpg"
          className="font-mono"
          value={suffix}
          onChange={(next) => change({ suffix: next })}
        />
      </div>
      {conflict && (
        <InlineNotice variant="danger" title="Not saved: this overlaps another notification">
          {conflict}
        </InlineNotice>
      )}
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      {isReadOnly && <ReadOnlyReason what="changing triggers" />}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={isPending} onClick={onBack}>
          Cancel
        </Button>
        <Button disabled={isReadOnly} loading={isPending} loadingText="Saving…" onClick={save}>
          Save Changes
        </Button>
      </div>
    </TriggerView>
  );
}
