import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { AwsCliSurroundings } from './awsCli.ts';

/** The Python to run, without looking whether it works: the one that an installed program brings along, or the user's. */
export function getPythonPath({
  packaged,
  resourcesFolder,
  platform = process.platform,
}: Pick<AwsCliSurroundings, 'packaged' | 'resourcesFolder'> & Partial<AwsCliSurroundings>): string {
  const own = join(
    resourcesFolder,
    'python',
    ...(platform === 'win32' ? ['python.exe'] : ['bin', 'python3']),
  );
  return packaged && existsSync(own) ? own : 'python3';
}
