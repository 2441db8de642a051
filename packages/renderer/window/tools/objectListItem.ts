/** One object or folder as the browser shows it. */
export interface ObjectListItem {
  /** The whole key; a folder's ends in "/". */
  key: string;
  /** The key without the shown folder's prefix. */
  displayName: string;
  isFolder: boolean;
  /** In bytes. */
  size: number | undefined;
  lastModified: Date | undefined;
  storageClass: string | undefined;
}
