import { realpath, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type { StartUploadsRequest, UploadItem } from '@corvane/bridge/transfers/uploads.ts';
import { inPortions } from '../../../async/inPortions.ts';
import { listFilesRecursively } from '../../../disk/listFilesRecursively.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { validateFilePath } from '../localPathPolicy.ts';

/** A chosen file or folder, and the key that it gets; a folder's files have theirs below that one. */
export interface ChosenItem {
  path: string;
  s3Key: string;
}

/** What an upload session is to send. */
export interface UploadPlan {
  /** The item that each object comes from, by the object's key, in the order of the upload. */
  files: Map<string, ChosenItem>;
  emptyFolders: ChosenItem[];
}

/** Where a planned object's file lies. Only the key is kept of each, as there may be a hundred thousand. */
export function filePathOf(s3Key: string, item: ChosenItem): string {
  if (s3Key === item.s3Key) return item.path;
  return join(item.path, s3Key.slice(item.s3Key.length + 1).replaceAll('/', sep));
}

/** Finds out which files were chosen. `onFailure` hears of all that cannot be uploaded. */
export async function planUpload(
  { s3BasePrefix, items }: StartUploadsRequest,
  userDataFolder: string,
  onFailure: (s3Key: string, filePath: string, error: string) => void,
): Promise<UploadPlan> {
  const plan: UploadPlan = { files: new Map(), emptyFolders: [] };
  const add = (s3Key: string, item: ChosenItem) => {
    const other = plan.files.get(s3Key);
    const fault = other ? `${filePathOf(s3Key, other)} is to get the same name there.` : faultOfKey(s3Key);
    if (fault) onFailure(s3Key, filePathOf(s3Key, item), fault);
    else plan.files.set(s3Key, item);
  };
  const addFolder = async (item: UploadItem, s3Key: string) => {
    const folder = await realpath(item.path);
    const { files, unread } = await listFilesRecursively(folder);
    const chosen = { path: folder, s3Key };
    for (const { path, reason } of unread) {
      const below = relative(folder, path).replaceAll(sep, '/');
      onFailure(`${s3Key}/${below && `${below}/`}`, path, `Failed to process directory: ${reason}`);
    }
    await inPortions(files, ({ relativePath }) => add(`${s3Key}/${relativePath}`, chosen));
    if (files.length + unread.length > 0) return;
    const fault = faultOfKey(`${s3Key}/`);
    if (fault) onFailure(`${s3Key}/`, item.path, fault);
    else plan.emptyFolders.push(chosen);
  };

  for (const item of items) {
    const s3Key = s3BasePrefix + item.name;
    const refuse = (error: string) => onFailure(s3Key, item.path, error);
    if (!item.path) {
      refuse('Only filesystem paths are supported for upload — buffered content is not accepted.');
      continue;
    }
    const check = validateFilePath(item.path, userDataFolder);
    if (!check.valid) {
      refuse(check.error);
      continue;
    }
    try {
      const found = await stat(item.path);
      if (found.isDirectory()) await addFolder(item, s3Key);
      else if (found.isFile()) add(s3Key, { path: item.path, s3Key });
      else refuse(`'${item.name}' is neither a file nor a folder.`);
    } catch (error) {
      refuse(`Cannot access '${item.name}': ${messageOf(error)}`);
    }
  }
  return plan;
}

const longestKey = 1024;

/** Why S3 could not keep an object of this key. */
export function faultOfKey(s3Key: string): string | undefined {
  if (/(^|\/)\.\.?(\/|$)/.test(s3Key)) {
    return 'A name in its path is “.” or “..”, which cannot be part of an object’s key.';
  }
  if (Buffer.byteLength(s3Key) > longestKey) {
    return `Its key would be longer than ${longestKey} bytes, the most that S3 allows. Shorten its name or those of its folders.`;
  }
  return undefined;
}
