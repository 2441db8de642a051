/*
 * Wraps a monospace textarea in a labelled field with its fault, and hands changes up as plain
 * text.
 */
import type { ComponentProps } from 'react';
import { Field, Textarea } from '../../ui/index.ts';

interface Props
  extends Pick<ComponentProps<typeof Field>, 'label' | 'fault'>,
    Pick<ComponentProps<'textarea'>, 'placeholder'> {
  value: string;
  onChange: (text: string) => void;
}

/** A text of several lines as policies write it, such as ARNs. */
export function LinesField({ label, fault, onChange, ...rest }: Props) {
  // `rest` carries `value` and `placeholder`. The text is passed on whole; splitting it into lines
  // is left to the caller.
  return (
    <Field label={label} fault={fault}>
      {(attributes) => (
        <Textarea
          className="font-mono text-code"
          {...attributes}
          onChange={({ target }) => onChange(target.value)}
          {...rest}
        />
      )}
    </Field>
  );
}
