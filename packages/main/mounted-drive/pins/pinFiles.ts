import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';

/** Marks the folder on systems that have no sign of their own for that. */
export const offlineMark = '.mirelo-offline';

/** Where a pin has what. The user sees `content` alone. */
export const pinFoldersOf = (folder: string) => ({
  content: join(folder, 'content'),
  /** What is being fetched: it goes to its place once it is whole. */
  arriving: join(folder, 'arriving'),
  record: join(folder, 'files.json'),
});

/** What the files were like that came from the bucket, by their paths. While one is replaced, it may be like either. */
type Known = Record<string, string[]>;

const lookOf = (path: string): string | undefined => {
  const found = statSync(path, { throwIfNoEntry: false });
  return found && `${found.size} ${found.mtimeMs}`;
};

/** The files of a pin that somebody has edited or added since they came from the bucket. */
export function findEditedFiles(folder: string): string[] {
  const { content, record } = pinFoldersOf(folder);
  const known = readKnown(record);
  return listFiles(content).filter(
    (path) => path !== offlineMark && !known[path]?.includes(lookOf(join(content, path))!),
  );
}

/** Puts what has arrived in its place, but for files that somebody has edited there. Answers these. */
export function takeInArrived(folder: string): string[] {
  const { content, arriving, record } = pinFoldersOf(folder);
  const known = readKnown(record);
  const edited = new Set(findEditedFiles(folder));
  mkdirSync(arriving, { recursive: true });
  const arrived = listFiles(arriving).filter((path) => !edited.has(path));
  const next: Known = { ...known };
  for (const path of arrived) next[path] = [...(known[path] ?? []), lookOf(join(arriving, path))!];
  // Before the first is replaced: what is not on record counts as edited.
  replaceFile(record, JSON.stringify(next));
  for (const entry of readdirSync(arriving, { withFileTypes: true, recursive: true })) {
    const path = join(entry.parentPath, entry.name).slice(arriving.length);
    if (entry.isDirectory()) mkdirSync(join(content, path), { recursive: true, mode: 0o700 });
  }
  for (const path of arrived) {
    renameSync(join(arriving, path), join(content, path));
    next[path] = next[path]!.slice(-1);
  }
  replaceFile(record, JSON.stringify(next));
  const kept = listFiles(arriving);
  rmSync(arriving, { recursive: true, force: true });
  return kept;
}

export const hasFiles = (folder: string): boolean => listFiles(folder).length > 0;

function readKnown(record: string): Known {
  try {
    return { __proto__: null, ...JSON.parse(readFileSync(record, 'utf8')) };
  } catch {
    return {};
  }
}

/** Paths below a folder, with the system's separators. */
function listFiles(folder: string, inner = ''): string[] {
  try {
    return readdirSync(join(folder, inner), { withFileTypes: true }).flatMap((entry) => {
      const path = inner ? inner + sep + entry.name : entry.name;
      if (entry.isDirectory()) return listFiles(folder, path);
      return entry.isFile() ? path : [];
    });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return [];
    throw error;
  }
}
