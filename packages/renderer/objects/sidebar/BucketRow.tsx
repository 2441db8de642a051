import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { BucketIcon } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import { BucketMenu } from './BucketMenu.tsx';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  name: string;
  isActive: boolean;
  isSidebarOpen: boolean;
  /** The one row that the Tab key stops at. */
  isTabStop: boolean;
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
  const button = {
    type: 'button',
    tabIndex: isTabStop ? 0 : -1,
    'aria-label': t('sidebar.row.select', { name }),
    'aria-current': isActive ? 'page' : undefined,
    onClick: () => onSelect(name),
  } as const;
  const icon = (
    <BucketIcon aria-hidden className="size-4 shrink-0 text-muted group-aria-[current]:text-accent" />
  );

  if (!isSidebarOpen)
    return (
      <WithTooltip text={name} side="right">
        <button
          {...button}
          className="group mx-auto grid size-9 place-items-center rounded-md outline-offset-0 hover:bg-hover aria-[current]:bg-selected"
        >
          {icon}
        </button>
      </WithTooltip>
    );
  return (
    <div className="group/bucket relative">
      <button
        {...button}
        title={visibleName(name)}
        className="group flex w-full items-start gap-2 rounded-md px-2 py-1 text-left -outline-offset-2 hover:bg-hover group-hover/bucket:bg-hover aria-[current]:bg-selected"
      >
        <span className="flex h-5 items-center">{icon}</span>
        <span className="wrap-anywhere line-clamp-3 min-w-0">{visibleName(name)}</span>
      </button>
      <BucketMenu bucket={name} isTabStop={isTabStop} />
    </div>
  );
});
