import type { ComponentProps } from 'react';
import { mergeClassNames } from '../../ui/index.ts';

const value = 'truncate px-2 text-right tabular-nums';

/** The columns of the object table, from left to right. Where it is narrow, the last ones leave their place to the name. */
export const columnClasses = {
  select: 'w-8',
  icon: 'w-5',
  name: 'min-w-0 flex-1 px-2 text-left',
  size: `w-22 ${value} @max-sm:hidden`,
  lastModified: `w-46 ${value} @max-[38rem]:hidden`,
  actions: 'w-36 @max-2xl:w-0',
} as const;

/**
 * The table of a folder's objects, within an `ObjectTableFrame`: its `thead` stays in sight, and its `tbody` holds
 * `ObjectRow`s. Each row is laid out by itself, which costs less than a table's common columns and lets it have corners.
 */
export function ObjectTable({ className, ...rest }: ComponentProps<'table'>) {
  return (
    <table
      className={mergeClassNames(
        'block *:block [&>thead]:sticky [&>thead]:top-0 [&>thead]:z-10 [&>thead]:bg-surface',
        '[&>thead>tr]:flex [&>thead>tr]:h-8 [&>thead>tr]:items-center [&>thead>tr]:border-line [&>thead>tr]:border-b',
        className,
      )}
      {...rest}
    />
  );
}

interface ColumnHeadProps extends ComponentProps<'th'> {
  column: keyof typeof columnClasses;
}

/** The heading of a column. */
export function ColumnHead({ column, className, children, ...rest }: ColumnHeadProps) {
  // The narrow columns have no heading in words, which a screen reader would look for in a "th".
  const Cell = column === 'select' || column === 'icon' ? 'td' : 'th';
  return (
    <Cell
      scope={Cell === 'th' ? 'col' : undefined}
      className={mergeClassNames('shrink-0 font-medium text-muted text-xs', columnClasses[column], className)}
      {...rest}
    >
      {/* Over buttons that only show while a row is pointed at, a heading would have nothing under it. */}
      {column === 'actions' ? <span className="sr-only">{children}</span> : children}
    </Cell>
  );
}
