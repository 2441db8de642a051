import { lstat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { SaveDialogOptions, Shell, ShellWindow } from '@corvane/shell';
import { hasCode } from '../../errors/awsErrors.ts';
import { findDownloadsFolder, placeOf } from '../downloads/index.ts';
import type { MultiDownloadJobs } from './multiDownloadJobs.ts';

/** Answers whether a path is taken. */
type ExistenceTest = (path: string) => Promise<boolean>;

interface DestinationQuestion {
  dialogs: Pick<Shell['dialogs'], 'showOpenDialog' | 'showSaveDialog'>;
  parent: ShellWindow;
  bucketName: string;
  /** The paths that unfinished jobs will write are taken. */
  jobs: Pick<MultiDownloadJobs, 'listJobs'>;
}

/** Lets the user choose a folder, and answers the path of a new one in it; nothing when that was cancelled. */
export async function askNewFolder(question: DestinationQuestion): Promise<string | undefined> {
  const { dialogs, parent, bucketName, jobs } = question;
  const chosen = await dialogs.showOpenDialog({
    parent,
    select: 'folder',
    title: 'Choose where to save the selected S3 objects',
    defaultPath: await findDownloadsFolder(),
  });
  if (chosen.canceled) return undefined;
  const isTaken = async (path: string) => (await exists(path)) || (await isExpected(path, jobs));
  return uniqueFolderPath(chosen.paths[0]!, `${bucketName}-${today()}`, isTaken);
}

/** Lets the user choose the ZIP file to write; nothing when that was cancelled. */
export async function askZipFile(question: DestinationQuestion): Promise<string | undefined> {
  const { dialogs, parent, bucketName, jobs } = question;
  const options = zipSaveDialogOptions(await findDownloadsFolder(), bucketName, today());
  const chosen = await dialogs.showSaveDialog({ parent, ...options });
  if (chosen.canceled) return undefined;
  const resolved = await resolveZipDestination(chosen.path, exists);
  if ('error' in resolved) throw new Error(resolved.error);
  const { destination } = resolved;
  if (!(await isExpected(destination, jobs))) return destination;
  throw new Error(
    `${basename(destination)} belongs to a download that has not finished. Resume or discard that one in Transfers, or pick another name.`,
  );
}

export function zipSaveDialogOptions(
  downloadsFolder: string,
  bucketName: string,
  date: string,
): SaveDialogOptions {
  return {
    title: 'Save selected S3 objects as ZIP',
    defaultPath: join(downloadsFolder, `${fileNameOf(`${bucketName}-${date}`)}.zip`),
    filters: [{ name: 'ZIP archive', extensions: ['zip'] }],
  };
}

/** The ZIP file to write. The dialog has asked about replacing the chosen one, but not one that only now gets its name. */
export async function resolveZipDestination(
  chosen: string,
  isTaken: ExistenceTest,
): Promise<{ destination: string } | { error: string }> {
  if (/\.zip$/i.test(chosen)) return { destination: chosen };
  const destination = `${chosen}.zip`;
  if (!(await isTaken(destination))) return { destination };
  const error = `${basename(destination)} already exists. Choose it in the save dialog to replace it, or pick another name.`;
  return { error };
}

/** A path in the folder that is still free. */
export async function uniqueFolderPath(
  parent: string,
  name: string,
  isTaken: ExistenceTest,
): Promise<string> {
  const path = join(parent, fileNameOf(name));
  for (let count = 1; ; count += 1) {
    const numbered = count === 1 ? path : `${path} (${count})`;
    if (!(await isTaken(numbered))) return numbered;
  }
}

/** Buckets can also be named by ARNs, and a compatible server allows any name. */
function fileNameOf(name: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is replaced.
  return name.replace(/[\\/:*?"<>|\u0000-\u001f]/g, '_') || 'download';
}

function today(): string {
  return new Date().toISOString().slice(0, 10);
}

async function exists(path: string): Promise<boolean> {
  return lstat(path).then(
    () => true,
    (error) => !hasCode(error, 'ENOENT'),
  );
}

/** Whether an unfinished job will write there. */
async function isExpected(path: string, jobs: DestinationQuestion['jobs']): Promise<boolean> {
  const unfinished = jobs.listJobs().filter(({ status }) => status !== 'completed');
  const places = await Promise.all(unfinished.map(({ destination }) => placeOf(destination)));
  return places.includes(await placeOf(path));
}
