import { type ComponentProps, useId } from 'react';
import { FieldHint, Input, Label, mergeClassNames } from '../../ui/index.ts';

interface TextFieldProps extends Omit<ComponentProps<typeof Input>, 'onChange'> {
  label: string;
  /** The accessible name, when it says more than the label. */
  name?: string;
  hint?: string;
  isInvalid?: boolean;
  onChange: (text: string) => void;
}

/**
 * A field for an address, a name or a key under its label. The browser neither completes nor corrects it. One that is
 * `readOnly` can be seen to be so.
 */
export function TextField({
  label,
  name,
  hint,
  isInvalid = false,
  onChange,
  className,
  ...rest
}: TextFieldProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('grid gap-1.5', className)}>
      <Label htmlFor={id}>{label}</Label>
      <Input
        id={id}
        {...(name && { 'aria-label': name })}
        aria-describedby={hint && `${id}-hint`}
        aria-invalid={isInvalid}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
        className="read-only:border-line read-only:bg-canvas read-only:text-muted"
        onChange={({ target }) => onChange(target.value)}
        {...rest}
      />
      {hint && <FieldHint id={`${id}-hint`}>{hint}</FieldHint>}
    </div>
  );
}
