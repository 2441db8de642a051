import { hash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import mime from 'mime';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { keyOf, type RunScope } from './step.ts';

/** Tells an object from its copies elsewhere, which have the same metadata. */
const keyNote = 'mirelo-key';
const noteOf = (key: string) => hash('md5', key);

/** Whether what a sync has noted on an object was noted at another key. Earlier versions did not note the key. */
export function isNotedElsewhere({ Metadata }: ObjectHead, key: string): boolean {
  const noted = Metadata?.[keyNote];
  return noted !== undefined && noted !== noteOf(key);
}

/** What every synced object says of its content: other computers, and later runs, read it there. */
export async function syncMetadata(
  scope: Pick<RunScope, 'deviceId' | 'profile'>,
  {
    relPath,
    absolutePath,
    mtimeMs,
    md5,
  }: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'mtimeMs' | 'md5'>,
): Promise<Record<string, string>> {
  const { deviceId, profile } = scope;
  const mode = profile.preserveFileMetadata ? await readMode(absolutePath) : undefined;
  return {
    'device-id': deviceId,
    'profile-id': profile.id,
    'local-mtime': toIsoTime(mtimeMs),
    'content-md5': md5,
    [keyNote]: noteOf(keyOf(scope, relPath)),
    ...(mode && { 'posix-mode': mode }),
  };
}

/** What a new object is taken for, by the name of its file. */
export const contentTypeOf = (relPath: string) => mime.getType(relPath) ?? 'application/octet-stream';

/** The type of an object whose file has another name now: one that was not chosen by somebody goes with the name. */
export function typeAfterMove(type: string | undefined, from: string, to: string): string | undefined {
  return type === contentTypeOf(from) ? contentTypeOf(to) : type;
}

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
