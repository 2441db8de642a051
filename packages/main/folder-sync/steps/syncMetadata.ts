import { stat } from 'node:fs/promises';
import mime from 'mime';
import type { PlannedUpload } from '../plan/planPush.ts';
import type { RunScope } from './step.ts';

/** What every synced object says of its content: other computers, and later runs, read it there. */
export async function syncMetadata(
  { deviceId, profile }: Pick<RunScope, 'deviceId' | 'profile'>,
  { absolutePath, mtimeMs, md5 }: Pick<PlannedUpload, 'absolutePath' | 'mtimeMs' | 'md5'>,
): Promise<Record<string, string>> {
  const mode = profile.preserveFileMetadata ? await readMode(absolutePath) : undefined;
  return {
    'device-id': deviceId,
    'profile-id': profile.id,
    'local-mtime': toIsoTime(mtimeMs),
    'content-md5': md5,
    ...(mode && { 'posix-mode': mode }),
  };
}

/** What a new object is taken for, by the name of its file. */
export const contentTypeOf = (relPath: string) => mime.getType(relPath) ?? 'application/octet-stream';

/** In octal digits: the file's type and who may do what with it. */
async function readMode(path: string): Promise<string | undefined> {
  const stats = await stat(path).catch(() => undefined);
  return stats?.mode.toString(8);
}

/** Some network drives do not know when a file was changed. */
function toIsoTime(mtimeMs: number): string {
  const time = new Date(mtimeMs > 0 ? mtimeMs : Number.NaN);
  return (Number.isNaN(time.getTime()) ? new Date() : time).toISOString();
}
