import type { CacheOptions } from '@corvane/bridge/mounted-drive/drives.ts';
import type { MountMethod } from '@corvane/bridge/mounted-drive/setup.ts';
import type { CacheManifest } from '../cache/manifest.ts';
import type { CredentialLease } from '../keys/credentialBroker.ts';

/** What a drive is to be, once nothing speaks against its folder. */
export interface DrivePlan {
  /** The bucket and the folder in it; for a server, what the user calls it and the folder there. */
  bucket: string;
  prefix: string;
  /** Empty for a server. */
  region: string;
  /** Missing for a bucket. */
  protocol?: CacheManifest['protocol'];
  method: MountMethod;
  readOnly: boolean;
  cacheOptions: CacheOptions;
  /** The same for all drives that would have the same cache. */
  cacheId: string;
  manifest: Pick<CacheManifest, 'encrypted' | 'endpoint' | 'identity' | 'identityLabel'>;
  rclonePath: string;
  env: Record<string, string>;
  args(cacheFolder: string | undefined): string[];
  /** The keys that it asks for; released at its end. */
  lease?: CredentialLease;
  /** Whose being read-only ends the drive if it takes changes. */
  profile?: string;
  /** Sends what an earlier drive has left in the cache. What cannot be sent stays. */
  sendUnsent(mountPath: string): Promise<void>;
}
