import { formatCount, pluralizeCount } from '../../formatNumbers.ts';
import type { PaneState } from '../paneState.ts';

/** How much is selected, or listed; and that there is more than is listed. */
export function PaneCount({ pane: { entries, selected, isCut } }: { pane: PaneState }) {
  return (
    <p className="min-w-0 flex-1 truncate">
      {selected.size > 0 ? (
        <span className="text-ink">{formatCount(selected.size)} selected</span>
      ) : (
        `${formatCount(entries.length)} items`
      )}
      {isCut && ` · only the first ${pluralizeCount(entries.length, 'entry')} of this folder`}
    </p>
  );
}
