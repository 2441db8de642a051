import { useId } from 'react';
import { Checkbox, Label } from '../../ui/index.ts';

export interface AcknowledgementProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** What the user must tick before money is spent. */
export function Acknowledgement({ checked, onChange }: AcknowledgementProps) {
  const text = useId();
  return (
    <Label className="items-start gap-2.5 font-normal">
      <Checkbox
        aria-label="Acknowledge estimated AWS charges"
        aria-describedby={text}
        className="mt-0.5"
        checked={checked}
        onCheckedChange={(state) => onChange(state === true)}
        // The kit's checkbox answers to the space bar only.
        onKeyDown={(event) => {
          if (event.key === 'Enter') onChange(!checked);
        }}
      />
      <span id={text}>
        <strong className="block font-semibold">I reviewed the permissions and estimated charges.</strong>
        <span className="text-muted text-xs">
          I understand the actual AWS bill can differ and this action may trigger downstream services.
        </span>
      </span>
    </Label>
  );
}
