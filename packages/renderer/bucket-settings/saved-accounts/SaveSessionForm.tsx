import { saveSession } from '../../connections/index.ts';
import { TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';

interface Props {
  /** What the user has typed, also before. */
  label: string;
  onLabel: (label: string) => void;
  onClose: () => void;
}

/** Asks for the name under which the present connection is saved. */
export function SaveSessionForm({ label, onLabel, onClose }: Props) {
  const saving = useSettingChange(async () => {
    await saveSession(label.trim());
    onLabel('');
    onClose();
    return { title: 'Saved', message: `Account "${label.trim()}" saved` };
  });
  const { faults, submit } = useCheckedForm(
    { label: label.trim() ? undefined : 'Label is required' },
    saving.run,
  );
  return (
    <SettingForm
      title="Save Current Account"
      submitLabel="Save"
      saving={saving}
      onSubmit={submit}
      onCancel={onClose}
    >
      <TextField
        label="Label *"
        fault={faults.label}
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
