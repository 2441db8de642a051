import { hash } from 'node:crypto';
import type { CryptPasswords } from '@corvane/bridge/mounted-drive/drives.ts';
import type { DriveEndpoint } from './mountArgs.ts';
import { remotePathOf } from './remote.ts';
import { obscureSecret } from './runRclone.ts';

/** The passwords of an encrypted drive. They are kept in memory alone. */
export interface Crypt {
  password: string;
  /** Empty without one. */
  saltPassword: string;
}

/** Checks the passwords that the user has typed; nothing for a drive without encryption. */
export function validateRcloneCryptOptions(input: CryptPasswords): Crypt | undefined {
  const password = String(input.cryptPassword ?? '');
  const saltPassword = String(input.cryptSaltPassword ?? '');
  if (!password) return undefined;
  if (password.length < 8 || password.length > 1024)
    throw new Error('Encryption password must be between 8 and 1024 characters');
  if (saltPassword.length > 1024)
    throw new Error('Encryption salt password must be 1024 characters or fewer');
  return { password, saltPassword };
}

/**
 * Tells caches and offline copies of different passwords apart. Both belong to it: with another salt the same password opens
 * nothing.
 */
export function cryptIdentityFor(crypt: Crypt | undefined): string {
  if (!crypt) return 'plain';
  const { password, saltPassword } = crypt;
  return hash('sha256', saltPassword ? JSON.stringify([password, saltPassword]) : password);
}

/** Where an encrypted drive keeps what it encrypts. */
interface EncryptedPlace {
  bucket: string;
  prefix: string;
  region: string;
  endpoint: DriveEndpoint | null;
}

/** Defines the remote `crypt:` over a folder of a bucket. */
export async function buildRcloneCryptEnvironment(
  rclonePath: string,
  crypt: Crypt,
  { bucket, prefix, region, endpoint }: EncryptedPlace,
): Promise<Record<string, string>> {
  return {
    RCLONE_CONFIG_S3BASE_TYPE: 's3',
    RCLONE_CONFIG_S3BASE_PROVIDER: endpoint ? 'Other' : 'AWS',
    RCLONE_CONFIG_S3BASE_REGION: region,
    RCLONE_CONFIG_S3BASE_ENV_AUTH: 'true',
    RCLONE_CONFIG_S3BASE_NO_CHECK_BUCKET: 'true',
    ...(endpoint && {
      RCLONE_CONFIG_S3BASE_ENDPOINT: endpoint.endpoint,
      RCLONE_CONFIG_S3BASE_FORCE_PATH_STYLE: String(endpoint.forcePathStyle),
    }),
    ...(await cryptRemote(rclonePath, crypt, `s3base:${remotePathOf(bucket, prefix)}`)),
  };
}

/** Defines the remote `crypt:` over any other. */
export async function cryptRemote(
  rclonePath: string,
  { password, saltPassword }: Crypt,
  remote: string,
): Promise<Record<string, string>> {
  return {
    RCLONE_CONFIG_CRYPT_TYPE: 'crypt',
    RCLONE_CONFIG_CRYPT_REMOTE: remote,
    RCLONE_CONFIG_CRYPT_PASSWORD: await obscureSecret(rclonePath, password),
    ...(saltPassword && { RCLONE_CONFIG_CRYPT_PASSWORD2: await obscureSecret(rclonePath, saltPassword) }),
    RCLONE_CONFIG_CRYPT_FILENAME_ENCRYPTION: 'standard',
    RCLONE_CONFIG_CRYPT_DIRECTORY_NAME_ENCRYPTION: 'true',
  };
}
