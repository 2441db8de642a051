import { Check, ChevronRight } from 'lucide-react';
import { DropdownMenu as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { floatingLabel, floatingRow, floatingSeparator, floatingSurface } from './floating.ts';
import { mergeClassNames } from './mergeClassNames.ts';

/** A menu that a button opens: holds the trigger and the content. */
export const DropdownMenu = Primitive.Root;
/** The button that opens it; with `asChild`, the caller's own. */
export const DropdownMenuTrigger = Primitive.Trigger;
/** Rows that belong together. */
export const DropdownMenuGroup = Primitive.Group;
/** `DropdownMenuRadioItem`s of which one is chosen. */
export const DropdownMenuRadioGroup = Primitive.RadioGroup;
/** A menu within the menu: holds its `DropdownMenuSubTrigger` and `DropdownMenuSubContent`. */
export const DropdownMenuSub = Primitive.Sub;

const panel = [
  floatingSurface,
  'min-w-32 overflow-y-auto overflow-x-hidden p-1',
  'max-h-(--radix-dropdown-menu-content-available-height)',
  'origin-(--radix-dropdown-menu-content-transform-origin)',
];
const row = [
  floatingRow,
  'data-[disabled]:opacity-45 data-[inset]:pl-8 [&_svg:not([class*=text-])]:text-muted',
];

/** The menu itself. */
export function DropdownMenuContent({
  className,
  sideOffset = 4,
  onCloseAutoFocus,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="dropdown-menu-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={mergeClassNames(...panel, className)}
        onCloseAutoFocus={(event) => {
          onCloseAutoFocus?.(event);
          // A dialog that has opened meanwhile keeps it.
          if (document.activeElement !== document.body) event.preventDefault();
        }}
        {...rest}
      />
    </Primitive.Portal>
  );
}

interface Indentable {
  /** Lines the text up with rows that carry a check mark. */
  inset?: boolean;
}

/** A row that does something. */
export function DropdownMenuItem({
  className,
  inset,
  variant = 'default',
  ...rest
}: ComponentProps<typeof Primitive.Item> & Indentable & { variant?: 'default' | 'destructive' }) {
  return (
    <Primitive.Item
      data-slot="dropdown-menu-item"
      data-inset={inset || undefined}
      data-variant={variant}
      className={mergeClassNames(
        ...row,
        variant === 'destructive' &&
          'text-danger data-[highlighted]:bg-danger-surface [&_svg:not([class*=text-])]:text-danger',
        className,
      )}
      {...rest}
    />
  );
}

/** A row of which only one in its group is chosen. */
export function DropdownMenuRadioItem({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.RadioItem>) {
  return (
    <Primitive.RadioItem
      data-slot="dropdown-menu-radio-item"
      className={mergeClassNames(...row, 'pl-8', className)}
      {...rest}
    >
      <Primitive.ItemIndicator className="absolute left-2">
        <Check className="text-ink" />
      </Primitive.ItemIndicator>
      {children}
    </Primitive.RadioItem>
  );
}

/** A row that is on or off. The menu stays open, so that several can be chosen. */
export function DropdownMenuCheckboxItem({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.CheckboxItem>) {
  return (
    <Primitive.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      className={mergeClassNames(...row, 'pl-8', className)}
      onSelect={(event) => event.preventDefault()}
      {...rest}
    >
      <Primitive.ItemIndicator className="absolute left-2">
        <Check className="text-ink" />
      </Primitive.ItemIndicator>
      {children}
    </Primitive.CheckboxItem>
  );
}

/** The heading of a group of rows. */
export function DropdownMenuLabel({
  className,
  inset,
  ...rest
}: ComponentProps<typeof Primitive.Label> & Indentable) {
  return (
    <Primitive.Label
      data-slot="dropdown-menu-label"
      data-inset={inset || undefined}
      className={mergeClassNames(floatingLabel, 'data-[inset]:pl-8', className)}
      {...rest}
    />
  );
}

/** The line between groups of rows. */
export function DropdownMenuSeparator({ className, ...rest }: ComponentProps<typeof Primitive.Separator>) {
  return (
    <Primitive.Separator
      data-slot="dropdown-menu-separator"
      // What it parts may not be offered now.
      className={mergeClassNames(
        floatingSeparator,
        'first:hidden last:hidden has-[+[role=separator]]:hidden',
        className,
      )}
      {...rest}
    />
  );
}

/** The key that does the same, at the row's end. */
export function DropdownMenuShortcut({ className, ...rest }: ComponentProps<'span'>) {
  return (
    <span
      data-slot="dropdown-menu-shortcut"
      className={mergeClassNames('ml-auto pl-6 text-muted text-xs', className)}
      {...rest}
    />
  );
}

/** The row that opens a menu beside this one. */
export function DropdownMenuSubTrigger({
  className,
  inset,
  children,
  ...rest
}: ComponentProps<typeof Primitive.SubTrigger> & Indentable) {
  return (
    <Primitive.SubTrigger
      data-slot="dropdown-menu-sub-trigger"
      data-inset={inset || undefined}
      className={mergeClassNames(...row, 'data-[state=open]:bg-hover', className)}
      {...rest}
    >
      {children}
      <ChevronRight className="ml-auto" />
    </Primitive.SubTrigger>
  );
}

/** The menu beside it. */
export function DropdownMenuSubContent({ className, ...rest }: ComponentProps<typeof Primitive.SubContent>) {
  return (
    <Primitive.Portal>
      <Primitive.SubContent
        data-slot="dropdown-menu-sub-content"
        collisionPadding={8}
        className={mergeClassNames(...panel, className)}
        {...rest}
      />
    </Primitive.Portal>
  );
}
