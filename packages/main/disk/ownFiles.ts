/** The file that marks a synchronised folder. */
export const SYNC_ROOT_MARKER = '.mirelo-sync';

/**
 * Whether this program keeps a file beside those of the user: the mark of a synchronised folder, a download that is not
 * complete, or a replaced file, which can be the only copy. They are neither uploaded nor deleted.
 */
export function isOwnFile(relativePath: string): boolean {
  return relativePath === SYNC_ROOT_MARKER || /\.mirelo-(part|backup)[^/]*$/.test(relativePath);
}

/** How the names of files begin that a sync is receiving. */
export const syncPartPrefix = '.mirelo-part-';
