import { LoaderCircle, type LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';

interface Props extends Omit<ComponentProps<'button'>, 'className'> {
  /** What the button does with which item. */
  label: string;
  /** What the button does, as its tooltip within a `HintArea`. */
  hint: string;
  /** Absent while nobody looks at it: an icon costs more than the rest of the button. */
  icon: LucideIcon | undefined;
}

/** One of the small buttons of a row or card, which show with its `--shown`. */
export function ItemButton({ label, hint, icon: Icon, ...rest }: Props) {
  return (
    <button type="button" aria-label={label} data-hint={hint} className={Icon ? look : size} {...rest}>
      {Icon && <Icon aria-hidden className="size-4" />}
    </button>
  );
}

interface ItemSpinnerProps {
  label: string;
  hint?: string | undefined;
  /** How much of the work is done, from 0 to 1; it turns while that is unknown. */
  share?: number | undefined;
}

/** Stands in a button's place while its work runs. */
export function ItemSpinner({ label, hint, share }: ItemSpinnerProps) {
  return (
    <span role="status" aria-label={label} data-hint={hint} className={`${place} bg-(--fill)`}>
      {share === undefined ? (
        <LoaderCircle aria-hidden className="size-4 animate-spin" />
      ) : (
        <svg aria-hidden viewBox="0 0 16 16" className="-rotate-90 size-4 fill-none stroke-2">
          <circle cx="8" cy="8" r="6.5" className="stroke-ink/20" />
          <circle
            cx="8"
            cy="8"
            r="6.5"
            pathLength="1"
            strokeDasharray={`${share} 1`}
            className="stroke-accent"
          />
        </svg>
      )}
    </span>
  );
}

/** Without an icon there is nothing to paint, and each layer of a long list's buttons has its price. */
const size = 'size-7 shrink-0';
const place = `${size} -outline-offset-2 relative rounded-md p-1.5 text-muted`;
const look = `${place} opacity-(--shown) hover:bg-ink/8 hover:text-ink aria-expanded:bg-ink/8 aria-expanded:text-ink`;
