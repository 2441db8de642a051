import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { TestKeyring } from '../../testing/testStores.ts';
import type { SavedConnections } from './savedConnections.ts';
import { startStorage } from './testStorage.ts';

const CREDENTIALS = {
  credentialType: 'accessKey' as const,
  accessKeyId: 'AKIACURRENT',
  secretAccessKey: 'current-secret',
  sessionToken: 'current-token',
  region: 'eu-west-1',
  profileName: 'work',
  ssoMetadata: { note: 'kept' },
};
const { secretAccessKey: _, sessionToken: __, ...CREDENTIAL_METADATA } = CREDENTIALS;

let folder: string;
let keyring: TestKeyring;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'saved-'));
  keyring = new TestKeyring();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const startProgram = () => startStorage(folder, keyring);
const pathOf = (name: string) => join(folder, `${name}.json`);
const onDisk = (name: string) => JSON.parse(readFileSync(pathOf(name), 'utf8'));
const keysOf = (id: string, more = {}) => ({
  id,
  label: id,
  authMethod: 'accessKey' as const,
  accessKeyId: `AKIA-${id}`,
  ...more,
});
const withSecret = (id: string, secretAccessKey = `${id}-secret`) => keysOf(id, { secretAccessKey });
/** The accounts' secrets by id, as the program reads them. */
const secretsOf = (saved: SavedConnections) =>
  Object.fromEntries(saved.getStoredAccounts().map(({ id, secretAccessKey }) => [id, secretAccessKey]));

describe('the current credentials', () => {
  test('are there at the next start, and the window gets no secret', async () => {
    const { ask } = startProgram();
    const storage = keyring.status();
    expect(await ask('secureStoreStatus')).toEqual({ success: true, ...storage });
    expect(await ask('secureStoreGetCredentials')).toEqual({ success: true, credentials: null });
    expect(await ask('secureStoreSaveCredentials', CREDENTIALS)).toEqual({ success: true, storage });

    const next = startProgram();
    expect(next.saved.getStoredCredentials()).toEqual(CREDENTIALS);
    expect(await next.ask('secureStoreGetCredentials')).toEqual({
      success: true,
      credentials: { ...CREDENTIAL_METADATA, hasSecret: true, requiresReauthentication: false },
    });
    expect(await next.ask('secureStoreClearCredentials')).toEqual({ success: true });
    expect([onDisk('aws-credential-metadata-v2'), onDisk('aws-credential-secret-v2')]).toEqual([
      { version: 2 },
      { version: 1 },
    ]);
  });

  test.each([
    [null, 'Invalid credentials object: accessKeyId and region are required'],
    [{ ...CREDENTIALS, region: '' }, 'Invalid credentials object: accessKeyId and region are required'],
    [CREDENTIAL_METADATA, 'Missing or invalid secretAccessKey'],
  ])('are refused when incomplete: %j', async (credentials, error) => {
    const { ask, saved } = startProgram();
    saved.saveStoredCredentials(CREDENTIALS);
    expect(await ask('secureStoreSaveCredentials', credentials)).toEqual({ success: false, error });
    expect(saved.getStoredCredentials()).toEqual(CREDENTIALS);
  });

  test('stay through a locked keyring', async () => {
    startProgram().saved.saveStoredCredentials(CREDENTIALS);
    keyring.isOpen = false;
    const { ask, saved } = startProgram();
    expect(saved.getStoredCredentials()).toBe(null);
    expect(await ask('secureStoreGetCredentials')).toMatchObject({
      credentials: { hasSecret: true, requiresReauthentication: false },
    });
    keyring.open();
    expect(saved.getStoredCredentials()).toEqual(CREDENTIALS);
  });

  test('saved while the keyring is locked replace the old ones at once, and are written once it is open', async () => {
    startProgram().saved.saveStoredCredentials({ ...CREDENTIALS, secretAccessKey: 'old' });
    keyring.isOpen = false;
    const { saved } = startProgram();
    expect(saved.saveStoredCredentials(CREDENTIALS)).toMatchObject({ persistence: 'session-only' });
    expect(onDisk('aws-credential-secret-v2')).toEqual({ version: 1, updatedAt: expect.any(String) });
    expect(saved.getStoredCredentials()).toEqual(CREDENTIALS);
    expect(startProgram().saved.getStoredCredentials()).toBe(null);

    keyring.open();
    await saved.unlock();
    await expect.poll(() => startProgram().saved.getStoredCredentials()).toEqual(CREDENTIALS);
  });

  test('cleared while the keyring is locked do not come back', async () => {
    keyring.isOpen = false;
    const { saved } = startProgram();
    saved.saveStoredCredentials(CREDENTIALS);
    saved.clearStoredCredentials();
    keyring.open();
    await saved.unlock();
    expect(onDisk('aws-credential-secret-v2')).toEqual({ version: 1 });
  });

  test('never mix a new secret with an old key id', () => {
    const { saved } = startProgram();
    saved.saveStoredCredentials(CREDENTIALS);
    const metadata = readFileSync(pathOf('aws-credential-metadata-v2'));
    saved.saveStoredCredentials({ ...CREDENTIALS, accessKeyId: 'AKIANEW', secretAccessKey: 'new' });
    // The program ended between the two writes.
    writeFileSync(pathOf('aws-credential-metadata-v2'), metadata);
    expect(startProgram().saved.getStoredCredentials()).toBe(null);
  });
});

describe('the saved accounts', () => {
  test('keep their order and secrets over restarts, and the window gets no secret', async () => {
    const sso = { id: 'sso', label: 'SSO', authMethod: 'sso' as const };
    const { ask } = startProgram();
    const list = [withSecret('a', 'replaced'), { ...sso, secretAccessKey: 'dropped' }, keysOf('b')];
    const storage = keyring.status();
    expect(await ask('secureStoreSaveAccounts', [...list, withSecret('a')])).toEqual({
      success: true,
      storage,
    });

    const next = startProgram();
    const flags = (hasSecret: boolean) => ({ hasSecret, requiresReauthentication: !hasSecret });
    const accounts = [
      { ...keysOf('a'), ...flags(true) },
      { ...sso, ...flags(true) },
      { ...keysOf('b'), ...flags(false) },
    ];
    expect(await next.ask('secureStoreGetAccounts')).toEqual({ success: true, accounts });
    // The window sends back what it got, without the secrets.
    await next.ask('secureStoreSaveAccounts', accounts);
    expect(secretsOf(next.saved)).toEqual({ a: 'a-secret', sso: undefined, b: undefined });
    expect(next.saved.getStoredAccount('nobody')).toBe(null);

    await next.ask('secureStoreSaveAccounts', accounts.slice(1));
    expect(onDisk('aws-account-secrets-v2')).not.toHaveProperty('unread');
    await next.ask('secureStoreSaveAccounts', accounts);
    expect(secretsOf(next.saved)).toMatchObject({ a: undefined });
  });

  test('take over the current secret only for the same key at the same server', () => {
    const { saved } = startProgram();
    const endpointUrl = 'https://minio.example:9000';
    saved.saveStoredCredentials({ ...CREDENTIALS, endpointUrl: `${endpointUrl}/` });
    const { accessKeyId } = CREDENTIALS;
    saved.saveStoredAccounts([
      keysOf('same', { accessKeyId, endpointUrl }),
      keysOf('aws', { accessKeyId }),
      keysOf('elsewhere', { accessKeyId, endpointUrl: 'https://minio.example' }),
      keysOf('otherKey', { endpointUrl }),
    ]);
    expect(secretsOf(saved)).toEqual({ same: 'current-secret' });
    expect(saved.getStoredAccount('same')?.sessionToken).toBe('current-token');
  });

  test('are refused as a list that cannot be one', async () => {
    const { ask, saved } = startProgram();
    const list = Array.from({ length: 251 }, (_, index) => keysOf(`${index}`));
    await ask('secureStoreSaveAccounts', list.slice(1));
    const invalid = 'Invalid saved accounts list';
    const tooMany = 'No more than 250 accounts can be saved. Remove one first.';
    for (const [refused, error] of [
      [list, tooMany],
      [{ 0: keysOf('a') }, invalid],
      [[null], invalid],
      [undefined, invalid],
    ])
      expect(await ask('secureStoreSaveAccounts', refused)).toEqual({ success: false, error });
    expect(saved.getStoredAccounts()).toHaveLength(250);
  });

  test('forget the sign-in of a CLI profile with its last account', () => {
    const cli = (id: string, profileName?: string) => ({
      ...keysOf(id, { profileName }),
      authMethod: 'cli' as const,
    });
    const { saved, forgotten } = startProgram();
    saved.saveStoredAccounts([cli('a', 'dev'), cli('b', 'dev'), cli('c')]);
    saved.saveStoredAccounts([cli('a', 'dev'), cli('c')]);
    expect(forgotten).toEqual([]);
    saved.saveStoredAccounts([keysOf('a')]);
    saved.clearStoredAccounts();
    expect(forgotten).toEqual(['dev', '', '*']);
    expect(onDisk('aws-account-metadata-v2')).toEqual({ version: 2, accounts: [] });
  });

  test('saved while the keyring is locked join those that could not be read', async () => {
    startProgram().saved.saveStoredAccounts(['kept', 'replaced', 'removed'].map((id) => withSecret(id)));
    keyring.isOpen = false;
    const { saved, ask } = startProgram();
    const list = [keysOf('kept'), withSecret('replaced', 'newer'), withSecret('added')];
    expect(await ask('secureStoreSaveAccounts', list)).toMatchObject({ storage: { available: false } });
    saved.saveStoredAccounts(list.map(({ id }) => keysOf(id)));
    expect(secretsOf(saved)).toEqual({ replaced: 'newer', added: 'added-secret' });

    // Had the program ended here, what was replaced or removed would not have come back.
    keyring.isOpen = true;
    expect(secretsOf(startProgram().saved)).toEqual({ kept: 'kept-secret' });

    keyring.open();
    await saved.unlock();
    const all = { kept: 'kept-secret', replaced: 'newer', added: 'added-secret' };
    await expect.poll(() => secretsOf(startProgram().saved)).toEqual(all);
    expect(Object.keys(onDisk('aws-account-secrets-v2'))).toEqual(['version', 'updatedAt', 'ciphertext']);
  });

  test('outlast a keyring that is opened in the middle of a save', () => {
    startProgram().saved.saveStoredAccounts([withSecret('a')]);
    keyring.isOpen = false;
    const { saved } = startProgram();
    const { status } = keyring;
    keyring.status = () => {
      const before = status();
      keyring.isOpen = true;
      return before;
    };
    saved.saveStoredAccounts([keysOf('a'), withSecret('b')]);
    expect(secretsOf(startProgram().saved)).toEqual({ a: 'a-secret', b: 'b-secret' });
  });

  test('ask a locked keyring no more often the more they are', () => {
    startProgram().saved.saveStoredCredentials(CREDENTIALS);
    keyring.isOpen = false;
    const { saved } = startProgram();
    const status = vi.spyOn(keyring, 'status');
    const questionsFor = (count: number) => {
      status.mockClear();
      saved.saveStoredAccounts(Array.from({ length: count }, (_, index) => keysOf(`${index}`)));
      return status.mock.calls.length;
    };
    expect(questionsFor(50)).toBe(questionsFor(1));
  });

  test('lose the last secret on disk with its account, also while the keyring is locked', () => {
    startProgram().saved.saveStoredAccounts([withSecret('a')]);
    keyring.isOpen = false;
    startProgram().saved.saveStoredAccounts([]);
    expect(onDisk('aws-account-secrets-v2')).toEqual({ version: 1, updatedAt: expect.any(String) });
  });

  test('outlast a keyring with another key', () => {
    const accounts = [keysOf('a'), keysOf('b')];
    startProgram().saved.saveStoredAccounts([withSecret('a')]);
    keyring.key = 'another';
    startProgram().saved.saveStoredAccounts([keysOf('a'), withSecret('b')]);
    expect(secretsOf(startProgram().saved)).toEqual({ b: 'b-secret' });
    keyring.key = 'key';
    startProgram().saved.saveStoredAccounts(accounts);
    expect(secretsOf(startProgram().saved)).toEqual({ a: 'a-secret' });
    keyring.key = 'another';
    expect(secretsOf(startProgram().saved)).toEqual({ b: 'b-secret' });
  });
});

describe('a damaged file', () => {
  test.each([
    ['aws-credential-metadata-v2', 'Credentials'],
    ['aws-credential-secret-v2', 'Credentials'],
    ['aws-account-metadata-v2', 'Accounts'],
    ['aws-account-secrets-v2', 'Accounts'],
  ] as const)('is told to the user and kept: %s', async (name, what) => {
    const path = pathOf(name);
    writeFileSync(path, '{"damaged');
    const { ask } = startProgram();
    const failure = { success: false, error: `The settings file ${path} is damaged.` };
    expect(await ask(`secureStoreGet${what}`)).toEqual(failure);
    expect(await ask('secureStoreSaveAccounts', [withSecret('a')])).toEqual(
      what === 'Accounts' ? failure : expect.objectContaining({ success: true }),
    );
    expect(readFileSync(path, 'utf8')).toBe('{"damaged');

    // Whoever signs in anew or clears everything needs nothing that was in it.
    if (what === 'Credentials') await ask('secureStoreSaveCredentials', CREDENTIALS);
    else await ask('secureStoreClearAccounts');
    expect(await ask(`secureStoreGet${what}`)).toMatchObject({ success: true });
    const aside = readdirSync(folder).filter((file) => file.endsWith('.damaged'));
    expect(aside.map((file) => readFileSync(join(folder, file), 'utf8'))).toEqual(['{"damaged']);
  });
});
