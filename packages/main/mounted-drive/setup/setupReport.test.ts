/*
 * Checks the setup report from invented facts: a platform, an rclone path, the text of its version
 * command and a list of existing files go through the real FUSE detection into the report builder.
 * No rclone is run and the real disk is not consulted, so the macOS, Linux and Windows cases run
 * on one computer. The rest covers the list of missing parts, the commands for a Mac and the rule
 * for official links.
 */
import { isOfficialSetupUrl } from '@corvane/bridge/mounted-drive/setup.ts';
import { expect, test } from 'vitest';
import { detectFuseLayer } from './fuseLayer.ts';
import { buildVirtualDriveSetupReport, describePrerequisites } from './setupReport.ts';

const own = '/usr/local/bin/rclone';
const homebrew = '/opt/homebrew/Cellar/rclone/1/bin/rclone';
const macFuse = '/Library/Filesystems/macfuse.fs';

function report(
  platform: NodeJS.Platform,
  rclonePath: string | null,
  output: string | null,
  ...files: string[]
) {
  const exists = (path: string) => files.includes(path);
  // One lookup answers for both files and programs, so a bare name such as `fusermount3` in
  // `files` means that it is on PATH.
  const fuse = detectFuseLayer(platform, { exists, env: {}, isOnPath: exists });
  const facts = { platform, arch: 'arm64', osVersion: '1', bundled: false, versionError: null };
  return buildVirtualDriveSetupReport({ ...facts, rclonePath, versionOutput: output, fuse });
}

const mac = (...args: [string | null, string | null, ...string[]]) => report('darwin', ...args);

test.each([
  ['an own rclone and no FUSE', mac(own, 'rclone v1.66\n- go/tags: cmount'), 'nfsmount', 'done done done'],
  ['both', mac(own, 'rclone v1.66\n- go/tags: cmount', macFuse), 'mount', 'done done done'],
  [
    "Homebrew's and macFUSE",
    mac(homebrew, 'rclone v1.66\n- go/tags: none', macFuse),
    'nfsmount',
    'done done done',
  ],
  ["an old one of Homebrew's", mac(homebrew, 'rclone v1.64\n- go/tags: none'), null, 'todo todo todo'],
  ['one that says nothing', mac(own, null, macFuse), 'mount', 'warning done done'],
  ['Linux', report('linux', own, 'rclone v1.60.1', '/dev/fuse', 'fusermount'), 'mount', 'done done done'],
  ['a container', report('linux', own, 'rclone v1.60.1', 'fusermount3'), null, 'done todo todo'],
  ['nothing', report('win32', null, null), null, 'todo todo todo'],
])('says what to do with %s', (_, { mountMethod, ready, steps }, method, statuses) => {
  expect(mountMethod).toBe(method);
  // Readiness has no rule of its own: a report is ready exactly when it names a mount method.
  expect(ready).toBe(method !== null);
  expect(steps.map(({ status }) => status).join(' ')).toBe(statuses);
  const links = steps.flatMap((step) => step.links);
  expect(links.every(({ url }) => isOfficialSetupUrl(url))).toBe(true);
});

test('names what is missing, and what would have to go first', () => {
  const setup = mac(homebrew, 'rclone v1.64\n- go/tags: none');
  const { missing, ready } = describePrerequisites('darwin', { path: homebrew, bundled: false }, setup);
  expect({ missing, ready }).toEqual({
    missing: ['an rclone build with mount support', 'macFUSE'],
    ready: false,
  });
  const [rclone] = setup.steps;
  // The order matters: Homebrew's build goes first, and the later commands rely on the folder that
  // the earlier ones changed to.
  expect(rclone!.commands.map(({ command }) => command)).toEqual([
    'brew uninstall rclone',
    'cd && curl -O https://downloads.rclone.org/rclone-current-osx-arm64.zip',
    'unzip -a rclone-current-osx-arm64.zip && cd rclone-*-osx-arm64',
    'sudo mkdir -p /usr/local/bin && sudo mv rclone /usr/local/bin/',
    'cd .. && rm -rf rclone-*-osx-arm64 rclone-current-osx-arm64.zip',
    'rclone version',
  ]);
});

test.each([
  ['https://rclone.org/install/', true],
  ['http://rclone.org/install/', false],
  ['https://github.com/libfuse/libfuse', true],
  ['https://github.com/someone/rclone', false],
  ['https://rclone.org.example/', false],
  ['rclone', false],
])('%s is official: %s', (address, isOfficial) => {
  expect(isOfficialSetupUrl(address)).toBe(isOfficial);
});
