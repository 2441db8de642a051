import type { PaneLocation, TwoPanes } from './paneState.ts';

/** A bucket's folder; without a bucket, none yet. */
export const s3Place = (bucket: string, prefix = ''): PaneLocation => ({
  kind: 's3',
  bucket,
  prefix,
  localPath: '',
});

/** A folder of this computer; without a path, none yet. */
export const localPlace = (localPath: string): PaneLocation => ({
  kind: 'local',
  bucket: '',
  prefix: localPath && `${localPath.replace(/\/$/, '')}/`,
  localPath,
});

/** Whether a bucket or a folder was chosen. */
export function hasLocation({ kind, bucket, localPath }: PaneLocation): boolean {
  return Boolean(kind === 's3' ? bucket : localPath);
}

/** The folder around a place, as far as its name tells. */
export function parentOf({ kind, bucket, prefix, localPath }: PaneLocation): PaneLocation | undefined {
  if (kind === 's3') return prefix ? s3Place(bucket, prefix.replace(/[^/]*\/$/, '')) : undefined;
  const parentPath = localPath.slice(0, localPath.lastIndexOf(pathBaseName(localPath)));
  return parentPath ? localPlace(parentPath) : undefined;
}

/** The last part of a path of this computer; all of it for a root. */
export function pathBaseName(path: string): string {
  return /[^/\\]+(?=[/\\]*$)/.exec(path)?.[0] ?? path;
}

/** As in "s3://photos/2026/", or the folder's path. */
export function addressOf({ kind, bucket, prefix, localPath }: PaneLocation): string {
  return kind === 's3' ? `s3://${bucket}/${prefix}` : localPath;
}

/** Both panes show the same place. */
export function isOnePlace({ left, right }: TwoPanes): boolean {
  return addressOf(left) === addressOf(right);
}
