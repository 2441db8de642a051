/*
 * Draws one template parameter as a checkbox, a text area or a single-line input, chosen by the
 * parameter's name. In each case the value goes in and out as a string, so the parent can keep all
 * parameters in one record.
 */
import { useId } from 'react';
import { Checkbox, Input, Label, Textarea } from '../../ui/index.ts';
import type { CliParameter } from '../commands/cliCommandTemplate.ts';

interface Props {
  name: CliParameter;
  /**
   * Adds the mark and, on a text field, the `required` attribute. What holds back a command that
   * lacks a value is `fillCommandFromTemplate`.
   */
  isRequired: boolean;
  value: string;
  onChange: (value: string) => void;
}

/** Their text says nothing, only whether there is one. */
const flags: readonly CliParameter[] = ['deleteFlag', 'force'];

/** Says one thing that a command is to be about. */
export function ParameterField({ name, isRequired, value, onChange }: Props) {
  const id = useId();
  const label = (
    <Label htmlFor={id} className="gap-0 whitespace-pre">
      {name}
      {isRequired ? (
        <span className="text-danger"> *</span>
      ) : (
        <span className="font-normal text-muted"> (optional)</span>
      )}
    </Label>
  );
  // Ticked is 'true' and unticked is the empty string. Comparing with `true` turns an
  // indeterminate state into the empty string as well.
  if (flags.includes(name))
    return (
      <div className="flex items-center gap-2">
        <Checkbox
          id={id}
          checked={value !== ''}
          onCheckedChange={(isOn) => onChange(isOn === true ? 'true' : '')}
        />
        {label}
      </div>
    );
  // Only here a value has several lines.
  const Field = name === 'keys' ? Textarea : Input;
  return (
    <div className="grid gap-1.5">
      {label}
      <Field
        id={id}
        required={isRequired}
        placeholder={`Enter ${name}`}
        autoComplete="off"
        spellCheck={false}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </div>
  );
}
