/** The last part of a path of this computer; all of it for a root. */
export function pathBaseName(path: string): string {
  return /[^/\\]+(?=[/\\]*$)/.exec(path)?.[0] ?? path;
}
