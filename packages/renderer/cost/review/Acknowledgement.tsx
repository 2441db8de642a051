import { type Ref, useId } from 'react';
import { Checkbox, Label } from '../../ui/index.ts';

export interface AcknowledgementProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Told when Enter is pressed on the ticked box. */
  onConfirm: () => void;
  ref: Ref<HTMLButtonElement>;
}

/** What the user must tick before money is spent. */
export function Acknowledgement({ checked, onChange, onConfirm, ref }: AcknowledgementProps) {
  const text = useId();
  return (
    <Label className="items-start gap-2.5 font-normal">
      <Checkbox
        ref={ref}
        aria-label="Acknowledge estimated AWS charges"
        aria-describedby={text}
        className="mt-0.5"
        checked={checked}
        onCheckedChange={(state) => onChange(state === true)}
        onKeyDown={(event) => {
          // One that is held down was pressed for something else.
          if (event.key === 'Enter' && checked && !event.repeat) onConfirm();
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
