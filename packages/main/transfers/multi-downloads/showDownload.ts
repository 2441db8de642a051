import { stat } from 'node:fs/promises';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import { requireInput } from '../../requests/inputs.ts';

/** Opens the folder of a completed download on this computer, or shows its ZIP file there. */
export async function showDownload(
  { status, output, destination }: MultiDownloadJob,
  system: Pick<Shell['system'], 'openPath' | 'showItemInFolder'>,
): Promise<void> {
  const found = status === 'completed' && (await stat(destination).catch(() => undefined));
  requireInput(found, `${destination} is not there any more.`);
  // The system would run a program that has taken the folder's place.
  if (output === 'folder' && found.isDirectory()) await system.openPath(destination);
  else await system.showItemInFolder(destination);
}
