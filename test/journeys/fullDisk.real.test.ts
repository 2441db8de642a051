import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { canMakeExt4Drives, Ext4Drive } from '../support/ext4Drive.ts';
import { connect, launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

it.runIf(canMakeExt4Drives)('a start on a full disk names it, and goes on once there is room', async () => {
  using drive = new Ext4Drive(temporaryFolder());
  const makeRoom = drive.fill();
  // On the computers of most users all folders are on one disk, but for this one, which is in memory.
  const memory = temporaryFolder();
  const userDataDir = join(drive.path, 'data');
  const starting = launchApp({
    userDataDir,
    env: { HOME: drive.path, TMPDIR: drive.path, XDG_RUNTIME_DIR: memory },
  });
  const findProfile = () => readdirSync(memory).find((name) => name.startsWith('corvane-window-'));
  await expect.poll(findProfile, { timeout: 30_000 }).toBeDefined();
  const [box] = (await connect(join(memory, findProfile()!))).pages();
  await box!.getByText(`kept in ${userDataDir}`).waitFor();
  makeRoom();
  // The window can be gone before the click is confirmed.
  const press = box!.getByRole('button', { name: 'Try Again' }).click();
  await press.catch((error) => {
    if (!box!.isClosed()) throw error;
  });
  await using app = await starting;
  await app.page.getByRole('heading', { name: 'Welcome to Corvane' }).waitFor();
});
