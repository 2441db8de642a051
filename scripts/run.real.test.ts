/*
 * Runs the real run.mjs as a child process, inside a throwaway folder that holds just what it
 * needs: a package.json, a lock file, a small command and a shell script in place of npm. That
 * script notes each call in a file, so the tests can compare exit status, output and npm calls
 * between runs. Every test starts from a fresh folder in which nothing is installed yet.
 */
import { spawn, spawnSync } from 'node:child_process';
import { cpSync, linkSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test as testAnywhere } from 'vitest';

// The stand-ins for npm and Node.js are shell scripts.
const test = testAnywhere.skipIf(process.platform === 'win32');

let folder: string;
let env: NodeJS.ProcessEnv;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-run-'));
  env = { ...process.env, PATH: `${join(folder, 'tools')}:${process.env.PATH}` };
  mkdirSync(join(folder, 'tools'));
  mkdirSync(join(folder, 'scripts'));
  cpSync(join(import.meta.dirname, 'run.mjs'), join(folder, 'scripts', 'run.mjs'));
  write('package.json', JSON.stringify({ type: 'module', optionalDependencies: { 'node-here': '24.0.0' } }));
  write('package-lock.json', 'first');
  // The type annotation makes this real TypeScript, and the unusual exit code 7 shows that the
  // command's own status is passed on.
  write(
    'scripts/say.ts',
    'const said: string[] = process.argv.slice(2); console.log(...said); process.exit(7);',
  );
  write(
    'tools/npm',
    `#!/bin/sh
    echo "$1" >> npm-calls
    mkdir -p node_modules/node-here/bin
    echo '#!/bin/sh' > node_modules/node-here/bin/node
    echo 'exec "${process.execPath}" "$@"' >> node_modules/node-here/bin/node
    chmod +x node_modules/node-here/bin/node
    touch node_modules/.package-lock.json`,
  );
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * The mode makes tools/npm executable. Node.js applies it when it creates a file; a later write to
 * the same path keeps the mode that is there.
 */
function write(path: string, text: string): void {
  writeFileSync(join(folder, path), text, { mode: 0o755 });
}

function run(...args: string[]) {
  const { status, stdout, stderr } = spawnSync(process.execPath, ['scripts/run.mjs', ...args], {
    cwd: folder,
    env,
    encoding: 'utf8',
  });
  return { status, stdout, stderr };
}

const npmCalls = () => readFileSync(join(folder, 'npm-calls'), 'utf8').trim().split('\n');

test('installs once, and again after package-lock.json changed', () => {
  const ended = { status: 7, stdout: 'hello --to=you all\n' };
  const args = ['say', 'hello', '--to=you', 'all'];
  expect(run(...args)).toEqual({ ...ended, stderr: 'Installing the packages…\n' });
  expect(run(...args)).toEqual({ ...ended, stderr: '' });
  write('package-lock.json', 'second');
  expect(run(...args)).toEqual({ ...ended, stderr: 'Updating the packages…\n' });
  expect(npmCalls()).toEqual(['ci', 'install']);
});

test('an update leaves alone a copy of the packages that shares its files', () => {
  run('say');
  const copy = join(folder, 'copy');
  // A hard link shares its content with the original, so a write in place would show up in the
  // copy, while a file that is put anew leaves it as it was.
  linkSync(join(folder, 'node_modules/.installed'), copy);
  const installed = readFileSync(copy, 'utf8');
  write('package-lock.json', 'second');
  run('say');
  expect(readFileSync(copy, 'utf8')).toBe(installed);
});

test('a failed update is shown, runs nothing, and is followed by a whole install', () => {
  run('say');
  const npm = readFileSync(join(folder, 'tools/npm'), 'utf8');
  write('package-lock.json', 'second');
  write('tools/npm', '#!/bin/sh\necho "no such version"; exit 3');
  expect(run('say')).toMatchObject({
    status: 1,
    stdout: '',
    stderr: expect.stringContaining('no such version'),
  });
  // The failing npm wrote nothing to npm-calls, so two calls are on record although npm ran three
  // times.
  write('tools/npm', npm);
  run('say');
  expect(npmCalls()).toEqual(['ci', 'ci']);
});

test('a signal reaches the command, whose end is passed on', async () => {
  write(
    'scripts/wait.ts',
    "process.on('SIGTERM', () => process.exit(5)); setInterval(() => {}, 1000); console.log('up');",
  );
  const child = spawn(process.execPath, ['scripts/run.mjs', 'wait'], { cwd: folder, env });
  // The command prints once its handler is set; a signal sent earlier could end it before it can
  // answer with 5.
  child.stdout.once('data', () => child.kill('SIGTERM'));
  expect(await new Promise((resolve) => child.once('exit', resolve))).toBe(5);
});
