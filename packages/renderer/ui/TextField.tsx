import type { ComponentProps } from 'react';
import { Field } from './Field.tsx';
import { Input } from './Input.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

interface Props
  extends Omit<ComponentProps<typeof Input>, 'onChange'>,
    Pick<ComponentProps<typeof Field>, 'label' | 'fault' | 'hint'> {
  onChange: (text: string) => void;
}

/** One line to type into, under its label. One that is `readOnly` can be seen to be so. */
export function TextField({ label, fault, hint, onChange, className, ...rest }: Props) {
  return (
    <Field label={label} fault={fault} hint={hint}>
      {(attributes) => (
        <Input
          {...attributes}
          className={mergeClassNames('[&[readonly]]:border-line [&[readonly]]:text-muted', className)}
          onChange={({ target }) => onChange(target.value)}
          {...rest}
        />
      )}
    </Field>
  );
}
