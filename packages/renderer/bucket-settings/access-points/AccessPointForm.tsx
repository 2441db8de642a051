/*
 * Shows the fields for a new access point and checks them on each render. The draft belongs to the
 * parent: each field reports only its own part through `onChange`, and the next render brings the
 * merged draft back. Submitting goes through `useCheckedForm`, which gets the faults found here
 * and holds back `onSubmit` while there are some.
 */
import { isVpcId, vpcIdFault } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { type ComponentProps, useId } from 'react';
import { FieldHint, Label, Switch, TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';

/** What the user has filled in for a new access point. */
export interface AccessPointDraft {
  name: string;
  vpcId: string;
  blocksPublic: boolean;
}

interface Props
  extends Pick<ComponentProps<typeof SettingForm>, 'saving' | 'isHeld' | 'onSubmit' | 'onCancel'> {
  draft: AccessPointDraft;
  /** Takes what the user has changed in it. */
  onChange: (changed: Partial<AccessPointDraft>) => void;
}

/** What the user fills in for a new access point. */
export function AccessPointForm({ draft, onChange, onSubmit, ...frame }: Props) {
  const id = useId();
  // Trimmed for the check only. The draft keeps the spaces as typed, so whoever sends it has to
  // trim it again.
  const vpcId = draft.vpcId.trim();
  // An empty ID is no fault, as the field is optional: '' gives undefined, while 'vpc-0123ABCD'
  // gives the fault text.
  const wrongVpcId = vpcId && !isVpcId(vpcId) ? vpcIdFault : undefined;
  const missingName = draft.name.trim() ? undefined : 'Access point name is required';
  // The name field shows `faults.name`, so an untouched form does not complain before it is
  // submitted. The VPC field shows `wrongVpcId` itself, and so complains while the user types.
  const { faults, submit } = useCheckedForm({ name: missingName, vpcId: wrongVpcId }, onSubmit);
  return (
    <SettingForm
      title="New Access Point"
      submitLabel="Create"
      savingLabel="Creating..."
      onSubmit={submit}
      {...frame}
    >
      <div className="grid grid-cols-2 items-start gap-4">
        <TextField
          label="Name *"
          fault={faults.name}
          placeholder="my-access-point"
          value={draft.name}
          onChange={(name) => onChange({ name })}
        />
        <TextField
          label="VPC ID (optional)"
          aria-label="VPC ID"
          fault={wrongVpcId}
          hint="Lets in only what comes from this network"
          placeholder="vpc-0123456789abcdef0"
          value={draft.vpcId}
          onChange={(text) => onChange({ vpcId: text })}
        />
      </div>
      <div className="grid gap-1">
        <div className="flex items-center gap-2">
          <Switch
            id={id}
            aria-describedby={`${id}hint`}
            checked={draft.blocksPublic}
            onCheckedChange={(blocksPublic) => onChange({ blocksPublic })}
          />
          <Label htmlFor={id}>Block all public access</Label>
        </div>
        <FieldHint id={`${id}hint`}>AWS does not let you change this or the network later.</FieldHint>
      </div>
    </SettingForm>
  );
}
