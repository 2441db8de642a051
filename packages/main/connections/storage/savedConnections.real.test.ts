import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { withKeyring } from '../../../../test/support/keyring.ts';

const CREDENTIALS = {
  credentialType: 'accessKey',
  accessKeyId: 'AKIAIOSFODNN7EXAMPLE',
  secretAccessKey: 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY',
  sessionToken: 'FwoGZXIvYXdzEXAMPLETOKEN',
  region: 'eu-west-1',
  profileName: 'work',
};
const ACCOUNT = { id: 'a', label: 'A', authMethod: 'accessKey', accessKeyId: 'AKIAACCOUNT' };
const ACCOUNT_SECRET = 'je7MtGbClwBF/2Zp9Utk/h3yCo8nvbEXAMPLEKEY';

/** Runs statements on `saved` as a start of the program: a process of its own. Returns what they give to `say`. */
function start(env: NodeJS.ProcessEnv, folder: string, statements: string): unknown[] {
  const script = `
    import { createSecureStorage } from ${JSON.stringify(import.meta.resolve('@corvane/shell/storage/secureStorage.ts'))};
    import { startStorage } from ${JSON.stringify(import.meta.resolve('./testStorage.ts'))};
    const secureStorage = createSecureStorage({ service: 'Corvane test', account: 'secrets', isReady: () => true });
    const { saved } = startStorage(${JSON.stringify(folder)}, secureStorage);
    const said = [];
    const say = (value) => said.push(value);
    ${statements}
    console.log(JSON.stringify(said));`;
  return JSON.parse(
    String(execFileSync(process.execPath, ['--input-type=module', '--eval', script], { env })),
  );
}

function contentOf(folder: string): string {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((file) => file.isFile());
  return files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'latin1')).join('\n');
}

test.runIf(process.platform === 'linux')(
  'the user stays signed in over restarts and a locked keyring, and nothing secret is readable on disk',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'saved-'));
    try {
      await withKeyring(async (keyring) => {
        const run = (statements: string) => start(keyring.env, folder, statements);
        const account = { ...ACCOUNT, secretAccessKey: ACCOUNT_SECRET };
        const [{ available }] = run(`
          say(saved.saveStoredCredentials(${JSON.stringify(CREDENTIALS)}));
          saved.saveStoredAccounts([${JSON.stringify(account)}]);`) as [{ available: boolean }];
        expect(available).toBe(true);

        const readAll = 'say(saved.getStoredCredentials()); say(saved.getStoredAccounts());';
        expect(run(readAll)).toEqual([CREDENTIALS, [account]]);
        const onDisk = contentOf(folder) + contentOf(keyring.env.XDG_DATA_HOME!);
        expect(onDisk).toContain(CREDENTIALS.accessKeyId);
        for (const secret of [CREDENTIALS.secretAccessKey, CREDENTIALS.sessionToken, ACCOUNT_SECRET]) {
          for (const form of [secret, btoa(secret), Buffer.from(secret).toString('hex')]) {
            expect(onDisk).not.toContain(form);
          }
        }
        const modes = readdirSync(folder).map((name) => [name, statSync(join(folder, name)).mode & 0o777]);
        expect(Object.fromEntries(modes)).toEqual({
          'aws-account-metadata-v2.json': 0o600,
          'aws-account-secrets-v2.json': 0o600,
          'aws-credential-metadata-v2.json': 0o600,
          'aws-credential-secret-v2.json': 0o600,
        });

        keyring.lock();
        expect(run(`saved.saveStoredAccounts(${JSON.stringify([ACCOUNT])}); ${readAll}`)).toEqual([
          null,
          [ACCOUNT],
        ]);
        await keyring.unlock();
        expect(run(readAll)).toEqual([CREDENTIALS, [account]]);

        run('saved.clearStoredCredentials(); saved.clearStoredAccounts();');
        expect(contentOf(folder)).not.toMatch(/ciphertext|AKIA/);
      });
    } finally {
      rmSync(folder, { recursive: true });
    }
  },
);
