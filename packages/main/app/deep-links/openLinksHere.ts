import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { CORVANE_PROTOCOL_SCHEMES } from '@corvane/bridge/app/linkAddress.ts';
import type { Shell } from '@corvane/shell';
import { givenDataFolder } from '@corvane/shell/folders.ts';
import { handleLinks, type LinkHandler } from '@corvane/shell/system/linkHandler.ts';

const root = join(import.meta.dirname, '..', '..', '..', '..');

/**
 * Has the system bring links to this copy of the program: the one that was started last has them. A copy with a data folder
 * of its own, as in tests, leaves them alone, as a link would start the program with the usual folder.
 */
export async function openLinksHere(
  shell: Pick<Shell, 'name' | 'packaged' | 'args' | 'userDataFolder'>,
): Promise<void> {
  const { name, packaged, args, userDataFolder } = shell;
  const command = packaged ? installedCommand() : sourceCommand;
  if (!command || givenDataFolder(args)) return;
  try {
    await handleLinks({ name, schemes: CORVANE_PROTOCOL_SCHEMES, command, userDataFolder });
  } catch (error) {
    console.warn('[App] The system does not open links with this program:', error);
  }
}

/** As `npm start`, which also brings the packages and the interface up to date. */
const sourceCommand: LinkHandler['command'] = [process.execPath, join(root, 'scripts', 'run.mjs'), 'start'];

/** The versions of an installed copy lie side by side, and beside them a link to the one that starts. */
function installedCommand(): LinkHandler['command'] | undefined {
  const program = join(root, '..', '..', 'current', 'corvane');
  return existsSync(program) ? [program] : undefined;
}
