/*
 * Collects one grant and hands it to `onAdd`; saving it is up to the caller. One draft holds the
 * fields of all grantee types, and the chosen type decides which of them are shown, checked and at
 * last copied into the grant. Showing, `faultsOf` and `granteeOf` must therefore agree on which
 * field belongs to which type.
 */
import type { AclGrant, AclGrantee } from '@corvane/bridge/permissions/acl.ts';
import { SettingForm, useCheckedForm, useDraft } from '../../bucket-settings/index.ts';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { aclGranteeTypeOptions, aclGroupUriOptions, aclPermissionOptions } from './aclOptions.ts';

/**
 * All text fields are there as strings whatever the type, so what was typed for one type survives
 * a change to another and back.
 */
interface GrantDraft extends Record<'id' | 'displayName' | 'emailAddress' | 'uri', string> {
  type: keyof typeof aclGranteeTypeOptions;
  permission: keyof typeof aclPermissionOptions;
}

/** What the user fills in for one more grant. */
export function GrantForm({ onAdd, onCancel }: { onAdd: (grant: AclGrant) => void; onCancel: () => void }) {
  // Starts with a type and a permission already chosen, so only the grantee can be missing.
  const [draft, change] = useDraft<GrantDraft>({
    type: 'CanonicalUser',
    permission: 'READ',
    id: '',
    displayName: '',
    emailAddress: '',
    uri: '',
  });
  const { type, permission, id, displayName, emailAddress, uri } = draft;
  // The faults are worked out from the draft at each render, and the callback builds the grant
  // from the same draft.
  const { faults, submit } = useCheckedForm(faultsOf(draft), () =>
    onAdd({ grantee: granteeOf(draft), permission }),
  );
  // For a group, the list and the text field edit the same `uri`. Choosing from the list fills in
  // the text; a typed URI that the list does not know leaves the list at its placeholder.
  return (
    <SettingForm title="Add Grant" submitLabel="Add" onSubmit={submit} onCancel={onCancel}>
      <div className="grid grid-cols-2 gap-4">
        <ChoiceField
          label="Grantee Type"
          choices={aclGranteeTypeOptions}
          value={type}
          onChange={(next) => change({ type: next })}
        />
        <ChoiceField
          label="Permission"
          choices={aclPermissionOptions}
          value={permission}
          onChange={(next) => change({ permission: next })}
        />
      </div>
      {type === 'CanonicalUser' && (
        <>
          <TextField
            label="Canonical User ID *"
            placeholder="e.g., 79a59df900b949e55d96a1e698fbacedfd6e09d98eacf8f8d5218e7cd47ef2be"
            fault={faults.id}
            value={id}
            onChange={(next) => change({ id: next })}
          />
          <TextField
            label="Display Name (optional)"
            placeholder="e.g., partner-account"
            value={displayName}
            onChange={(next) => change({ displayName: next })}
          />
        </>
      )}
      {type === 'AmazonCustomerByEmail' && (
        <TextField
          label="Email Address *"
          type="email"
          placeholder="e.g., user@example.com"
          fault={faults.emailAddress}
          value={emailAddress}
          onChange={(next) => change({ emailAddress: next })}
        />
      )}
      {type === 'Group' && (
        <>
          <ChoiceField
            label="Group URI *"
            choices={aclGroupUriOptions}
            placeholder="Select or enter URI"
            value={uri in aclGroupUriOptions ? uri : ''}
            onChange={(next) => change({ uri: next })}
          />
          <TextField
            label="Or enter custom URI"
            fault={faults.uri}
            value={uri}
            onChange={(next) => change({ uri: next })}
          />
        </>
      )}
    </SettingForm>
  );
}

/**
 * Only the field of the chosen type can have a fault, for a fault in a hidden field would block
 * the form with nothing to see. With the type Group and all fields empty, `uri` alone is at fault.
 * White space counts as empty.
 */
function faultsOf({ type, id, emailAddress, uri }: GrantDraft) {
  return {
    id: type === 'CanonicalUser' && !id.trim() ? 'Canonical User ID is required.' : undefined,
    emailAddress:
      type === 'AmazonCustomerByEmail' && !emailAddress.trim() ? 'Email address is required.' : undefined,
    uri: type === 'Group' && !uri.trim() ? 'Group URI is required.' : undefined,
  };
}

/**
 * Copies just the fields of the chosen type, so leftovers of another type stay behind: an ID typed
 * before changing to Group is not sent. An empty display name is left out altogether, and
 * "79a59df9" without one gives only `type` and `id`.
 */
function granteeOf({ type, id, displayName, emailAddress, uri }: GrantDraft): AclGrantee {
  if (type === 'CanonicalUser') return { type, id, ...(displayName && { displayName }) };
  return type === 'Group' ? { type, uri } : { type, emailAddress };
}
