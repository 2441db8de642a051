/*
 * Checks the verdict on a cached sign-in: whether it can still be used and, if not, which problem
 * the user is told. Each case writes a cache file into a temporary home folder and passes a fixed
 * time, so neither the real home folder nor the clock matters.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { ProfileStep } from './profileLink.ts';
import { inspectSsoTokenCache, ssoCacheFilePath } from './ssoTokenCache.ts';

const steps = {
  sso: { profile: 'dev', kind: 'sso', detail: '', ssoSession: 'corp' },
  'sso-legacy': { profile: 'dev', kind: 'sso-legacy', detail: '', ssoStartUrl: 'https://corp.example/start' },
} satisfies Record<string, ProfileStep>;
/**
 * `now` lies a day after `past` and a day before `future`.
 */
const [past, now, future] = ['2026-01-01T00:00:00Z', '2026-01-02T00:00:00Z', '2026-01-03T00:00:00Z'];
const expired = { accessToken: 'secret', expiresAt: past };
/**
 * The access token has expired, so this is usable only where refreshing is possible.
 */
const renewable = { ...expired, refreshToken: 'secret', clientId: 'c' };

// `true` means usable; a pattern has to match the reported problem.
it.each([
  ['sso', { accessToken: 'secret', expiresAt: future }, true],
  ['sso', renewable, true],
  ['sso-legacy', renewable, /legacy profiles cannot refresh/],
  ['sso', { ...renewable, registrationExpiresAt: past }, /client registration has expired/],
  ['sso', { ...renewable, registrationExpiresAt: future }, true],
  ['sso', expired, /no refresh token is available/],
  ['sso', { expiresAt: future }, /no refresh token is available/],
  ['sso', null, /No cached sign-in\. Run `aws sso login --sso-session corp`/],
  ['sso-legacy', undefined, /No cached sign-in\. Run `aws sso login --profile dev`/],
] as const)('judges a sign-in of kind %s with %j', (kind, cache, verdict) => {
  const home = mkdtempSync(join(tmpdir(), 'aws-files-'));
  onTestFinished(() => rmSync(home, { recursive: true }));
  const file = ssoCacheFilePath(kind === 'sso' ? 'corp' : 'https://corp.example/start', home);
  mkdirSync(dirname(file), { recursive: true });
  // With `undefined` no file is written, while `null` writes a file that holds just `null`. Both
  // count as no sign-in.
  if (cache !== undefined) writeFileSync(file, JSON.stringify(cache));
  const inspection = inspectSsoTokenCache(steps[kind], new Date(now), home);
  expect(inspection).toMatchObject({ cacheFile: file, exists: Boolean(cache), usable: verdict === true });
  expect(inspection?.problem ?? '').toMatch(verdict === true ? /^$/ : verdict);
  // Both tokens have the value 'secret', so this catches either of them leaking into the result.
  expect(JSON.stringify(inspection)).not.toContain('secret');
});

it('names the cache as the AWS CLI does, and asks for none where none is used', () => {
  // The file name is the SHA-1 of the session name in hex, so a fixed value guards against a
  // change that would miss the AWS CLI's files.
  expect(ssoCacheFilePath('my-sso', '/home')).toBe(
    join('/home', '.aws', 'sso', 'cache', '0ad374308c5a4e22f723adf10145eafad7c4031c.json'),
  );
  expect(inspectSsoTokenCache({ profile: 'a', kind: 'static-keys', detail: '' })).toBe(undefined);
});
