import { type ReactNode, useId } from 'react';
import { Checkbox } from './Checkbox.tsx';
import { Label } from './Label.tsx';

interface Props {
  checked: boolean;
  onChange: (checked: boolean) => void;
  label: string;
  /** The accessible name, where it says more than the label. */
  name?: string;
  detail?: ReactNode;
}

/** An option that can be ticked, in a frame, with what there is to know of it. */
export function OptionCard({ checked, onChange, label, name = label, detail }: Props) {
  const id = useId();
  return (
    <Label className="items-start gap-2.5 rounded-md border border-line px-3 py-2.5 font-normal transition-colors hover:border-muted">
      <Checkbox
        className="mt-0.5"
        aria-label={name}
        aria-describedby={detail ? id : undefined}
        checked={checked}
        onCheckedChange={(state) => onChange(state === true)}
      />
      <span className="min-w-0">
        <span className="font-medium">{label}</span>
        {detail && (
          <span id={id} className="block text-muted text-xs">
            {detail}
          </span>
        )}
      </span>
    </Label>
  );
}
