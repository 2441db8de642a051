/*
 * Answers the window's requests to list a folder, to open one in the system and to pick one in a
 * dialog. Listing and opening work through the same chosen folders that the dialog adds to, so a
 * folder picked there can be used by later requests. Each handler runs inside `answer`, with its
 * own text for a failure.
 */
import { localFolderRequests } from '@corvane/bridge/two-panes/localFolders.ts';
import type { RequestRegistry } from '@corvane/shell';
import { openFolder } from '../../disk/openFolder.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { TwoPaneServices } from '../twoPaneServices.ts';
import { listLocalFolder } from './listLocalFolder.ts';

/** Lets the window look into folders of this computer, also while nobody is signed in. */
export function registerLocalFolders(
  requests: RequestRegistry,
  { shell, folders, getMainWindow }: Pick<TwoPaneServices, 'shell' | 'folders' | 'getMainWindow'>,
): void {
  registerHandlers(
    requests,
    localFolderRequests,
  )(
    logged<typeof localFolderRequests>({
      tier4ListLocalFolder: ({ folderPath }) =>
        answer('Could not read local folder', () => listLocalFolder(folders, folderPath)),
      tier4OpenLocalFolder: ({ folderPath }) =>
        answer('Could not open the folder', async () => {
          // The system gets the resolved path, not the one asked for, and a path that is refused
          // throws before anything is opened.
          await openFolder(shell.system, await folders.resolve(folderPath, 'read'));
          return {};
        }),
      tier4ShowFolderDialog: () =>
        answer('Could not open the folder dialog', async () => {
          const parent = getMainWindow();
          if (!parent) throw new Error('No browser window available');
          const chosen = await shell.dialogs.showOpenDialog({
            parent,
            title: 'Select Folder',
            select: 'folder',
          });
          if (chosen.canceled) return { canceled: true };
          const [folderPath] = chosen.paths;
          // Awaited before the answer, so that the window can list the folder as soon as it knows
          // the path.
          await folders.add(folderPath!);
          return { canceled: false, folderPath };
        }),
    }),
  );
}
