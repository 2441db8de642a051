import { splitName } from './splitName.ts';

/**
 * An item's name, exactly as it is: blanks at its ends have a tint, as they would not be seen. A long name that does not
 * fit loses its middle, as it is often the end that tells it from its neighbours.
 */
export function ItemName({ name }: { name: string }) {
  const { leading, start, end, trailing } = splitName(name);
  if (!leading && !end && !trailing) return <span className="block truncate whitespace-pre">{start}</span>;
  return (
    <span className="relative flex whitespace-pre">
      {/* The parts would be read out as words of their own. */}
      <span className="sr-only select-none">{leading + start + end + trailing}</span>
      <span aria-hidden className="contents">
        {leading && <span className={blankLook}>{leading}</span>}
        <span className="min-w-[2ch] overflow-hidden text-ellipsis">{start}</span>
        {end && (
          // Where even this does not fit, its beginning goes.
          <span className="flex max-w-[calc(100%-2ch)] shrink-0 justify-end overflow-hidden">
            <span className="shrink-0">{end}</span>
          </span>
        )}
        {trailing && <span className={blankLook}>{trailing}</span>}
      </span>
    </span>
  );
}

/** Shows a blank that belongs to a name. */
export const blankLook = 'rounded-xs bg-ink/20';
