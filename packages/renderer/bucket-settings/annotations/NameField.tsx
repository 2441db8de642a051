import { Field, Input } from '../../ui/index.ts';

interface Props {
  name: string;
  onChange: (name: string) => void;
  fault: string | undefined;
  disabled: boolean;
}

/** Where a new annotation gets its name. */
export function NameField({ name, onChange, fault, disabled }: Props) {
  const shownFault = name ? fault : undefined;
  return (
    <Field
      label="Name"
      fault={shownFault}
      hint={shownFault ? '' : 'Up to 512 bytes. Names starting with "aws" or "s3" are reserved.'}
    >
      {(attributes) => (
        <Input
          {...attributes}
          value={name}
          onChange={(event) => onChange(event.target.value)}
          placeholder="mediainfo"
          disabled={disabled}
          className="font-mono text-code"
        />
      )}
    </Field>
  );
}
