/*
 * Checks how `BackgroundWork` deals with many owners at once: one that fails or hangs must not
 * keep the others from being reached, and the `release` and `resume` of one owner must not
 * overlap. The owners are plain objects with just the methods a test needs. Those that take time
 * record their steps in an array, so that the order of the entries shows what ran before what.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import type { SignedInUser } from './backgroundWork.ts';
import { BackgroundWork } from './backgroundWork.ts';

const user = (accessKeyId: string): SignedInUser => ({
  authMode: 'accessKey',
  credentials: { accessKeyId, secretAccessKey: 'secret', region: 'us-east-1' },
  email: null,
});
const always = () => true;

/** Watches folders for one user at a time, and takes a while to begin and to end. */
function folderWatcher() {
  // The tests read this same array while steps are still running, and each step adds one entry at
  // its start and one 5 ms later. An overlap would therefore show as a foreign entry between the
  // two.
  const steps: string[] = [];
  const step = async (name: string) => {
    steps.push(name);
    await wait(5);
    steps.push(`${name} done`);
  };
  return {
    name: 'folder watcher',
    steps,
    stop: () => step('stop'),
    release: () => step('release'),
    resume: ({ credentials }: SignedInUser) => step(credentials.accessKeyId),
  };
}

// Keeps the silenced console of one test from hiding what another one logs.
afterEach(() => vi.restoreAllMocks());

it('names all half uploads, or fails: who throws others away must not take one for nobody’s', async () => {
  const work = new BackgroundWork();
  const half = (key: string) => ({ bucket: 'photos', key, uploadId: key });
  work.register({ name: 'uploads', listHalfUploads: async () => [half('a'), half('b')] });
  work.register({ name: 'moves', listHalfUploads: () => [half('c')] });
  work.register({ name: 'other' });
  expect(await work.listHalfUploads()).toEqual([
    { ...half('a'), by: 'uploads' },
    { ...half('b'), by: 'uploads' },
    { ...half('c'), by: 'moves' },
  ]);
  // Unlike `listOwned`, which logs a damaged owner and goes on, this list fails as a whole.
  work.register({ name: 'damaged', listHalfUploads: () => Promise.reject(new Error('Damaged')) });
  await expect(work.listHalfUploads()).rejects.toThrow('Damaged');
});

it('stops everything, and tells of all that does not stop', async () => {
  const work = new BackgroundWork();
  const stopped: string[] = [];
  const register = (name: string, answer?: unknown) =>
    work.register({
      name,
      stop() {
        stopped.push(name);
        return answer;
      },
    });
  // Already rejected here, but `work.stop()` takes it up before the event loop turns, so it does
  // not count as unhandled.
  register('folder moves', Promise.reject(new Error('A move goes on')));
  register('mounts', { success: false, error: 'The folder is in use' });
  register('uploads', { success: true });
  // Only `success: false` means failure. A bare number has no such field and passes.
  register('downloads', 3);
  // The messages keep the order of registration, and the anchors make sure that the other two
  // owners add none.
  await expect(work.stop()).rejects.toThrow(/^A move goes on; The folder is in use$/);
  await work.stop(['uploads']);
  // The last entry comes from the second call, which names only the uploads.
  expect(stopped).toEqual(['folder moves', 'mounts', 'uploads', 'downloads', 'uploads']);
});

it('ends all work side by side with the program, and waits for none longer than it may take', async () => {
  const logged = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const work = new BackgroundWork();
  const saved = Promise.withResolvers<void>();
  // Never settles, so only its own limit of 5 ms ends the wait.
  work.register({ name: 'drive', longestSuspend: 5, suspend: () => new Promise(() => {}) });
  work.register({ name: 'edits', suspend: () => saved.promise });
  // Registered after the edits that wait for it: suspended one by one, the edits would wait out
  // the default 20 seconds and be logged too.
  work.register({ name: 'uploads', suspend: () => saved.resolve() });
  await work.suspend();
  expect(logged.mock.calls).toEqual([['[App] drive did not stop before the end', expect.anything()]]);
});

it('reports work that still runs', () => {
  const work = new BackgroundWork();
  const downloads = new Set(['film']);
  // An owner without `isActive` counts as stopped.
  work.register({ name: 'nativeDrives' });
  work.register({ name: 'downloads', isActive: () => downloads.size > 0 });
  expect(() => work.verifyStopped()).toThrow(
    'Some background work is still stopping. Please retry logout once it has finished.',
  );
  downloads.clear();
  work.verifyStopped();
});

it('hands work over from one user to the next without overlap, while uploads take their time', async () => {
  const work = new BackgroundWork();
  const watcher = folderWatcher();
  // Stays open until the watcher has reached Bob, which shows that a slow owner delays only its
  // own next turn.
  const upload = Promise.withResolvers<void>();
  work.register(watcher);
  work.register({ name: 'uploads', resume: () => upload.promise });
  // Neither call is awaited before the other, so only the queue for each owner keeps Ada's steps
  // ahead of Bob's.
  const resumed = [work.resume(user('Ada'), always), work.resume(user('Bob'), always)];
  await expect.poll(() => watcher.steps.at(-1)).toBe('Bob done');
  expect(watcher.steps).toEqual(
    ['release', 'Ada', 'release', 'Bob'].flatMap((step) => [step, `${step} done`]),
  );
  upload.resolve();
  await Promise.all(resumed);
});

it('takes nothing up for a user who has gone meanwhile, and lets go only after what was taken up', async () => {
  const work = new BackgroundWork();
  const watcher = folderWatcher();
  work.register(watcher);
  let signedIn = true;
  const resumed = work.resume(user('Ada'), () => signedIn);
  await expect.poll(() => watcher.steps).toContain('release');
  // `resume` asks once before `release` and again after it. The first answer was yes, and this
  // makes the second one no, so Ada is never begun.
  signedIn = false;
  await resumed;
  expect(watcher.steps).toEqual(['release', 'release done']);

  // Emptied in place, as the watcher goes on writing to this array.
  watcher.steps.length = 0;
  await Promise.all([work.resume(user('Bob'), always), work.stop()]);
  // `stop` itself does not wait for its turn and mixes with Bob's first `release`, hence only the
  // last four entries are compared. The `release` that follows it has to queue behind Bob.
  expect(watcher.steps.slice(-4)).toEqual(['Bob', 'Bob done', 'release', 'release done']);
});

it('reaches every owner, also when another one fails', async () => {
  const work = new BackgroundWork();
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const fault = new Error('no disk');
  const heard: unknown[] = [];
  const notResumed = 'resumeAllPendingUploads failed';
  work.register({ name: 'uploads', resume: () => Promise.reject(fault), notResumed });
  work.register({ name: 'crossProfile', resume: ({ authMode }) => heard.push(authMode) });
  work.register({ name: 'editInPlace', onIdentityChanged: () => Promise.reject(fault) });
  work.register({ name: 'nativeDrives', onIdentityChanged: (identity) => heard.push(identity) });
  work.onIdentityChanged('fingerprint');
  await work.resume(user('Ada'), always);
  // The identity comes first because `onIdentityChanged` calls the owners at once, before `resume`
  // is even asked.
  expect(heard).toEqual(['fingerprint', 'accessKey']);
  expect(logged.mock.calls).toEqual([
    ['[editInPlace] identity change handling failed', fault.stack],
    ['[loginWithCredentials] resumeAllPendingUploads failed', fault.stack],
  ]);
});
