import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditEvent } from '@corvane/bridge/edit-in-place/requests.ts';
import { sampleEditSession } from '@corvane/bridge/edit-in-place/sampleEditSession.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { EditInPlaceEventHost, EditSessionsStrip } from '../index.ts';

type Api = typeof api;
const stop = vi.fn<Api['editInPlaceStop']>();
const resume = vi.fn<Api['editInPlaceResume']>();
const resolveConflict = vi.fn<Api['editInPlaceResolveConflict']>();

/** Tells the window what the main process would. */
let tell: (event: EditEvent) => void;

const conflict = { localEtag: 'mine', remoteEtag: 'theirs', detectedAt: '' };
const inConflict = sampleEditSession({ status: 'conflict', pendingChange: true, conflict });

const strip = page.getByRole('region', { name: 'Open edit sessions' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const stopButton = button('Stop editing notes.md');
const conflictDialog = page.getByRole('dialog', { name: 'Someone else changed this object' });
const question = page.getByRole('alertdialog', { name: 'Stop editing notes.md?' });
const toast = (title: string) => page.getByRole('status').filter({ hasText: title });
const alert = page.getByRole('alert');

async function show(...sessions: EditSession[]) {
  answerApi({
    editInPlaceList: async () => ({ success: true, sessions }),
    onEditInPlaceEvent(listener) {
      tell = listener;
      return () => {};
    },
    editInPlaceStop: stop,
    editInPlaceResume: resume,
    editInPlaceResolveConflict: resolveConflict,
  });
  await render(
    inWindow(
      <>
        <EditSessionsStrip />
        <EditInPlaceEventHost />
      </>,
    ),
  );
  if (sessions.length > 0) await expect.element(strip).toBeInTheDocument();
}

beforeEach(() => {
  stop.mockReset().mockResolvedValue({ success: true });
  resume.mockReset().mockResolvedValue({ success: true, session: sampleEditSession() });
  resolveConflict.mockReset().mockResolvedValue({ success: true, session: sampleEditSession() });
});

test('the strip follows each session, and says what became of its saves', async () => {
  await show();
  expect(strip.query()).toBeNull();
  const opening = sampleEditSession({ status: 'downloading', downloadedBytes: 1024 });
  tell({ type: 'downloading', session: opening });
  await expect.element(strip).toHaveTextContent('Editing in local apps · 1notes.mdDownloading 25%Stop');
  tell({ type: 'started', session: sampleEditSession() });
  await expect.element(toast('Editing notes.md')).toHaveTextContent('Saves upload back to S3.');
  tell({ type: 'started', session: sampleEditSession(), message: 'S3 has a newer version.' });
  await expect.element(page.getByText('S3 has a newer version.')).toBeVisible();
  tell({ type: 'uploaded', session: sampleEditSession({ uploadCount: 1 }), message: 'Its tags are gone.' });
  await expect
    .element(toast('Saved to S3'))
    .toHaveTextContent('Its tags are gone. notes.md → s3://photos/trip/notes.md');
  await expect.element(strip).toHaveTextContent('Saved ×1');

  const failed = sampleEditSession({ status: 'error', lastError: 'The disk is full.' });
  tell({ type: 'error', session: failed });
  await expect.element(alert).toHaveTextContent('Edit in place: notes.mdThe disk is full.');
  await expect.element(strip).toHaveTextContent('The disk is full.');
  await expectAccessible();
  // What the event has told needs no second notice.
  resume.mockResolvedValue({ success: false, code: 'WATCH_FAILED', error: 'The disk is full.' });
  await button('Retry notes.md').click();
  await expect.element(button('Retry notes.md')).toBeEnabled();
  expect(alert.elements()).toHaveLength(1);
  resume.mockResolvedValue({ success: false, code: 'NOT_SIGNED_IN', error: 'Sign in first.' });
  await button('Retry notes.md').click();
  await expect.element(alert.last()).toHaveTextContent("Couldn't resume editingSign in first.");
  tell({ type: 'stopped', session: failed, message: 'Its copy no longer exists.' });
  await expect.element(toast('Stopped editing notes.md')).toHaveTextContent('Its copy no longer exists.');
  expect(strip.query()).toBeNull();
});

test('who starts the program again is led, once, to saves that are not in the bucket', async () => {
  const waiting = sampleEditSession({ status: 'paused', pausedBy: 'restart', pendingChange: true });
  const ofOther = { ...waiting, id: 'other', pausedBy: 'identity' as const };
  await show(waiting, ofOther);
  const warning = toast('1 edit session is paused with unsaved changes');
  await expect.element(warning).toBeVisible();
  const opened = vi.fn();
  const end = subscribeWindowEvent('mirelo:open-transfers', opened);
  await button('Review').click();
  end();
  expect(opened).toHaveBeenCalledOnce();
  tell({ type: 'changed', session: { ...waiting, id: 'second' } });
  await expect.element(strip).toHaveTextContent('local apps · 3');
  expect(toast('2 edit sessions').query()).toBeNull();
  await button('Resume editing notes.md').first().click();
  expect(resume).toHaveBeenCalledExactlyOnceWith({ sessionId: 'one' });
});

test('who comes back to an account is led to what he has saved there meanwhile', async () => {
  credentialsStore.setState({ profileName: 'home' });
  await show(
    sampleEditSession({ status: 'paused', pausedBy: 'identity', pendingChange: true, profile: 'work' }),
  );
  const warning = toast('1 edit session is paused with unsaved changes');
  expect(warning.query()).toBeNull();
  credentialsStore.setState({ profileName: 'work' });
  await expect.element(warning).toBeVisible();
});

test('a stop asks about a save that is not in the bucket, and keeps it unless told otherwise', async () => {
  await show(sampleEditSession());
  stop.mockResolvedValueOnce({ success: false, code: 'PENDING_CHANGES', error: 'Not on S3 yet.' });
  await stopButton.click();
  await expect.element(question).toHaveTextContent("Your latest save hasn't been uploaded to S3 yet.");
  await expect.element(button('Cancel')).toHaveFocus();
  await expectAccessible(question.element());
  await userEvent.keyboard('{Escape}');
  await expect.element(stopButton).toHaveFocus();
  expect(stop.mock.calls).toEqual([[{ sessionId: 'one', mode: undefined }]]);

  tell({ type: 'uploading', session: sampleEditSession({ status: 'uploading' }) });
  await expect.element(strip).toHaveTextContent('Uploading');
  await stopButton.click();
  await expect.element(question).toHaveTextContent('Discarding cancels that upload');
  const reply = Promise.withResolvers<Awaited<ReturnType<Api['editInPlaceStop']>>>();
  stop.mockReturnValue(reply.promise);
  await button('Upload my changes first').click();
  // A large file takes minutes, and nobody has to wait in front of the question.
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(stopButton).toBeDisabled();
  expect(stop).toHaveBeenLastCalledWith({ sessionId: 'one', mode: 'upload-first' });

  tell({ type: 'conflict', session: inConflict });
  reply.resolve({ success: false, code: 'CONFLICT', error: 'The object changed on S3.' });
  await expect
    .element(alert)
    .toHaveTextContent("Couldn't stop editingThe object changed on S3. Your local copy was kept.");
  await expect.element(conflictDialog).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await stopButton.click();
  await button('Discard my changes').click();
  await expect.poll(() => stop.mock.lastCall).toEqual([{ sessionId: 'one', mode: 'discard' }]);
});

test('a conflict comes by itself, one after the other, and can wait', async () => {
  const other = { ...inConflict, id: 'other', fileName: 'budget.xlsx', key: 'budget.xlsx' };
  await show(sampleEditSession());
  tell({ type: 'conflict', session: inConflict });
  await expect.element(conflictDialog).toHaveTextContent('notes.md changed on S3 after you opened it.');
  await expect.element(conflictDialog).toHaveTextContent('You openedETag mineNow on S3ETag theirs');
  await expectAccessible(conflictDialog.element());
  // Whoever was typing chooses nothing by that.
  await userEvent.keyboard('{Enter} ');
  tell({ type: 'conflict', session: other });
  await expect.element(page.getByText('Editing in local apps · 2')).toBeInTheDocument();
  await expect.element(conflictDialog).toHaveTextContent('notes.md changed');
  expect(resolveConflict).not.toHaveBeenCalled();

  const reply = Promise.withResolvers<Awaited<ReturnType<Api['editInPlaceResolveConflict']>>>();
  resolveConflict.mockReturnValueOnce(reply.promise);
  await button('Keep theirs').click();
  await expect.element(button('Overwrite')).toBeDisabled();
  expect(resolveConflict).toHaveBeenCalledExactlyOnceWith({ sessionId: 'one', choice: 'keep-theirs' });
  reply.resolve({ success: false, code: 'READ_ONLY', error: 'This profile is read-only.' });
  await expect.element(alert).toHaveTextContent("Couldn't resolve the conflictThis profile is read-only.");
  tell({ type: 'resolved', session: sampleEditSession(), message: 'Replaced your local copy.' });
  await expect.element(toast('Editing notes.md')).toHaveTextContent('Replaced your local copy.');

  await expect.element(conflictDialog).toHaveTextContent('budget.xlsx changed');
  await userEvent.keyboard('{Escape}');
  await expect.element(conflictDialog).not.toBeInTheDocument();
  tell({ type: 'changed', session: { ...other, conflict: { ...conflict, remoteEtag: null } } });
  await button('Resolve budget.xlsx').click();
  await expect.element(conflictDialog).toHaveTextContent('budget.xlsx was deleted on S3');
  await expect.element(button('Keep theirs')).toBeDisabled();
  await button('Overwrite').click();
  expect(resolveConflict).toHaveBeenLastCalledWith({ sessionId: 'other', choice: 'overwrite' });
  // Its button has gone with the conflict, and the keyboard goes on from its row.
  tell({ type: 'uploading', session: sampleEditSession({ id: 'other', status: 'uploading' }) });
  await expect.element(conflictDialog).not.toBeInTheDocument();
  await expect.element(strip.getByRole('listitem').last()).toHaveFocus();
});
