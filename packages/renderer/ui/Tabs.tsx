import { Tabs as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Holds the strip of tabs and a panel for each; shows the one whose value it has. */
export const Tabs = Primitive.Root;

/** The strip, as wide as its tabs. With `w-full` they share the whole width; what does not fit scrolls. */
export function TabsList({ className, ...rest }: ComponentProps<typeof Primitive.List>) {
  return (
    <Primitive.List
      data-slot="tabs-list"
      // Texts for screen readers in its tabs would reach beyond it if it were not `relative`.
      className={mergeClassNames(
        'relative inline-flex min-h-fit w-fit max-w-full rounded-md bg-tab-strip p-0.75 text-muted',
        'scroll-px-10 overflow-x-auto [scrollbar-width:none]',
        className,
      )}
      onWheel={(event) => event.currentTarget.scrollBy({ left: event.deltaY })}
      {...rest}
    />
  );
}

/** Selects the panel of the same value. */
export function TabsTrigger({ className, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  return (
    <Primitive.Trigger
      data-slot="tabs-trigger"
      // Not by data-state, which a tooltip around it takes for itself.
      className={mergeClassNames(
        'inline-flex h-6.5 flex-1 items-center justify-center gap-1.5 whitespace-nowrap px-3 font-medium text-sm',
        'rounded-[calc(var(--radius-md)-3px)] border border-transparent',
        'transition-[color,background-color,border-color,box-shadow] hover:text-ink',
        'focus-visible:border-accent focus-visible:outline-accent/35 focus-visible:outline-offset-0',
        'aria-selected:not-focus-visible:border-tab-line',
        'aria-selected:bg-tab aria-selected:text-ink aria-selected:shadow-raised',
        'aria-selected:[scroll-initial-target:nearest]',
        'disabled:pointer-events-none disabled:opacity-40',
        '[&_svg:not([class*=size-])]:size-3.5 [&_svg]:shrink-0',
        className,
      )}
      {...rest}
    />
  );
}

/** The panel of one value. With `forceMount` it keeps what is typed into it while another is shown. */
export function TabsContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Content
      data-slot="tabs-content"
      className={mergeClassNames('mt-3 rounded-sm data-[state=inactive]:hidden!', className)}
      {...rest}
    />
  );
}
