import { formatCount } from '../../text/formatNumbers.ts';
import { Checkbox } from '../../ui/index.ts';

export interface SelectAllProps {
  /** The shown objects. */
  items: readonly unknown[];
  selected: ReadonlySet<string>;
  isAllSelected: boolean;
  onToggleAll: () => void;
  /** How many objects are loaded, while there are more. */
  partOf: number | undefined;
}

/** Checks all shown objects, or none of them. */
export function SelectAllBox({ items, selected, isAllSelected, onToggleAll, partOf }: SelectAllProps) {
  return (
    <Checkbox
      aria-label="Select all loaded objects"
      title={
        partOf === undefined
          ? undefined
          : `Selects the ${formatCount(items.length)} loaded objects, not objects that are still unlisted`
      }
      checked={isAllSelected || (selected.size > 0 && 'indeterminate')}
      onCheckedChange={onToggleAll}
      className="align-middle"
    />
  );
}
