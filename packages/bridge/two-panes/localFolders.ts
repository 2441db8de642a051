import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

export interface LocalEntry {
  /** The entry's whole path. */
  key: string;
  name: string;
  /** In bytes; 0 for a folder. */
  size: number;
  /** ISO 8601; empty when it is not known. */
  lastModified: string;
  isFolder: boolean;
}

export interface LocalFolder {
  /** The folder's real path, with every link resolved. */
  folderPath: string;
  /** None at the root of the file system, and where the window may not look. */
  parentPath?: string | undefined;
  objects: LocalEntry[];
}

/** Lets the window look into folders of this computer. */
export const localFolderRequests = {
  tier4ShowFolderDialog: ask<{ success: true; canceled: boolean; folderPath?: string | undefined } | Failure>(
    'tier4:showFolderDialog',
    'reads',
  ),
  tier4ListLocalFolder: request<{ folderPath: string }, ({ success: true } & LocalFolder) | Failure>(
    'tier4:listLocalFolder',
    'reads',
  ),
  /** Opens it in the system's file manager. */
  tier4OpenLocalFolder: request<{ folderPath: string }, Done>('tier4:openLocalFolder', 'reads'),
};
