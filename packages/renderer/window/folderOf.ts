/** The folder that an object lies in: its prefix, which is empty at the bucket's root. */
export function folderOf(key: string): string {
  return key.slice(0, key.lastIndexOf('/') + 1);
}
