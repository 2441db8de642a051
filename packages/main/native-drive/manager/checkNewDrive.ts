import type { NewDrive } from '@corvane/bridge/native-drive/requests.ts';
import { DriveError } from '../engine/driveError.ts';
import { normalizeDrivePrefix } from '../items/itemIds.ts';

const bucketPattern = /^[a-z0-9][a-z0-9._-]{1,254}$/i;
export const regionPattern = /^[a-z0-9-]{1,32}$/i;
const longestPrefix = 900;

const badRequest = (message: string) => new DriveError('BAD_REQUEST', message);

/** What a new drive is to show, as far as the window has named what can be one. */
export function checkNewDrive({ bucket, prefix: given }: Partial<Record<keyof NewDrive, unknown>>): {
  bucket: string;
  prefix: string;
} {
  if (typeof bucket !== 'string' || !bucketPattern.test(bucket))
    throw badRequest('A valid bucket name is required.');
  const text = typeof given === 'string' ? given : '';
  const prefix = normalizeDrivePrefix(text);
  const segments = prefix.split('/');
  const isUsable =
    // Without the slash it is another folder.
    !text.startsWith('/') &&
    prefix.length <= longestPrefix &&
    // biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
    !/[\0-\x1f]/.test(prefix) &&
    !segments.some((segment) => ['', '.', '..'].includes(segment));
  if (text && !isUsable) throw badRequest("That folder path can't be used for a drive.");
  return { bucket, prefix };
}
