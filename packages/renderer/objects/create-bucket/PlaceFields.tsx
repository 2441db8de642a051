import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Ref } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, useProviderCapabilities } from '../../connections/index.ts';
import { regionNames } from '../../text/awsRegions.ts';
import { ChoiceField, TextField } from '../../ui/index.ts';
import type { SettingsProps } from './bucketForm.ts';

interface Props extends SettingsProps {
  nameField: Ref<HTMLInputElement>;
  /** What is wrong with the name. */
  fault: string | undefined;
}

/** What the new bucket is called and where it is: all that has to be looked at. */
export function PlaceFields({ form, onChange, nameField, fault }: Props) {
  const { isCompatible } = useProviderCapabilities();
  return (
    <>
      <TextField
        label="Bucket Name"
        fault={fault}
        hint="A unique name for your bucket. Adhere to S3 naming conventions."
        ref={nameField}
        placeholder="e.g., my-unique-bucket-name"
        value={form.bucketName}
        onChange={(bucketName) => onChange({ bucketName })}
      />
      {isCompatible ? (
        <ConnectionRegion />
      ) : (
        <ChoiceField
          label="Region"
          hint="The AWS region where your bucket will be created."
          choices={regionNames}
          value={form.region}
          onChange={(region) => onChange({ region })}
        />
      )}
    </>
  );
}

/** The Region of a compatible server, which knows none of those of AWS. "auto" is no place at all. */
function ConnectionRegion() {
  const region = useStore(credentialsStore, (state) => state.region);
  if (!region || region === 'auto') return null;
  return (
    <p className="wrap-anywhere text-muted">
      The bucket will be created in this connection's Region,{' '}
      <strong className="font-medium text-ink">{visibleName(region)}</strong>.
    </p>
  );
}
