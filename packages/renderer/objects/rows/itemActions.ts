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
  /** The tools with a button of their own. */
  fileTools: readonly Tool[];
  folderTools: readonly Tool[];
  /** With `range`, everything from the item that was checked last. */
  onToggleSelect: (key: string, options: { range: boolean }) => void;
}
