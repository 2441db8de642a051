import { type ReactNode, type Ref, useId } from 'react';
import { Checkbox } from './Checkbox.tsx';
import { Label } from './Label.tsx';

interface AcknowledgementProps {
  /** Names the box in few words. */
  label: string;
  /** What the user says by ticking it. */
  children: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
  /** Told when Enter is pressed on the ticked box. */
  onConfirm: () => void;
  ref?: Ref<HTMLButtonElement>;
}

/** What the user must tick before something is done that costs money. */
export function Acknowledgement({
  label,
  children,
  checked,
  disabled,
  onChange,
  onConfirm,
  ref,
}: AcknowledgementProps) {
  const text = useId();
  return (
    <Label className="items-start gap-2.5 font-normal">
      <Checkbox
        ref={ref}
        aria-label={label}
        aria-describedby={text}
        className="mt-0.5"
        checked={checked}
        disabled={disabled}
        onCheckedChange={(state) => onChange(state === true)}
        onKeyDown={(event) => {
          // One that is held down was pressed for something else.
          if (event.key === 'Enter' && checked && !event.repeat) onConfirm();
        }}
      />
      <span id={text}>{children}</span>
    </Label>
  );
}
