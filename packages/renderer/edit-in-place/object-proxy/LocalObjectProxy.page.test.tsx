/*
 * Runs the section and its hook together in a browser, with the bridge and the review answered by
 * mocks. The tests follow a proxy from the form through the review to its address and its end,
 * whether the user, the clock or the bridge ends it. They also check where the keyboard goes, and
 * that no proxy outlives the preview, even when it is left halfway through a start.
 */
import type { RunningProxy, StartedProxy } from '@corvane/bridge/edit-in-place/objectProxy.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { LocalObjectProxy } from './LocalObjectProxy.tsx';
import { useLocalProxy } from './useLocalProxy.ts';

const minute = 60_000;
const url = 'http://127.0.0.1:4000/token/object';
/**
 * With 0 minutes the proxy has expired by the time it arrives.
 */
const startedFor = (minutes: number): StartedProxy => ({
  proxyId: 'a1',
  url,
  expiresAt: new Date(Date.now() + minutes * minute).toISOString(),
  allowCors: false,
  bindAddress: '127.0.0.1',
});
/**
 * The cast is enough, as the hook reads only the id and the failure.
 */
const running = { proxyId: 'a1' } as RunningProxy;

type Api = typeof api;
const start = vi.fn<Api['localObjectProxyStart']>();
const stop = vi.fn<Api['localObjectProxyStop']>();
const status = vi.fn<Api['localObjectProxyStatus']>();
const writeClipboardText = vi.fn<Api['writeClipboardText']>();

const section = page.getByRole('region', { name: 'Local object proxy' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const lifetime = page.getByLabelText('Local proxy lifetime in minutes');
const address = page.getByLabelText('Local proxy URL');

/**
 * Joins hook and section as a preview would. The blank in the default key shows that the review
 * names the key as it is, not encoded.
 */
function Preview({ objectKey = 'a b.mp4', isOpen = true }) {
  const proxy = useLocalProxy({ bucketName: 'films', key: objectKey }, isOpen);
  return <LocalObjectProxy proxy={proxy} isFocused />;
}
const show = () => render(inWindow(<Preview />));

// Resetting drops calls and answers of the test before. By default everything succeeds, and the
// status names the proxy as running, or the hook's next check would end it.
beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  // A function, so that the expiry is counted from each start and not from the setup.
  start.mockReset().mockImplementation(async () => ({ success: true, ...startedFor(15) }));
  stop.mockReset().mockResolvedValue({ success: true });
  status.mockReset().mockResolvedValue({ success: true, proxies: [running] });
  writeClipboardText.mockReset().mockResolvedValue();
  answerApi({
    localObjectProxyStart: start,
    localObjectProxyStop: stop,
    localObjectProxyStatus: status,
    writeClipboardText,
  });
});

test('starts a proxy after the review, copies its address, and stops it', async () => {
  await show();
  await expect.element(lifetime).toHaveFocus();
  // 0 and 61 lie just outside the range, 1.5 is not whole, and an empty field counts as 0.
  for (const wrong of ['0', '61', '1.5', '']) {
    await lifetime.fill(wrong);
    await expect.element(button('Start local proxy')).toBeDisabled();
  }
  await expectAccessible(section.element());
  await lifetime.fill('60');
  await page.getByLabelText('Allow CORS').click();
  // Brings the keyboard back from the checkbox to the field, where Enter submits the form.
  await lifetime.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(address).toHaveValue(url);
  expect(review.mock.calls).toMatchObject([
    [
      {
        operation: 's3-download',
        resource: 's3://films/a b.mp4',
        permissions: ['s3:GetObject'],
        details: [expect.stringContaining('for 60 minutes'), /./, expect.stringContaining('CORS is enabled')],
      },
    ],
  ]);
  const request = { bucket: 'films', key: 'a b.mp4', ttlMinutes: 60, allowCors: true, confirm: true };
  expect(start).toHaveBeenCalledExactlyOnceWith(request);
  await expectAccessible(section.element());

  // Nothing is clicked before this Enter: the keyboard must have moved to the copy button when the
  // address appeared.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Local proxy URL copied to clipboard.')).toBeVisible();
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(url);

  // A stop that fails keeps the proxy, so the address stays and the second try can work.
  stop.mockResolvedValueOnce({ success: false, error: '' });
  await button('Stop proxy').click();
  await expect.element(section).toHaveTextContent('Could not stop local proxy');
  await expect.element(address).toBeVisible();
  await button('Stop proxy').click();
  await expect.element(section).toHaveTextContent('The local proxy has stopped; its URL no longer works.');
  await expect.element(lifetime).toHaveFocus();
});

test('a declined review starts nothing, and a refusal says why', async () => {
  await show();
  // Declining is no error: the form gets the keyboard back, and no alert appears.
  review.mockResolvedValueOnce(false);
  await button('Start local proxy').click();
  await expect.element(lifetime).toHaveFocus();
  expect(start).not.toHaveBeenCalled();
  expect(page.getByRole('alert').elements()).toEqual([]);
  start.mockResolvedValueOnce({ success: false, error: 'Not logged in' });
  await button('Start local proxy').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not logged in');
});

test.each<[what: string, happens: () => unknown, text: string]>([
  [
    'has stopped because somebody else has signed in',
    () => status.mockResolvedValue({ success: true, proxies: [] }),
    'The local proxy has stopped (the AWS profile changed or it expired).',
  ],
  [
    'has expired, also when nobody says so',
    () => start.mockResolvedValue({ success: true, ...startedFor(0) }),
    'The local proxy expired and has stopped.',
  ],
  [
    'cannot read the object',
    () => status.mockResolvedValue({ success: true, proxies: [{ ...running, failure: 'It is archived.' }] }),
    'A program could not read the objectIt is archived.',
  ],
])('notices by itself when the proxy %s', async (_, happens, text) => {
  // Only intervals are faked, for the check every 5 seconds. The timer for the expiry is a real
  // setTimeout and fires by itself.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  happens();
  await show();
  await button('Start local proxy').click();
  const textLater = async () => {
    // Each poll moves the clock on by one check.
    await vi.advanceTimersByTimeAsync(5000);
    return section.element().textContent;
  };
  await expect.poll(textLater).toContain(text);
});

// Each way of leaving is tried at three moments: while the proxy runs, while it starts, and during
// the review.
test.each<[what: string, leave: (preview: Awaited<ReturnType<typeof show>>) => Promise<unknown>]>([
  ['closes', ({ rerender }) => rerender(inWindow(<Preview isOpen={false} />))],
  ['shows another object', ({ rerender }) => rerender(inWindow(<Preview objectKey="b.mp4" />))],
  ['is gone', ({ unmount }) => unmount()],
])('the address ends when the preview %s, also while the proxy starts or is reviewed', async (_, leave) => {
  const first = await show();
  await button('Start local proxy').click();
  await expect.element(address).toBeVisible();
  await leave(first);
  // The cleanup of the hook's effect stops the running proxy, without a press of the button.
  expect(stop).toHaveBeenCalledExactlyOnceWith({ proxyId: 'a1', confirm: true });
  await expect.element(address).not.toBeInTheDocument();
  await first.unmount();

  // An answer held back keeps the start under way for as long as the test needs.
  const reply = Promise.withResolvers<Awaited<ReturnType<Api['localObjectProxyStart']>>>();
  start.mockReturnValue(reply.promise);
  const second = await show();
  await button('Start local proxy').click();
  await expect.element(button('Starting…')).toBeDisabled();
  // The request must have reached the bridge before the preview is left, or the hook would give up
  // earlier and there would be nothing to stop.
  await expect.poll(() => start.mock.calls.length).toBe(2);
  await leave(second);
  // Still the one stop from before, since no id is known yet.
  expect(stop).toHaveBeenCalledOnce();
  reply.resolve({ success: true, ...startedFor(15) });
  // The late answer brings a proxy that nobody wants, and the hook stops it at once.
  await expect.poll(() => stop.mock.calls.length).toBe(2);
  await expect.element(address).not.toBeInTheDocument();
  await second.unmount();

  const approval = Promise.withResolvers<boolean>();
  review.mockReturnValue(approval.promise);
  const third = await show();
  await button('Start local proxy').click();
  await expect.poll(() => review.mock.calls.length).toBe(3);
  await leave(third);
  approval.resolve(true);
  // Lets the waiting promises run first, as a start that came too late would otherwise go
  // unnoticed.
  await new Promise((next) => setTimeout(next));
  // The two starts are those from before: an approval after leaving starts nothing.
  expect(start).toHaveBeenCalledTimes(2);
});
