import { readFile, stat } from 'node:fs/promises';
import { runThread } from '../../threads/runThread.ts';

/** The largest archive that Lambda takes without a detour through S3. */
export const MAX_DIRECT_ZIP_BYTES = 50 * 1024 * 1024;

/** Packs all files of a folder for Lambda, and refuses what would be too large for it. The archive must lie elsewhere. */
export async function packFolder(
  folder: string,
  archive: string,
  signal?: AbortSignal | undefined,
): Promise<Buffer> {
  await runThread(new URL('./zipThread.ts', import.meta.url), { workerData: { folder, archive }, signal });
  refuseLargePackage((await stat(archive)).size);
  return await readFile(archive);
}

/** Fails for a package that Lambda would not take, before anything is made for it. */
export function refuseLargePackage(size: number): void {
  if (size <= MAX_DIRECT_ZIP_BYTES) return;
  const megabytes = (size / 1024 ** 2).toFixed(1);
  throw new Error(
    `Deployment package is ${megabytes} MB; Lambda accepts at most 50 MB for direct upload. Move large dependencies into a layer.`,
  );
}
