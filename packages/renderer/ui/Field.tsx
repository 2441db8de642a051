import { type ReactNode, useId } from 'react';
import { FieldHint } from './FieldHint.tsx';
import { Label } from './Label.tsx';

interface Props {
  label: string;
  /** Stands after the label, such as a button that tells more. */
  info?: ReactNode;
  /** What is wrong with it. */
  fault?: string | undefined;
  /** What there is to know in any case. */
  hint?: string | undefined;
  /** Draws the field itself with the attributes that bind it to the texts around it. */
  children: (attributes: object) => ReactNode;
}

/** A field under its label. The browser neither completes nor corrects it. */
export function Field({ label, info, fault, hint, children }: Props) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <div className="flex items-center gap-1">
        <Label htmlFor={id}>{label}</Label>
        {info}
      </div>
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
