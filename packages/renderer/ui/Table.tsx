import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** A table; `DataTable` puts it into a frame that scrolls. */
export function Table({ className, ...rest }: ComponentProps<'table'>) {
  return (
    <table
      data-slot="table"
      // Separate borders stay with the cells of a header that does not scroll away.
      className={mergeClassNames('w-full border-separate border-spacing-0 text-sm', className)}
      {...rest}
    />
  );
}

/** Holds the row of headings. */
export function TableHeader(props: ComponentProps<'thead'>) {
  return <thead data-slot="table-header" {...props} />;
}

/** Holds the rows. */
export function TableBody({ className, ...rest }: ComponentProps<'tbody'>) {
  return (
    <tbody
      data-slot="table-body"
      className={mergeClassNames('[&>tr:last-child>td]:border-b-0', className)}
      {...rest}
    />
  );
}

/** A row; with `aria-selected` or `data-state="selected"` it looks chosen. */
export function TableRow({ className, ...rest }: ComponentProps<'tr'>) {
  return (
    <tr
      data-slot="table-row"
      className={mergeClassNames(
        'aria-selected:bg-selected data-[state=selected]:bg-selected',
        '[tbody>&:hover:not([aria-selected=true],[data-state=selected])]:bg-hover',
        className,
      )}
      {...rest}
    />
  );
}

/** The heading of a column. */
export function TableHead({ className, ...rest }: ComponentProps<'th'>) {
  return (
    <th
      data-slot="table-head"
      className={mergeClassNames(
        'h-row whitespace-nowrap border-line border-b px-3 text-left font-medium text-muted text-xs',
        className,
      )}
      {...rest}
    />
  );
}

/** A value. */
export function TableCell({ className, ...rest }: ComponentProps<'td'>) {
  return (
    <td
      data-slot="table-cell"
      className={mergeClassNames('h-row border-line border-b px-3 align-middle', className)}
      {...rest}
    />
  );
}
