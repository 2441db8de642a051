/*
 * Collects a name and an optional description and creates a Glue database from them in the
 * configured region. Submitting hands the fault for a missing name and `saving.run` to the checked
 * form; `saving` awaits the create request, tells the parent the new name and returns the success
 * notice.
 */
import { SettingForm, useCheckedForm, useDraft, useSettingChange } from '../../../bucket-settings/index.ts';
import { useChange } from '../../../requests/index.ts';
import { TextField } from '../../../ui/index.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';

interface Props {
  /** There is nothing to go back to. */
  isFirst: boolean;
  onCancel: () => void;
  onCreated: (name: string) => void;
}

/** Makes a database, which holds tables. */
export function CreateDatabaseForm({ isFirst, onCancel, onCreated }: Props) {
  const { region } = useAthenaConfig();
  // The name is trimmed at each change, so one made of spaces alone stays empty and counts as
  // missing. The description is kept as typed.
  const [{ name, description }, change] = useDraft({ name: '', description: '' });
  const create = useChange({
    // An empty description leaves its key out of the request altogether.
    request: () => api.glueCreateDatabase({ region, name, ...(description && { description }) }),
    name: 'Creation',
    review: () => ({ operation: 'glue-catalog-create', region, resource: name }),
    touches: () => [['glueDatabases']],
  });
  const saving = useSettingChange(
    async () => {
      await create();
      // Comes after the await, so a rejected creation never reports a name to the parent.
      onCreated(name);
      return { title: 'Database created', message: name };
    },
    { title: 'The database was not created', permission: 'glue:CreateDatabase', tellsDeclined: false },
  );
  const { faults, submit } = useCheckedForm({ name: name ? undefined : 'Enter a name.' }, saving.run);
  return (
    <SettingForm
      title={isFirst ? 'The catalog has no databases yet: create the first one' : 'New database'}
      submitLabel="Create database"
      saving={saving}
      onSubmit={submit}
      isUnsaved={name !== ''}
      {...(!isFirst && { onCancel })}
    >
      <TextField
        label="Name"
        fault={faults.name}
        hint="In lower case letters, digits and underscores, queries can name it without quotes."
        value={name}
        onChange={(next) => change({ name: next.trim() })}
      />
      <TextField label="Description" value={description} onChange={(next) => change({ description: next })} />
    </SettingForm>
  );
}
