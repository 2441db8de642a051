/*
 * Mounts the two download hooks behind a button in a real browser and drives them through a
 * stubbed bridge. A click goes through the mocked review to the stubbed API call, whose reply ends
 * in a notice, while progress events reach the button's text through the store. That store lives
 * as long as the module, so entries still pending carry over from test to test. Each test sets up
 * `answerApi` and `review` before it renders, since the hook subscribes and asks for the review at
 * the click.
 */
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { DownloadProgress, DownloadReply } from '@corvane/bridge/transfers/downloads.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow, review, switchProfile } from '../../testing/index.ts';
import { useDownloadObject, useDownloadProgress } from './useDownloadObject.ts';

const film = { bucketName: 'films', key: '2026/film.mp4' };
const older = { ...film, versionId: 'a/b+c' };
const copy = { ...film, bucketName: 'backup' };

function Download({ name, object }: { name: string; object: VersionedAddress }) {
  const download = useDownloadObject();
  const { isDownloading, text } = useDownloadProgress(object);
  return (
    <button type="button" aria-label={name} onClick={() => void download(object)}>
      {isDownloading ? text : 'Idle'}
    </button>
  );
}

test('an object, its past version and its copy in another bucket are downloaded side by side, and each shows its own progress and end', async () => {
  const replies = [Promise.withResolvers<DownloadReply>(), Promise.withResolvers<DownloadReply>()] as const;
  const listeners = new Set<(event: DownloadProgress) => void>();
  // Every listener hears every event, so each download has to pick its own by address; without
  // changes an event is about the current `film`.
  const tell = (event: Partial<DownloadProgress>) => {
    for (const listener of listeners) {
      listener({ ...film, downloadedBytes: 0, totalBytes: 1000, ...event });
    }
  };
  const timeTravelDownloadAtVersion = vi.fn(() => replies[1].promise);
  // The copy's reply never comes, so it stays pending to the end, and later tests must not
  // download that address.
  answerApi({
    downloadObject: ({ bucketName }) =>
      bucketName === film.bucketName ? replies[0].promise : new Promise(() => {}),
    timeTravelDownloadAtVersion,
    onDownloadProgress(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  });
  review.mockReset().mockResolvedValue(true);
  await render(
    inWindow(
      <>
        <Download name="now" object={film} />
        <Download name="older" object={older} />
        <Download name="copy" object={copy} />
      </>,
    ),
  );
  const now = page.getByRole('button', { name: 'now' });
  const past = page.getByRole('button', { name: 'older' });
  const elsewhere = page.getByRole('button', { name: 'copy' });
  await now.click();
  await past.click();
  // The address is pending before the review is awaited, so this second click returns early; the
  // single call checked at the end proves it.
  await past.click();
  await elsewhere.click();
  await expect.element(past).toHaveTextContent('Downloading');
  // 456 of 1000 bytes is a share of 0.456, which is cut down to 45%, not rounded to 46%.
  tell({ downloadedBytes: 456 });
  tell({ versionId: older.versionId, downloadedBytes: 100 });
  await expect.element(now).toHaveTextContent('Downloading 45%');
  await expect.element(past).toHaveTextContent('Downloading 10%');
  // A plain string would also match a text that goes on with a percentage; the anchors prove that
  // no event of the others leaked in.
  await expect.element(elsewhere).toHaveTextContent(/^Downloading$/);
  tell({ versionId: older.versionId, downloadedBytes: 100, statusMessage: 'Waiting for the network…' });
  await expect.element(past).toHaveTextContent('Waiting for the network…');

  replies[0].resolve({ success: true, filePath: '/home/ana/film.mp4', resumed: false });
  await expect.element(page.getByText('film.mp4 saved successfully.')).toBeVisible();
  await expect.element(now).toHaveTextContent('Idle');
  // The end of the first download removes only its own listener, and as this event has no status
  // message, the percentage comes back.
  tell({ versionId: older.versionId, downloadedBytes: 200 });
  await expect.element(past).toHaveTextContent('Downloading 20%');
  // With neither `manuallyCanceled` nor `paused` in the reply, `describeStop` gives nothing and
  // the failure is told.
  replies[1].resolve({ success: false, error: 'This version no longer exists.', code: 'NotFound' });
  await expect
    .element(page.getByRole('alert').filter({ hasText: 'Download Failed' }))
    .toHaveTextContent("Couldn't download film.mp4. This version no longer exists.");
  await expect.element(past).toHaveTextContent('Idle');
  expect(timeTravelDownloadAtVersion.mock.calls).toEqual([[older]]);
});

test.each([film, older])('another profile during the review of %j saves nothing', async (object) => {
  const send = vi.fn<() => never>();
  answerApi({ downloadObject: send, timeTravelDownloadAtVersion: send });
  // The switch happens while the review is open, so the approval comes back under another profile
  // than the one it was asked for.
  review.mockReset().mockImplementation(async () => {
    switchProfile();
    return true;
  });
  await render(inWindow(<Download name="save" object={object} />));
  await page.getByRole('button', { name: 'save' }).click();
  await expect.element(page.getByText('You have switched to another connection meanwhile.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'save' })).toHaveTextContent('Idle');
  expect(send).not.toHaveBeenCalled();
});

/**
 * The code alone does not make a stop: `describeStop` looks at the flag that each case adds.
 */
const stopped = { success: false, error: 'Download stopped', code: 'AbortError' } as const;

test.each([
  [
    film,
    { manuallyCanceled: true },
    'Download Cancelled',
    'film.mp4 was not saved. Transfers can download it again.',
  ],
  [
    film,
    { paused: true },
    'Download Paused',
    'What has come of film.mp4 is kept. Go on with it in Transfers.',
  ],
  [older, { paused: true }, 'Download Paused', 'Save film.mp4 to the same place to go on with it.'],
] as const)('a stop of %j by %o is no failure', async (object, how, title, message) => {
  const reply = async () => ({ ...stopped, ...how });
  answerApi({ downloadObject: reply, timeTravelDownloadAtVersion: reply });
  review.mockReset().mockResolvedValue(true);
  await render(inWindow(<Download name="save" object={object} />));
  await page.getByRole('button', { name: 'save' }).click();
  await expect.element(page.getByRole('status').filter({ hasText: title })).toHaveTextContent(message);
  expect(page.getByRole('alert').elements()).toEqual([]);
});
