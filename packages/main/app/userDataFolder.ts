import { join } from 'node:path';
import { givenDataFolder } from '@corvane/shell/folders.ts';

export interface Launch {
  name: string;
  /** An installed program, as opposed to one that runs from its sources. */
  packaged: boolean;
  args: readonly string[];
  /** Where the system keeps programs' data for this user. */
  appData: string;
}

/** The folder's name in installed programs, from before the program had its own: users' data lies there. */
const installedName = 'Mirelo';

/** Where the program keeps its data: the folder that the arguments name, or its own one. */
export function userDataFolder({ name, packaged, args, appData }: Launch): string {
  return givenDataFolder(args) ?? join(appData, packaged ? installedName : name);
}
