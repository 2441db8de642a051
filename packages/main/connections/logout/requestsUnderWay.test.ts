/*
 * Puts a barrier, the background work and a request registry together, and checks which requests
 * count as work under way and who waits for them. Requests go through the registry into the
 * barrier, which `requestsUnderWay` reads to describe and suspend them. Handlers hang on promises
 * that the tests resolve, so the order of the recorded steps shows what waited for what.
 */
import { ask } from '@corvane/bridge/declare.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { BackgroundWork } from './backgroundWork.ts';
import { requestsUnderWay } from './requestsUnderWay.ts';
import { SessionOperationBarrier } from './sessionOperationBarrier.ts';

it('names the changes under way that nobody else does, and lets the program end after them', async () => {
  const barrier = new SessionOperationBarrier();
  const work = new BackgroundWork();
  const ipc = new RequestRegistry();
  // The owner is looked up at each request, so the one registered below still counts.
  barrier.install(ipc, (channel) => work.isAwaitedBy(channel));
  work.register(requestsUnderWay(barrier, (channel) => channel !== 'listBuckets'));
  work.register({ name: 'uploads', requests: { retryUpload: ask('retryUpload', 'changes') } });

  const steps: string[] = [];
  const answered = Promise.withResolvers<void>();
  const channels = [
    'putBucketTagging',
    'deleteFolder',
    'timeTravel:executeRestore',
    'bulkTagging:set',
    'listBuckets',
    'retryUpload',
  ];
  for (const channel of channels) ipc.handle(channel, () => answered.promise);
  const answer = (channel: string) => ipc.answer({ channel, page: {} as never, frame: null }, undefined);
  const answers = channels.map(answer);
  // The barrier starts admitted work in a microtask, and lists a request only from then on.
  await Promise.resolve();
  // The filter drops `listBuckets`, and `retryUpload` has an owner. `putBucketTagging` matches no
  // word before the catch-all.
  expect(work.describeWork().map(({ phrase }) => phrase)).toEqual([
    'changes on the server',
    'deletions',
    'restores',
    'changes to many objects',
  ]);

  const suspended = work.suspend().then(() => steps.push('the program ends'));
  // Suspending has closed the barrier for exit, so a new request is refused while the earlier ones
  // still run.
  await expect(answer('deleteFolder')).rejects.toThrow('Corvane is closing.');
  steps.push('the folder is deleted');
  answered.resolve();
  await Promise.all([...answers, suspended]);
  expect(steps).toEqual(['the folder is deleted', 'the program ends']);
  expect(work.describeWork()).toEqual([]);
});

it('lets a logout wait for the uploads of nobody who was signed in before', async () => {
  const barrier = new SessionOperationBarrier();
  const work = new BackgroundWork();
  const ipc = new RequestRegistry();
  barrier.install(ipc, (channel) => channel === 'retryUpload');
  work.register(requestsUnderWay(barrier, () => true));
  const [upload, deletion] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  ipc.handle('retryUpload', () => upload.promise);
  ipc.handle('deleteFolder', () => deletion.promise);
  for (const channel of ['retryUpload', 'deleteFolder']) {
    void ipc.answer({ channel, page: {} as never, frame: null }, undefined);
  }
  // Drops the owned `retryUpload` from what the barrier waits for; the deletion stays. The upload
  // never settles, so a drain that still counted it would hang.
  work.onIdentityChanged('bob');
  const steps: string[] = [];
  const drained = barrier.drain().then(() => steps.push('logged out'));
  // Gives the drain a full turn to settle too early, which would put its step first.
  await new Promise(setImmediate);
  steps.push('the folder is deleted');
  deletion.resolve();
  await drained;
  expect(steps).toEqual(['the folder is deleted', 'logged out']);
});
