/*
 * Leads the window to a found key. The folder is shown first; an object is then also sought in it
 * and opened in the preview.
 */
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { connectionKey } from '../connections/index.ts';
import { folderOf, type OpenTool, seekItem, showFolder } from '../window/index.ts';

type Found = Pick<InventoryObjectRow, 'key' | 'size' | 'lastModified' | 'storageClass'>;

/** Shows a folder, or an object in its folder with its preview. */
export function showFoundObject(bucketName: string, found: Found, openTool: OpenTool): void {
  const { key, size, lastModified, storageClass } = found;
  // A key that ends in a slash is its own prefix and needs no preview.
  const isFolder = key.endsWith('/');
  const prefix = isFolder ? key : folderOf(key);
  showFolder({ bucket: bucketName, prefix, reachedBy: { connection: connectionKey() } });
  if (isFolder) return;
  seekItem({ bucketName, key, isAskedFor: true });
  const modified = lastModified === undefined ? undefined : new Date(lastModified);
  // Cuts off the folder only: 'a/ b.mov' under 'a/' becomes ' b.mov', with its space.
  const displayName = key.slice(prefix.length);
  const item = { key, displayName, isFolder, size, lastModified: modified, storageClass };
  openTool('object-preview', { items: [item], currentPath: prefix });
}
