import { visibleName } from '@corvane/bridge/visibleText.ts';
import { BucketIcon } from '../../ui/index.ts';

interface Props {
  name: string;
  /** What a click does, for those who cannot see the row. */
  label: string;
  isActive: boolean;
  isTabStop: boolean;
  onClick: () => void;
}

/** A bucket's name in the open sidebar, on up to three lines. */
export function BucketButton({ name, label, isActive, isTabStop, onClick }: Props) {
  return (
    <button
      type="button"
      title={visibleName(name)}
      tabIndex={isTabStop ? 0 : -1}
      aria-label={label}
      aria-current={isActive ? 'page' : undefined}
      onClick={onClick}
      className="group flex w-full items-start gap-2 rounded-md px-2 py-1 text-left -outline-offset-2 hover:bg-hover group-hover/bucket:bg-hover aria-[current]:bg-selected"
    >
      <span className="flex h-5 items-center">
        <BucketIcon aria-hidden className="size-4 shrink-0 text-muted group-aria-[current]:text-accent" />
      </span>
      <span className="wrap-anywhere line-clamp-3 min-w-0">{visibleName(name)}</span>
    </button>
  );
}
