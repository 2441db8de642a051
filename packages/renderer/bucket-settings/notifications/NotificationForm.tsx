import { useState } from 'react';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { destinationOf } from './destinations.ts';
import { EventsField } from './EventsField.tsx';
import { faultsOf, type NotificationDraft, notificationOf } from './notificationDraft.ts';
import type { NotificationChanges } from './useNotificationChanges.ts';

const destinationTypes = { lambda: 'Lambda Function', sqs: 'SQS Queue', sns: 'SNS Topic' };

interface Props {
  draft: NotificationDraft;
  onDraft: (draft: NotificationDraft) => void;
  changes: NotificationChanges;
  onAdded: () => void;
  onCancel: () => void;
}

/** The fields of a new notification. */
export function NotificationForm({ draft, onDraft, changes, onAdded, onCancel }: Props) {
  const [isTried, setIsTried] = useState(false);
  const found = faultsOf(draft);
  const faults = isTried ? found : {};
  const { run, problem } = useSettingChange(async () => {
    await changes.add(draft.destination, notificationOf(draft));
    onAdded();
    return { title: 'Added', message: 'Notification added' };
  });
  const change = (edits: Partial<NotificationDraft>) => onDraft({ ...draft, ...edits });
  return (
    <SettingForm
      title="New Notification"
      submitLabel="Add Notification"
      saving={{ isPending: changes.isChanging, problem }}
      onSubmit={() => {
        setIsTried(true);
        if (!Object.keys(found).length) void run();
      }}
      onCancel={onCancel}
    >
      <div className="grid grid-cols-[minmax(0,1fr)_minmax(0,2fr)] items-start gap-4">
        <ChoiceField
          label="Destination Type"
          choices={destinationTypes}
          value={draft.destination}
          onChange={(destination) => change({ destination })}
        />
        <TextField
          label="ARN *"
          fault={faults.arn}
          placeholder={`arn:aws:${draft.destination}:...`}
          value={draft.arn}
          onChange={(arn) => change({ arn, destination: destinationOf(arn) ?? draft.destination })}
          // The ARN also tells the type.
          autoFocus
        />
      </div>
      <EventsField events={draft.events} fault={faults.events} onChange={(events) => change({ events })} />
      <div className="grid grid-cols-2 gap-4">
        <TextField
          label="Prefix Filter"
          placeholder="images/"
          value={draft.prefix}
          onChange={(prefix) => change({ prefix })}
        />
        <TextField
          label="Suffix Filter"
          placeholder=".jpg"
          value={draft.suffix}
          onChange={(suffix) => change({ suffix })}
        />
      </div>
    </SettingForm>
  );
}
