/*
 * Pairs a checkbox with its label and a muted hint beneath it. The generated id ties the hint to
 * the box as its description, while the label is given as its name, so the two are announced
 * apart.
 */
import { useId } from 'react';
import { Checkbox, Label } from '../../ui/index.ts';

interface CheckboxFieldProps {
  label: string;
  /** What it means, under the label. */
  hint: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** A checkbox with its explanation. */
export function CheckboxField({ label, hint, checked, onChange }: CheckboxFieldProps) {
  const id = useId();
  return (
    <Label className="items-start gap-2.5 font-normal">
      <Checkbox
        aria-label={label}
        aria-describedby={id}
        className="mt-0.5"
        checked={checked}
        onCheckedChange={(state) => onChange(state === true)}
      />
      <span>
        {label}
        <span id={id} className="block text-muted text-xs">
          {hint}
        </span>
      </span>
    </Label>
  );
}
