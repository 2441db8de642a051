import { createCipheriv, randomBytes } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TestKeyring } from '../../testing/testStores.ts';
import type { SavedConnections } from './savedConnections.ts';
import { startStorage } from './testStorage.ts';

const CREDENTIALS = {
  credentialType: 'accessKey',
  accessKeyId: 'AKIAOLD',
  secretAccessKey: 'old-secret',
  region: 'eu-west-1',
  profileName: '',
};
const ACCOUNT = { id: 'a', label: 'A', authMethod: 'accessKey', secretAccessKey: 'account-secret' };
const PLAIN = [{ fallbackCredentials: CREDENTIALS }, { fallbackAccounts: [ACCOUNT] }];
const OLD_STORES = ['secure-aws-accounts.json', 'secure-aws-credentials.json'];

let folder: string;
let keyring: TestKeyring;
let warnings: unknown[][];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'migration-'));
  keyring = new TestKeyring();
  warnings = [];
  vi.spyOn(console, 'warn').mockImplementation((...values) => void warnings.push(values));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

function writeOldStores(
  [credentials, accounts]: unknown[],
  encode = (text: string): string | Buffer => text,
) {
  writeFileSync(join(folder, 'secure-aws-credentials.json'), encode(JSON.stringify(credentials)));
  writeFileSync(join(folder, 'secure-aws-accounts.json'), encode(JSON.stringify(accounts)));
}
const start = (env?: NodeJS.ProcessEnv) => startStorage(folder, keyring, env).saved;
const left = () => readdirSync(folder).filter((file) => file.startsWith('secure-aws-'));
const encrypted = (value: unknown) => keyring.encrypt(JSON.stringify(value)).toString('base64');
const encryptedBySystem = () => [
  { encryptedCredentials: encrypted(CREDENTIALS) },
  { encryptedAccounts: encrypted([ACCOUNT]) },
];
const TAKEN_OVER = [CREDENTIALS, [ACCOUNT]];
const taken = (saved: ReturnType<typeof start>) => [saved.getStoredCredentials(), saved.getStoredAccounts()];

test('an old store is taken over and removed, whether the system encrypted it or not', () => {
  for (const stores of [PLAIN, encryptedBySystem()]) {
    writeOldStores(stores);
    const saved = start();
    expect(taken(saved)).toEqual(TAKEN_OVER);
    expect(left()).toEqual([]);
    saved.clearStoredCredentials();
    saved.clearStoredAccounts();
  }
  expect(warnings).toEqual([]);
});

test('a file that is encrypted as a whole needs its key, and stays until then', () => {
  const key = randomBytes(32);
  const iv = randomBytes(16);
  writeOldStores(PLAIN, (text) => {
    const cipher = createCipheriv('aes-256-cbc', key, iv);
    return Buffer.concat([iv, cipher.update(text), cipher.final()]);
  });
  const env = (bytes: Buffer) => ({
    CORVANE_OLD_CREDENTIALS_KEY: bytes.toString('base64'),
    CORVANE_OLD_ACCOUNTS_KEY: bytes.toString('base64'),
  });
  for (const wrong of [{}, env(randomBytes(32)), env(randomBytes(5))]) {
    warnings = [];
    expect(taken(start(wrong))).toEqual([null, []]);
    expect(warnings.map(([text]) => text)).toEqual([
      '[credentialStorage] Legacy credential migration requires reauthentication',
      '[credentialStorage] Legacy account migration requires reauthentication',
    ]);
    expect(left()).toEqual(OLD_STORES);
  }
  expect(taken(start(env(key)))).toEqual(TAKEN_OVER);
  expect(left()).toEqual([]);
});

test('what a locked keyring or another key hides stays for a later start', () => {
  writeOldStores(encryptedBySystem());
  keyring.isOpen = false;
  expect(taken(start())).toEqual([null, []]);
  expect(warnings).toEqual([]);
  keyring.isOpen = true;
  keyring.key = 'another';
  expect(taken(start())).toEqual([null, []]);
  expect(left()).toEqual(OLD_STORES);
  keyring.key = 'key';
  expect(taken(start())).toEqual(TAKEN_OVER);
});

test('plain secrets that nothing can protect are dropped, and the user is asked for them', async () => {
  writeOldStores(PLAIN);
  keyring.isOpen = false;
  const { ask } = startStorage(folder, keyring);
  const anew = { hasSecret: false, requiresReauthentication: true };
  expect(await ask('secureStoreGetCredentials')).toMatchObject({
    credentials: { accessKeyId: 'AKIAOLD', ...anew },
  });
  expect(await ask('secureStoreGetAccounts')).toMatchObject({ accounts: [{ id: 'a', ...anew }] });
  const files = readdirSync(folder).map((file) => readFileSync(join(folder, file), 'utf8'));
  expect(files.join('\n')).not.toMatch(/-secret"/);
});

test.each([
  [
    'a sign-in',
    (saved: SavedConnections) =>
      saved.saveStoredCredentials({ ...CREDENTIALS, credentialType: 'accessKey', accessKeyId: 'AKIANEW' }),
  ],
  ['a sign-out', (saved: SavedConnections) => saved.clearStoredCredentials()],
])('%s removes old credentials that could not be read', (_, act) => {
  writeOldStores(encryptedBySystem());
  keyring.isOpen = false;
  act(start());
  expect(left()).toEqual(['secure-aws-accounts.json']);
});
