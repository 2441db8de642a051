import { formatCount } from '../../text/formatNumbers.ts';

/** Says how many selected items a tool leaves out, as the filter hides them. */
export function HiddenItems({ count = 0 }: { count: number | undefined }) {
  if (count === 0) return null;
  return (
    <p className="text-muted">
      {formatCount(count)} more selected {count === 1 ? 'item is' : 'items are'} hidden by the filter and left
      out.
    </p>
  );
}
