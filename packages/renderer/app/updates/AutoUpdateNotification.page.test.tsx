/*
 * Plays the main process to the update notification in a browser page. The faked subscription
 * keeps each listener under its channel, `tell` calls one with a payload, and `said` reads back
 * the text of the toast viewport in its visual order. The component is rendered anew before each
 * test, so its listeners are in place before the first event is told.
 */
import type { UpdateRefusal } from '@corvane/bridge/app/updates.ts';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { AutoUpdateNotification } from './AutoUpdateNotification.tsx';

let listeners: Map<string, (payload: never) => void>;
/**
 * A channel that the component has not subscribed to makes this throw, so a missing subscription
 * fails the test at once.
 */
const tell = (event: string, payload: object) =>
  listeners.get(`auto-update/event/${event}`)!(payload as never);

beforeEach(async () => {
  listeners = new Map();
  answerApi({
    onAutoUpdateEvent(channel, listener) {
      listeners.set(channel, listener);
      return () => listeners.delete(channel);
    },
  });
  // The long duration keeps earlier toasts on screen, as the tests compare the whole list and not
  // just the newest entry.
  await render(
    <ToastProvider duration={60_000}>
      <AutoUpdateNotification />
    </ToastProvider>,
  );
});

/** Everything that is said, the lasting notice last. */
const said = () =>
  [...document.querySelectorAll<HTMLElement>('[data-slot=toast-viewport] > *')]
    .sort((one, other) => Number(getComputedStyle(one).order) - Number(getComputedStyle(other).order))
    .map(({ textContent }) => textContent.replace(/Close$/, ''));

test('an update is followed from its download to the button that installs it', async () => {
  tell('update-not-available', { version: '1.0.0' });
  // This event is only logged, so nothing may appear.
  expect(said()).toEqual([]);
  tell('update-available', { version: '2.0.0' });
  tell('download-progress', { percent: 42.26 });
  const found = 'Update AvailableVersion 2.0.0 is available. Downloading...';
  // The text is rounded to one decimal, 42.26 to 42.3, while the bar below keeps the exact value.
  await expect.poll(said).toEqual([found, 'Downloading update: 42.3%']);
  const bar = page.getByRole('progressbar', { name: 'Update download progress' });
  await expect.element(bar).toHaveAttribute('aria-valuenow', '42.26');
  await expectAccessible();

  tell('update-downloaded', { version: '2.0.0' });
  const downloaded = 'Update DownloadedVersion 2.0.0 is ready. Restart to install.';
  const ready = 'Update ready to install.Restart & Install';
  await expect.poll(said).toEqual([found, downloaded, ready]);
  await expectAccessible();
  tell('update-available', { version: '3.0.0' });
  // A newer version takes the install button away until its own download is done. `replace`
  // changes only the first 2, which turns "Version 2.0.0" into "Version 3.0.0".
  await expect.poll(said).toEqual([found, downloaded, found.replace('2', '3')]);
});

test('an update that fails is told, and no longer shown as being on its way', async () => {
  tell('download-progress', { percent: 10 });
  tell('error', { message: 'The disk is full.' });
  // The whole list is compared, so this also proves that the line with 10.0% has gone.
  await expect.poll(said).toEqual(['Update ErrorThe disk is full.']);
});

test.each<[UpdateRefusal | Error, string]>([
  [
    { initiated: false, reason: 'active-operations', error: 'Pause or finish active downloads.' },
    'Pause or finish active downloads.',
  ],
  [{ initiated: false, reason: 'microsoft-store' }, 'Install updates through Microsoft Store.'],
  [
    { initiated: false, reason: 'portable-copy' },
    'Update this portable copy through its package manager or replace its folder.',
  ],
  [
    { initiated: false, reason: 'dev-mode' },
    'The update could not start. Check its status and retry when ready.',
  ],
  [new Error('Signing out'), 'Could not start the update. Your work has not been stopped; retry when ready.'],
])('says why an update is not installed, which can be tried again: %j', async (answer, reason) => {
  answerApi({
    async autoUpdateQuitAndInstall() {
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  tell('update-downloaded', { version: '2.0.0' });
  await page.getByRole('button', { name: 'Restart & Install' }).click();
  // The first entry, left out here, is the toast of the finished download. The button has to be
  // there still after the refusal.
  await expect
    .poll(() => said().slice(1))
    .toEqual([`Update not installed${reason}`, 'Update ready to install.Restart & Install']);
});
