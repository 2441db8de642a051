/*
 * Downloads the same selection twice at once, as a ZIP and as a folder, kills the program when
 * both have four of ten objects, and resumes both after a restart. The late objects are held back
 * at the server until the kill, which fixes the point of interruption. Results are compared with
 * the names that the dialog listed and with contents made from the keys, not with the keys
 * themselves.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

/** These are verified before the program is killed. */
const early = ['logs/CON.txt', 'logs/a.txt', 'logs/ends with a dot.', 'logs/is <it> 5:30?'];
/**
 * Names that get in each other's way on a disk: `logs` and `trip/a` are objects and also folders
 * of other objects, `trip/A` differs from `trip/a` in case alone, and `trip/a//b` has an empty
 * part.
 */
const late = ['logs', 'trip/A', 'trip/a', 'trip/a//b', 'trip/a/b', 'trip/Sommer 🌻'];
/**
 * The content names its key, so an object can be recognised even if it was saved under another
 * name.
 */
const contentOf = (key: string) => `This is ${key}.`;

it('two folders and a file arrive whole as a ZIP and as files, though the program was killed meanwhile', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  for (const Key of [...early, ...late, 'not selected.txt'])
    await client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: contentOf(Key) }));

  const [userDataDir, target] = [temporaryFolder(), temporaryFolder()];
  const [zip, parent] = [join(target, 'photos.zip'), join(target, 'files')];
  writeFileSync(zip, 'the old archive');
  mkdirSync(parent);
  const env = { ...aws.env, CORVANE_DEMO_SESSION: '1' };
  // The promise never settles, so requests for late keys hang until the fault is released, and
  // neither download can get past the early ones.
  const release = aws.fault(({ operation, key }) => operation === 'GetObject' && late.includes(key!), {
    delay: new Promise(() => {}),
  });

  const first = await launchApp({ userDataDir, env, dialogs: [{ save: zip }, { choose: [parent] }] });
  const { page } = first;
  await page.getByRole('button', { name: 'Select bucket: photos' }).click();
  await choose(page, 'Save ZIP');
  const shown = await choose(page, 'Choose folder');
  // Both transfers must stand at 4 / 10 before the kill, or the count of requests after the
  // restart would not be exact.
  for (const row of await openTransfers(page)) await row.getByText(`${early.length} / 10 objects`).waitFor();
  first.main.kill('SIGKILL');
  await once(first.main, 'exit');
  expect(readFileSync(zip, 'utf8')).toBe('the old archive');
  release();
  const askedBefore = aws.requests('GetObject').length;

  await using second = await launchApp({ userDataDir, env });
  for (const row of await openTransfers(second.page)) {
    await row.getByText('Interrupted', { exact: true }).waitFor();
    await row.getByRole('button', { name: /^Resume/ }).click();
    await row.getByText('Completed', { exact: true }).waitFor();
  }
  // Each object that was missing was fetched once for either of them, and no other.
  const asked = aws.requests('GetObject').slice(askedBefore);
  // Two downloads of six missing objects make twelve requests; a second fetch of an early object
  // would show up here as an extra key.
  expect(asked.map(({ key }) => key).sort()).toEqual([...late, ...late].sort());

  const expected = [...early, ...late].map(contentOf).sort();
  // The program names the folder that it makes inside the chosen one, so the name is read from the
  // disk.
  const [folder] = readdirSync(parent);
  expect(readdirSync(target).sort()).toEqual(['files', 'photos.zip']);
  for (const files of [readZip(zip), readFolder(join(parent, folder!))]) {
    expect(Object.keys(files).sort()).toEqual(shown);
    expect(Object.values(files).sort()).toEqual(expected);
  }
});

/** Selects both folders and the file, and confirms what the dialog lists, which it answers. */
async function choose(page: Page, button: 'Save ZIP' | 'Choose folder'): Promise<string[]> {
  // Without `exact`, the name `Select logs` would also match the checkbox of the folder `logs/`.
  for (const name of ['logs/', 'trip/', 'logs'])
    await page.getByRole('checkbox', { name: `Select ${name}`, exact: true }).click();
  await page.getByRole('button', { name: 'Download ZIP (3)' }).click();
  await page.getByRole('checkbox', { name: /^Confirm exact/ }).click();
  if (button === 'Choose folder') await page.getByRole('radio', { name: 'Files in a folder' }).click();
  // The titles are read before the button is pressed, because the dialog then goes away.
  const names = await page.getByRole('list', { name: 'Manifest' }).getByRole('listitem').all();
  const shown = await Promise.all(names.map(async (name) => (await name.getAttribute('title'))!));
  await page.getByRole('button', { name: button }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  return shown.sort();
}

/** Answers the two downloads in the list of transfers. */
async function openTransfers(page: Page): Promise<Locator[]> {
  await page.getByRole('button', { name: /^Transfers:/ }).click();
  return [/^ZIP download:/, /^Folder download:/].map((name) => page.getByRole('listitem', { name }));
}

/** The files by their names, read by another program than the one that wrote them. */
function readZip(path: string): Record<string, string> {
  const program = `
import json, sys, zipfile
with zipfile.ZipFile(sys.argv[1]) as archive:
    print(json.dumps({name: archive.read(name).decode() for name in archive.namelist()}))`;
  const python = process.platform === 'win32' ? 'python' : 'python3';
  return JSON.parse(execFileSync(python, ['-c', program, path], { encoding: 'utf8' }));
}

function readFolder(path: string): Record<string, string> {
  const files = readdirSync(path, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  return Object.fromEntries(
    files.map(({ parentPath, name }) => {
      const file = join(parentPath, name);
      // Makes names comparable with those in the ZIP on every system: below `/t/files/x`, the file
      // `/t/files/x/logs/a.txt` becomes `logs/a.txt`.
      return [file.slice(path.length + 1).replaceAll(sep, '/'), readFileSync(file, 'utf8')];
    }),
  );
}
