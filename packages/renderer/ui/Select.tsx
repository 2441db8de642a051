import { Check, ChevronDown } from 'lucide-react';
import { Select as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { fieldFrame } from './field.ts';
import { floatingLabel, floatingRow, floatingSeparator, floatingSurface } from './floating.ts';
import { mergeClassNames } from './mergeClassNames.ts';

/** One choice from a list: holds a trigger with the value, and the content with the items. */
export const Select = Primitive.Root;
/** Items that belong together, with their `SelectLabel`. */
export const SelectGroup = Primitive.Group;
/** Shows the chosen item's text, or the placeholder. */
export const SelectValue = Primitive.Value;

/** The field that opens the list. */
export function SelectTrigger({ className, children, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  return (
    <Primitive.Trigger
      className={mergeClassNames(
        fieldFrame,
        'flex h-control items-center justify-between gap-2 px-2.5 text-left',
        'data-[state=open]:border-accent data-[placeholder]:text-muted [&>span]:min-w-0 [&>span]:truncate',
        className,
      )}
      {...rest}
    >
      {children}
      <Primitive.Icon asChild>
        <ChevronDown className="size-4 shrink-0 opacity-50" />
      </Primitive.Icon>
    </Primitive.Trigger>
  );
}

/** The list that opens under the trigger, at least as wide as it. */
export function SelectContent({ className, children, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        position="popper"
        sideOffset={4}
        collisionPadding={8}
        className={mergeClassNames(
          floatingSurface,
          'max-h-(--radix-select-content-available-height) min-w-[max(8rem,var(--radix-select-trigger-width))] overflow-hidden',
          'wrap-anywhere max-w-[min(var(--radix-select-content-available-width),max(var(--radix-select-trigger-width),28rem))]',
          'origin-(--radix-select-content-transform-origin)',
          className,
        )}
        {...rest}
      >
        <Primitive.Viewport data-slot="select-viewport" className="p-1">
          {children}
        </Primitive.Viewport>
      </Primitive.Content>
    </Primitive.Portal>
  );
}

/** The heading of a group. */
export function SelectLabel({ className, ...rest }: ComponentProps<typeof Primitive.Label>) {
  return <Primitive.Label className={mergeClassNames(floatingLabel, 'pl-8', className)} {...rest} />;
}

/** One item of the list. */
export function SelectItem({ className, children, ...rest }: ComponentProps<typeof Primitive.Item>) {
  return (
    <Primitive.Item
      className={mergeClassNames(
        floatingRow,
        'pr-3 pl-8 data-[state=checked]:font-medium data-[disabled]:opacity-40',
        className,
      )}
      {...rest}
    >
      <Primitive.ItemIndicator className="absolute left-2">
        <Check />
      </Primitive.ItemIndicator>
      <Primitive.ItemText>{children}</Primitive.ItemText>
    </Primitive.Item>
  );
}

/** The line between groups. */
export function SelectSeparator({ className, ...rest }: ComponentProps<typeof Primitive.Separator>) {
  return <Primitive.Separator className={mergeClassNames(floatingSeparator, className)} {...rest} />;
}
