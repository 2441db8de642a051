import { type ComponentProps, useId } from 'react';
import { FieldHint, Input, Label } from '../../ui/index.ts';

interface SignInFieldProps extends ComponentProps<typeof Input> {
  label: string;
  hint?: string;
}

/** A named field of a sign-in dialog. One that is `readOnly` can be seen to be so. */
export function SignInField({ label, hint, ...rest }: SignInFieldProps) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <Input
        id={id}
        aria-describedby={hint && `${id}-hint`}
        autoComplete="off"
        spellCheck={false}
        className="read-only:border-line read-only:bg-canvas read-only:text-muted"
        {...rest}
      />
      {hint && <FieldHint id={`${id}-hint`}>{hint}</FieldHint>}
    </div>
  );
}
