/** The one of these paths that is this one, or a folder that it lies in. */
export function findAround(paths: ReadonlySet<string>, path: string): string | undefined {
  // Mostly there are none, and a hundred thousand paths to ask about.
  if (paths.size === 0) return undefined;
  for (let end = path.length; end > 0; end = path.lastIndexOf('/', end - 1)) {
    const outer = path.slice(0, end);
    if (paths.has(outer)) return outer;
  }
  return undefined;
}

/** Whether a path, or a folder that it lies in, is one of these. */
export function isIn(paths: ReadonlySet<string>, path: string): boolean {
  return findAround(paths, path) !== undefined;
}
