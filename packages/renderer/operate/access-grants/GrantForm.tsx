/*
 * Collects the place, the permission and the grantee of a new grant in one draft and sends it when
 * the checks pass. Each field writes to the draft through `change`, and `useCheckedForm` stands
 * between the submit button and `saving.run`. The form closes itself after a success, while a
 * failed request leaves it open with what was typed.
 */
import type { AccessGrantInput, AccessGrantsLocation } from '@corvane/bridge/permissions/accessGrants.ts';
import { useState } from 'react';
import { SettingForm, useCheckedForm, useSettingChange } from '../../bucket-settings/index.ts';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { useGrantChanges } from './useGrantChanges.ts';

interface Props {
  region: string;
  locations: readonly AccessGrantsLocation[];
  /**
   * Called on cancel, and also after the grant was created.
   */
  onClose: () => void;
}

/**
 * The keys are sent as `granteeType`, the values are only labels.
 */
const granteeTypes = {
  IAM: 'IAM user or role',
  DIRECTORY_USER: 'Person in IAM Identity Center',
  DIRECTORY_GROUP: 'Group in IAM Identity Center',
};

/** Who is to get what. */
export function GrantForm({ region, locations, onClose }: Props) {
  // `Required` makes the draft start with a value for each field, so the inputs are controlled
  // from the first render. The first location is chosen in advance, and `GrantList` does not let
  // the form be opened while there is none.
  const [draft, setDraft] = useState<Required<AccessGrantInput>>({
    locationId: locations[0]?.AccessGrantsLocationId ?? '',
    subPrefix: '',
    scope: 'prefix',
    granteeType: 'IAM',
    granteeIdentifier: '',
    permission: 'READ',
  });
  // Merges into the draft of the current render. Fields that change together must go into one
  // call, since a second call in the same event would start from the old draft and undo the first.
  const change = (changed: Partial<typeof draft>) => setDraft({ ...draft, ...changed });
  const { create } = useGrantChanges(region);
  // `onClose` comes after the awaited `create`, so a rejection skips it.
  const saving = useSettingChange(
    async () => {
      await create(draft);
      onClose();
      return { title: 'Access given', message: draft.granteeIdentifier.trim() };
    },
    { title: 'No access given', permission: 's3:CreateAccessGrant' },
  );
  const isObject = draft.scope === 'object';
  // Blanks count as empty. With the scope `object` and a path of two spaces, the trimmed path is
  // empty and the fault is 'Name the file.' With the scope `prefix` the same path is accepted,
  // because an empty folder means all that is in the location.
  const { faults, submit } = useCheckedForm(
    {
      grantee: draft.granteeIdentifier.trim() ? undefined : 'Say who gets it.',
      subPrefix: isObject && !draft.subPrefix?.trim() ? 'Name the file.' : undefined,
    },
    saving.run,
  );
  // A location without a scope is listed under its id. The labels, placeholders and hints follow
  // the draft, so switching between folder and file, or from IAM to the directory, keeps what was
  // typed.
  return (
    <SettingForm
      title="New grant"
      submitLabel="Give access"
      savingLabel="Giving access…"
      saving={saving}
      onSubmit={submit}
      onCancel={onClose}
    >
      <div className="grid grid-cols-2 items-start gap-4">
        <ChoiceField
          label="Where"
          choices={Object.fromEntries(
            locations.map(({ AccessGrantsLocationId: id = '', LocationScope = id }) => [id, LocationScope]),
          )}
          value={draft.locationId}
          onChange={(locationId) => change({ locationId })}
        />
        <ChoiceField
          label="What"
          choices={{ prefix: 'A folder, with all in it', object: 'A single file' }}
          value={draft.scope ?? 'prefix'}
          onChange={(scope) => change({ scope })}
        />
        <TextField
          label={isObject ? 'File, from there on' : 'Folder, from there on'}
          placeholder={isObject ? 'reports/q3.csv' : 'reports/*'}
          hint={isObject ? undefined : 'Empty for all that is there'}
          fault={faults.subPrefix}
          value={draft.subPrefix ?? ''}
          onChange={(subPrefix) => change({ subPrefix })}
        />
        <ChoiceField
          label="May"
          choices={{ READ: 'Read', WRITE: 'Write', READWRITE: 'Read and write' }}
          value={draft.permission}
          onChange={(permission) => change({ permission })}
        />
        <ChoiceField
          label="Who"
          choices={granteeTypes}
          value={draft.granteeType}
          onChange={(granteeType) => change({ granteeType })}
        />
        <TextField
          label={draft.granteeType === 'IAM' ? 'ARN' : 'Id in the directory'}
          placeholder={draft.granteeType === 'IAM' ? 'arn:aws:iam::123456789012:role/Editors' : ''}
          fault={faults.grantee}
          value={draft.granteeIdentifier}
          onChange={(granteeIdentifier) => change({ granteeIdentifier })}
        />
      </div>
    </SettingForm>
  );
}
