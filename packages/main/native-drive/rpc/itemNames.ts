import { DriveError } from '../engine/driveError.ts';
import type { DriveItem } from '../items/item.ts';
import type { Change, Changes } from '../state/changeHistory.ts';
import type { StableIds } from '../state/stableIds.ts';

/** How a component names the items of its drive. */
export interface ItemNames {
  toPath(id: string): string;
  items<Item extends DriveItem>(items: readonly Item[]): Item[];
  anchor(anchor: string): string;
  moved(from: string, to: string): void;
  deleted(id: string): void;
  /** The changes after an anchor that was handed out here. */
  changes(anchor: string, since: (anchor: string) => Changes): Changes;
}

/** Explorer knows items by their paths. */
export const pathNames: ItemNames = {
  toPath: (id) => id,
  items: (items) => [...items],
  anchor: (anchor) => anchor,
  moved() {},
  deleted() {},
  changes: (anchor, since) => since(anchor),
};

/** Finder knows an item by the same name wherever it goes. */
export function stableNames(ids: StableIds): ItemNames {
  const withGeneration = (anchor: string) => `${anchor}~${ids.generation}`;
  return {
    toPath: (id) => ids.toPath(id),
    items: <Item extends DriveItem>(items: readonly Item[]) => ids.items(items) as Item[],
    anchor: withGeneration,
    moved: (from, to) => ids.moved(from, to),
    deleted: (id) => void ids.deleted(id),
    changes(anchor, since) {
      const [own = '', generation] = anchor.split('~');
      if (generation !== ids.generation)
        throw new DriveError('ANCHOR_EXPIRED', 'The item map was reset; the folder will be listed again.');
      const found = since(own);
      const changes = found.changes.flatMap((change): Change | [] => {
        if (change.type === 'update') return { type: 'update', item: ids.item(change.item) };
        // What was never shown is not missed.
        const id = ids.deleted(change.id);
        return id ? { type: 'delete', id } : [];
      });
      return { ...found, changes, anchor: withGeneration(found.anchor) };
    },
  };
}
