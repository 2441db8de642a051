import type { Shell } from '@corvane/shell';
import { defaultFreeBytes } from '../disk/freeBytes.ts';
import { isDiskFull } from '../errors/diskErrors.ts';

/** In bytes: about what the first start writes. */
const leastRoom = 2 * 1024 ** 2;

type Parts = Pick<Shell, 'app' | 'dialogs' | 'userDataFolder' | 'windows'>;

/**
 * Makes this the one running instance, once there is room for the program's own data: while their disk is full, the user is asked
 * to free some space. Answers false when another instance runs.
 */
export async function lockInstanceWithRoom(shell: Parts): Promise<boolean> {
  for (let isFirst: boolean | undefined; ; await askForRoom(shell)) {
    isFirst ??= await shell.app.lockInstance().catch((error) => {
      if (!isDiskFull(error)) throw error;
      return undefined;
    });
    if (isFirst === false) return false;
    if (isFirst && ((await defaultFreeBytes(shell.userDataFolder)) ?? leastRoom) >= leastRoom) return true;
  }
}

/** Returns when the user wants to try again; otherwise the program ends. */
async function askForRoom({ app, dialogs, userDataFolder, windows }: Parts): Promise<void> {
  console.error(`The disk with ${userDataFolder} is full.`);
  // The box is the only window, and the program goes on without it.
  const goOn = () => {};
  app.on('all-windows-closed', goOn);
  const { response } = await dialogs.showMessageBox({
    type: 'warning',
    title: 'Corvane',
    message: 'Corvane cannot start, as the disk is full.',
    detail: `Your settings and transfers are kept in ${userDataFolder}, and nothing of them is lost. Free some space on the disk with this folder, then try again.`,
    buttons: ['Try Again', 'Quit'],
    cancelId: 1,
    private: true,
  });
  await windows.end();
  if (response !== 0) app.exit(1);
  app.off('all-windows-closed', goOn);
}
