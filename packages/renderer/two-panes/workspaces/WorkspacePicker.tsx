/*
 * Offers the saved workspaces in a select and hands the chosen one to `onOpen`. The select itself
 * carries only ids, so the choice is looked up in the same list that the items were made from,
 * which is why the `!` holds. An item's text joins the names of its two places.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';
import type { PaneLocation } from '../paneState.ts';
import { pathBaseName } from '../places.ts';
import type { TwoPaneWorkspace } from './savedWorkspaces.ts';

interface Props {
  workspaces: readonly TwoPaneWorkspace[];
  onOpen: (workspace: TwoPaneWorkspace) => void;
}

/** Opens one of the saved workspaces. */
export function WorkspacePicker({ workspaces, onOpen }: Props) {
  return (
    // The picker goes back to its placeholder, since the panes may be led elsewhere at once.
    <Select value="" onValueChange={(id) => onOpen(workspaces.find((one) => one.id === id)!)}>
      <SelectTrigger aria-label="Open saved two-pane workspace" className="w-52">
        <SelectValue placeholder="Open saved workspace" />
      </SelectTrigger>
      <SelectContent>
        {workspaces.map(({ id, left, right }) => (
          <SelectItem key={id} value={id}>
            {visibleName(`${nameOf(left)} ↔ ${nameOf(right)}`)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

/**
 * A local "/data/photos" gives just "photos", while the prefix "2026/" in the bucket "photos"
 * gives all of "photos/2026/".
 */
function nameOf({ kind, bucket, prefix, localPath }: PaneLocation): string {
  return kind === 'local' ? pathBaseName(localPath) : `${bucket}/${prefix}`;
}
