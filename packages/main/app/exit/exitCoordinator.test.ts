import { EventEmitter } from 'node:events';
import type { LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import type { ShellWindow } from '@corvane/shell';
import { preventableEvent } from '@corvane/shell/events.ts';
import { expect, it, vi } from 'vitest';
import { BackgroundWork, type RunningWork } from '../../connections/index.ts';
import { ExitCoordinator, type ExitCoordinatorOptions } from './exitCoordinator.ts';

/** A program with an upload that runs, and a user who answers with these buttons. */
function program(...answers: (number | Error)[]) {
  const steps: string[] = [];
  const app = Object.assign(new EventEmitter(), {
    // Like the real app, it ends only if no listener holds the event back. The coordinator holds
    // the first attempt, stops the work and then calls this again.
    async quit({ bySignal = false } = {}) {
      const event = Object.assign(preventableEvent(), { bySignal });
      app.emit('before-quit', event);
      if (!event.defaultPrevented) steps.push('ended');
    },
  });
  let upload: RunningWork | undefined = { phrase: 'file uploads', rank: 1 };
  const work = new BackgroundWork();
  work.register({
    name: 'uploads',
    describeWork: () => upload,
    suspend() {
      steps.push('upload stopped');
      upload = undefined;
    },
  });
  // This work cannot be suspended, which must not keep the program from ending.
  work.register({ name: 'downloads', suspend: () => Promise.reject(new Error('offline')) });
  // Destroying skips `onClose`, so the coordinator is not asked again about a window it has
  // already agreed to close.
  const window = { isVisible: true, destroy: async () => leave() } as ShellWindow;
  let current: ShellWindow | null = window;
  const mainWindow: ExitCoordinatorOptions['mainWindow'] = {
    get: () => current,
    onClose: undefined,
    showMainWindow() {
      current = window;
      steps.push('window shown');
    },
  };
  const leave = () => {
    current = null;
    app.emit('all-windows-closed');
  };
  const tray = {
    isShown: false,
    onGone: undefined as (() => void) | undefined,
    notifyHiddenToTray: () => steps.push('hidden'),
  };
  const dialogs = {
    async showMessageBox({ detail }: { detail?: string }) {
      // Keeps only the text up to the first full stop, enough to tell which question was asked.
      steps.push(detail!.split('.')[0]!);
      // Answers are used up in order. An `Error`, or a missing answer, is thrown and so counts as
      // a question that could not be asked.
      const response = answers.shift();
      if (typeof response !== 'number') throw response;
      return { response };
    },
  };
  const works: LeftWork[] = [];
  const leftWorks = { known: works, look: async () => works };
  const returnTo = ({ profileName }: LeftWork) => steps.push(`to ${profileName}`);
  new ExitCoordinator({ app, dialogs, work, leftWorks, returnTo, mainWindow, tray } as never).install();
  // Closes the window as a user would: the coordinator may hold it, and otherwise the window goes
  // and the app hears that none is left.
  const close = () => {
    const event = preventableEvent();
    mainWindow.onClose?.(event);
    if (!event.defaultPrevented) leave();
    return event.defaultPrevented ? 'held' : 'closed';
  };
  return { app, steps, close, work, works, tray, finish: () => (upload = undefined) };
}

const asked = 'There are active file uploads';

it('asks once whether to close, and ends when everything has stopped, though something cannot', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The user first cancels, then closes anyway.
  const { steps, close } = program(0, 1);
  expect(close()).toBe('held');
  // The first question is still open, so this attempt is held without a second one.
  expect(close()).toBe('held');
  await expect.poll(() => steps).toEqual([asked]);
  // Lets the coordinator take in the answer and return to `running`. A close before that would be
  // held without a new question.
  await new Promise(setImmediate);
  expect(close()).toBe('held');
  await expect.poll(() => steps).toEqual([asked, asked, 'upload stopped', 'ended']);
  expect(close()).toBe('closed');
});

it('asks nobody when nothing runs, on a signal, and when the question itself fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const idle = program();
  idle.finish();
  expect(idle.close()).toBe('closed');
  const signalled = program();
  // A signal leads straight to stopping, though an upload runs.
  await signalled.app.quit({ bySignal: true });
  const mute = program(new Error('no browser'));
  await mute.app.quit();
  await expect.poll(() => mute.steps).toEqual([asked, 'upload stopped', 'ended']);
  expect(signalled.steps).toEqual(['upload stopped', 'ended']);
});

it('asks nobody about what ends by itself in a moment', async () => {
  const { work, finish, close, steps } = program();
  finish();
  // Work with an `ended` promise is waited for before anyone is asked. It is gone when the promise
  // resolves, so no question follows.
  const deletion = Promise.withResolvers<void>();
  let isDeleting = true;
  work.register({
    name: 'deletions',
    describeWork: () => (isDeleting ? { phrase: 'deletions', rank: 10, ended: deletion.promise } : undefined),
  });
  expect(close()).toBe('held');
  isDeleting = false;
  deletion.resolve();
  // The upload had finished already; this step appears because suspending reaches registered work
  // whether or not it is busy.
  await expect.poll(() => steps).toEqual(['upload stopped', 'ended']);
});

it('closes only the window while the icon is there, and asks about what that alone holds', async () => {
  const { app, work, tray, close, steps } = program(0, 1, 0);
  tray.isShown = true;
  // The upload does not depend on the window, and the icon keeps the program alive, so the window
  // may go without a question.
  expect(close()).toBe('closed');
  await app.quit();
  await expect.poll(() => steps).toEqual(['hidden', asked]);
  // Once the cancelled question is dealt with, the coordinator is `running` again, the only state
  // in which the icon's loss brings the window back.
  await new Promise(setImmediate);
  work.register({
    name: 'edits',
    describeWork: () => ({ phrase: 'edits of texts', rank: 0, isInWindow: true }),
  });
  tray.isShown = false;
  tray.onGone?.();
  // Taking the steps out also empties the list for the second half.
  expect(steps.splice(0)).toEqual(['hidden', asked, 'window shown']);

  tray.isShown = true;
  expect(close()).toBe('held');
  // Only the edits are named, though the upload still runs, because hiding the window would not
  // break the upload off.
  await expect.poll(() => steps).toEqual(['There are active edits of texts', 'hidden']);
  tray.isShown = false;
  tray.onGone?.();
  expect(steps.at(-1)).toBe('window shown');
});

it('asks about uploads that wait in another account, and leads there; not about a folder that is synced there', async () => {
  // Button 2 is the first one behind Cancel and Close Anyway, so it stands for the first account
  // in the list.
  const { close, finish, works, steps } = program(2);
  finish();
  works.push({ profileName: 'work', endpoint: 'aws', counts: { uploads: 3 } });
  expect(close()).toBe('held');
  await expect.poll(() => steps).toEqual(['3 uploads of “work” wait until you are back there', 'to work']);
  works.splice(0, 1, { profileName: 'work', endpoint: 'aws', counts: { syncedFolders: 3 } });
  // Synced folders do not count as unfinished, so the window closes at once.
  expect(close()).toBe('closed');
});
