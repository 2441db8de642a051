import type { UploadItem } from '@corvane/bridge/transfers/uploads.ts';
import { lastPartOf } from './startUploads.ts';

/** What of a drop can be uploaded. */
export interface DroppedItems {
  /** In the order in which they were dropped. */
  items: UploadItem[];
  /** The names of those that are not on this computer's disk, such as a picture out of another program. */
  skipped: string[];
}

/** The dropped files and folders with their places on this computer. */
export async function extractDropItems({
  dataTransfer,
}: Pick<DragEvent, 'dataTransfer'>): Promise<DroppedItems> {
  // All of it is asked for now: the browser forgets the drop as soon as something is waited for.
  const dropped = [...(dataTransfer?.items ?? [])]
    .filter(({ kind }) => kind === 'file')
    .map((item) => ({ file: item.getAsFile(), entry: item.webkitGetAsEntry() }));
  const files = [...(dataTransfer?.files ?? [])];
  const sources = dataTransfer?.items.length ? dropped : files.map((file) => ({ file, entry: null }));
  // The paths too, which cannot be asked for later either.
  const parts = sources.map(({ file, entry }) => ({ entry, ...extractOne(file, entry) }));

  const found: DroppedItems[] = [];
  for (const { entry, ...part } of parts)
    found.push(part.items.length === 0 && entry?.isDirectory ? await walk(entry) : part);
  return join(found);
}

function extractOne(file: File | null, entry: FileSystemEntry | null): DroppedItems {
  const path = nativePathForFile(file);
  if (!path) return { items: [], skipped: [file?.name || entry?.name || 'unknown'] };
  const name = entry?.name || file?.name || lastPartOf(path) || 'file';
  return { items: [{ path, name, type: typeOf(file) }], skipped: [] };
}

/** A dropped folder that has no place on this computer may have files that do. */
async function walk(folder: FileSystemEntry): Promise<DroppedItems> {
  try {
    return await traverseDirectory(folder as FileSystemDirectoryEntry);
  } catch (error) {
    console.error(`[extractDropItems] Failed to traverse directory ${folder.name}:`, error);
    return { items: [], skipped: [folder.name] };
  }
}

/** All files in a dropped folder, each named by its place in the drop. Fails when any of it cannot be read. */
export async function traverseDirectory(folder: FileSystemDirectoryEntry): Promise<DroppedItems> {
  const reader = folder.createReader();
  const found: DroppedItems[] = [];
  while (true) {
    const batch = await new Promise<FileSystemEntry[]>((resolve, reject) =>
      reader.readEntries(resolve, reject),
    );
    if (batch.length === 0) return join(found);
    for (const entry of batch) {
      if (entry.isDirectory) found.push(await traverseDirectory(entry as FileSystemDirectoryEntry));
      else if (entry.isFile) found.push(await extractFile(entry as FileSystemFileEntry));
    }
  }
}

async function extractFile(entry: FileSystemFileEntry): Promise<DroppedItems> {
  const file = await new Promise<File>((resolve, reject) => entry.file(resolve, reject));
  const name = entry.fullPath.replace(/^\//, '');
  const path = nativePathForFile(file);
  return path ? { items: [{ path, name, type: typeOf(file) }], skipped: [] } : { items: [], skipped: [name] };
}

/** Where a file lies on this computer; empty when it does not. */
export function nativePathForFile(file: File | null): string {
  if (!file) return '';
  try {
    return api.getPathForFile(file) || '';
  } catch (error) {
    console.warn('[fileUtils] getPathForFile failed:', error);
    return '';
  }
}

const typeOf = (file: File | null) => file?.type || 'application/octet-stream';

const join = (parts: DroppedItems[]): DroppedItems => ({
  items: parts.flatMap(({ items }) => items),
  skipped: parts.flatMap(({ skipped }) => skipped),
});
