import { accessSync, constants } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { AwsCredentialIdentity } from '@aws-sdk/types';
import { clientNetworkConfig, type WorkerCredentials } from '../../../connections/index.ts';
import type { CliIdentityChange } from '../messages.ts';

/** How long keys without an expiry are used, in milliseconds. */
export const CLI_CREDENTIAL_TTL_MS = 50 * 60_000;
const beforeExpiry = 2 * 60_000;

/** The AWS CLI hands out the keys of somebody else than who signed in. */
export class WorkerCliIdentityChangedError extends Error {
  readonly code = 'CliIdentityChanged';
  override readonly name = 'CliIdentityChanged';
}

type CliLogin = Pick<WorkerCredentials, 'cliIdentity' | 'networkOptions'> & {
  cliPaths: NonNullable<WorkerCredentials['cliPaths']>;
};

/** The keys of an AWS CLI login, as long as they belong to who signed in. */
export class CliKeys {
  readonly #login: CliLogin;
  readonly #onIdentityChanged: (change: CliIdentityChange) => Promise<void>;
  /** By Region. */
  readonly #kept = new Map<string, { keys: AwsCredentialIdentity; until: number }>();
  #verifiedKeyId: string | undefined;
  /** Why no keys are handed out. */
  #blockReason: string | undefined;

  constructor(
    login: CliLogin,
    onIdentityChanged: (change: CliIdentityChange) => Promise<void>,
    before?: CliKeys,
  ) {
    this.#login = login;
    this.#onIdentityChanged = onIdentityChanged;
    this.#verifiedKeyId = login.cliIdentity?.accessKeyId;
    // Only a new sign-in lifts the block, and not the same one told again.
    if (before && isSameSignIn(before.#login, login)) this.#blockReason = before.#blockReason;
  }

  async get(region: string): Promise<AwsCredentialIdentity> {
    if (this.#blockReason) throw new WorkerCliIdentityChangedError(this.#blockReason);
    const kept = this.#kept.get(region);
    if (kept && Date.now() < kept.until) return kept.keys;

    const effectiveRegion = region || process.env.AWS_REGION || process.env.AWS_DEFAULT_REGION || 'us-east-1';
    const renewed = await this.#renew(effectiveRegion);
    // Without an expiry the SDK would never ask again.
    const latest = new Date(Date.now() + CLI_CREDENTIAL_TTL_MS + beforeExpiry);
    const { expiration = latest } = renewed;
    const keys = { ...renewed, expiration };
    this.#kept.set(region, { keys, until: expiration.getTime() - beforeExpiry });
    return keys;
  }

  forget(): void {
    this.#kept.clear();
  }

  async #renew(region: string): Promise<AwsCredentialIdentity> {
    const { cliPaths, cliIdentity, networkOptions } = this.#login;
    checkCliPath(cliPaths.awsCliPath);
    // Loaded only here: other sign-ins do without.
    const { cliEnvironment, exportCliCredentials, verifyRenewedCliIdentity } = await import(
      '../../../sign-in/index.ts'
    );
    const keys = await exportCliCredentials(
      cliPaths.awsCliPath,
      cliEnvironment(process.env, cliPaths, region),
    );
    if (!cliIdentity || keys.accessKeyId === this.#verifiedKeyId) return keys;

    const settings = clientNetworkConfig(networkOptions);
    const check = await verifyRenewedCliIdentity(cliIdentity, keys, region, settings);
    if (!check.changed) {
      this.#verifiedKeyId = keys.accessKeyId;
      return keys;
    }
    const reason = check.reason || 'The AWS CLI session identity changed. Sign in again to continue.';
    this.#blockReason = reason;
    this.forget();
    const { profileName, account, arn } = cliIdentity;
    await this.#onIdentityChanged({ profileName, reason, expected: { account, arn }, actual: check.actual });
    throw new WorkerCliIdentityChangedError(reason);
  }
}

function isSameSignIn({ cliIdentity: one }: CliLogin, { cliIdentity: other }: CliLogin): boolean {
  return !!one && one.capturedAt === other?.capturedAt && one.profileName === other.profileName;
}

/** Throws unless a path is that of a program that can be run as it stands. */
export function checkCliPath(path: string): void {
  if (!isAbsolute(path)) throw new Error(`awsCliPath must be an absolute path, got: ${path}`);
  // Windows itself has a folder with such a name.
  if (/[;&|`$(){}[\]!#~<>?*\n\r]/.test(path.replace('Program Files (x86)', ''))) {
    throw new Error(`awsCliPath contains disallowed shell metacharacters: ${path}`);
  }
  try {
    accessSync(path, constants.X_OK);
  } catch {
    throw new Error(`awsCliPath does not exist or is not executable: ${path}`);
  }
}
