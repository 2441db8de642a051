/*
 * Puts together the command line that mounts a drive with rclone; nothing is run here. The S3 part
 * and the cache part come from builders of their own and are joined to the fixed settings.
 * `requireWriteCache` is a separate check that the builders do not make, so a caller has to ask it
 * before mounting.
 */
import type { CacheMode, CacheOptions } from '@corvane/bridge/mounted-drive/drives.ts';
import type { MountMethod } from '@corvane/bridge/mounted-drive/setup.ts';
import { buildVirtualDriveCacheArgs } from './cacheOptions.ts';

/** The compatible server of the session. */
export interface DriveEndpoint {
  endpoint: string;
  forcePathStyle: boolean;
}

interface MountInput {
  method: MountMethod;
  remote: string;
  mountPath: string;
  region: string;
  endpoint: DriveEndpoint | null;
  encrypted: boolean;
  readOnly: boolean;
  cacheOptions: CacheOptions;
  cacheFolder: string | undefined;
  volumeName: string;
  platform?: NodeJS.Platform;
}

/** A yes or no goes into the same argument: by itself it would count as a path. */
export function buildVirtualDriveS3Args(region: string, endpoint: DriveEndpoint | null): string[] {
  return [
    ...['--s3-provider', endpoint ? 'Other' : 'AWS'],
    ...['--s3-region', region],
    '--s3-env-auth=true',
    '--s3-no-check-bucket=true',
    ...(endpoint
      ? ['--s3-endpoint', endpoint.endpoint, `--s3-force-path-style=${endpoint.forcePathStyle === true}`]
      : []),
  ];
}

/** Fails for what macOS's NFS client cannot do. */
export function requireWriteCache(method: MountMethod, readOnly: boolean, cacheMode: CacheMode): void {
  if (method === 'nfsmount' && !readOnly && cacheMode === 'off')
    throw new Error(
      "A writable mount through macOS's NFS client needs the write cache. Choose write caching or retained cached reads.",
    );
}

export function buildVirtualDriveMountArgs(input: MountInput): string[] {
  const { method, remote, mountPath, cacheOptions, platform = process.platform } = input;
  // The method is rclone's subcommand and so comes first. Port 0 lets the system pick a free port,
  // which rclone announces in its log at NOTICE; with a quieter level `parseRcAddress` would have
  // no line to read. An encrypted drive gets no S3 arguments, because
  // `buildRcloneCryptEnvironment` sets up its base remote through the environment.
  return [
    ...[method, remote, mountPath],
    ...['--dir-cache-time', cacheOptions.cacheMode === 'full' ? '5m' : '1m'],
    ...['--poll-interval', '0'],
    ...['--rc', '--rc-addr', '127.0.0.1:0'],
    ...['--log-level', 'NOTICE'],
    ...(platform === 'win32' ? ['--volname', input.volumeName.slice(0, 32)] : []),
    ...(input.encrypted ? [] : buildVirtualDriveS3Args(input.region, input.endpoint)),
    ...(input.readOnly ? ['--read-only'] : []),
    ...buildVirtualDriveCacheArgs(cacheOptions, input.cacheFolder),
  ];
}
