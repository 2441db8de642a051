import { hasControlCharacters } from './controlCharacters.ts';

/** The prefix without slashes around it. */
export function normalizeVirtualDrivePrefix(prefix: unknown): string {
  return String(prefix ?? '').replace(/^\/+|\/+$/g, '');
}

/**
 * Fails for a folder that rclone cannot name: it takes several slashes for one, and dots for a way up, so that the drive would
 * show, and change, another folder.
 */
export function refuseUnreachablePrefix(prefix: unknown): void {
  const path = String(prefix ?? '').replace(/\/$/, '');
  const isReachable = path === '' || path.split('/').every((name) => !['', '.', '..'].includes(name));
  if (isReachable) return;
  throw new Error(
    'This folder cannot be a drive: its path has a name that is empty or made of dots, and the drive would show another folder in its place.',
  );
}

/** A bucket, or a folder of it, as rclone takes it without a configuration file. */
export function buildVirtualDriveRemote(bucket: string, prefix: unknown): string {
  return `:s3:${remotePathOf(bucket, prefix)}`;
}

export function remotePathOf(bucket: string, prefix: unknown): string {
  const name = bucket.trim();
  if (!name || name.length > 255 || /[:/\\]/.test(name) || hasControlCharacters(name))
    throw new Error('Bucket name is not safe for a virtual-drive remote');
  const path = normalizeVirtualDrivePrefix(prefix);
  if (hasControlCharacters(path)) throw new Error('Prefix contains control characters');
  return path ? `${name}/${path}` : name;
}
