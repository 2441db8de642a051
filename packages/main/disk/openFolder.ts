import { stat } from 'node:fs/promises';
import type { Shell } from '@corvane/shell';

/** Opens a folder in the system's file manager. Fails when it is not there any more. */
export async function openFolder(system: Pick<Shell['system'], 'openPath'>, path: string): Promise<void> {
  const found = await stat(path).catch(() => undefined);
  // The system would run a program that has taken its place.
  if (!found?.isDirectory()) throw new Error(`There is no folder ${path} any more.`);
  await system.openPath(path);
}
