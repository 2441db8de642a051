/*
 * Feeds job news into `useJobEnds` and checks which notices appear and where their buttons lead.
 * `beforeEach` catches the listeners that the hook registers when it mounts, and `tell` passes
 * news to them as the bridge would. Since the hook tells an end only for a job it has seen
 * running, the tests send the running job first and its ended state second.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import type { CrossProfileSyncRun } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { nothingCounted, type PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { connectionKey } from '../../connections/index.ts';
import { answerApi, inWindow } from '../../testing/index.ts';
import { type BucketFolder, subscribeWindowEvent } from '../../window/index.ts';
import { downloadJob, moveJob } from '../panel/rows/sampleRecords.ts';
import { useJobEnds } from './useJobEnds.ts';

/**
 * Subscribed once for the whole file, so only the calls are reset between tests, not the
 * subscription.
 */
const showFolder = vi.fn<(folder: BucketFolder) => void>();
subscribeWindowEvent('mirelo:show-folder', showFolder);
const openTransfers = vi.fn();
subscribeWindowEvent('mirelo:open-transfers', openTransfers);
const multiDownloadShow = vi.fn<Api['multiDownloadShow']>();
let tell: {
  download: (job: MultiDownloadJob) => void;
  move: (job: PrefixMoveJob) => void;
  transfer: (job: CrossProfileTransferJob) => void;
  sync: (run: CrossProfileSyncRun) => void;
};

function Window() {
  useJobEnds();
  return null;
}

beforeEach(async () => {
  for (const mock of [showFolder, openTransfers, multiDownloadShow]) mock.mockReset();
  // The map is new for each test, so a hook mounted earlier hears nothing more, even though the
  // unsubscribe functions below do nothing.
  const listeners = new Map<string, (news: never) => void>();
  const on = (name: string) => (listener: (news: never) => void) => {
    listeners.set(name, listener);
    return () => {};
  };
  // Looks the listener up only when news is told, since the hook registers it at the render
  // further down.
  const heard = (name: string) => (news: unknown) => listeners.get(name)!(news as never);
  tell = {
    download: heard('download'),
    move: heard('move'),
    transfer: heard('transfer'),
    sync: heard('sync'),
  };
  answerApi({
    onMultiDownloadProgress: on('download'),
    onPrefixMoveProgress: on('move'),
    onCrossProfileTransferProgress: on('transfer'),
    onCrossProfileSyncProgress: on('sync'),
    multiDownloadShow,
  });
  await render(inWindow(<Window />));
});

/**
 * A success is announced as a status and an error as an alert, so both roles are searched.
 */
const notice = (title: string) =>
  page.getByRole('status').or(page.getByRole('alert')).filter({ hasText: title });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('a finished download leads to its folder, and a failed one to what is left', async () => {
  const job = downloadJob({ output: 'folder', destination: '/home/ana/trip 2026' });
  multiDownloadShow.mockResolvedValue({ success: false, error: 'It is not there any more.' });
  tell.download(job);
  tell.download({ ...job, status: 'completed' });
  await expect
    .element(notice('Download finished'))
    .toHaveTextContent('1,200 objects saved in trip 2026.Open folder');
  await press('Open folder');
  await expect.element(notice('Could not show the download')).toHaveTextContent('It is not there any more.');
  expect(multiDownloadShow).toHaveBeenCalledExactlyOnceWith(job.id);

  // What the user pauses needs no word, nor does news of a job that has ended before.
  for (const status of ['running', 'paused', 'failed', 'completed'] as const)
    tell.download({ ...job, id: 'paused', status });
  // The job's end took it off the list of running ones, so it has to run again before another end
  // is told.
  tell.download(job);
  tell.download({ ...job, status: 'failed', error: 'The disk is full.' });
  await expect
    .element(notice('Download not finished'))
    .toHaveTextContent('300 of 1,200 objects downloaded. The disk is full.');
  await press('Open Transfers');
  expect(openTransfers).toHaveBeenCalledOnce();
  // The job `paused` left the running ones at its pause, so its later `failed` and `completed`
  // brought no notice.
  await expect.element(notice('Download finished')).not.toBeInTheDocument();
});

test('a moved folder is shown where it is now', async () => {
  const counters = { ...nothingCounted, deleted: 40 };
  const reachedBy = { connection: connectionKey() };
  tell.move(moveJob());
  tell.move(moveJob({ status: 'completed', counters }));
  await expect.element(notice('Folder moved')).toHaveTextContent('40 objects moved to 2026.');
  await press('Show folder');
  expect(showFolder.mock.calls).toEqual([[{ bucket: 'photos', prefix: 'trips/2026/', reachedBy }]]);
  tell.move(moveJob());
  tell.move(moveJob({ status: 'completed-with-errors', counters, error: '2 object(s) were not moved.' }));
  await expect
    .element(notice('Folder moved in part'))
    .toHaveTextContent('40 objects moved. 2 object(s) were not moved.Open Transfers');
});

test('copies that were begun together end with one word, and lead to the folder that holds them', async () => {
  // Apart from their ids, the copies differ in the prefix alone, so they share one way and count
  // as begun together.
  const copy = (id: string, prefix: string, changes: Partial<CrossProfileTransferJob> = {}) =>
    sampleTransferJob({ id, destination: { accountId: 'b', bucket: 'backup', prefix }, ...changes });
  const [one, other] = [copy('one', 'all/trips/a/'), copy('other', 'all/trips/b/')];
  for (const job of [one, other, copy('synced', 'all/')]) tell.transfer(job);
  // Must come before the copies end: a running job on the same way would hold their notice back
  // unless it is known to belong to a sync.
  tell.sync({ childTransferJobIds: ['synced'] } as CrossProfileSyncRun);
  // No notice yet, as `other` still runs on the same way.
  tell.transfer({ ...one, status: 'completed' });
  // 1,200 and the sample's 5 make 1,205 copied, and `all/trips/a/` and `all/trips/b/` have
  // `all/trips/` in common.
  tell.transfer({ ...other, status: 'completed', copiedObjects: 1200, skippedObjects: 3 });
  await expect
    .element(notice('Copy finished'))
    .toHaveTextContent('1,205 objects copied to trips. 3 left as they were there.');
  await press('Show folder');
  // `toEqual` passes over the undefined `region`.
  expect(showFolder.mock.calls).toEqual([
    [{ bucket: 'backup', prefix: 'all/trips/', reachedBy: { accountId: 'b' } }],
  ]);
  // Belongs to a sync, so it ends without a word; the last line of the test checks that.
  tell.transfer(copy('synced', 'all/', { status: 'failed' }));

  const move = copy('move', 'all/', { operation: 'move' });
  tell.transfer(move);
  tell.transfer({ ...move, status: 'completed-with-errors', failedObjects: 2 });
  await expect
    .element(notice('Move finished in part'))
    .toHaveTextContent('5 objects moved, 2 failed.Open Transfers');
  expect(notice('Copy not finished').elements()).toEqual([]);
});
