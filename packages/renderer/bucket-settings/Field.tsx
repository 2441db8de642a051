import { type ReactNode, useId } from 'react';
import { FieldHint, Label } from '../ui/index.ts';

interface Props {
  label: string;
  /** What is wrong with it. */
  fault: string | undefined;
  /** What there is to know in any case. */
  hint?: string;
  /** Draws the field itself with the attributes that bind it to the texts around it. */
  children: (attributes: object) => ReactNode;
}

/** A field under its label. The browser neither completes nor corrects it. */
export function Field({ label, fault, hint, children }: Props) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      {children({
        id,
        'aria-invalid': fault !== undefined,
        'aria-describedby': `${id}texts`,
        autoComplete: 'off',
        spellCheck: false,
      })}
      <div id={`${id}texts`} className="grid gap-1.5 empty:hidden">
        {fault && <FieldHint variant="error">{fault}</FieldHint>}
        {hint && <FieldHint>{hint}</FieldHint>}
      </div>
    </div>
  );
}
