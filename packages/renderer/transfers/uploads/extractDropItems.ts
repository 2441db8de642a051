import type { UploadItem } from '@corvane/bridge/transfers/uploads.ts';
import { nativePathOf, nativePathsOf, untilPathsAreKnown } from './nativePaths.ts';

/** What of a drop can be uploaded. */
interface DroppedItems {
  /** In the order in which they were dropped. */
  items: UploadItem[];
  /** The names of those that are not on this computer's disk, such as a picture out of another program. */
  skipped: string[];
}

/** A dropped file or folder. The browser describes a folder as a file too. */
interface Dropped {
  file: File;
  entry: FileSystemEntry | null;
}

/** The dropped files and folders with their places on this computer. */
export async function extractDropItems({
  dataTransfer,
}: Pick<DragEvent, 'dataTransfer'>): Promise<DroppedItems> {
  // All of it is asked for at once: the browser forgets the drop as soon as something is waited for.
  const dropped = describe(dataTransfer);
  if (dropped[0]?.entry) await untilPathsAreKnown(dropped[0].file);
  const paths = await nativePathsOf(dropped.map(({ file }) => file));

  const found: DroppedItems[] = [];
  for (const [index, { file, entry }] of dropped.entries()) {
    const path = paths[index];
    found.push(
      !path && entry?.isDirectory ? await walk(entry) : itemOf(file, entry?.name || file.name, path),
    );
  }
  return join(found);
}

function describe(drop: DataTransfer | null): Dropped[] {
  if (!drop?.items.length) return [...(drop?.files ?? [])].map((file) => ({ file, entry: null }));
  const items = [...drop.items].filter(({ kind }) => kind === 'file');
  const files = items.map((item) => item.getAsFile() ?? new File([], ''));
  // What is dropped together comes from one program. The entries, only needed for what has no place, take long.
  const hasPlaces = files[0] !== undefined && nativePathOf(files[0]) !== '';
  return items.map((item, index) => ({
    file: files[index]!,
    entry: hasPlaces ? null : item.webkitGetAsEntry(),
  }));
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
    const files = await Promise.all(batch.filter(({ isFile }) => isFile).map(fileOf));
    const paths = (await nativePathsOf(files)).values();
    const rest = files.values();
    for (const entry of batch) {
      if (entry.isDirectory) found.push(await traverseDirectory(entry as FileSystemDirectoryEntry));
      else if (entry.isFile)
        found.push(itemOf(rest.next().value!, entry.fullPath.replace(/^\//, ''), paths.next().value));
    }
  }
}

const fileOf = (entry: FileSystemEntry) =>
  new Promise<File>((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject));

function itemOf({ type }: File, name: string, path: string | undefined): DroppedItems {
  if (!path) return { items: [], skipped: [name || 'unknown'] };
  return { items: [{ path, name, type: type || 'application/octet-stream' }], skipped: [] };
}

const join = (parts: DroppedItems[]): DroppedItems => ({
  items: parts.flatMap(({ items }) => items),
  skipped: parts.flatMap(({ skipped }) => skipped),
});
