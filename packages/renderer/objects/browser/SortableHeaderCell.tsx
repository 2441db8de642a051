import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { mergeClassNames } from '../../ui/index.ts';
import { ariaSortFor, type ObjectSort, type SortColumn } from '../listing/sortObjects.ts';
import { ColumnHead } from '../rows/ObjectTable.tsx';

interface Props {
  column: SortColumn;
  label: string;
  sort: ObjectSort | undefined;
  onSort: (column: SortColumn) => void;
  /** How many objects there are to sort, while not all are loaded. */
  partOf: number | undefined;
}

const icons = { ascending: ArrowUp, descending: ArrowDown, none: ChevronsUpDown };

/** A column's heading, which sorts by it. */
export function SortableHeaderCell({ column, sort, ...rest }: Props) {
  return (
    <ColumnHead column={column} className="overflow-visible!" aria-sort={ariaSortFor(sort, column)}>
      {/* Over values that end at the right, the label does too. */}
      <SortButton
        column={column}
        sort={sort}
        className={column === 'name' ? undefined : 'flex-row-reverse'}
        {...rest}
      />
    </ColumnHead>
  );
}

interface ButtonProps extends Props {
  'aria-pressed'?: boolean;
  className?: string | undefined;
}

/** Sorts by a column, in its usual direction, then in the other one, then no more. */
export function SortButton({ column, label, sort, onSort, partOf, className, ...rest }: ButtonProps) {
  const state = ariaSortFor(sort, column);
  const Icon = icons[state];
  const what = label.toLowerCase();
  return (
    <button
      type="button"
      title={
        partOf === undefined ? `Sort by ${what}` : `Sort the ${formatCount(partOf)} loaded objects by ${what}`
      }
      onClick={() => onSort(column)}
      className={mergeClassNames(
        'group/sort inline-flex h-6 items-center gap-1 rounded-sm hover:text-ink',
        className,
      )}
      {...rest}
    >
      {label}
      <Icon
        aria-hidden
        data-sorted={state !== 'none' || undefined}
        className="size-3.5 opacity-0 transition-opacity group-hover/sort:opacity-100 group-focus-visible/sort:opacity-100 data-sorted:text-accent data-sorted:opacity-100"
      />
    </button>
  );
}
