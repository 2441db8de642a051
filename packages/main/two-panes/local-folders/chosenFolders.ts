import { realpath } from 'node:fs/promises';
import type { Shell } from '@corvane/shell';
import { isInside } from '../../disk/isInside.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { type PathPurpose, validateFilePath } from '../../transfers/index.ts';

/**
 * Which folders the window may name: the user's own, and others, as on a second drive, once the user has chosen them or one
 * above them in the folder dialog. Those are remembered, since saved workspaces name them again.
 */
export class ChosenFolders {
  readonly #userDataFolder: string;
  readonly #file: StoreFile<{ folders: string[] }>;

  constructor(shell: Pick<Shell, 'settings' | 'userDataFolder'>) {
    this.#userDataFolder = shell.userDataFolder;
    this.#file = new StoreFile(shell, 'chosen-folders', {});
  }

  /** The user has chosen it in the folder dialog. */
  async add(path: string): Promise<void> {
    const folder = await realpath(path);
    if (this.#isOwn(folder, 'write')) return;
    const { replaceable } = this.#file;
    const folders = replaceable.get('folders') ?? [];
    replaceable.set('folders', [...new Set([...folders, folder])]);
  }

  /** Where a folder that the window names really lies; fails when it may not name it. */
  async resolve(path: unknown, purpose: PathPurpose): Promise<string> {
    requireInput(isFilled(path), 'Choose a local folder');
    const folder = await realpath(path).catch((error) => {
      throw hasCode(error, 'ENOENT') ? codedError('ENOENT', `There is no folder ${path} any more.`) : error;
    });
    if (this.mayName(folder, purpose)) return folder;
    throw codedError(
      'FolderNotChosen',
      'This folder lies outside your own folders. Choose it in the folder dialog to open it.',
    );
  }

  /** Whether the window may name this folder, given by a path without links in it. */
  mayName(folder: string, purpose: PathPurpose): boolean {
    if (this.#isOwn(folder, purpose)) return true;
    const chosen = this.#file.store.get('folders') ?? [];
    return chosen.some((above) => folder === above || isInside(above, folder));
  }

  #isOwn(folder: string, purpose: PathPurpose): boolean {
    return validateFilePath(folder, this.#userDataFolder, purpose).valid;
  }
}
