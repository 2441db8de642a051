/*
 * Checks `createSecureStorage` against a real Linux keyring, mostly from child processes that get
 * the keyring's environment. A child runs a few statements, collects results with `say` and prints
 * them as one line of JSON, which the test compares. As each child starts with no key in memory, a
 * secret that a later one can read proves that the keyring kept the key. The first test needs no
 * keyring and runs on every platform; the last one needs a screen and `xdotool` to answer the
 * prompt.
 */
import { execFile, execFileSync, spawnSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { describe, expect, test } from 'vitest';
import { withKeyring } from '../../../test/support/keyring.ts';
import { hasScreen, withScreen } from '../../../test/support/screen.ts';
import { createSecureStorage } from './secureStorage.ts';

/**
 * The last three letters take two bytes each in UTF-8, so the text has 25 characters but 28 bytes,
 * and a mix-up of encodings would show.
 */
const SECRET = 'wJalrXUtnFEMI/K7MDENG äöü';
const AVAILABLE = { available: true, persistence: 'os-protected', backend: 'secret_service' };
const UNAVAILABLE = {
  available: false,
  persistence: 'session-only',
  backend: 'unavailable',
  reason: 'The operating-system credential store is locked or unavailable.',
};
const UNKNOWN = {
  ...UNAVAILABLE,
  backend: 'unknown',
  reason: 'The Linux credential-store backend could not be determined.',
};

/** A start of the program that runs the statements and prints what they give to `say`. */
const startThat = (statements: string) => [
  '--input-type=module',
  '--eval',
  `
    import { createSecureStorage } from ${JSON.stringify(import.meta.resolve('./secureStorage.ts'))};
    import { withKeyring } from ${JSON.stringify(import.meta.resolve('../../../test/support/keyring.ts'))};
    const open = (platform) =>
      createSecureStorage({ service: 'Corvane test', account: 'secrets', isReady: () => true, platform });
    const storage = open('linux');
    const encrypt = () => storage.encrypt(${JSON.stringify(SECRET)}).toString('base64');
    const decrypt = (text) => storage.decrypt(Buffer.from(text, 'base64'));
    const attempt = (action) => { try { return action(); } catch (error) { return error.message; } };
    const said = [];
    const say = (...values) => said.push(...values);
    ${statements}
    console.log(JSON.stringify(said));`,
];

/**
 * Blocks until the child has ended, and throws if it fails. `env` is the child's whole
 * environment, not an addition to the test's own. Errors caught by `attempt` come back as their
 * messages.
 */
function start(env: NodeJS.ProcessEnv, statements: string): unknown[] {
  return JSON.parse(String(execFileSync(process.execPath, startThat(statements), { env })));
}

/** Answering the system's prompt takes a screen and someone who types. */
const canAnswerPrompts = hasScreen && !spawnSync('xdotool', ['-help']).error;

test('nothing is available before the program is ready', () => {
  // `isReady` is asked before the keyring is read, so this gives the same result on a machine
  // without one.
  const storage = createSecureStorage({ service: 'Corvane test', account: 'secrets', isReady: () => false });
  expect(storage.status()).toMatchObject({
    ...UNAVAILABLE,
    backend: 'not-ready',
    reason: expect.any(String),
  });
  expect(() => storage.encrypt(SECRET)).toThrow('not available before');
});

describe.runIf(process.platform === 'linux')('on Linux', () => {
  test('without a keyring nothing is encrypted, and the status says why', async () => {
    const ask = (env: NodeJS.ProcessEnv) => start(env, 'say(storage.status(), attempt(encrypt));');
    // No bus listens at this address, so the keyring cannot be reached. `encrypt` then fails with
    // the very reason that the status gives, which is why the text is expected twice.
    const noSession = { ...process.env, DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' };
    expect(ask(noSession)).toEqual([UNAVAILABLE, UNAVAILABLE.reason]);
    // The program that tells whether the keyring is open is missing.
    const unknown = await withKeyring(({ env }) => ask({ ...env, PATH: '/nowhere' }));
    expect(unknown).toEqual([UNKNOWN, UNKNOWN.reason]);
  });

  test('a later start reads the secret, and refuses changed bytes', async () => {
    await withKeyring(({ env }) => {
      // The first status is taken while the keyring holds no key yet: that counts as available,
      // and the first `encrypt` makes the key.
      const [secret, other, ...statuses] = start(
        env,
        `const before = storage.status();
         say(encrypt(), encrypt(), before, storage.status(), open('darwin').status(), open('win32').status());`,
      );
      // Each encryption draws a new nonce, so the same text gives different bytes under the same
      // key.
      expect(other).not.toBe(secret);
      const [keychain, dpapi] = ['keychain', 'dpapi'].map((backend) => ({ ...AVAILABLE, backend }));
      expect(statuses).toEqual([AVAILABLE, AVAILABLE, keychain, dpapi]);

      // The sealed text has 57 bytes: version at 0, nonce from 1, tag from 13, ciphertext from 29.
      // The indexes thus hit one part each. For each one the first refusal is for a flipped bit,
      // the second for the bytes cut off there.
      const [text, ...refusals] = start(
        env,
        `say(decrypt('${secret}'));
         for (const index of [0, 5, 20, 40]) {
           const bytes = Buffer.from('${secret}', 'base64');
           bytes[index] ^= 1;
           say(attempt(() => storage.decrypt(bytes)), attempt(() => storage.decrypt(bytes.subarray(0, index))));
         }`,
      );
      expect(text).toBe(SECRET);
      const changed = 'The secret was changed or encrypted with another key.';
      const foreign = 'These bytes are no secret that this version can read.';
      // A wrong version or fewer than 29 bytes is foreign. Cut off at 40 the header is whole, so
      // only the authentication fails, as it does for a flipped bit in nonce, tag or ciphertext.
      expect(refusals).toEqual([foreign, foreign, changed, foreign, changed, foreign, changed, changed]);

      const folder = env.XDG_DATA_HOME!;
      const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((file) =>
        file.isFile(),
      );
      // Without this the loop would also pass for an empty folder.
      expect(files.length).toBeGreaterThan(0);
      for (const { parentPath, name } of files) {
        expect(readFileSync(join(parentPath, name)).includes(SECRET)).toBe(false);
      }
    });
  });

  // All of it runs in one process, since it is about what a running program notices. Another
  // instance encrypts "kept", so `storage` has no key in memory when the keyring is locked.
  test('a locked keyring leads to no new key, and its opening is noticed', () => {
    const said = start(
      process.env,
      `await withKeyring(async (keyring) => {
         Object.assign(process.env, keyring.env);
         const secret = open('linux').encrypt('kept').toString('base64');
         const mac = open('darwin');
         keyring.lock();
         say(storage.status(), attempt(encrypt), attempt(() => decrypt(secret)), mac.status().available);
         await keyring.unlock();
         say(storage.status(), decrypt(secret), mac.status().available);
         const now = Date.now();
         Date.now = () => now + 60_000;
         say(mac.status().available);
         keyring.lock();
         say(storage.status(), decrypt(secret));
       });`,
    );
    const { reason } = UNAVAILABLE;
    // Locked, `encrypt` gives the reason instead of making a key that would leave "kept"
    // unreadable. After the opening the Linux instance recovers at once, the darwin one only when
    // the clock is a minute further. The last two hold although the keyring is locked again: the
    // key, once read, stays in memory.
    expect(said).toEqual([
      UNAVAILABLE,
      reason,
      reason,
      false,
      AVAILABLE,
      'kept',
      false,
      true,
      AVAILABLE,
      'kept',
    ]);
  });

  test.runIf(canAnswerPrompts)('the user is asked once to open a locked keyring', async () => {
    await withScreen((DISPLAY) =>
      withKeyring(async (keyring) => {
        const bus = ['--session', '--print-reply', '--dest=org.freedesktop.DBus', '/org/freedesktop/DBus'];
        // Programs that the bus starts get their environment from it, so the prompt needs the
        // display set there. The split at the space makes two arguments: the method and its
        // dictionary.
        const show = `org.freedesktop.DBus.UpdateActivationEnvironment dict:string:string:DISPLAY,${DISPLAY}`;
        execFileSync('dbus-send', [...bus, ...show.split(' ')], { env: keyring.env });
        const ask = async (...keys: string[]) => {
          keyring.lock();
          // Two calls at once and a third afterwards must share one prompt. More than 10 ticks of
          // the clock show that the event loop ran on while the prompt was open.
          const script = startThat(`
            let waited = 0;
            const clock = setInterval(() => waited++, 10);
            const answers = await Promise.all([storage.unlock(), storage.unlock()]);
            clearInterval(clock);
            say(...answers, await storage.unlock(), attempt(() => decrypt(encrypt())), waited > 10);`);
          // Not the blocking call used elsewhere: the keys have to be sent while the child waits.
          const running = promisify(execFile)(process.execPath, script, { env: keyring.env });
          const xdotool = (...args: string[]) =>
            promisify(execFile)('xdotool', args, { env: { ...process.env, DISPLAY } });
          // Waits for the prompt's window and focuses it, as the keys go to whatever has the
          // focus.
          await xdotool('search', '--sync', '--onlyvisible', '--name', 'Unlock', 'windowfocus', '--sync');
          await xdotool('key', ...keys);
          return JSON.parse((await running).stdout);
        };
        expect(await ask('Escape')).toEqual([false, false, false, UNAVAILABLE.reason, true]);
        // Once without a key in the keyring, once with it.
        for (const _ of [1, 2]) {
          // `xdotool` takes names of keys, so the words are spread into letters and the space is
          // named.
          expect(await ask(...'the', 'space', ...'password', 'Return')).toEqual([
            true,
            true,
            true,
            SECRET,
            true,
          ]);
        }
      }),
    );
  });
});
