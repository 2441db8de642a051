/** A folder's path as users write it: without "/" at its ends. */
export function trimSlashes(path: string): string {
  return path.replace(/^\/+|\/+$/g, '');
}

/** The folder that was typed, in place of `source`. Blanks at its ends are slips, unless that one has some. */
export function typedFolder(typed: string, source: string): string {
  return trimSlashes(source === source.trim() ? typed.trim() : typed);
}
