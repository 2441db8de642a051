/*
 * Runs the logout through a real barrier and request registry, with clean-up steps that only write
 * down their names. The recorded steps show the order of the stages, while requests sent meanwhile
 * show when the barrier refuses and when it admits again. Tests replace single dependencies to
 * make a stage fail or hang.
 */
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { createSessionLogout, type LogoutDependencies } from './sessionLogout.ts';
import { SessionOperationBarrier } from './sessionOperationBarrier.ts';

/** A logout over real requests, which writes down the order of its steps. */
function setUp(changes: Partial<LogoutDependencies> = {}) {
  const barrier = new SessionOperationBarrier();
  const ipc = new RequestRegistry();
  barrier.install(ipc);
  const steps: string[] = [];
  const step = (name: string) => () => void steps.push(name);
  const logout = createSessionLogout({
    barrier,
    stopWork: async () => step('stop')(),
    verifyStopped: step('verify'),
    clearAwsSession: step('clear session'),
    clearAccount: step('clear account'),
    publish: step('publish'),
    ...changes,
  });
  // The barrier lets this channel past admission; otherwise the drain would wait for the logout
  // that is running it.
  ipc.handle('session:logout', logout);
  const ask = (channel: string) => ipc.answer({ channel, page: {} as never, frame: null }, undefined);
  return { barrier, ipc, steps, ask };
}

/** Lets everything that is ready to run do so. */
const settle = () => new Promise((resolve) => setImmediate(resolve));

it('waits for admitted requests, refuses new ones and runs once for several calls', async () => {
  const { ipc, steps, ask } = setUp();
  const signIn = Promise.withResolvers<string>();
  ipc.handle('loginWithCredentials', () => signIn.promise);
  ipc.handle('refreshBuckets', () => 'buckets');
  const admitted = ask('loginWithCredentials');
  const logouts = [ask('session:logout'), ask('session:logout')];
  // The barrier closes as soon as the first logout is called, before any of its stages starts.
  await expect(ask('refreshBuckets')).rejects.toThrow('Logout is in progress. Please wait.');
  await settle();
  // The first stop is done, and the drain now waits for the sign-in that was admitted before.
  expect(steps).toEqual(['stop']);
  signIn.resolve('signed in');
  expect(await admitted).toBe('signed in');
  const done = { success: true, signedOut: true, mode: 'account' };
  expect(await Promise.all(logouts)).toEqual([done, done]);
  // Two calls shared one run: the two stops are those before and after the drain.
  expect(steps).toEqual(['stop', 'stop', 'verify', 'clear session', 'clear account', 'publish']);
  // Admission reopens only after the result has settled, so it needs another turn.
  await settle();
  expect(await ask('refreshBuckets')).toBe('buckets');
});

it('keeps the session when something does not stop', async () => {
  // A failure before the clean-up ends the run there, so nothing is cleared and the user stays
  // signed in.
  const { steps, ask } = setUp({ stopWork: () => Promise.reject(new Error('A virtual drive did not stop')) });
  expect(await ask('session:logout')).toEqual({
    success: false,
    signedOut: false,
    mode: 'account',
    error: 'A virtual drive did not stop',
  });
  expect(steps).toEqual([]);
});

it('answers in time, and admits nothing until the late stage has ended', async () => {
  const slow = Promise.withResolvers<void>();
  const { ipc, ask } = setUp({ stopWork: () => slow.promise, timeoutMs: 5 });
  ipc.handle('refreshBuckets', () => 'buckets');
  expect(await ask('session:logout')).toMatchObject({
    signedOut: false,
    error: 'Logout did not finish in time. Check the current state and retry.',
  });
  await settle();
  // The answer came after 5 ms, but the barrier stays closed as long as the timed-out stage is
  // pending.
  await expect(ask('refreshBuckets')).rejects.toThrow('Logout is in progress. Please wait.');
  slow.resolve();
  await settle();
  expect(await ask('refreshBuckets')).toBe('buckets');
});

it('tries every clean-up step and tells of all that failed', async () => {
  const fail = (message: string) => () => {
    throw new Error(message);
  };
  // The first and last of the three clean-up steps throw. The account is still cleared between
  // them, so the result says signed out but not successful, with both messages joined.
  const { steps, ask } = setUp({ clearAwsSession: fail('keys'), publish: fail('window') });
  expect(await ask('session:logout')).toEqual({
    success: false,
    signedOut: true,
    mode: 'account',
    error: 'keys; window',
  });
  expect(steps.slice(-1)).toEqual(['clear account']);
});
