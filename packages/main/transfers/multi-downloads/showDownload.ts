import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import { openFolder } from '../../disk/openFolder.ts';

/** Opens the folder of a completed download on this computer, or shows its ZIP file there. */
export async function showDownload(
  { status, output, destination }: MultiDownloadJob,
  system: Pick<Shell['system'], 'openPath' | 'showItemInFolder'>,
): Promise<void> {
  if (status !== 'completed') throw new Error('This download has not finished yet.');
  if (output === 'folder') await openFolder(system, destination);
  else await system.showItemInFolder(destination);
}
