import { splitName } from './splitName.ts';

/**
 * An item's name, exactly as it is: blanks at its ends have a tint, as they would not be seen. A long name that does not
 * fit loses its middle, as it is often the end that tells it from its neighbours.
 */
export function ItemName({ name }: { name: string }) {
  const { leading, start, end, trailing } = splitName(name);
  if (!leading && !end && !trailing) return <span className="block truncate whitespace-pre">{start}</span>;
  return (
    <span className="flex whitespace-pre">
      {leading && <span className={blankLook}>{leading}</span>}
      <span className="overflow-hidden text-ellipsis">{start}</span>
      {end && <span className="max-w-full shrink-0 overflow-hidden text-ellipsis">{end}</span>}
      {trailing && <span className={blankLook}>{trailing}</span>}
    </span>
  );
}

/** Shows a blank that belongs to a name. */
export const blankLook = 'rounded-xs bg-ink/20';
