/*
 * A controlled field for an annotation's name, which shows either its fault or the rules for
 * names.
 */
import { TextField } from '../../ui/index.ts';

interface Props {
  name: string;
  onChange: (name: string) => void;
  fault: string | undefined;
  disabled: boolean;
}

/** Where a new annotation gets its name. */
export function NameField({ name, onChange, fault, disabled }: Props) {
  // An untouched field shows the hint, although its caller may already pass "Enter a name."
  const shownFault = name ? fault : undefined;
  return (
    <TextField
      label="Name"
      fault={shownFault}
      hint={shownFault ? '' : 'Up to 512 bytes. Names starting with "aws" or "s3" are reserved.'}
      value={name}
      onChange={onChange}
      placeholder="mediainfo"
      disabled={disabled}
      className="font-mono text-code"
    />
  );
}
