import { useId } from 'react';
import { FieldHint, Input, Label } from '../../ui/index.ts';

interface Props {
  name: string;
  onChange: (name: string) => void;
  fault: string | undefined;
  disabled: boolean;
}

/** Where a new annotation gets its name. */
export function NameField({ name, onChange, fault, disabled }: Props) {
  const id = useId();
  const shownFault = name && fault;
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>Name</Label>
      <Input
        id={id}
        value={name}
        onChange={(event) => onChange(event.target.value)}
        placeholder="mediainfo"
        disabled={disabled}
        spellCheck={false}
        autoComplete="off"
        aria-invalid={Boolean(shownFault)}
        aria-describedby={`${id}hint`}
        className="font-mono text-code"
      />
      <div id={`${id}hint`}>
        {shownFault ? (
          <FieldHint variant="error">{shownFault}</FieldHint>
        ) : (
          <FieldHint>Up to 512 bytes. Names starting with "aws" or "s3" are reserved.</FieldHint>
        )}
      </div>
    </div>
  );
}
