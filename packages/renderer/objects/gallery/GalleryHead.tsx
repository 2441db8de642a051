import { SelectAllBox, type SelectAllProps } from '../browser/SelectAllBox.tsx';
import { SortButton } from '../browser/SortableHeaderCell.tsx';
import type { ObjectSort, SortColumn } from '../listing/sortObjects.ts';

interface Props extends SelectAllProps {
  sort: ObjectSort | undefined;
  onSort: (column: SortColumn) => void;
}

const columns = [
  ['name', 'Name'],
  ['size', 'Size'],
  ['lastModified', 'Last modified'],
] as const;

/** Stays above the cards: checks all of them, and sorts them. It is 36 pixels high. */
export function GalleryHead({ sort, onSort, ...selection }: Props) {
  return (
    <div className="sticky top-0 z-10 flex h-9 items-center gap-4 whitespace-nowrap bg-surface px-1.5 text-muted text-xs">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the box within is one */}
      <label className="mr-auto flex items-center gap-2">
        <SelectAllBox {...selection} />
        Select all
      </label>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms */}
      <div role="group" aria-label="Sort gallery" className="flex items-center gap-3 @max-xs:hidden">
        <span className="@max-md:hidden">Sort by</span>
        {columns.map(([column, label]) => (
          <SortButton
            key={column}
            column={column}
            label={label}
            sort={sort}
            onSort={onSort}
            partOf={selection.partOf}
            aria-pressed={sort?.key === column}
            className="font-medium aria-pressed:text-ink"
          />
        ))}
      </div>
    </div>
  );
}
