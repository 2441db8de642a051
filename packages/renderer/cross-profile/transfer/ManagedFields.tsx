/*
 * Draws the text fields for a cloud-managed copy job from a table of names, labels and
 * placeholders. It keeps no state: each keystroke hands the parent a whole new value with one
 * field replaced.
 */
import type { ManagedTransfer } from '@corvane/bridge/cross-profile/transferJob.ts';
import { Section, TextField } from '../../ui/index.ts';

/**
 * With no field optional, an empty one is an empty string and the inputs stay controlled. An empty
 * report bucket is dropped later, when the request is built.
 */
type Managed = Required<ManagedTransfer>;

interface Props {
  value: Managed;
  onChange: (value: Managed) => void;
}

/**
 * The first entry of a row is both the React key and the property that is read and written, so it
 * must be unique.
 */
const fields: [name: keyof Managed, label: string, placeholder: string][] = [
  ['roleArn', 'Batch Operations role ARN', 'arn:aws:iam::123456789012:role/S3BatchCopyRole'],
  ['manifestBucket', 'Manifest bucket', 'Manifest bucket'],
  ['manifestKey', 'Manifest key', 'manifests/objects.csv'],
  ['reportBucket', 'Report bucket', 'Optional report bucket'],
];

/** What an S3 Batch Operations job needs. */
export function ManagedFields({ value, onChange }: Props) {
  return (
    <Section title="S3 Batch Operations setup">
      <p className="mb-3 text-muted text-xs">
        The destination profile submits a cloud-managed copy job. The IAM role and CSV manifest must already
        be accessible to S3 Batch Operations.
      </p>
      <div className="grid gap-3 sm:grid-cols-2">
        {fields.map(([name, label, placeholder]) => (
          <TextField
            key={name}
            label={label}
            placeholder={placeholder}
            value={value[name]}
            onChange={(text) => onChange({ ...value, [name]: text })}
          />
        ))}
      </div>
    </Section>
  );
}
