import { isETagOfCiphertext, plainMd5FromETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { CachedFile } from './scanCache.ts';

type FoundObject = Omit<ObjectHead, '$metadata'>;

/** A file that is about to be sent. */
export interface FileToSend extends Pick<CachedFile, 'modTime' | 'fingerprint'> {
  /** The bytes that go up. */
  size: number;
  /** Hexadecimal; nothing where what goes up is encrypted anew each time. */
  md5: string | undefined;
  /** When it was made on this computer, in milliseconds of the server's clock. */
  madeAt?: number | undefined;
}

/** How long a drive may not know of an object, with some time for clocks that differ. In milliseconds. */
const longestUnseen = 15 * 60_000;

/**
 * How the object at a file's place stands to it: `arrived` is the file itself, whose answer got lost, `expected` the one that
 * the user has seen, and `other` somebody else's.
 */
export function judgeObject(file: FileToSend, head: FoundObject): 'arrived' | 'expected' | 'other' {
  const hash = md5Of(head);
  const isSameTime = file.modTime !== null && timeOf(head) === normalTime(file.modTime);
  const isSameContent = file.md5 && hash ? file.md5 === hash : isSameTime;
  if (head.ContentLength === file.size && isSameContent) return 'arrived';
  const isSeen = file.fingerprint
    ? isAsRecorded(file.fingerprint, head, file.md5 === undefined)
    : isReplaced(file, head);
  return isSeen ? 'expected' : 'other';
}

/**
 * Many programs save a file under another name and then give it that of the old one, of which rclone notes nothing. An object
 * that had been there for long was shown in the drive, and so the user has replaced it.
 */
function isReplaced({ modTime, madeAt }: FileToSend, { LastModified }: FoundObject): boolean {
  if (!modTime || !madeAt || !LastModified) return false;
  // The time of the file may be that of an older one, or of a clock that is wrong.
  const savedAt = Math.min(madeAt, Date.parse(modTime));
  return LastModified.getTime() < savedAt - longestUnseen;
}

/** Whether rclone's record of an object is about this one: its size, its time, and its MD5 where that is known. */
function isAsRecorded(fingerprint: string, head: FoundObject, isEncrypted: boolean): boolean {
  const [size, time, md5] = fingerprint.split(',');
  const found = head.ContentLength ?? 0;
  if (!time || Number(size) !== (isEncrypted ? decryptedSize(found) : found)) return false;
  const hash = md5Of(head);
  return normalTime(time) === timeOf(head) && (!md5 || !hash || md5 === hash);
}

/** What rclone's encryption adds: 32 bytes at the beginning, and 16 for each 64 KiB. */
export function decryptedSize(size: number): number {
  const body = Math.max(0, size - 32);
  return body - Math.ceil(body / (2 ** 16 + 16)) * 16;
}

/** What went up in parts has no MD5 but the one that rclone has noted. */
function md5Of(head: FoundObject): string | undefined {
  const noted = head.Metadata?.md5chksum;
  if (noted) return Buffer.from(noted, 'base64').toString('hex');
  return isETagOfCiphertext(head) ? undefined : plainMd5FromETag(head.ETag);
}

/** When the content was changed last: rclone notes that, and takes the object's own time where nobody has. */
function timeOf({ Metadata, LastModified }: FoundObject): string | undefined {
  const noted = Metadata?.mtime;
  if (!noted) return LastModified && normalTime(LastModified.toISOString());
  const [seconds, fraction = ''] = noted.split('.');
  return `${Number(seconds)}.${withoutZeros(fraction)}`;
}

/** A time in seconds, as exact as rclone has it. It writes one in two ways, always with its zone. */
function normalTime(text: string): string {
  const [, day, time, fraction = '', zone = 'Z'] =
    /^(\S{10})[ T]([\d:]{8})(?:\.(\d+))? ?(Z|[+-]\d\d:?\d\d)?/.exec(text) ?? [];
  const seconds = Date.parse(`${day}T${time}${zone}`) / 1000;
  return `${seconds}.${withoutZeros(fraction)}`;
}

const withoutZeros = (fraction: string) => fraction.replace(/0+$/, '');

/** A time that rclone has written, in seconds. */
export const secondsOf = (text: string) => Number(normalTime(text));

/** A time for an object's metadata, as rclone writes it there. */
export const notedTime = (modTime: string) => normalTime(modTime).replace(/\.$/, '');
