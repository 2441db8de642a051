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
  const steps: string[] = [];
  const step = async (name: string) => {
    steps.push(name);
    await wait(5);
    steps.push(`${name} done`);
  };
  return {
    steps,
    stop: () => step('stop'),
    release: () => step('release'),
    resume: ({ credentials }: SignedInUser) => step(credentials.accessKeyId),
  };
}

afterEach(() => vi.restoreAllMocks());

it('stops everything in order, whatever the order of registration, and tells of all that does not stop', async () => {
  const work = new BackgroundWork();
  const stopped: string[] = [];
  const stop = (name: string, answer?: unknown) => () => {
    stopped.push(name);
    return answer;
  };
  work.register('folderMoves', { stop: stop('folder moves', Promise.reject(new Error('A move goes on'))) });
  work.register('protocolMounts', {
    stop: stop('mounts', { success: false, error: 'The folder is in use' }),
  });
  work.register('mountedDrives', { stop: stop('drives', Promise.resolve({ success: false })) });
  work.register('uploads', { stop: stop('uploads', { success: true }) });
  work.register('downloads', { stop: stop('downloads', 3) });
  await expect(work.stop()).rejects.toThrow(
    /^A virtual drive did not stop; The folder is in use; A move goes on$/,
  );
  expect(stopped).toEqual(['downloads', 'uploads', 'drives', 'mounts', 'folder moves']);
});

it('reports work that still runs', () => {
  const work = new BackgroundWork();
  const downloads = new Set(['film']);
  work.register('nativeDrives', {});
  work.register('downloads', { isActive: () => downloads.size > 0 });
  expect(() => work.verifyStopped()).toThrow(
    'Some background work is still stopping. Please retry logout once it has finished.',
  );
  downloads.clear();
  work.verifyStopped();
});

it('hands work over from one user to the next without overlap, while uploads take their time', async () => {
  const work = new BackgroundWork();
  const watcher = folderWatcher();
  const upload = Promise.withResolvers<void>();
  work.register('folderSync', watcher);
  work.register('uploads', { resume: () => upload.promise });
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
  work.register('folderSync', watcher);
  let signedIn = true;
  const resumed = work.resume(user('Ada'), () => signedIn);
  await expect.poll(() => watcher.steps).toContain('release');
  signedIn = false;
  await resumed;
  expect(watcher.steps).toEqual(['release', 'release done']);

  watcher.steps.length = 0;
  await Promise.all([work.resume(user('Bob'), always), work.stop()]);
  expect(watcher.steps.slice(-4)).toEqual(['Bob', 'Bob done', 'release', 'release done']);
});

it('reaches every owner, also when another one fails', async () => {
  const work = new BackgroundWork();
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const fault = new Error('no disk');
  const heard: unknown[] = [];
  work.register('uploads', { resume: () => Promise.reject(fault) });
  work.register('crossProfile', { resume: ({ authMode }) => heard.push(authMode) });
  work.register('editInPlace', { onIdentityChanged: () => Promise.reject(fault) });
  work.register('nativeDrives', { onIdentityChanged: (identity) => heard.push(identity) });
  work.onIdentityChanged('fingerprint');
  await work.resume(user('Ada'), always);
  expect(heard).toEqual(['fingerprint', 'accessKey']);
  expect(logged.mock.calls).toEqual([
    ['[editInPlace] identity change handling failed', fault.stack],
    ['[loginWithCredentials] resumeAllPendingUploads failed', fault.stack],
  ]);
});
