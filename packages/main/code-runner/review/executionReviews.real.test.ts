import { EventEmitter, once } from 'node:events';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MessageBoxOptions, ShellWindow } from '@corvane/shell';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { inPage, type TestWindows, testWindows } from '../../../../test/support/testWindows.ts';
import type { DeveloperExecutionReviewRequest } from './executionReview.ts';
import { ExecutionReviews } from './executionReviews.ts';

const code = 'const a = "</pre><script>ran = 1</script>";\n// \u200b\u2028deleteAll()\n';
const request: DeveloperExecutionReviewRequest = {
  kind: 'code',
  summary: 'Execute <python> code?',
  region: 'us-east-1',
  profileName: ' Work ',
  context: {
    identity: { account: '123456789012', arn: 'arn:aws:iam::123456789012:user/ada' },
    credentialSummary: 'the active temporary AWS session',
  },
  authorizationReview: [{ label: 'Resources', value: ['s3://a', 's3://b'] }],
  source: code,
};

let shell: TestWindows;
let main: ShellWindow;
let reviews: ExecutionReviews;
/** The time as reviews see it. */
let now = 0;
const boxes: MessageBoxOptions[] = [];
const dialogs = {
  async showMessageBox(options: MessageBoxOptions) {
    boxes.push(options);
    return { response: 1 };
  },
};
beforeAll(async () => {
  shell = testWindows();
  main = await shell.open();
  reviews = new ExecutionReviews({
    windows: shell.windows,
    dialogs,
    getMainWindow: () => main,
    now: () => now,
  });
});
afterAll(() => shell[Symbol.asyncDispose]());

const confirm = (signal = new AbortController().signal) => reviews.confirmDeveloperExecution(request, signal);

/** Opens a review and waits until it can be answered. */
async function review(signal?: AbortSignal) {
  const opened = once(shell.windows, 'opened');
  const answer = confirm(signal);
  const [window] = (await opened) as [ShellWindow];
  const reveal = vi.spyOn(window, 'reveal');
  await once(window, 'loaded');
  const { send } = window.page.session!;
  await send('Emulation.setFocusEmulationEnabled', { enabled: true });
  // The time before an approval is counted from here.
  await reveal.mock.results[0]!.value;
  // As wide as the main window allows.
  await expect.poll(() => inPage(window, 'innerWidth')).toBe(760);
  now += 1000;
  return {
    window,
    answer,
    async press(key: string, { autoRepeat = false } = {}) {
      const windowsVirtualKeyCode = { Tab: 9, Enter: 13, Escape: 27 }[key]!;
      const event = {
        key,
        code: key,
        windowsVirtualKeyCode,
        autoRepeat,
        ...(key === 'Enter' && { text: '\r' }),
      };
      // The window may close before the browser has told that it has taken the key.
      await send('Input.dispatchKeyEvent', { type: 'keyDown', ...event }).catch(() => {});
      await send('Input.dispatchKeyEvent', { type: 'keyUp', ...event }).catch(() => {});
    },
  };
}

it('is approved by a click, but not by the second one of a double click', async () => {
  const { window, answer } = await review();
  const click = async () => {
    const left = once(window, 'leave');
    await inPage(window, `void document.querySelector('.danger').click()`).catch(() => {});
    await left;
  };
  now -= 301;
  await click();
  expect(await Promise.race([answer, nextTurn('open')])).toBe('open');
  now += 1;
  await click();
  expect(await answer).toBe(true);
});

it.each([
  [['Enter'], false],
  [['Tab', 'Enter'], true],
])('answers the keys %j with %s', async (keys, isApproved) => {
  const { answer, press } = await review();
  // It was held down before the window came.
  await press('Enter', { autoRepeat: true });
  for (const key of keys) await press(key);
  expect(await answer).toBe(isApproved);
});

it('is refused when it is closed, breaks or nobody waits for it, and when another one is open', async () => {
  const closed = await review();
  expect(await confirm()).toBe(false);
  await closed.window.close();
  expect(await closed.answer).toBe(false);

  const broken = await review();
  broken.window.page.session!.send('Page.crash').catch(() => {});
  expect(await broken.answer).toBe(false);

  const waiting = new AbortController();
  const forgotten = await review(waiting.signal);
  waiting.abort();
  expect([await forgotten.answer, await confirm(waiting.signal), boxes]).toEqual([false, false, []]);
  await expect.poll(() => forgotten.window.isDestroyed).toBe(true);
});

it('shows all of the source as text, with what nobody would see', async () => {
  const { window, answer, press } = await review();
  const shown = await inPage(
    window,
    `[...document.querySelectorAll('h1, dl, .warning, pre')].map((each) => each.innerText)`,
  );
  expect(shown).toEqual([
    'Execute <python> code?',
    expect.stringMatching(/^Profile:\s+Work\s+AWS account:\s+123456789012\s+Principal:\s+arn:aws:iam/),
    expect.stringMatching(/^Resources:\s+s3:\/\/a\s+s3:\/\/b$/),
    expect.stringMatching(/^Code length:\s+65 bytes\s+SHA-256:\s+[\da-f]{64}$/),
    expect.stringMatching(/^Warning: the source contains 2 hidden or text-direction control characters /),
    'const a = "</pre><script>ran = 1</script>";\n// U+200BU+2028deleteAll()',
  ]);
  expect(await inPage(window, `typeof ran`)).toBe('undefined');
  await press('Escape');
  expect(await answer).toBe(false);
});

it('is a message box with the same text where the window cannot be shown', async () => {
  const failing = Object.assign(new EventEmitter(), {
    colorScheme: 'light',
    open(): never {
      throw new Error('No browser');
    },
  });
  const { signal } = new AbortController();
  const options = { windows: failing as never, dialogs, getMainWindow: () => null };
  const long = { ...request, source: `${code}${'x\n'.repeat(5000)}` };
  expect(await new ExecutionReviews(options).confirmDeveloperExecution(long, signal)).toBe(true);
  expect(boxes).toMatchObject([
    {
      title: 'Review code execution',
      buttons: ['Cancel', 'Execute code'],
      defaultId: 0,
      cancelId: 0,
      signal,
    },
  ]);
  const { detail = '' } = boxes[0]!;
  expect(detail).toContain(
    'Region: us-east-1\nCredentials: the active temporary AWS session\n\nResources:\n- s3://a\n',
  );
  expect(detail).toContain(`// [U+200B][U+2028]deleteAll()\n${'x\n'.repeat(5000)}`);
});
