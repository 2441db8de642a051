import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { ProfileStep } from './profileLink.ts';

/** What the AWS CLI has kept of a sign-in to IAM Identity Center, without its tokens. */
export interface SsoCacheInspection {
  cacheFile: string;
  exists: boolean;
  expiresAt?: string | undefined;
  accessTokenValid: boolean;
  hasRefreshToken: boolean;
  registrationExpiresAt?: string | undefined;
  /** Absent when the cache does not say until when the registration is valid. */
  registrationValid?: boolean | undefined;
  /** The profile can get credentials without a new sign-in. */
  usable: boolean;
  /** Why not, in a sentence for the user. */
  problem?: string | undefined;
}

/** Where the AWS CLI keeps the token of a session name or, for older profiles, of a start URL. */
export function ssoCacheFilePath(key: string, home = homedir()): string {
  return join(home, '.aws', 'sso', 'cache', `${createHash('sha1').update(key).digest('hex')}.json`);
}

/** Looks up the sign-in that a step of a profile's chain relies on; nothing for steps that need none. */
export function inspectSsoTokenCache(
  step: ProfileStep,
  now = new Date(),
  home = homedir(),
): SsoCacheInspection | undefined {
  const isLegacy = step.kind === 'sso-legacy';
  if (step.kind !== 'sso' && !isLegacy) return undefined;
  const key = (isLegacy ? step.ssoStartUrl : step.ssoSession) ?? '';
  const cacheFile = ssoCacheFilePath(key, home);
  const cache = readCache(cacheFile);
  if (!cache) {
    const option = isLegacy ? `--profile ${step.profile}` : `--sso-session ${key}`;
    return {
      cacheFile,
      exists: false,
      accessTokenValid: false,
      hasRefreshToken: false,
      usable: false,
      problem: `No cached sign-in. Run \`aws sso login ${option}\` or sign in with SSO inside Corvane.`,
    };
  }
  const expiresAt = readTime(cache.expiresAt);
  const registrationExpiresAt = readTime(cache.registrationExpiresAt);
  const accessTokenValid = isFilled(cache.accessToken) && expiresAt !== undefined && expiresAt > now;
  const hasRefreshToken = isFilled(cache.refreshToken);
  const registrationValid = registrationExpiresAt && registrationExpiresAt > now;
  const canRefresh =
    !isLegacy && hasRefreshToken && registrationValid !== false && typeof cache.clientId === 'string';
  const usable = accessTokenValid || canRefresh;
  return {
    cacheFile,
    exists: true,
    expiresAt: expiresAt?.toISOString(),
    accessTokenValid,
    hasRefreshToken,
    registrationExpiresAt: registrationExpiresAt?.toISOString(),
    registrationValid,
    usable,
    problem: usable ? undefined : problemOf(isLegacy, registrationValid),
  };
}

function problemOf(isLegacy: boolean, registrationValid: boolean | undefined): string {
  if (registrationValid === false)
    return 'The SSO client registration has expired, so the session cannot be refreshed. Sign in again.';
  return isLegacy
    ? 'The SSO portal token has expired and legacy profiles cannot refresh. Run `aws sso login` again or migrate the profile to an sso_session.'
    : 'The SSO portal token has expired and no refresh token is available. Sign in again.';
}

function readCache(path: string): Record<string, unknown> | undefined {
  try {
    const cache: unknown = JSON.parse(readFileSync(path, 'utf8'));
    return typeof cache === 'object' && cache !== null ? { ...cache } : undefined;
  } catch {
    return undefined;
  }
}

function readTime(text: unknown): Date | undefined {
  const time = new Date(typeof text === 'string' ? text : Number.NaN);
  return Number.isNaN(time.getTime()) ? undefined : time;
}

function isFilled(text: unknown): boolean {
  return typeof text === 'string' && text !== '';
}
