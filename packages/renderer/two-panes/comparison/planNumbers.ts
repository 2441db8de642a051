import type { FolderComparison, SyncMode } from '@corvane/bridge/two-panes/localSync.ts';

/** How much a plan copies, what is overwritten by that, and what it deletes. */
export function planNumbers({ rows, ...found }: FolderComparison, mode: SyncMode) {
  const { actions, counts } = found[mode];
  const taken = new Set(rows.flatMap(({ relativePath, target }) => (target ? [relativePath] : [])));
  const copies = actions.filter(({ type }) => type === 'copy');
  return {
    copies: counts.copy ?? 0,
    overwrites: copies.filter(({ relativePath }) => taken.has(relativePath)).length,
    deletions: counts.delete ?? 0,
    skips: counts.skip ?? 0,
    bytes: copies.reduce((sum, { size }) => sum + size, 0),
  };
}
