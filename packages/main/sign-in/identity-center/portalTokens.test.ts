import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PortalTokens } from './portalTokens.ts';

const portal = { startUrl: 'https://work.awsapps.com/start', region: 'eu-west-1' };
const token = (accessToken: string, startUrl = portal.startUrl) => ({
  ...portal,
  startUrl,
  accessToken,
  expiresAt: 1,
  clientId: 'client',
  clientSecret: 'secret',
  clientSecretExpiresAt: 2,
});

let folder: string;
const file = (name = 'sso-tokens-by-portal-v2') => join(folder, `${name}.json`);

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'portal-tokens-'));
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/** A start of the program. Turning the bits of each byte stands for the encryption. */
function start({ locked = false } = {}) {
  const turn = (bytes: Buffer) => {
    if (locked) throw new Error('The keyring is locked.');
    return Buffer.from(bytes.map((byte) => byte ^ 255));
  };
  return new PortalTokens({
    settings: (name) => openSettingsStore(folder, name),
    secureStorage: {
      encrypt: (text: string) => turn(Buffer.from(text)),
      decrypt: (bytes: Buffer) => turn(bytes).toString(),
    } as never,
  });
}

it('keeps each portal, also while a locked keyring hides them', () => {
  const tokens = start();
  tokens.save(token('first'));
  tokens.activate(portal);
  const other = token('other', 'https://club.awsapps.com/start');
  tokens.save(other);

  const locked = start({ locked: true });
  expect([locked.get(), locked.get(other)]).toEqual([null, null]);
  // A new sign-in cannot be encrypted: it lasts for this run, and the old one must not come back.
  locked.save(token('second'));
  expect(locked.get()?.accessToken).toBe('second');

  const later = start();
  expect([later.get(), later.get(other)]).toEqual([null, other]);
});

it('forgets everything, and what earlier versions have left', () => {
  writeFileSync(file('sso-tokens'), '{"accessToken":"old"}');
  const tokens = start();
  tokens.save(token('first'));
  tokens.activate(portal);
  tokens.clear();
  expect(tokens.get()).toBeNull();
  expect([file(), file('sso-tokens')].map((path) => readFileSync(path, 'utf8'))).toEqual(['{}', '{}']);
});

it('lets the user sign in for this run when the file is damaged, and leaves the file alone', () => {
  writeFileSync(file(), '{"tokens":');
  const tokens = start();
  tokens.save(token('first'));
  expect(tokens.get(portal)?.accessToken).toBe('first');
  expect(readFileSync(file(), 'utf8')).toBe('{"tokens":');
});
