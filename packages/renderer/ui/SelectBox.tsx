interface Props {
  label: string;
  isSelected: boolean;
  /** With `range`, everything from the item that was checked last. */
  onToggle: (range: boolean) => void;
  /** Where the keyboard checks the item itself. */
  tabIndex?: number;
  disabled?: boolean;
}

/**
 * Checks an item. It looks like the kit's checkbox, but is a single element, since each row of a long list has one; all
 * of its area answers a click, so that one beside the box does not open the item.
 */
export function SelectBox({ label, isSelected, onToggle, tabIndex, disabled }: Props) {
  return (
    <input
      type="checkbox"
      aria-label={label}
      tabIndex={tabIndex}
      disabled={disabled}
      checked={isSelected}
      onChange={(event) => onToggle((event.nativeEvent as MouseEvent).shiftKey)}
      className={look}
    />
  );
}

const look = [
  'grid size-8 appearance-none checked:relative place-items-center outline-none',
  'before:size-4 before:rounded-sm before:border before:border-line-strong before:bg-surface hover:before:border-ink',
  'checked:before:border-accent checked:before:bg-accent',
  // The check mark: two sides of a tilted box.
  'checked:after:absolute checked:after:top-2.25 checked:after:h-2.5 checked:after:w-1.5 checked:after:rotate-45',
  'checked:after:border-on-accent checked:after:border-r-2 checked:after:border-b-2',
  'disabled:cursor-not-allowed disabled:opacity-40',
  'focus-visible:before:outline-2 focus-visible:before:outline-accent focus-visible:before:outline-offset-2',
].join(' ');
