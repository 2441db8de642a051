import { Info } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import type { useProviderCapabilities } from '../../connections/index.ts';
import { FieldHint, IconButton, Label, Switch } from '../../ui/index.ts';

interface Props {
  label: string;
  /** What the switch does, under the label. */
  help: ReactNode;
  /** What else there is to know, behind a small button. */
  info?: ReactNode;
  /** What the connection's provider makes of it. */
  gate?: ReturnType<ReturnType<typeof useProviderCapabilities>['gate']>;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** A setting that is on or off. */
export function SwitchField({ label, help, info, gate, checked, disabled = false, onChange }: Props) {
  const id = useId();
  const isBlocked = gate?.state === 'blocked';
  return (
    <div className="flex items-start gap-4">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-1">
          <Label htmlFor={id}>{label}</Label>
          {info && <InfoButton label={`About “${label}”`}>{info}</InfoButton>}
        </div>
        <div id={`${id}texts`} className="mt-0.5 grid gap-1">
          <FieldHint>{help}</FieldHint>
          {gate && gate.state !== 'available' && gate.reason && <FieldHint>{gate.reason}</FieldHint>}
        </div>
      </div>
      <Switch
        id={id}
        aria-describedby={`${id}texts`}
        title={isBlocked ? gate.reason : undefined}
        checked={checked}
        disabled={disabled || isBlocked}
        onCheckedChange={onChange}
      />
    </div>
  );
}

/** Tells more about a setting when it is pointed at. */
export function InfoButton({ label, children }: { label: string; children: ReactNode }) {
  return (
    <IconButton label={label} title={children} className="size-5 text-muted">
      <Info aria-hidden className="size-3.5" />
    </IconButton>
  );
}
