import { useState } from 'react';
import { saveSession } from '../../connections/index.ts';
import { TextField } from '../../ui/index.ts';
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
      <TextField
        label="Label *"
        fault={isMissing && !label.trim() ? 'Label is required' : undefined}
        placeholder="Production Account"
        className="max-w-sm"
        value={label}
        onChange={onLabel}
        // The user has just asked for it.
        autoFocus
      />
    </SettingForm>
  );
}
