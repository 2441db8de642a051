import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ServerProtocol } from '@corvane/bridge/mounted-drive/servers.ts';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** What a cache says of its drive, so that it can be shown and its files sent without that. */
export interface CacheManifest {
  /** Missing for a bucket. */
  protocol?: ServerProtocol | undefined;
  /** For a server, what the user calls it. */
  bucket: string;
  prefix: string;
  mountPath: string;
  cacheMode: 'writes' | 'full';
  encrypted: boolean;
  cacheMaxSizeMiB: number;
  cacheMaxAgeHours: number;
  region: string;
  /** The compatible server; null is AWS. */
  endpoint?: string | null;
  /** Who has mounted it. Caches of earlier versions do not say so. */
  identity?: string;
  identityLabel?: string;
  updatedAt: string;
  pendingUploads?: number;
  pendingCheckedAt?: string;
}

export const manifestPath = (folder: string) => join(folder, '.mirelo-cache.json');

/** Nothing when there is none that can be read. */
export async function readCacheManifest(folder: string): Promise<CacheManifest | undefined> {
  try {
    const manifest: unknown = JSON.parse(await readFile(manifestPath(folder), 'utf8'));
    return isRecord(manifest) ? (manifest as unknown as CacheManifest) : undefined;
  } catch {
    return undefined;
  }
}

/** Changes some fields, and keeps the others. */
export async function updateCacheManifest(folder: string, changes: Partial<CacheManifest>): Promise<void> {
  const manifest = { ...(await readCacheManifest(folder)), ...changes };
  replaceFile(manifestPath(folder), JSON.stringify(manifest));
}
