/*
 * Turns a request to mount a bucket into a plan that says which rclone to run, with which
 * arguments, keys and cache. The request is checked first, then a job is prepared that brings the
 * region, the endpoint and a lease on the keys. The arguments and the sending of old files are
 * functions in the plan, as the caller needs them later, when the cache is open.
 */
import type { StartDriveRequest } from '@corvane/bridge/mounted-drive/drives.ts';
import type { MountMethod } from '@corvane/bridge/mounted-drive/setup.ts';
import { activeProfile } from '../../workbench/index.ts';
import { cacheIdFor } from '../cache/driveCaches.ts';
import type { UnsentFiles } from '../cache/unsentFiles.ts';
import { validateVirtualDriveCacheOptions } from '../rclone/cacheOptions.ts';
import { cryptIdentityFor, validateRcloneCryptOptions } from '../rclone/cryptOptions.ts';
import type { FoundRclone } from '../rclone/findRclone.ts';
import { buildVirtualDriveMountArgs, requireWriteCache } from '../rclone/mountArgs.ts';
import {
  buildVirtualDriveRemote,
  normalizeVirtualDrivePrefix,
  refuseUnreachablePrefix,
} from '../rclone/remote.ts';
import { collectVirtualDriveSetup } from '../setup/setupReport.ts';
import type { DriveJobs } from './driveJobs.ts';
import type { DrivePlan } from './drivePlan.ts';
import type { DriveServices } from './driveServices.ts';

export interface BucketTools {
  services: DriveServices;
  jobs: DriveJobs;
  unsent: UnsentFiles;
}

/** Checks what the window has sent, and finds out how to mount it. The plan holds a lease. */
export async function planBucketDrive(
  { services, jobs, unsent }: BucketTools,
  request: StartDriveRequest,
  mountPath: string,
): Promise<DrivePlan> {
  const rclone = await requireRclone(services);
  const bucket = String(request.bucket ?? '').trim();
  if (!bucket) throw new Error('Bucket is required');
  refuseUnreachablePrefix(request.prefix);
  const prefix = normalizeVirtualDrivePrefix(request.prefix);
  // Anything but an explicit `false` gives a read-only drive, also a missing value.
  const readOnly = request.readOnly !== false;
  const cacheOptions = validateVirtualDriveCacheOptions(request, readOnly);
  const crypt = validateRcloneCryptOptions(request);
  const encrypted = crypt !== undefined;
  const remote = buildVirtualDriveRemote(bucket, prefix);
  const method = await findMethod(rclone);
  // The last check of the request before the lease is taken, so a refusal up to here leaves
  // nothing to release.
  requireWriteCache(method, readOnly, cacheOptions.cacheMode);

  const rclonePath = rclone.path;
  // From here on a lease is held. It goes to the caller with the plan, who has to release it.
  const job = await jobs.prepare({ bucket, prefix, crypt, rclonePath });
  const { region, endpoint, owner, lease, env, label: identityLabel } = job;
  const { identity } = owner;
  // What tells one cache from another, together with the encryption. The mount folder is not part
  // of it, so the same bucket in a second folder gets the same id.
  const place = { identity, bucket, prefix, endpoint: endpoint?.endpoint ?? 'aws' };
  const cacheId = cacheIdFor({ ...place, crypt: cryptIdentityFor(crypt) });
  return {
    ...{ bucket, prefix, region, method, readOnly, cacheOptions, cacheId, rclonePath, env, lease },
    manifest: { encrypted, endpoint: endpoint?.endpoint ?? null, identity, identityLabel },
    profile: activeProfile(services.workbench),
    // The cache folder is passed in because it is not known until the caller has opened the cache;
    // without a cache it is undefined.
    args: (cacheFolder) =>
      buildVirtualDriveMountArgs({
        ...{ method, remote: encrypted ? 'crypt:' : remote, mountPath, region, endpoint, encrypted },
        ...{ readOnly, cacheOptions, cacheFolder, volumeName: bucket },
      }),
    // Uses the same cache id, owner and encryption as the mount itself.
    sendUnsent: () => unsent.sendBefore(cacheId, { owner, crypt, rclonePath, mountPath }),
  };
}

export async function requireRclone(services: Pick<DriveServices, 'findRclone'>): Promise<FoundRclone> {
  const rclone = await services.findRclone();
  if (!rclone) throw new Error('rclone is not installed or not available on PATH');
  return rclone;
}

/** Only macOS has two ways. */
export async function findMethod(rclone: FoundRclone): Promise<MountMethod> {
  if (process.platform !== 'darwin') return 'mount';
  // If the report cannot be made, the plain mount is tried.
  const setup = await collectVirtualDriveSetup(rclone).catch(() => undefined);
  return setup?.mountMethod ?? 'mount';
}
