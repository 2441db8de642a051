import { EDIT_IN_PLACE_MAX_BYTES, executableEditRefusal } from '@corvane/bridge/edit-in-place/fileTypes.ts';
import type { ObjectListItem } from '../../window/index.ts';

/** Why an object cannot be edited in the user's own program; nothing when it can. */
export function editInPlaceBlockReason({
  isFolder,
  key,
  storageClass,
  size = 0,
}: Pick<ObjectListItem, 'isFolder' | 'key' | 'storageClass' | 'size'>): string | undefined {
  if (isFolder) return "Folders can't be edited in place. Open a file instead.";
  const refusal = executableEditRefusal(key);
  if (refusal) return refusal;
  if (isArchived(storageClass)) return 'This object is archived (Glacier). Restore it first, then edit it.';
  if (size > EDIT_IN_PLACE_MAX_BYTES)
    return "Objects over 1 GB can't be edited in place. Download it instead.";
  return undefined;
}

/** Whether objects of this class must be restored before they can be read. */
export function isArchived(storageClass = ''): boolean {
  return storageClass === 'GLACIER' || storageClass === 'DEEP_ARCHIVE';
}
