import type { ComponentProps } from 'react';
import { mergeClassNames } from '../ui/index.ts';

/** Fills the workspace with a navigation beside a text. */
export function DocsLayout({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('flex h-full min-h-0', className)} {...rest} />;
}

/** The navigation of a wide window. */
export function DocsSidebar({ className, ...rest }: ComponentProps<'aside'>) {
  return (
    <aside
      className={mergeClassNames(
        'w-64 shrink-0 overflow-y-auto border-line border-r p-4 max-md:hidden',
        className,
      )}
      {...rest}
    />
  );
}

/** What is read; it scrolls on its own. */
export function DocsMain({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('min-w-0 flex-1 overflow-y-auto px-8 py-7', className)} {...rest} />;
}

/** Stands above the text in a narrow window, in place of the navigation. */
export function DocsNarrowBar({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('mb-5 flex items-center gap-2 md:hidden', className)} {...rest} />;
}
