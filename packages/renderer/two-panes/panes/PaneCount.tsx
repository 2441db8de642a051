import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import type { Pane } from './usePane.ts';

/** How much is selected, or listed; and that there is more than is listed. */
export function PaneCount({ pane: { state, isListed } }: { pane: Pane }) {
  const { entries, selected, isCut } = state;
  return (
    <p className="min-w-0 flex-1 truncate">
      {selected.size > 0 ? (
        <span className="text-ink">{formatCount(selected.size)} selected</span>
      ) : (
        isListed && pluralizeCount(entries.length, 'item')
      )}
      {isCut && ` · only the first ${formatCount(entries.length)} are listed`}
    </p>
  );
}
