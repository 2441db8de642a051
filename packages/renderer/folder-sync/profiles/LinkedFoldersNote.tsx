/*
 * Tells which linked folders a sync leaves out, naming the first ones and counting the rest; it
 * draws nothing when there are none.
 */
import type { LinkedFolders } from '@corvane/bridge/folder-sync/profile.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName } from '../../ui/index.ts';

/** Names folders that seem to be synced and are not. */
export function LinkedFoldersNote({ folders: { total, first } }: { folders: LinkedFolders }) {
  if (total === 0) return null;
  // The list may hold fewer paths than the total: 12 folders with 3 named end in "and 9 more", and
  // with all named that ending is left out.
  const others = total - first.length;
  return (
    <p className="wrap-anywhere max-h-20 overflow-y-auto text-muted text-xs">
      {pluralizeCount(total, 'folder')} not synced, as {total === 1 ? 'it is a link' : 'they are links'}:{' '}
      {first.map((path, index) => (
        <span key={path}>
          {index > 0 && ', '}
          <ExactName name={path} className="text-xs" />
        </span>
      ))}
      {others > 0 && ` and ${formatCount(others)} more`}.{' '}
      {total === 1 ? 'It can have a profile of its own.' : 'They can have profiles of their own.'}
    </p>
  );
}
