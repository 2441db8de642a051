/*
 * Shows the draft of a new notification, which the parent holds, and reports each edit as the few
 * fields that changed. Typing an ARN may also change the destination type; an ARN that tells none
 * leaves the type as chosen. Faults are worked out from the draft on each render and go through
 * useCheckedForm, which hands back those to show and the submit handler for the form.
 */
import type { ComponentProps } from 'react';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { destinationOf } from './destinations.ts';
import { EventsField } from './EventsField.tsx';
import { faultsOf, type NotificationDraft } from './notificationDraft.ts';

/**
 * The keys also stand as the service in the ARN's placeholder: with sqs it reads arn:aws:sqs:...
 */
const destinationTypes = { lambda: 'Lambda Function', sqs: 'SQS Queue', sns: 'SNS Topic' };

interface Props
  extends Pick<ComponentProps<typeof SettingForm>, 'saving' | 'isHeld' | 'onSubmit' | 'onCancel'> {
  draft: NotificationDraft;
  /** Takes what the user has changed in it. */
  onChange: (changed: Partial<NotificationDraft>) => void;
}

/** What the user fills in for a new notification. */
export function NotificationForm({ draft, onChange, onSubmit, ...frame }: Props) {
  // The form must get this submit, not the onSubmit from outside, or the draft would go out
  // unchecked. That is why onSubmit is taken out of the props before the rest is spread onto the
  // form.
  const { faults, submit } = useCheckedForm(faultsOf(draft), onSubmit);
  return (
    <SettingForm title="New Notification" submitLabel="Add Notification" onSubmit={submit} {...frame}>
      <div className="grid grid-cols-[minmax(0,1fr)_minmax(0,2fr)] items-start gap-4">
        <ChoiceField
          label="Destination Type"
          choices={destinationTypes}
          value={draft.destination}
          onChange={(destination) => onChange({ destination })}
        />
        <TextField
          label="ARN *"
          fault={faults.arn}
          placeholder={`arn:aws:${draft.destination}:...`}
          value={draft.arn}
          onChange={(arn) => onChange({ arn, destination: destinationOf(arn) ?? draft.destination })}
          // The ARN also tells the type.
          autoFocus
        />
      </div>
      <EventsField events={draft.events} fault={faults.events} onChange={(events) => onChange({ events })} />
      <div className="grid grid-cols-2 gap-4">
        <TextField
          label="Prefix Filter"
          placeholder="images/"
          value={draft.prefix}
          onChange={(prefix) => onChange({ prefix })}
        />
        <TextField
          label="Suffix Filter"
          placeholder=".jpg"
          value={draft.suffix}
          onChange={(suffix) => onChange({ suffix })}
        />
      </div>
    </SettingForm>
  );
}
