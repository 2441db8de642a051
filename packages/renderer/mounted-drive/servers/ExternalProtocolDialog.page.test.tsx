/*
 * Runs the server dialog in a browser page against a faked API. Each test queues its answers on
 * the shared check, start or stop mocks, opens the dialog through the window event as the app
 * would, and then acts as a user. What the mocks received shows whether the second request differs
 * from the first in the way it must.
 */
import type { ServerMount } from '@corvane/bridge/mounted-drive/servers.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { ExternalProtocolHost } from '../index.ts';

type Api = typeof api;
const check = vi.fn<Api['externalProtocolTest']>();
const start = vi.fn<Api['externalProtocolStart']>();
const stop = vi.fn<Api['externalProtocolStop']>();

const mount: ServerMount = {
  ...{ mountPath: '/drive', remotePath: '', label: 'files.example', protocol: 'sftp', startedAt: '' },
  ...{ logs: [], readOnly: false, pendingUploads: 1 },
};

// The mocks are shared by the tests, so a reset is needed to drop recorded calls and unused queued
// answers. The unsent entry supplies the "2 files have not reached old.example/docs" notice that
// open waits for.
beforeEach(() => {
  for (const request of [check, start, stop]) request.mockReset();
  answerApi({
    externalProtocolPrerequisites: async () => ({ success: true, rclonePath: '/rclone', ready: true }),
    externalProtocolStatus: async () => ({
      ...{ success: true, mounts: [mount] },
      unsent: [{ label: 'old.example', remotePath: 'docs', protocol: 'webdav', count: 2 }],
    }),
    externalProtocolTest: check,
    externalProtocolStart: start,
    externalProtocolStop: stop,
  });
});

const dialog = page.getByRole('dialog', { name: 'SFTP, WebDAV, and FTPS' });
/**
 * Exact matching keeps "Unmount" from also finding "Unmount now".
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

/**
 * Rendering has to come first, because the host listens for the event only once its effect has
 * run. Waiting for the notice makes sure the faked status has arrived before a test goes on.
 */
async function open() {
  await render(
    inWindow(
      <>
        <ExternalProtocolHost />
        <QuestionHost />
      </>,
    ),
  );
  sendWindowEvent('mirelo:open-external-protocol');
  await expect.element(dialog.getByText(/2 files have not reached old\.example\/docs/)).toBeVisible();
}

test('an unknown server is asked about once, with its fingerprint', async () => {
  const refusal = { success: false as const, error: 'It shows SHA256:abc.', code: 'UNKNOWN_HOST_KEY' };
  // The first answer refuses and names the key; the second is used up by the repeated request
  // after "Trust it".
  check.mockResolvedValueOnce({ ...refusal, hostKey: 'SHA256:abc' });
  const entry = { path: 'a.txt', name: 'a.txt', size: 3, isDir: false, modifiedAt: '' };
  check.mockResolvedValueOnce({ success: true, label: 'files.example', entries: [entry] });
  await open();
  await expectAccessible(dialog.element());
  await expect.element(button('Test connection')).toBeDisabled();
  await dialog.getByLabelText('Protocol host').fill('files.example');
  await dialog.getByLabelText('Protocol username').fill('me');
  await dialog.getByLabelText('Protocol password').fill('secret');
  await button('Test connection').click();
  // Looked up on the whole page, since the question is asked outside this dialog.
  await expect.element(page.getByText('It shows SHA256:abc.')).toBeVisible();
  await page.getByRole('button', { name: 'Trust it' }).click();
  await expect.element(dialog.getByText('Connected to files.example.')).toBeVisible();
  await expect.element(dialog.getByText('a.txt')).toBeVisible();
  // The last call must carry the accepted key, and the port as the number 22 although the form
  // keeps it as text.
  expect(check.mock.lastCall![0]).toMatchObject({ host: 'files.example', port: 22, hostKey: 'SHA256:abc' });
});

test('a drive whose files have not arrived is only unmounted when the user says so again', async () => {
  stop.mockResolvedValueOnce({
    success: false,
    error: '1 file is still on its way.',
    code: 'UPLOADS_PENDING',
  });
  stop.mockResolvedValueOnce({ success: true, pendingUploads: 1 });
  await open();
  await button('Unmount').click();
  await expect.element(dialog.getByText('1 file is still on its way.')).toBeVisible();
  await button('Unmount now').click();
  await expect.element(dialog.getByText(/1 unsent file stays on this computer/)).toBeVisible();
  // The first click asks without force; only the click on "Unmount now" sends true.
  expect(stop.mock.calls.map(([{ force }]) => force)).toEqual([false, true]);
});
