import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Whether a transfer to another account would know after a kill or a pause that something has arrived. */
export function hasNoted(userDataDir: string, step: 'part' | 'copied'): boolean {
  const folder = join(userDataDir, 'transfer-journals');
  return readdirSync(folder).some((file) => readFileSync(join(folder, file), 'utf8').includes(`"${step}"`));
}
