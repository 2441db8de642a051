// Runs one command of this folder (`node scripts/run.mjs start`). A fresh clone has any Node.js from 20 on and
// no packages, so this file is plain JavaScript: it installs them, and with them the Node.js that runs the rest.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import module from 'node:module';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const packages = join(root, 'node_modules');
const [command, ...args] = process.argv.slice(2);
const script = join(root, 'scripts', `${command}.ts`);

install();
const node = nodeForTypeScript();
// Kept between starts, as taking the types out of a file costs more than running it; worker threads share it.
process.env.NODE_COMPILE_CACHE ??= join(packages, '.cache', 'compile');
if (node === process.execPath) {
  module.enableCompileCache();
  process.argv.splice(1, 2, script);
  await import(pathToFileURL(script).href);
} else {
  handOver(node);
}

/** Brings node_modules in line with package-lock.json. */
function install() {
  // Tells which package-lock.json was installed last; empty while an update is under way.
  const mark = join(packages, '.installed');
  const installed = existsSync(mark) ? readFileSync(mark, 'utf8') : undefined;
  const locked = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (installed === locked) return;

  // An update leaves alone what has not changed, such as the Node.js that may be running this file. Without npm's
  // own list, which it writes last, or after an update that was cut short, everything is installed anew.
  const update = installed !== '' && existsSync(join(packages, '.package-lock.json'));
  if (update) replaceFile(mark, '');
  console.error(update ? 'Updating the packages…' : 'Installing the packages…');
  const args = [...(update ? ['install', '--no-save'] : ['ci']), '--no-audit', '--no-fund'];
  const { status, error, stdout, stderr } = spawnSync('npm', args, {
    cwd: root,
    encoding: 'utf8',
    shell: process.platform === 'win32',
  });
  if (status !== 0) {
    console.error(`The packages could not be installed.\n${error?.message ?? stdout + stderr}`);
    process.exit(1);
  }
  replaceFile(mark, locked);
}

/** Leaves alone a file that other folders share by a hard link, as copies of node_modules often do. */
function replaceFile(path, text) {
  rmSync(path, { force: true });
  writeFileSync(path, text);
}

/** The Node.js that came with the packages, or else the running one if it is new enough. */
function nodeForTypeScript() {
  const { optionalDependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const program = process.platform === 'win32' ? 'node.exe' : 'node';
  const brought = Object.keys(optionalDependencies)
    .map((name) => join(packages, name, 'bin', program))
    .find(existsSync);
  if (brought) return realpathSync(brought);
  if (Number.parseInt(process.versions.node, 10) >= 24) return process.execPath;
  console.error(`Corvane needs Node.js 24 or later on this computer; this is ${process.versions.node}.`);
  process.exit(1);
}

/** Runs the command in that Node.js and ends as it ends. */
function handOver(node) {
  const child = spawn(node, [script, ...args], { stdio: 'inherit' });
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'];
  for (const signal of signals) process.on(signal, () => child.kill(signal));
  child.on('exit', (code, signal) => {
    for (const each of signals) process.removeAllListeners(each);
    if (signal) process.kill(process.pid, signal);
    else process.exitCode = code;
  });
}
