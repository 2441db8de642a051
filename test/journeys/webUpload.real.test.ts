/*
 * Uploads a film from a web address and kills the program twice, first with half of the source on
 * disk, then with two parts of the object stored. The third run has to finish the object without
 * reading the source again or sending those two parts again. The runs share one data folder and
 * one keyring, which carry the work and the sign-in details from one to the next. In the end the
 * output of the three runs and the files in that folder are searched for the secrets that were
 * typed in.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { globSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { startWebServer } from '../support/webServer.ts';

/** So large that it is sent in parts. */
const film = randomBytes(24 * 2 ** 20 + 11);
/**
 * 12,582,912 bytes, so the second run has to ask for `bytes=12582912-` and gets the remaining
 * 12,582,923 of 25,165,835.
 */
const half = 12 * 2 ** 20;

/**
 * The last one is the form in which Basic authentication sends user and password; a search for the
 * plain password would not find it.
 */
const secrets = ['typed-password', 'typed-query', 'typed-header', btoa('ann:typed-password')];

/**
 * SIGKILL leaves the program no moment to save or tidy up. Waiting for the exit keeps the next run
 * from meeting the old process in the same data folder.
 */
async function kill({ main }: RunningApp): Promise<void> {
  main.kill('SIGKILL');
  await once(main, 'exit');
}

it.runIf(process.platform === 'linux')(
  'a file of the web arrives once, though the program is killed while it reads the source and while it writes the object',
  () =>
    withKeyring(async (keyring) => {
      await using aws = await startLocalAws();
      const client = aws.client();
      const Bucket = 'photos';
      await client.send(new CreateBucketCommand({ Bucket }));
      // Each write shows then.
      const VersioningConfiguration = { Status: 'Enabled' } as const;
      await client.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
      const web = await startWebServer({ content: film, etag: '"1"' });
      const userDataDir = temporaryFolder();
      const env = { ...keyring.env, ...aws.env, CORVANE_DEMO_SESSION: '1' };
      const open = () => launchApp({ userDataDir, env });
      // A missing spool file counts as 0 bytes, so the poll works before the file is there and
      // after it has been deleted.
      const spooledBytes = () => {
        const [name] = globSync('url-upload-spool/*.spool', { cwd: userDataDir });
        return name === undefined ? 0 : statSync(join(userDataDir, name)).size;
      };

      const first = await open();
      const { page } = first;
      await page.getByRole('button', { name: 'Select bucket: photos' }).click();
      await page.getByRole('button', { name: 'Upload', exact: true }).click();
      await page.getByRole('menuitem', { name: 'Directly from URL' }).click();
      const dialog = page.getByRole('dialog', { name: 'Upload from URL' });
      // Puts user and password before the host, so that the address carries two of the secrets,
      // one there and one in the query.
      const address = `${web.origin.replace('//', '//ann:typed-password@')}/film.mov?signature=typed-query`;
      await dialog.getByLabel('Source URL').fill(address);
      await dialog.getByRole('button', { name: /custom request headers/ }).click();
      await dialog.getByLabel('Request headers').fill('X-Token: typed-header');
      web.next.push({ holdAfter: half });
      await dialog.getByRole('button', { name: 'Start Upload' }).click();
      await approveCosts(page);
      // The server holds back the rest, so the size stands still at this number and the kill meets
      // a known state.
      await expect.poll(spooledBytes).toBe(half);
      await kill(first);

      // The rest of the source, then some parts of the object.
      const letGo = Promise.withResolvers<void>();
      // Two parts get through, and the later ones hang until `letGo` is resolved. That happens
      // only after the kill, so the second run never learns of a third part.
      const thaw = aws.fault('UploadPart', { after: 2, delay: letGo.promise });
      const second = await open();
      const partsThere = () =>
        aws.requests({ operation: 'UploadPart', status: 200 }).map(({ query }) => query.partNumber);
      await expect.poll(partsThere).toHaveLength(2);
      await kill(second);
      letGo.resolve();
      thaw();
      expect(web.requests.map(({ headers }) => headers.range)).toEqual([undefined, `bytes=${half}-`]);
      // `arrived` holds the parts answered with 200, while `sentBefore` counts the held ones too.
      // Cutting the log there leaves just what the third run sends.
      const arrived = partsThere();
      const sentBefore = aws.requests('UploadPart').length;

      await using third = await open();
      await third.page.getByRole('button', { name: 'Select bucket: photos' }).click();
      await third.page.getByRole('row', { name: 'Open object film.mov' }).waitFor();
      const { Body } = await client.send(new GetObjectCommand({ Bucket, Key: 'film.mov' }));
      expect(film.equals(await Body!.transformToByteArray())).toBe(true);
      const { Versions = [] } = await client.send(new ListObjectVersionsCommand({ Bucket }));
      // With versioning on, a second write of the film would show as a second entry.
      expect(Versions.map(({ Key }) => Key)).toEqual(['film.mov']);
      const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket }));
      expect(Uploads).toEqual([]);
      // Still the two requests from before: the third run has worked from the spooled bytes.
      expect(web.requests).toHaveLength(2);
      expect(aws.requests('CreateMultipartUpload')).toHaveLength(1);
      const sentAgain = aws.requests('UploadPart').slice(sentBefore);
      expect(sentAgain.filter(({ query }) => arrived.includes(query.partNumber))).toEqual([]);
      await expect.poll(spooledBytes).toBe(0);

      const texts = [first, second, third].map(({ main }) => main.output());
      for (const file of readdirSync(userDataDir, { recursive: true, withFileTypes: true })) {
        // The path goes in front of the content, and latin1 turns each byte into one character, so
        // binary files can be searched as well. Cut to 200 characters, a hit names its file
        // without filling the report.
        const path = join(file.parentPath, file.name);
        if (file.isFile()) texts.push(`${path}\n${readFileSync(path, 'latin1')}`);
      }
      const filesWith = (word: string) =>
        texts.filter((text) => text.includes(word)).map((text) => text.slice(0, 200));
      // Shows that the search does reach the place where the address is kept; without this,
      // finding no secrets would prove little.
      expect(filesWith('/film.mov?')).not.toEqual([]);
      expect(secrets.flatMap(filesWith)).toEqual([]);
    }),
);
