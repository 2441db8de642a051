/*
 * Takes updates through their whole course on a real disk: a copy is installed in a temporary
 * home, a test server publishes releases, and the installed command is run to see which version
 * comes up. The programs in these copies are small scripts that write their version into a file,
 * which is read back after each start. What the updater would tell the window is collected as
 * short lines of text. A release has to be published before the check that shall find it, and
 * installed before a start can run it.
 */
import { execFileSync } from 'node:child_process';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { UpdateFailure } from '@corvane/bridge/app/updates.ts';
import { beforeEach, describe, expect, it } from 'vitest';
import { subscribeCopy } from '../../../../scripts/lib/release.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { newPrivateKey, type Releases, startReleases } from '../../../../test/support/releases.ts';
import { InstalledCopy } from './installedCopy.ts';
import { ReleaseFeed } from './releaseFeed.ts';
import { Updater } from './updater.ts';

const platform = `${process.platform}-${process.arch}`;
const network = { networkOptionsSnapshot: () => undefined };
/**
 * As the schedule checks: trouble that is already known is not told again.
 */
const quiet = { isAsked: false };

/** A user's folder. The program that is installed there only notes its start. */
let home: string;
/**
 * Set by each install, so that a test can move the installation to another disk and the helpers
 * follow.
 */
let installed: string;
let releases: Releases;
beforeEach(async () => {
  home = mkdtempSync(join(tmpdir(), 'corvane-updater-'));
  // Has to run before install, because makeCopy subscribes the copy to these releases.
  releases = await startReleases();
  install(join(home, 'data'));
  return () => rmSync(home, { recursive: true });
});

/**
 * Runs the copy's own install script, with the home and data folders pointed into the temporary
 * home so that the real ones stay untouched.
 */
function install(dataFolder: string): void {
  const env = { ...process.env, HOME: home, XDG_DATA_HOME: dataFolder };
  execFileSync(join(makeCopy('0.1.0'), 'install'), { env });
  installed = join(dataFolder, 'corvane');
}

function makeCopy(version: string, exitCode = 0): string {
  const copy = join(home, version, 'corvane');
  cpSync(join(import.meta.dirname, '..', '..', '..', '..', 'scripts', 'installed'), copy, {
    recursive: true,
  });
  writeFileSync(join(copy, 'package.json'), JSON.stringify({ version }));
  // Stands in for the runtime. An exit code other than 0 plays a version that does not start.
  const program = `#!/bin/sh\necho ${version} >> '${home}/starts'\nexit ${exitCode}\n`;
  writeFileSync(join(copy, 'node'), program, { mode: 0o755 });
  subscribeCopy(copy, releases);
  return copy;
}

/** Starts the program as its user does, and answers which versions have run. */
function start(): string[] {
  // Otherwise the versions of an earlier start would be read again. Before the first start there
  // is no such file, hence force.
  rmSync(join(home, 'starts'), { force: true });
  try {
    execFileSync(join(home, '.local', 'bin', 'corvane'));
  } catch {
    // The program has ended with a failure.
  }
  return readFileSync(join(home, 'starts'), 'utf8').trim().split('\n');
}

/** The version that is installed, with its updater and what that tells the window. */
function run(version = '0.1.0') {
  // Resolved to the real folder, so that this copy still means the same version after current has
  // been switched. A test that needs the new version calls run again.
  const copy = InstalledCopy.around(realpathSync(join(installed, 'current')))!;
  const news: string[] = [];
  const updater = new Updater({
    version,
    copy,
    feed: new ReleaseFeed({ ...copy.feed, platform, network }),
    log: { info() {}, error() {} },
    tell(event, payload) {
      const { message, version } = payload as Partial<UpdateFailure & { version: string }>;
      // Failures give their message and other events their version. Progress has neither, so only
      // its name is left.
      news.push([event.channel.split('/').at(-1), message ?? version ?? ''].join(' ').trim());
    },
  });
  return { copy, updater, news };
}
/**
 * Requests for the record end in .json and are not counted.
 */
const downloads = () => releases.web.requests.filter(({ path }) => path.endsWith('.tar.gz'));

describe.runIf(process.platform === 'linux')('an installed copy', () => {
  it('starts an update once the program has ended, and keeps the version before until then', async () => {
    releases.publish(makeCopy('0.2.0'));
    const { copy, updater, news } = run();
    expect(await updater.check(quiet)).toBe(true);
    // One progress line, as reports after the first chunk wait until a second has passed.
    expect(news).toEqual(['update-available 0.2.0', 'download-progress', 'update-downloaded 0.2.0']);
    expect(await updater.check(quiet)).toBe(true);
    // The second check compares with the version that is ready, not the one that runs, so 0.2.0 is
    // no longer newer and nothing is fetched again.
    expect(news.slice(3)).toEqual(['update-not-available 0.2.0']);
    expect(start()).toEqual(['0.1.0']);

    copy.installUpdate();
    // Twice, as in the program: once when the user asks for the install and again at the last
    // moment. The second call must not undo the first.
    copy.installUpdate();
    expect(start()).toEqual(['0.2.0']);
    expect(readdirSync(join(installed, 'versions'))).toHaveLength(2);
    // Only the new version clears the old one away; until then there is something to go back to.
    await run('0.2.0').copy.removeOthers();
    expect(readdirSync(join(installed, 'versions'))).toHaveLength(1);
    expect(readdirSync(installed).sort()).toEqual(['current', 'versions']);
    expect(start()).toEqual(['0.2.0']);
  });

  const refused = 'as its download is not what the makers of Corvane have published.';
  it.each<[string, () => void, string]>([
    [
      'forged',
      () => releases.publish(makeCopy('0.2.0'), newPrivateKey()),
      'A release was refused, as it does not come from the makers of Corvane.',
    ],
    [
      'changed',
      () => {
        const { archive } = releases.publish(makeCopy('0.2.0'));
        // Changed after publishing, so the archive no longer has the hash in the signed record.
        archive.content = `${archive.content}and more`;
      },
      `Version 0.2.0 was refused, ${refused}`,
    ],
    [
      'cut',
      () => {
        const { archive } = releases.publish(makeCopy('0.2.0'));
        archive.content = archive.content.slice(0, -1);
      },
      `Version 0.2.0 was refused, ${refused}`,
    ],
    [
      'unwritable',
      () => {
        releases.publish(makeCopy('0.2.0'));
        // A folder in the place of the archive file makes opening it fail before anything is
        // requested.
        mkdirSync(join(installed, 'versions', `corvane-0.2.0-${platform}.tar.gz`));
      },
      'Version 0.2.0 could not be saved: EISDIR',
    ],
  ])(
    'leaves a release alone that is %s, and says so once unless it is asked',
    async (_, publish, message) => {
      publish();
      const { copy, updater, news } = run();
      const failures = () => news.filter((each) => each.startsWith('error'));
      await updater.check(quiet);
      const fetched = downloads().length;
      // A forged record is fetched and refused again, but silently. For the other cases the
      // version is marked as lasting trouble, so the check returns before any download.
      await updater.check(quiet);
      expect(failures()).toEqual([expect.stringContaining(`error ${message}`)]);
      expect(downloads()).toHaveLength(fetched);
      // Being asked skips that memory: the release is tried again and its failure told again.
      await updater.check({ isAsked: true });
      expect(failures()).toHaveLength(2);
      // Nothing was made ready, so this must leave the current version in place.
      copy.installUpdate();
      expect(start()).toEqual(['0.1.0']);
    },
  );

  it.runIf(canMakeExt4Drives)('says when the disk has no room for an update', async () => {
    // Disposed of at the end of the test, before the home around it is removed.
    using drive = new Ext4Drive(home, 16);
    install(drive.path);
    const update = makeCopy('0.2.0');
    // Zeros take little room in the compressed archive but all of it once unpacked.
    writeFileSync(join(update, 'large'), Buffer.alloc(20_000_000));
    releases.publish(update);
    const { updater, news } = run();
    await updater.check(quiet);
    expect(news.at(-1)).toMatch(
      /^error Version 0.2.0 could not be saved: the disk of this computer is full\./,
    );
    // Neither the archive nor a half-written version may stay behind on the full disk.
    expect(readdirSync(join(installed, 'versions'))).toHaveLength(1);
  });

  it('takes no earlier release for a newer one, whatever it is published as', async () => {
    // The updater goes by the version it is given, here 0.3.0, though the copy on disk is 0.1.0.
    // The older release is signed correctly and must still be passed over.
    const { updater, news } = run('0.3.0');
    releases.publish(makeCopy('0.2.0'));
    await updater.check(quiet);
    expect(news).toEqual(['update-not-available 0.2.0']);
    expect(downloads()).toEqual([]);
  });

  it('says nothing of a network that is not there, and goes on with a download that broke off', async () => {
    const { content } = releases.publish(makeCopy('0.2.0')).archive;
    const { copy, updater, news } = run();
    // Meets the request for the record. No release is known by then, so the failure counts as a
    // missing network and is not told.
    releases.web.next.push({ cutAfter: 1 });
    expect(await updater.check(quiet)).toBe(false);
    expect(news).toEqual([]);

    const release = { version: '0.2.0', platform, size: 0, sha256: '' };
    writeFileSync(copy.archivePath(release), content.slice(0, 600));
    // One entry for each request in turn: record whole, archive cut, and the same once more. The
    // third check finds the queue empty and gets everything.
    releases.web.next.push({}, { cutAfter: 1 }, {}, { cutAfter: 1 });
    expect(await updater.check(quiet)).toBe(false);
    expect(await updater.check(quiet)).toBe(false);
    expect(await updater.check(quiet)).toBe(true);
    expect(downloads()[0]!.headers.range).toBe('bytes=600-');
    // The second check finds the same passing trouble and stays silent. The third does not
    // announce the version again, but that it is ready is told in any case.
    expect(news.filter((each) => each !== 'download-progress')).toEqual([
      'update-available 0.2.0',
      'error The download of version 0.2.0 broke off. It goes on by itself.',
      'update-downloaded 0.2.0',
    ]);
  });

  it('starts the version before when an update does not start, and tries no such update again', async () => {
    releases.publish(makeCopy('0.2.0', 1));
    const first = run();
    await first.updater.check(quiet);
    first.copy.installUpdate();
    // A single start tries the update, sees it fail and falls back. The next one goes straight to
    // 0.1.0.
    expect(start()).toEqual(['0.2.0', '0.1.0']);
    expect(start()).toEqual(['0.1.0']);

    const second = run();
    // Clearing away the failed version must not lose the knowledge that it failed, which the check
    // below depends on.
    await second.copy.removeOthers();
    await second.updater.check(quiet);
    await second.updater.check(quiet);
    expect(second.news).toEqual([
      'error Version 0.2.0 did not start on this computer. Version 0.1.0 goes on in its place.',
    ]);
    // Newer than the failed 0.2.0, so it is tried; trouble is remembered for each version by
    // itself.
    releases.publish(makeCopy('0.3.0'));
    await second.updater.check(quiet);
    second.copy.installUpdate();
    expect(start()).toEqual(['0.3.0']);
  });
});
