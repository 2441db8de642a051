import { useState } from 'react';
import { saveSession } from '../../connections/index.ts';
import { Field, Input } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';

interface Props {
  /** What the user has typed, also before. */
  label: string;
  onLabel: (label: string) => void;
  onClose: () => void;
}

/** Asks for the name under which the present connection is saved. */
export function SaveSessionForm({ label, onLabel, onClose }: Props) {
  const [isMissing, setIsMissing] = useState(false);
  const saving = useSettingChange(async () => {
    await saveSession(label.trim());
    onLabel('');
    onClose();
    return { title: 'Saved', message: `Account "${label.trim()}" saved` };
  });
  return (
    <SettingForm
      title="Save Current Account"
      submitLabel="Save"
      saving={saving}
      onSubmit={() => (label.trim() ? void saving.run() : setIsMissing(true))}
      onCancel={onClose}
    >
      <Field label="Label *" fault={isMissing && !label.trim() ? 'Label is required' : undefined}>
        {(attributes) => (
          <Input
            {...attributes}
            placeholder="Production Account"
            className="max-w-sm"
            value={label}
            onChange={(event) => onLabel(event.target.value)}
            // The user has just asked for it.
            autoFocus
          />
        )}
      </Field>
    </SettingForm>
  );
}
