/*
 * Lays out the inputs for an S3-compatible server as controlled fields: each shows its value from
 * the form and reports an edit through onChange, while the parent keeps the state. The refusal is
 * not displayed here; it only decides whether the endpoint or the Region is marked invalid.
 */
import type { Ref } from 'react';
import { TextField } from '../../ui/index.ts';
import { CheckboxField } from '../network/CheckboxField.tsx';
import type { ServerForm } from './useServerForm.ts';

interface ServerFieldsProps {
  form: ServerForm;
  /**
   * Gets just the field that was edited, for example { region: 'auto' }, so the parent has to
   * merge it into the form rather than replace the form with it.
   */
  onChange: (changes: Partial<ServerForm>) => void;
  /** Why the endpoint or its Region cannot be used. */
  refusal: string;
  /**
   * The parent owns the refs to the two key inputs and can reach them directly, for instance to
   * focus them.
   */
  keyField: Ref<HTMLInputElement>;
  secretField: Ref<HTMLInputElement>;
}

/** Where the server is, and the keys to sign in with. */
export function ServerFields({ form, onChange, refusal, keyField, secretField }: ServerFieldsProps) {
  // The wording of the refusal tells which field is at fault. One that starts with 'Signing
  // Region' marks the Region, any other text marks the endpoint, and an empty one marks neither.
  // If that message is reworded, this prefix must follow, or the mark moves to the endpoint.
  const isRegionRefused = refusal.startsWith('Signing Region');
  return (
    <>
      <div className="grid gap-3 sm:grid-cols-2">
        <div className="sm:col-span-2">
          <TextField
            label="Endpoint URL"
            aria-label="S3-compatible endpoint URL"
            placeholder="https://s3.example.com"
            value={form.endpoint}
            aria-invalid={!!refusal && !isRegionRefused}
            onChange={(endpoint) => onChange({ endpoint })}
          />
        </div>
        <TextField
          label="Signing Region"
          aria-label="S3-compatible signing Region"
          placeholder="Region or auto"
          value={form.region}
          aria-invalid={isRegionRefused}
          onChange={(region) => onChange({ region })}
        />
        <TextField
          label="Connection label"
          placeholder="Connection label"
          value={form.label}
          onChange={(label) => onChange({ label })}
        />
        <TextField
          ref={keyField}
          label="Access key ID"
          aria-label="Compatible access key ID"
          placeholder="Access key ID"
          autoComplete="username"
          value={form.accessKeyId}
          onChange={(accessKeyId) => onChange({ accessKeyId })}
        />
        <TextField
          ref={secretField}
          label="Secret access key"
          aria-label="Compatible secret access key"
          placeholder="Secret access key"
          type="password"
          autoComplete="current-password"
          value={form.secret}
          onChange={(secret) => onChange({ secret })}
        />
      </div>
      <CheckboxField
        label="Use path-style addressing"
        hint="Recommended for MinIO and many compatible services. Disable only when the provider requires bucket names in the hostname."
        checked={form.pathStyle}
        onChange={(pathStyle) => onChange({ pathStyle })}
      />
    </>
  );
}
