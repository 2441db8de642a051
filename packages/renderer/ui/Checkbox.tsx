/*
 * Wraps the Radix checkbox in the app's colours, leaving state, keyboard and form behaviour to
 * Radix, whose `data-state` attribute on the root drives both the box's colours and the choice of
 * icon.
 */
import { Check, Minus } from 'lucide-react';
import { Checkbox as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** A box that is checked, unchecked or "indeterminate". */
export function Checkbox({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  // Both icons sit in the indicator, which Radix mounts only while the box is checked or
  // indeterminate. The `group/checkbox` class lets each hide itself by the root's state:
  // "indeterminate" hides the tick and leaves the dash.
  return (
    <Primitive.Root
      data-slot="checkbox"
      className={mergeClassNames(
        'group/checkbox inline-flex size-4 shrink-0 items-center justify-center rounded-sm border border-muted bg-surface',
        'transition-colors hover:border-ink aria-invalid:border-danger aria-invalid:outline-danger',
        'data-[state=checked]:border-accent data-[state=checked]:bg-accent data-[state=checked]:text-on-accent',
        'data-[state=indeterminate]:border-accent data-[state=indeterminate]:bg-accent data-[state=indeterminate]:text-on-accent',
        'disabled:cursor-not-allowed disabled:opacity-40',
        className,
      )}
      {...rest}
    >
      <Primitive.Indicator data-slot="checkbox-indicator">
        <Check className="size-3 stroke-[2.5] group-data-[state=indeterminate]/checkbox:hidden" />
        <Minus className="size-3 stroke-[2.5] group-data-[state=checked]/checkbox:hidden" />
      </Primitive.Indicator>
    </Primitive.Root>
  );
}
