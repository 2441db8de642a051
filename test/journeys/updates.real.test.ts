/*
 * Installs a copy of the program as version 1.0.0, signs in, and then offers it version 2.0.0 from
 * a local release server. A changed record, a shortened archive and a blocked place on disk must
 * each end in their own message before the genuine release is downloaded. A running upload then
 * holds back the installation, and after it the restarted program must show the new version and
 * the same bucket. The steps build on one another, so each fault is undone before the next one is
 * set.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { makeCopy, subscribeCopy } from '../../scripts/lib/release.ts';
import { startLocalAws } from '../aws/index.ts';
import { withKeyring } from '../support/keyring.ts';
import { connect, launchApp, mainPage } from '../support/launchApp.ts';
import { processesWith } from '../support/processesWith.ts';
import { startReleases } from '../support/releases.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

/** Looks for updates, and answers how that has ended. */
const check = (page: Page) =>
  page.evaluate(async () => {
    // Whichever of these comes first decides the outcome, as a promise ignores later calls of
    // `resolve`. The listeners are in place before the check starts, so that a quick end is not
    // missed. News with a message gives that message, other news the name of the event.
    const events = ['update-not-available', 'update-downloaded', 'error'];
    const { promise, resolve } = Promise.withResolvers<string>();
    const ends = events.map((name) =>
      api.onAutoUpdateEvent(`auto-update/event/${name}`, (news: { message?: string }) =>
        resolve(news.message ?? name),
      ),
    );
    await api.autoUpdateCheck();
    const outcome = await promise;
    // Ends the subscriptions, which would otherwise pile up in the page with each further check.
    for (const end of ends) end();
    return outcome;
  });

/** Gives a copy another version. */
function raiseVersion(copy: string, version: string): void {
  // `version` stands after the spread and so replaces the old one, while the other fields stay as
  // they were.
  const path = join(copy, 'package.json');
  writeFileSync(path, JSON.stringify({ ...JSON.parse(readFileSync(path, 'utf8')), version }));
}

it.runIf(process.platform === 'linux')(
  'users update an installed copy when nothing runs, stay signed in, and get no release that is not genuine',
  async () => {
    const folder = temporaryFolder();
    const userDataDir = join(folder, 'data');
    const browserFolder = join(userDataDir, 'browser');
    // The updated program is started by its predecessor and not by this test, so it is found by
    // its data folder. Only the processes that run `index.ts` get a signal; the poll then waits
    // until the others are gone as well.
    onTestFinished(async () => {
      for (const { pid, command } of processesWith(userDataDir))
        if (command.includes('index.ts')) process.kill(pid);
      await expect.poll(() => processesWith(userDataDir)).toEqual([]);
    });
    const releases = await startReleases();
    const copy = join(folder, 'corvane');
    makeCopy(copy);
    subscribeCopy(copy, releases);
    raiseVersion(copy, '1.0.0');
    await using aws = await startLocalAws();
    await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));

    await withKeyring(async (keyring) => {
      // The last two entries replace those of the keyring and AWS, so that the installation lands
      // in the temporary folder and not in the home of whoever runs the test.
      const env = { ...keyring.env, ...aws.env, HOME: folder, XDG_DATA_HOME: join(folder, 'share') };
      execFileSync(join(copy, 'install'), { env });
      const program = join(folder, '.local', 'bin', 'corvane');
      const versions = join(folder, 'share', 'corvane', 'versions');
      const { page, main } = await launchApp({ program, userDataDir, env });
      const version = (window: Page) => window.evaluate(() => api.getAppVersion());
      const keys = { ...aws.credentials, regionType: 'us-east-1' };
      expect(await page.evaluate((given) => api.loginWithCredentials(given), keys)).toMatchObject({
        success: true,
      });

      // Raised only after the installation: the installed program stays at 1.0.0, and the same
      // folder becomes the release 2.0.0.
      raiseVersion(copy, '2.0.0');
      // The copy borrows its Node.js, as that takes ten seconds to pack.
      writeFileSync(join(copy, 'node'), `#!/bin/sh\nexec '${process.execPath}' "$@"\n`);
      const { archive, record } = releases.publish(copy);
      const genuine = { archive: archive.content, record: record.content };
      // The record now claims 3.0.0 for what was published as 2.0.0.
      record.content = String(genuine.record).replace('2.0.0', '3.0.0');
      await expect.poll(() => check(page)).toContain('does not come from the makers of Corvane');
      record.content = genuine.record;
      // The record is genuine again and only the end of the archive is missing, so this refusal is
      // about the archive alone.
      archive.content = genuine.archive.slice(0, -1);
      expect(await check(page)).toContain('is not what the makers of Corvane have published');
      archive.content = genuine.archive;
      // A folder under the name of the archive makes saving it fail. It has to stay empty, as
      // `rmdirSync` removes no folder with content.
      const inTheWay = join(versions, `corvane-2.0.0-linux-${process.arch}.tar.gz`);
      mkdirSync(inTheWay);
      expect(await check(page)).toContain('Version 2.0.0 could not be saved');
      rmdirSync(inTheWay);

      const upload = Promise.withResolvers<void>();
      // Holds the upload open until `upload.resolve()`, so that it is still active when the update
      // is there and the button is pressed. The download goes on meanwhile; only the installation
      // has to wait.
      aws.fault('PutObject', { delay: upload.promise });
      const items = [{ name: 'package.json', path: join(copy, 'package.json') }];
      const request = { bucketName: 'photos', s3BasePrefix: '', items };
      await page.evaluate((given) => api.startFileUploads(given), request);
      await expect.poll(() => aws.requests('PutObject').length).toBe(1);
      expect(await check(page)).toBe('update-downloaded');
      const install = page.getByRole('button', { name: 'Restart & Install' });
      await install.click();
      await page.getByText('Pause or finish active file uploads before installing the update.').waitFor();
      expect(await version(page)).toBe('1.0.0');
      upload.resolve();
      await expect.poll(() => page.evaluate(() => api.hasActiveUploads())).toEqual({ hasActive: false });

      const ended = once(main, 'exit');
      // With the file of the first run gone, `connect` can only find the port that the updated
      // program writes there.
      rmSync(join(browserFolder, 'DevToolsActivePort'));
      await install.click();
      // Code 0 without a signal: the program has ended by itself.
      expect(await ended).toEqual([0, null]);
      const updated = await mainPage(await connect(browserFolder));
      expect(await version(updated)).toBe('2.0.0');
      // The keys were given to version 1.0.0 only, so this bucket shows that the sign-in has
      // outlasted the update.
      const bucket = { name: 'Select bucket: photos', includeHidden: true };
      await updated.getByRole('button', bucket).waitFor();
      await expect.poll(() => readdirSync(versions)).toHaveLength(1);
    });
  },
);
