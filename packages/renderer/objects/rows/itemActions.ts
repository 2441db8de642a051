import type { MouseEvent } from 'react';
import type { ObjectListItem } from '../listing/listItem.ts';

/**
 * What a row or card of the object list can do. Each takes the item's key. An action that is missing is not offered.
 * They keep their identity, so that only the rows that changed are drawn again.
 */
export interface ItemActions {
  onFolderClick: (key: string) => void;
  /** The user is about to open the folder. */
  onFolderIntent?: (key: string) => void;
  onFileClick: (key: string) => void;
  onPreview?: (key: string) => void;
  onDownload: (key: string) => void;
  onCopyArn: (key: string) => void;
  onCopyCloudFrontUrl?: (key: string) => void;
  onCodeGeneration?: (key: string, isFolder: boolean) => void;
  onQuery?: (key: string) => void;
  onTags?: (key: string) => void;
  onRename?: (key: string) => void;
  onRenameFolder?: (key: string) => void;
  onMetadata?: (key: string) => void;
  onTransfer?: (key: string) => void;
  onShowVersions?: (key: string) => void;
  onRestore?: (key: string) => void;
  onEditInPlace?: (key: string, item: Pick<ObjectListItem, 'isFolder' | 'size' | 'storageClass'>) => void;
  onDelete: (event: MouseEvent, item: ObjectListItem) => void;
  /** With `range`, everything from the item that was checked last. */
  onToggleSelect: (key: string, options: { range: boolean }) => void;
}
