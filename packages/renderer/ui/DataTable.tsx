import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { PageState, type PageStateProps } from './PageState.tsx';
import { Table } from './Table.tsx';

interface DataTableProps extends ComponentProps<'div'> {
  /** Rows of 44 or 36 pixels. */
  density?: 'default' | 'dense';
  /** Keeps the headings in sight while the rows scroll. */
  stickyHeader?: boolean;
  /** Keeps the last column in sight, which has what can be done with a row, while the others scroll sideways. */
  stickyActions?: boolean;
  /** Shown in place of the table. */
  state?: PageStateProps['variant'];
  stateTitle?: string;
  stateDescription?: string;
  stateAction?: ReactNode;
}

/** A table in a frame; its children are a `TableHeader` and a `TableBody`. */
export function DataTable({
  density = 'default',
  stickyHeader = false,
  stickyActions = false,
  state,
  stateTitle = state === 'loading' ? 'Loading data' : 'No data',
  stateDescription,
  stateAction,
  className,
  children,
  ...rest
}: DataTableProps) {
  return (
    <div
      data-slot="data-table"
      data-density={density}
      data-sticky-header={stickyHeader || undefined}
      className={mergeClassNames(
        'overflow-auto rounded-lg border border-line bg-surface',
        density === 'dense' && '[--spacing-row:var(--spacing-row-dense)]',
        className,
      )}
      {...rest}
    >
      {state ? (
        <PageState variant={state} title={stateTitle} description={stateDescription} action={stateAction} />
      ) : (
        <Table
          className={mergeClassNames(
            'min-w-max',
            stickyHeader && '[&_th]:sticky [&_th]:top-0 [&_th]:z-10 [&_th]:bg-surface',
            stickyActions &&
              '[&_tr:hover>td:last-child]:bg-hover [&_tr>:last-child]:sticky [&_tr>:last-child]:right-0 [&_tr>:last-child]:bg-surface',
          )}
        >
          {children}
        </Table>
      )}
    </div>
  );
}
