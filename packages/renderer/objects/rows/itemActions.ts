import type { OpenTool, Tool } from '../../window/index.ts';

/**
 * What a row or card of the object list can do. They keep their identity, so that only the rows that changed are drawn
 * again.
 */
export interface ItemActions {
  bucketName: string;
  onFolderClick: (key: string) => void;
  /** The user is about to open the folder. */
  onFolderIntent?: (key: string) => void;
  onFileClick: (key: string) => void;
  openTool: OpenTool;
  /** The tools that have a button of their own: for files `object`, for folders `folder`. */
  buttonTools: Record<'object' | 'folder', readonly Tool[]>;
  /** With `range`, everything from the item that was checked last. */
  onToggleSelect: (key: string, options: { range: boolean }) => void;
}
