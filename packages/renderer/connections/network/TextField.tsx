import { type ComponentProps, useId } from 'react';
import { Input, Label, mergeClassNames } from '../../ui/index.ts';

interface TextFieldProps extends Omit<ComponentProps<typeof Input>, 'onChange'> {
  label: string;
  /** The accessible name, when it says more than the label. */
  name?: string;
  isInvalid?: boolean;
  onChange: (text: string) => void;
}

/** A field for an address, a name or a key under its label. The browser neither completes nor corrects it. */
export function TextField({ label, name, isInvalid = false, onChange, className, ...rest }: TextFieldProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('grid gap-1.5', className)}>
      <Label htmlFor={id}>{label}</Label>
      <Input
        id={id}
        {...(name && { 'aria-label': name })}
        aria-invalid={isInvalid}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
        onChange={({ target }) => onChange(target.value)}
        {...rest}
      />
    </div>
  );
}
