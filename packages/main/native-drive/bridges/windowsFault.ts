import { release } from 'node:os';

/** Windows 10 version 1709, the first that shows the files of other places in its Explorer. */
const oldestBuild = 16_299;

/** Where users get the edition that has such drives. */
const downloadSite = 'the Corvane website';

interface WindowsSystem {
  platform?: string;
  release?: string;
  execPath?: string;
}

/** Why Explorer cannot show drives on this system. */
export function findWindowsFault(system: WindowsSystem = {}): string | undefined {
  const { platform = process.platform, execPath = process.execPath } = system;
  if (platform !== 'win32') return 'Explorer drives need Windows.';
  if (/\\WindowsApps\\/i.test(execPath))
    return `Explorer drives aren't in the Microsoft Store edition yet. Use the direct download from ${downloadSite}, or Virtual drive.`;
  const build = Number((system.release ?? release()).split('.')[2]);
  return build >= oldestBuild ? undefined : 'Explorer drives need Windows 10 version 1709 or later.';
}
