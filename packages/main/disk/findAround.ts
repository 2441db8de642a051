/** Finds a path, and the folders that it lies in, among these paths: from the inside out. */
export function* eachAround(paths: Pick<ReadonlySet<string>, 'has'>, path: string): Generator<string> {
  for (let end = path.length; end > 0; end = path.lastIndexOf('/', end - 1)) {
    const outer = path.slice(0, end);
    if (paths.has(outer)) yield outer;
  }
}

/** The path itself if it is one of these, or else the innermost of them that it lies in. */
export function findAround(paths: ReadonlySet<string>, path: string): string | undefined {
  // Mostly there are none, and a hundred thousand paths to ask about.
  return paths.size === 0 ? undefined : eachAround(paths, path).next().value;
}

/** Whether a path, or a folder that it lies in, is one of these. */
export function isIn(paths: ReadonlySet<string>, path: string): boolean {
  return findAround(paths, path) !== undefined;
}
