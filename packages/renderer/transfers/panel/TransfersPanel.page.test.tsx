/*
 * Runs the Transfers panel in a browser page against faked API answers, from what each source
 * reports through counts, rows and filters to the request that a button sends. A later answer to a
 * call replaces the earlier one, which is how a test changes a source midway. Requests gather in
 * one list that is emptied before each test. The panel's state and the upload rows live in stores
 * outside the rendered tree, so they are reset after each test.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import { sampleEditSession } from '@corvane/bridge/edit-in-place/sampleEditSession.ts';
import { nothingCounted } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { DownloadProgress, DownloadReply } from '@corvane/bridge/transfers/downloads.ts';
import type { RestoreQueueEntry, TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BillableOperationProvider } from '../../cost/index.ts';
import { editInPlaceStore } from '../../edit-in-place/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { openTransfersPanel, sendWindowEvent } from '../../window/index.ts';
import { transfersPanelStore } from '../transfersPanelStore.ts';
import { clearFinishedUploads, uploadListStore, uploadRows } from '../upload-list/uploadListStore.ts';
import { downloadJob, journalEntry, moveJob, owner, restoreRequest } from './rows/sampleRecords.ts';
import { TransfersPanel } from './TransfersPanel.tsx';

/**
 * Mounts the panel closed. Tests that need its rows call openTransfersPanel afterwards, while
 * others read the summary without opening it.
 */
const show = () =>
  render(
    inWindow(
      <BillableOperationProvider currentRegion={() => 'eu-west-1'}>
        <TransfersPanel />
      </BillableOperationProvider>,
    ),
  );

const panel = page.getByRole('dialog', { name: 'Transfers' });
const list = panel.getByRole('list', { name: 'Transfers' });
const button = (name: string | RegExp) => panel.getByRole('button', { name });
/**
 * Holds only mounted rows, which is enough for short lists; for long ones a test reads
 * aria-setsize. The items of an unfolded failure list would be found too, with null as their
 * label.
 */
const rows = () =>
  list
    .getByRole('listitem')
    .elements()
    .map((row) => row.getAttribute('aria-label'));

/** What was asked of the main process, with its one argument. */
let asked: [string, unknown][];
/**
 * Gives each named call the same answer and notes the call in the order of arrival. A bare success
 * is the default; a test passes its own answer where the reply's content matters.
 */
const answers = <Name extends keyof Api>(names: readonly Name[], answer: unknown = { success: true }) =>
  answerApi(
    Object.fromEntries(
      names.map((name) => [
        name,
        async (input: unknown) => {
          asked.push([name, input]);
          return answer;
        },
      ]),
    ),
  );

/**
 * These zeros go with each queue reply. The counts that the tests expect come from journal
 * entries, restores, jobs and the upload list.
 */
const uploads = { active: 0, resumable: 0, urlActive: 0 };
const noJobs = async () => ({ success: true as const, jobs: [] });
/**
 * Replaces the whole queue reply, so entries that are not passed again are gone. The panel sees
 * the change at its next read, which is why assertions after it poll.
 */
const queue = (transfers: TransferJournalEntry[] = [], restores: RestoreQueueEntry[] = []) =>
  answerApi({ transferGetQueue: async () => ({ success: true, uploads, transfers, restores }) });

// Each source starts out empty, so a test sets up only the ones it is about.
beforeEach(() => {
  asked = [];
  queue();
  answerApi({ multiDownloadListJobs: noJobs, prefixMoveList: noJobs, crossProfileTransferList: noJobs });
});
afterEach(() => {
  transfersPanelStore.getState().setOpen(false);
  // One test leaves 50 uploads running. They are stopped before the finished ones are cleared, so
  // that no row is carried over into the counts of the next test.
  uploadRows.stopAll('');
  clearFinishedUploads();
  // Gives back the interval timers that showForNews has faked; with those, the regular reading
  // would stand still in later tests too.
  vi.useRealTimers();
});

// Six records fall into four groups: a running upload and a ZIP download are active, the failed
// upload needs attention, the move is paused, and the canceled copy and the restored object are
// done.
test('lists the transfers of every source, all or one group', async () => {
  answerApi({
    transferGetQueue: async () => ({
      success: true,
      uploads,
      transfers: [
        journalEntry(),
        journalEntry({ id: 'failed', key: 'b', status: 'failed', error: 'No space left' }),
      ],
      restores: [restoreRequest({ status: 'already-restored' })],
    }),
    multiDownloadListJobs: async () => ({ success: true, jobs: [downloadJob()] }),
    prefixMoveList: async () => ({ success: true, jobs: [moveJob({ status: 'paused' })] }),
    crossProfileTransferList: async () => ({
      success: true,
      jobs: [sampleTransferJob({ status: 'canceled' })],
    }),
  });
  await show();
  // The panel has not been opened yet, so this shows that the summary is kept up while it is
  // closed.
  await expect
    .poll(() => transfersPanelStore.getState().summary)
    .toEqual({ active: 2, attention: 1, paused: 1, done: 2 });
  openTransfersPanel();
  await expect.element(panel).toHaveTextContent('2 active · 1 need attention · 1 paused.');
  // Rows are ordered by group: active, attention, paused, done. The failed upload therefore comes
  // after the ZIP download, although it is second in the journal.
  await expect
    .poll(rows)
    .toEqual([
      'Upload: Upload to s3://photos/trip/beach.jpg',
      'ZIP download: ZIP download from s3://photos/',
      'Upload: Upload to s3://photos/b',
      'Folder move: Move s3://photos/trip/ → s3://photos/trips/2026/',
      'Cross-bucket transfer: Copy s3://photos/trip/ → s3://backup/',
      'Glacier restore: Restore s3://archive/2019.tar',
    ]);
  const upload = list.getByRole('listitem').first();
  await expect.element(upload).toHaveTextContent('1.0 KB of 4.0 KB');
  await expect.element(upload.getByRole('progressbar', { name: '25% complete' })).toBeVisible();
  await expectAccessible();

  const attention = button('Needs attention 1');
  await attention.click();
  await expect.element(attention).toHaveAttribute('aria-pressed', 'true');
  await expect.poll(rows).toEqual(['Upload: Upload to s3://photos/b']);
  await expect.element(list).toHaveTextContent('No space left');
  // Each opening starts afresh.
  await userEvent.keyboard('{Escape}');
  // The dialog must be gone before it is opened again, or the old list with its filter could still
  // be the one that is found.
  await expect.element(panel).not.toBeInTheDocument();
  openTransfersPanel();
  await expect.element(button('All 6')).toHaveAttribute('aria-pressed', 'true');
});

// Canceling a plain upload or download goes out at the first click. Canceling a cross-bucket copy
// and discarding anything have to be confirmed.
test('each button asks its source, and those that throw work away ask for a second click', async () => {
  queue([
    journalEntry(),
    journalEntry({ id: 'down', direction: 'download' }),
    journalEntry({ id: 'half', key: 'film.mov', status: 'interrupted', resumable: true }),
  ]);
  answerApi({
    multiDownloadListJobs: async () => ({ success: true, jobs: [downloadJob({ status: 'paused' })] }),
    prefixMoveList: async () => ({ success: true, jobs: [moveJob({ status: 'failed' })] }),
    crossProfileTransferList: async () => ({ success: true, jobs: [sampleTransferJob()] }),
  });
  answers([
    'cancelUpload',
    'transferHaltDownload',
    'multiDownloadDiscard',
    'prefixMoveRetryFailures',
    'crossProfileTransferPause',
    'crossProfileTransferCancel',
  ]);
  await show();
  openTransfersPanel();
  await button(/^Cancel Upload/).click();
  await button(/^Cancel Download/).click();
  // Resume on a failed move sends the same call as "Retry failed objects" does on a move that has
  // completed with errors.
  await button(/^Resume Move/).click();
  // The latest request only. Where a click should merely arm a button, this staying the same shows
  // that nothing was sent.
  const last = () => asked.at(-1)?.[0];
  await expect.poll(last).toBe('prefixMoveRetryFailures');

  await button(/^Cancel Copy/).click();
  await expect.element(button(/^Confirm cancel Copy/)).toBeVisible();
  // Arming this button disarms the copy's, whose label goes back from "Confirm cancel" to
  // "Cancel".
  await button(/^Discard ZIP/).click();
  await expect.element(button(/^Cancel Copy/)).toBeVisible();
  await button(/^Confirm discard ZIP/).click();
  await expect.poll(last).toBe('multiDownloadDiscard');
  // Arms the cancel once more, so that Pause, which needs no confirmation, can disarm it. The
  // Cancel click after that is a first click again and sends nothing.
  await button(/^Cancel Copy/).click();
  await button(/^Pause Copy/).click();
  await expect.poll(last).toBe('crossProfileTransferPause');
  await button(/^Cancel Copy/).click();
  await button(/^Confirm cancel Copy/).click();
  await expect.poll(last).toBe('crossProfileTransferCancel');
  // The second click of a double click has a detail of 2, which TransferActions takes as arming
  // again. The last request is therefore still the copy's cancel.
  await button(/^Discard Upload/).dblClick();
  expect(last()).toBe('crossProfileTransferCancel');
  await button(/^Confirm discard Upload/).click();
  await expect.poll(last).toBe('cancelUpload');
  // The whole list in order proves that the arming clicks sent nothing. Uploads are named by
  // bucket, key and owner, downloads and jobs by id, and discarding an interrupted upload goes
  // through cancelUpload as well.
  expect(asked).toEqual([
    ['cancelUpload', { bucketName: 'photos', s3Key: 'trip/beach.jpg', owner }],
    ['transferHaltDownload', 'down'],
    ['prefixMoveRetryFailures', 'one'],
    ['multiDownloadDiscard', 'one'],
    ['crossProfileTransferPause', 'xfer_one'],
    ['crossProfileTransferCancel', 'xfer_one'],
    ['cancelUpload', { bucketName: 'photos', s3Key: 'film.mov', owner }],
  ]);
});

// A ZIP job brings its failures along in the list reply. A cross-bucket job has only their number
// there, and the failures themselves come from crossProfileTransferGet.
test('a job whose objects have failed names them, and why', async () => {
  const failures = [
    { key: 'trip/fdp.\u202egpj', error: 'Access Denied', code: 'AccessDenied' },
    { key: 'trip/2.jpg', error: 'trip/2.jpg changed in S3 after the download was reviewed.' },
  ];
  const error = '2 object(s) could not be downloaded and verified.';
  const copy = sampleTransferJob({ status: 'completed-with-errors', failedObjects: 1 });
  answerApi({
    multiDownloadListJobs: async () => ({
      success: true,
      jobs: [downloadJob({ status: 'failed', error, failures })],
    }),
    crossProfileTransferList: async () => ({ success: true, jobs: [copy] }),
    crossProfileTransferGet: async () => ({
      success: true,
      job: copy,
      failures: [{ key: 'trip/3.jpg', error: 'It is archived.', at: '' }],
    }),
  });
  await show();
  openTransfersPanel();
  await button('2 failed objects').click();
  const failed = panel.getByRole('list', { name: 'Failed objects' });
  // U+202E reverses the text after it on screen, so the raw key would look like "fdp.jpg". The
  // panel shows U+FFFD in its place and leaves "gpj" as it is stored.
  await expect.element(failed).toHaveTextContent('trip/fdp.\ufffdgpjAccess Denied');
  await expect.element(failed).toHaveTextContent('trip/2.jpg changed in S3');
  await button('Show 1 retained failure').click();
  await expect.element(panel.getByText('trip/3.jpg: It is archived.')).toBeVisible();
  await expectAccessible();
});

test('a folder move names objects that have stayed, tries them again, and tells what a discard leaves', async () => {
  const failures = Array.from({ length: 100 }, (_, index) => ({
    key: `trip/${index}.jpg`,
    error: 'A different object is at the destination.',
  }));
  // The first job carries 100 failures while its counter says 2,345, so the title must give both
  // numbers. The second has only an error message, which its row has to show as well.
  const jobs = [
    moveJob({ status: 'completed-with-errors', failures, counters: { ...nothingCounted, failed: 2345 } }),
    moveJob({ id: 'waits', sourcePrefix: 'b/', error: 'Waiting for the network…' }),
  ];
  answerApi({ prefixMoveList: async () => ({ success: true, jobs }) });
  answers(['prefixMoveRetryFailures']);
  // A discard can succeed and still have something to tell. The warning and its button are looked
  // for in the whole page and not just in the panel.
  answers(['prefixMoveDiscard'], {
    success: true,
    warning: 'Parts of unfinished copies may still be there.',
  });
  await show();
  openTransfersPanel();
  await expect.element(list).toHaveTextContent('Waiting for the network…');
  await button('100 of 2,345 failed objects').click();
  await expect
    .element(panel.getByRole('list', { name: 'Failed objects' }).getByRole('listitem').first())
    .toHaveTextContent('trip/0.jpgA different object is at the destination.');
  await button(/^Retry failed objects/).click();
  // This click only arms the button. The text about what a discard leaves must be there now,
  // before the click that carries it out.
  await button(/^Discard Move/).click();
  await expect.element(panel.getByText(/^No objects are deleted\./)).toBeVisible();
  await button(/^Confirm discard Move/).click();
  await expect.element(page.getByText('Parts of unfinished copies may still be there.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Show unfinished uploads' })).toBeVisible();
  expect(asked).toEqual([
    ['prefixMoveRetryFailures', 'one'],
    ['prefixMoveDiscard', 'one'],
  ]);
});

test('a row waits for its answer, and a refusal is told', async () => {
  queue([journalEntry(), journalEntry({ id: 'down', direction: 'download' })]);
  // An answer that is held back, so the row stays busy until the test lets it go.
  const halt = Promise.withResolvers<{ success: false; error: string }>();
  answerApi({ transferHaltDownload: () => halt.promise });
  await show();
  openTransfersPanel();
  const cancel = button(/^Cancel Download/);
  await expect.element(cancel).toBeVisible();
  // The keyboard is used because focus is the point here. The button is disabled while its row is
  // busy and could not keep the focus, so it is moved to the row before the action starts.
  cancel.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(cancel).toBeDisabled();
  // Only the row that was acted on is held; the others stay usable.
  await expect.element(button(/^Cancel Upload/)).toBeEnabled();
  // The keyboard goes on from the row.
  await expect.element(list.getByRole('listitem', { name: /^Download/ })).toHaveFocus();
  halt.resolve({ success: false, error: 'No such download is running.' });
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Cancel failedNo such download is running.');
  // A refusal frees the row as well, so the user can try again.
  await expect.element(cancel).toBeEnabled();
});

test('a retry is reviewed first, and does not hold its row until the transfer has ended', async () => {
  queue([
    journalEntry({ status: 'failed' }),
    journalEntry({ id: 'down', direction: 'download', status: 'interrupted' }),
  ]);
  // Stays open until the last step. Retry being enabled before that shows that the row is released
  // while the upload itself is still under way.
  const ends = Promise.withResolvers<{ success: false; s3Key: string; error: string }>();
  answerApi({
    retryFileUpload(request) {
      asked.push(['retryFileUpload', request]);
      return ends.promise;
    },
  });
  answers(['downloadObject']);
  await show();
  openTransfersPanel();
  const review = page.getByRole('dialog', { name: 'Cost & permission review' });
  await button(/^Retry Download/).click();
  await expect.element(review).toHaveTextContent('Resumes from the partial file');
  // Turning the review down must send nothing. downloadObject would be noted if it were called,
  // yet the list checked further down holds the upload's retry alone.
  await review.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(review).not.toBeInTheDocument();

  await button(/^Retry Upload/).click();
  await expect.element(review).toHaveTextContent('s3://photos/trip/beach.jpg');
  await review.getByRole('checkbox').click();
  await review.getByRole('button', { name: 'Continue with operation' }).click();
  await expect
    .poll(() => asked)
    .toEqual([
      [
        'retryFileUpload',
        { bucketName: 'photos', s3Key: 'trip/beach.jpg', owner, filePath: '/home/ana/beach.jpg' },
      ],
    ]);
  await expect.element(button(/^Retry Upload/)).toBeEnabled();
  // The failure arrives long after the row was released and still has to be told.
  ends.resolve({ success: false, s3Key: 'trip/beach.jpg', error: 'The file is gone.' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Retry failedThe file is gone.');
});

test('only its session can save an edited object again, or settle its conflict', async () => {
  const save = { origin: 'edit-in-place', editSessionId: 'one', status: 'failed' } as const;
  // Three failed saves: one that can be tried again, one refused by its precondition, and one
  // whose session is not in the store.
  queue([
    journalEntry({ ...save }),
    journalEntry({ ...save, id: 'refused', key: 'b', preconditionFailed: true }),
    journalEntry({ ...save, id: 'ended', key: 'c', editSessionId: 'ended' }),
  ]);
  answers(['editInPlaceResume']);
  const session = sampleEditSession({ status: 'conflict' });
  editInPlaceStore.setState({ sessions: [session], askedConflicts: [] });
  await show();
  openTransfersPanel();
  // Without its session the save cannot be repeated, so the user gets a message and no request
  // goes out, as the empty list below confirms.
  await button('Retry Upload to s3://photos/c').click();
  await expect.element(page.getByText('This edit session was stopped')).toBeVisible();
  // While the session is in conflict, this button only adds it to askedConflicts, which opens the
  // question to the user instead of calling the API.
  await button('Resolve conflict Upload to s3://photos/b').click();
  expect(editInPlaceStore.getState().askedConflicts).toEqual(['one']);
  expect(asked).toEqual([]);
  // Once the session is paused, the same button resumes it, just as Retry does. Both rows belong
  // to session 'one', so the same request is expected twice.
  editInPlaceStore.setState({ sessions: [{ ...session, status: 'paused' }] });
  await button('Resolve conflict Upload to s3://photos/b').click();
  await button('Retry Upload to s3://photos/trip/beach.jpg').click();
  const resumed = ['editInPlaceResume', { sessionId: 'one' }];
  await expect.poll(() => asked).toEqual([resumed, resumed]);
});

test('a retried download that the user stops has not failed', async () => {
  queue([journalEntry({ direction: 'download', status: 'interrupted' })]);
  const ends = Promise.withResolvers<DownloadReply>();
  answerApi({
    downloadObject() {
      // The journal reports the download as running again while downloadObject is still
      // unanswered, which is what brings up the Cancel button.
      queue([journalEntry({ direction: 'download' })]);
      return ends.promise;
    },
    async transferHaltDownload() {
      // Halting settles the retried call with success false. manuallyCanceled is what tells this
      // apart from a failure, so no alert may follow.
      ends.resolve({ success: false, error: 'Download canceled by user', manuallyCanceled: true });
      return { success: true };
    },
  });
  await show();
  openTransfersPanel();
  await button(/^Retry/).click();
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Continue with operation' }).click();
  const cancel = button(/^Cancel Download/);
  await cancel.click();
  // An enabled button means that the halt has been answered. Looking for alerts any earlier could
  // find none simply because nothing had happened yet.
  await expect.element(cancel).toBeEnabled();
  expect(page.getByRole('alert').elements()).toEqual([]);
});

test('sources that fail are told above the others, and never taken for empty ones', async () => {
  queue([]);
  // One source answers with a refusal and the other rejects. Both have to end up in the same
  // alert.
  answerApi({
    multiDownloadListJobs: async () => ({ success: false, error: 'The download store is damaged.' }),
    crossProfileTransferList: () => Promise.reject(new Error('Broken')),
  });
  await show();
  openTransfersPanel();
  // The thrown error is given the name of its source, while the refusal's own text stands as it
  // is.
  await expect
    .element(panel.getByRole('alert'))
    .toHaveTextContent(/^Cross-bucket transfers: Broken; The download store is damaged.$/);
  expect(panel.element().textContent).not.toContain('No transfers yet.');
  // Both sources go on failing, yet the queue's entry is listed: an error in one source does not
  // hold back the rows of another.
  queue([journalEntry()]);
  await expect.poll(rows).toHaveLength(1);
});

test('without transfers it says so', async () => {
  const first = Promise.withResolvers<{ success: false; error: string }>();
  answerApi({ transferGetQueue: () => first.promise });
  await show();
  openTransfersPanel();
  await expect.element(panel).toHaveTextContent('Loading transfers…');
  // The first read is still pending and stays so. A later read with this new answer has to end the
  // loading state on its own.
  queue();
  await expect.element(panel).toHaveTextContent('No transfers yet.');
  await expect.element(button('Clear finished')).toBeDisabled();
  // With no transfers at all, a chosen filter does not change the message; the one about filters
  // needs at least one item.
  await button('Paused 0').click();
  await expect.element(panel).toHaveTextContent('No transfers yet.');

  // The Paused filter is still on, so the one finished transfer exists but is not shown.
  queue([journalEntry({ status: 'completed' })]);
  await expect.element(panel).toHaveTextContent('No transfers match this filter.');
  answers(['transferClearFinished', 'multiDownloadClearFinished']);
  await button('Clear finished').click();
  // One click clears both the journal and the ZIP and folder downloads, in this order.
  await expect
    .poll(() => asked.map(([name]) => name))
    .toEqual(['transferClearFinished', 'multiDownloadClearFinished']);
});

// A failed restore offers no action. Nothing is done here, so the button is enabled only by the
// second half of canClear.
test('failures that nothing can be done about can be cleared', async () => {
  queue([], [restoreRequest({ status: 'failed' })]);
  await show();
  openTransfersPanel();
  await expect.element(panel).toHaveTextContent('1 need attention');
  await expect.element(button('Clear finished')).toBeEnabled();
});

/**
 * Feeds the upload list's store directly with the progress of one file of 4,096 bytes; no API call
 * takes part.
 */
const upload = (s3Key: string, transferredBytes: number) =>
  uploadRows.progress({
    s3Key,
    filePath: `/home/ana/${s3Key}`,
    transferredBytes,
    totalBytes: 4096,
    bucketName: 'photos',
    owner,
  });
/**
 * An upload that is given no error ends as a success.
 */
const endUpload = (s3Key: string, error?: string) =>
  uploadRows.end({
    s3Key,
    filePath: `/home/ana/${s3Key}`,
    success: !error,
    error,
    bucketName: 'photos',
    owner,
  });
const summary = () => transfersPanelStore.getState().summary;

/** The closed panel reads the list only when it hears news. */
const showForNews = () => {
  // Only the interval timers are faked, so no regular read can bring a change in. A count that
  // moves must then be due to the news that the test sends.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  return show();
};

test('uploads are counted when the upload list tells of them, also while the panel is closed', async () => {
  await show();
  const files = Array.from({ length: 8 }, (_, file) => `${file}.jpg`);
  for (const file of files) upload(file, 1024);
  await expect.poll(summary).toEqual({ active: 8, attention: 0, paused: 0, done: 0 });
  // The last of the eight fails, which leaves 7 finished and 1 that needs attention.
  for (const file of files) endUpload(file, file === '7.jpg' ? 'Access denied.' : undefined);
  await expect.poll(() => uploadRows.view.getState().counts.completed).toBe(7);
  await expect.poll(summary).toEqual({ active: 0, attention: 1, paused: 0, done: 7 });

  openTransfersPanel();
  await button('Finished 7').click();
  await expect.poll(rows).toHaveLength(7);
  await button('Needs attention 1').click();
  await expect.element(list).toHaveTextContent('Access denied.');
  // Clearing takes the failed upload along with the 7 finished ones, so the panel ends up empty
  // and not merely filtered.
  await button('Clear finished').click();
  await expect.element(panel).toHaveTextContent('No transfers yet.');
});

test('of many uploads it lists the newest, and leads to the others', async () => {
  await show();
  // Of 1,200 uploads 1,150 end and 50 go on. The panel lists 100, the 50 active and 50 finished
  // ones, which leaves 1,150 − 50 = 1,100 for the line above the list.
  for (let file = 0; file < 1200; file++) {
    upload(`${file}.jpg`, 1024);
    if (file < 1150) endUpload(`${file}.jpg`);
  }
  openTransfersPanel();
  await expect.element(panel).toHaveTextContent('More in the upload list: 1,100 finished');
  await expect.element(button('Finished 1,150')).toBeVisible();
  // Few of the 100 rows are mounted, so the size of the list is read from the attribute and not
  // from the number of elements.
  await expect.element(list.getByRole('listitem').first()).toHaveAttribute('aria-setsize', '100');
  await button('Active 50').click();
  // All 50 active uploads are among the listed rows, so under this filter there is nothing to
  // point to.
  await expect.element(panel).not.toHaveTextContent('More in the upload list');
  await button('All 1,200').click();
  await button('Open upload list').click();
  await expect.element(panel).not.toBeInTheDocument();
  expect(uploadListStore.getState().isOpen).toBe(true);
});

test('an upload that the journal knows too counts once, however many came after it', async () => {
  await show();
  // The failed upload is the oldest of 150 and so falls outside the 100 that are listed. Only the
  // line above the list can tell of it.
  for (let file = 0; file < 150; file++) {
    upload(`${file}.jpg`, 1024);
    endUpload(`${file}.jpg`, file === 0 ? 'Access denied.' : undefined);
  }
  openTransfersPanel();
  await button('Needs attention 1').click();
  await expect.element(panel).toHaveTextContent('More in the upload list: 1 failed');
  await expect.element(panel).toHaveTextContent('No other transfers match this filter.');

  // The journal now knows the same file. It gets a row of its own and leaves the line above, and
  // attention stays at 1 instead of going up to 2.
  queue([journalEntry({ key: '0.jpg', localPath: '/home/ana/0.jpg', status: 'failed', ...owner })]);
  await expect.poll(rows).toHaveLength(1);
  expect(summary()).toEqual({ active: 0, attention: 1, paused: 0, done: 149 });
  await expect.element(panel).not.toHaveTextContent('More in the upload list');
  // New progress for the same key means that the upload runs again. It outweighs the journal's
  // failed entry, which must not be counted beside it.
  upload('0.jpg', 1024);
  await expect.poll(summary).toEqual({ active: 1, attention: 0, paused: 0, done: 149 });
});

test('a download is counted when it begins and when it has ended', async () => {
  // Does nothing until the panel subscribes and its listener takes this place.
  let tell: (progress: DownloadProgress) => void = () => {};
  answerApi({
    onDownloadProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  await showForNews();
  const download = { bucketName: 'films', key: 'film.mov', downloadedBytes: 10, totalBytes: 10 };
  // The queue is changed before the news is told, so that the read set off by the news finds the
  // new state. The event names another bucket than the journal entry, as it only prompts the read.
  queue([journalEntry({ direction: 'download' })]);
  tell(download);
  await expect.poll(() => summary().active).toBe(1);
  queue([journalEntry({ direction: 'download', status: 'completed' })]);
  // The bytes stood at 10 of 10 in the first event already. It is hasEnded that marks the end, not
  // the amounts.
  tell({ ...download, hasEnded: true });
  await expect.poll(() => summary().done).toBe(1);
});

// Both kinds of job have their own event and list call but answer in the same shape, so one body
// serves for both.
test.each([
  ['a download of many objects', 'onMultiDownloadProgress', 'multiDownloadListJobs', downloadJob],
  ['the move of a folder', 'onPrefixMoveProgress', 'prefixMoveList', moveJob],
] as const)('%s is counted when it begins and when it has ended', async (_, event, listJobs, jobOf) => {
  let tell: (job: unknown) => void = () => {};
  answers([listJobs], { success: true, jobs: [] });
  answerApi({
    [event]: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
  });
  await showForNews();
  // The first round stands for the beginning and the second for the end, here a failure that moves
  // the job from active to attention.
  for (const [status, group] of [
    ['running', 'active'],
    ['failed', 'attention'],
  ] as const) {
    const job = jobOf({ status });
    answers([listJobs], { success: true, jobs: [job] });
    tell(job);
    await expect.poll(() => summary()[group]).toBe(1);
  }
});

test('a restore is counted as soon as it was asked for', async () => {
  await showForNews();
  queue([], [restoreRequest({ updatedAt: new Date().toISOString() })]);
  // This news is a window event and not an API listener, and it alone must bring the new restore
  // into the count.
  sendWindowEvent('mirelo:restores-requested');
  await expect.poll(() => summary().active).toBe(1);
});
