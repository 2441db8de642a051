import { execFileSync } from 'node:child_process';
import { createPublicKey, hash } from 'node:crypto';
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { releaseFiles, signRelease } from '../../packages/main/app/updates/signedRelease.ts';
import { root } from './project.ts';

/** The kind of computer that the copies are for: this one. */
const platform = `${process.platform}-${process.arch}`;

/** What runs outside the window; that is built. */
const packages = ['bridge', 'main', 'shell'];

/** What only the project's own checks need, and what only other tools than Node.js read in its packages. */
const isLeftOut = (path: string) =>
  ['dist-es', 'dist-types'].includes(basename(path)) ||
  // TypeScript does not start without its lib.d.ts.
  (/\.test\.ts$|\.d\.[cm]?ts$|\.map$/.test(path) && basename(path) !== 'lib.d.ts');

/** Who publishes releases. */
export interface Publisher {
  /** Of the repository with the releases, as in https://github.com/OWNER/REPOSITORY. */
  address: string;
  /** Signs them, as PEM. */
  privateKey: string;
}

/** Makes a copy of the program in a folder that runs without npm and network; `install` in it installs it. */
export function makeCopy(folder: string): void {
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(join(folder, 'node_modules', '@corvane'), { recursive: true });
  const copy = (from: string, to = relative(root, from)) =>
    cpSync(from, join(folder, to), { recursive: true, filter: (path) => !isLeftOut(path) });

  for (const name of packages) {
    copy(join(root, 'packages', name));
    symlinkSync(join('..', '..', 'packages', name), join(folder, 'node_modules', '@corvane', name));
  }
  for (const path of neededPackages()) copy(path);
  for (const name of ['build', 'resources', 'package.json']) copy(join(root, name));
  copy(join(root, 'packages', 'renderer', 'logo.svg'), 'logo.svg');
  copy(process.execPath, 'node');
  copy(join(root, 'scripts', 'installed'), '.');
}

/** Lets a copy update itself by the releases of a publisher, and by nobody else's. */
export function subscribeCopy(copy: string, { address, privateKey }: Publisher): void {
  const publicKey = createPublicKey(privateKey).export({ type: 'spki', format: 'pem' });
  writeFileSync(join(copy, 'releases.json'), JSON.stringify({ address, publicKey }));
}

/** Packs a copy into one archive, signs it if there is a key, and answers the paths of the files to be published. */
export function packCopy(copy: string, target: string, privateKey?: string): string[] {
  const { version } = JSON.parse(readFileSync(join(copy, 'package.json'), 'utf8')) as { version: string };
  const archive = join(target, releaseFiles.archive({ version, platform }));
  mkdirSync(target, { recursive: true });
  execFileSync('tar', ['-czf', archive, '--owner=0', '--group=0', '-C', dirname(copy), basename(copy)]);
  if (!privateKey) return [archive];
  const content = readFileSync(archive);
  const release = { version, platform, size: content.length, sha256: hash('sha256', content) };
  const record = join(target, releaseFiles.record(platform));
  writeFileSync(record, signRelease(release, privateKey));
  return [archive, record];
}

/** The folders of what npm has installed for these packages, without what is only for developers. */
function neededPackages(): string[] {
  const workspaces = packages.flatMap((name) => ['--workspace', `@corvane/${name}`]);
  const list = execFileSync('npm', ['ls', '--all', '--omit=dev', '--parseable', ...workspaces], {
    cwd: root,
    encoding: 'utf8',
  });
  return list.split('\n').filter((path) => path.includes('node_modules') && !path.includes('@corvane'));
}
