/*
 * Draws a bucket in one of two shapes: an icon with a tooltip while the sidebar is collapsed, or a
 * button with a menu over it while it is open. Both shapes report a click with the bucket's name
 * and take their tab stop from the list.
 */
import { memo } from 'react';
import { BucketIcon } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import { BucketButton } from './BucketButton.tsx';
import { BucketMenu } from './BucketMenu.tsx';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  name: string;
  isActive: boolean;
  isSidebarOpen: boolean;
  /** The one row that the Tab key stops at. */
  isTabStop: boolean;
  /**
   * Takes the name, so that the list can hand the same function to each row; a new closure per row
   * would defeat `memo`.
   */
  onSelect: (name: string) => void;
}

/** One bucket of the sidebar. */
export const BucketRow = memo(function BucketRow({
  name,
  isActive,
  isSidebarOpen,
  isTabStop,
  onSelect,
}: Props) {
  const { t } = useTranslation();
  const label = t('sidebar.row.select', { name });
  const select = () => onSelect(name);

  if (!isSidebarOpen)
    return (
      <WithTooltip text={name} side="right">
        <button
          type="button"
          tabIndex={isTabStop ? 0 : -1}
          aria-label={label}
          aria-current={isActive ? 'page' : undefined}
          onClick={select}
          className="group mx-auto grid size-9 place-items-center rounded-md outline-offset-0 hover:bg-hover aria-[current]:bg-selected"
        >
          <BucketIcon aria-hidden className="size-4 text-muted group-aria-[current]:text-accent" />
        </button>
      </WithTooltip>
    );
  // The menu's button is transparent until the pointer is over this `group/bucket` box or the
  // button has the focus.
  return (
    <div className="group/bucket relative">
      <BucketButton name={name} label={label} isActive={isActive} isTabStop={isTabStop} onClick={select} />
      <BucketMenu bucket={name} isTabStop={isTabStop} />
    </div>
  );
});
