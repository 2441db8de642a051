import { createDecipheriv } from 'node:crypto';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Shell } from '@corvane/shell';

/** The stores of earlier versions, and the settings that give the keys of their encrypted files. */
const keySettings = {
  'secure-aws-credentials': 'CORVANE_OLD_CREDENTIALS_KEY',
  'secure-aws-accounts': 'CORVANE_OLD_ACCOUNTS_KEY',
};

export type OldStore = keyof typeof keySettings;
type Folder = Pick<Shell, 'userDataFolder'>;

/**
 * Reads a store of an earlier version; empty when there is none. Its file is plain JSON, or encrypted as a whole with
 * AES-256-CBC, the initialisation vector in front. The key for that, 32 bytes in base64, is in the environment.
 */
export function readOldStore(
  folder: Folder,
  name: OldStore,
  env: NodeJS.ProcessEnv,
): Record<string, unknown> {
  const path = pathOf(folder, name);
  if (!existsSync(path)) return {};
  const bytes = readFileSync(path);
  const key = env[keySettings[name]];
  const values = decode(bytes) ?? (key && decode(bytes, Buffer.from(key, 'base64')));
  if (values) return values;
  throw new Error(`${path} is damaged, or encrypted with a key that ${keySettings[name]} does not give.`);
}

export function removeOldStore(folder: Folder, name: OldStore): void {
  rmSync(pathOf(folder, name), { force: true });
}

function pathOf({ userDataFolder }: Folder, name: OldStore): string {
  return join(userDataFolder, `${name}.json`);
}

function decode(bytes: Buffer, key?: Buffer): Record<string, unknown> | undefined {
  try {
    const values = JSON.parse(String(key ? decrypt(bytes, key) : bytes));
    if (typeof values === 'object' && values !== null) return values;
  } catch {
    // Reported by the caller; the parser's message would quote the content.
  }
  return undefined;
}

function decrypt(bytes: Buffer, key: Buffer): Buffer {
  const decipher = createDecipheriv('aes-256-cbc', key, bytes.subarray(0, 16));
  return Buffer.concat([decipher.update(bytes.subarray(16)), decipher.final()]);
}
