import type { MissingPath } from '../scan/scanFolder.ts';

/** Finds the uploads whose content is that of a deleted file. Of several such files the first by name has moved. */
export function planRenames<Upload extends { md5: string }>(uploads: Upload[], deletions: MissingPath[]) {
  const gone = new Map<string, MissingPath[]>();
  // In reverse order, as the last one is taken first.
  for (const path of deletions.toSorted((a, b) => (a.relPath < b.relPath ? 1 : -1))) {
    const same = gone.get(path.cached.md5);
    if (same) same.push(path);
    else gone.set(path.cached.md5, [path]);
  }
  const renames: { from: MissingPath; to: Upload }[] = [];
  const remaining = uploads.filter((to) => {
    const from = gone.get(to.md5)?.pop();
    if (from) renames.push({ from, to });
    return !from;
  });
  const moved = new Set(renames.map(({ from }) => from));
  return { renames, uploads: remaining, deletions: deletions.filter((path) => !moved.has(path)) };
}
