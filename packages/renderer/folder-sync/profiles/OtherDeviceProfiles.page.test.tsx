/*
 * Checks, in a real browser page, what the Folder Sync dialog says about profiles on other devices
 * and when the editor shows its account note. The show helper sets up the API answers, renders the
 * host and opens the dialog by a window event; the tests then look through the shared locators.
 * These are looked up anew at each use, so they can be defined before anything is rendered.
 */
import type { OtherDeviceProfile, OtherDevicesReply } from '@corvane/bridge/folder-sync/profiles.ts';
import type { AccountAuthStatus } from '@corvane/bridge/sign-in/account.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, untilStill } from '../../testing/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { FolderSyncHost } from '../index.ts';
import { SampleSync, sampleProfile } from '../sampleSync.ts';

const dialog = page.getByRole('dialog', { name: 'Folder Sync' });
const section = dialog.getByRole('region', { name: 'On your other devices' });
const note = dialog.getByText(/^When signed in/);

const office: OtherDeviceProfile = {
  profileId: 'one',
  machineName: 'Office',
  platform: 'win32',
  localPath: 'C:\\Notes',
  bucketName: 'backup',
  s3Prefix: '',
  region: 'eu-west-1',
  enabled: true,
  autoSync: true,
  lastSyncedAt: null,
  lastSyncStatus: 'error',
};

/**
 * Shared by the tests, so show resets both mocks; otherwise the call counts of the last test would
 * start above zero.
 */
const read = vi.fn<() => Promise<OtherDevicesReply>>();
const readStatus = vi.fn<() => Promise<AccountAuthStatus>>();

/** Opens the dialog in a window for which the account service has this answer. */
async function show(reply: Partial<OtherDevicesReply>, names: string[] = ['Notes']): Promise<void> {
  // The answers must be in place before the host renders and can ask for them, and the event is
  // sent only after that, when there is a host to receive it.
  const sync = new SampleSync();
  sync.profiles = names.map((name) => sampleProfile(name));
  const complete = { available: true, signedIn: true, profiles: [], ...reply };
  const { available, signedIn } = complete;
  read.mockReset().mockResolvedValue(complete);
  readStatus.mockReset().mockResolvedValue({ available, authenticated: signedIn });
  answerApi({
    ...sync.api,
    folderSyncGetOtherDeviceProfiles: read,
    getAccountAuthStatus: readStatus,
  });
  await render(inWindow(<FolderSyncHost shown={{ bucket: '', prefix: '' }} />));
  sendWindowEvent('mirelo:open-folder-sync');
}

test('profiles of other computers are shown below those of this one, and without any', async () => {
  const home = { ...office, profileId: 'two', machineName: 'Another device', platform: '', s3Prefix: 'a' };
  await show({ profiles: [office, { ...home, lastSyncStatus: null }] });
  const lines = section.getByRole('listitem');
  // The text content joins neighbouring elements without blanks, hence "Officewin32Error". The
  // second line has an empty platform, which adds nothing, and a null status, which reads "Idle".
  await expect.element(lines.nth(0)).toHaveTextContent('Officewin32ErrorC:\\Notes → s3://backup/');
  await expect.element(lines.nth(1)).toHaveTextContent('Another deviceIdleC:\\Notes → s3://backup/a');
  await expect.element(section).toHaveTextContent(/Read-only\. A profile syncs only on the device/);
  await expectAccessible(dialog.element());
  await dialog.getByRole('button', { name: 'Edit sync profile Notes' }).click();
  await expect.element(note).toBeVisible();
});

test.each<[string, Partial<OtherDevicesReply>]>([
  [
    'Sign in to your Corvane account to see sync profiles created on your other devices.',
    { signedIn: false },
  ],
  ['No sync profiles on other devices for this account.', {}],
  ['Could not load profiles from other devices: Request timed out', { error: 'Request timed out' }],
])('who has no profile here yet is told: %s', async (text, reply) => {
  // An empty list of names leaves this computer without profiles.
  await show(reply, []);
  await expect.element(section).toHaveTextContent(text);
});

test('nobody is asked to sign in to a service that does not exist', async () => {
  await show({ available: false, signedIn: false });
  // Absence proves something only once the reply has arrived, so this waits for the read to settle
  // and the page to come to rest.
  await expect.poll(() => read.mock.settledResults.length).toBe(1);
  await untilStill();
  expect(section.query()).toBeNull();
  await dialog.getByRole('button', { name: 'Edit sync profile Notes' }).click();
  await expect.poll(() => readStatus.mock.settledResults.length).toBe(1);
  // Filling the field succeeds only if the editor is open, so the missing note cannot be due to a
  // missing editor.
  await dialog.getByLabelText('Profile Name').fill('Diary');
  expect(note.query()).toBeNull();
});
