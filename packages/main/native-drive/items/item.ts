/** What a drive's component of the operating system hears of a file or folder. */
export interface DriveItem {
  id: string;
  parentId: string;
  name: string;
  kind: ItemKind;
  /** In bytes; 0 for folders. */
  size: number;
  /** ISO text in UTC. */
  modifiedAt: string | null;
  /** With its quotes. */
  etag: string | null;
  /** Left out for STANDARD. */
  storageClass?: string;
  /** It must be restored before its content can be read. */
  archived?: true;
  contentVersion: string;
  metadataVersion: string;
}

export type ItemKind = 'file' | 'folder';

/** What S3 tells of an object that becomes a file. */
export interface FileFacts {
  size: number | undefined;
  modifiedAt: Date | undefined;
  etag: string | undefined;
  storageClass: string | undefined;
}
