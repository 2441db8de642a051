/*
 * Tests the monitor of a function in a browser: following its log, scrolling, filtering, and the
 * figures of an alias. answerLog fakes a log from an array that it reads anew at each request, so
 * a test adds to the log by pushing to that array. The tests that follow a log fake the intervals
 * and move them on by 5 seconds to bring about the next reading.
 */
import type { LambdaLogEvent } from '@corvane/bridge/lambda/maintenance.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { LambdaMonitor } from './LambdaMonitor.tsx';

/**
 * The name, the alias "live" and the region are all taken from this ARN.
 */
const functionArn = 'arn:aws:lambda:eu-west-1:123456789012:function:resize:live';
const button = (name: string) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });

/** Answers as a log that these events are in. */
function answerLog(events: LambdaLogEvent[]) {
  // Both ends of the range count as inside, and a missing one leaves that side open. There is no
  // next token, so each answer is the last page.
  const ask = vi.fn<typeof api.lambdaBuilderGetFunctionLogs>(
    async ({ startTime = 0, endTime = Infinity }) => ({
      success: true,
      logGroupName: '/aws/lambda/resize',
      events: events.filter(({ timestamp }) => timestamp >= startTime && timestamp <= endTime),
    }),
  );
  answerApi({ lambdaBuilderGetFunctionLogs: ask });
  return ask;
}

test('follows the log while it is live, and goes on after a failure', async () => {
  // Just the intervals are faked: Date goes on, so new events get real times that lie in the range
  // asked for.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  // A minute old, so well within the 60 minutes that the monitor shows at first.
  const events = [{ id: '1', timestamp: Date.now() - 60_000, message: 'ERROR no such key\n' }];
  const ask = answerLog(events);
  await render(inWindow(<LambdaMonitor functionArn={functionArn} />));
  await expect.element(page.getByText('resize:live in eu-west-1')).toBeVisible();
  const log = page.getByRole('log');
  await expect.element(log).toHaveTextContent(/ERROR no such key$/);
  await expectAccessible();

  // Forgets the first reading, so that the one caused by going live can be counted by itself.
  ask.mockClear();
  await button('Live tail').click();
  await expect.element(button('● Live')).toHaveAttribute('aria-pressed', 'true');
  // Waits for that reading before the next event is added, so the event can come only with a later
  // one.
  await expect.poll(() => ask.mock.calls).toHaveLength(1);
  events.push({ id: '2', timestamp: Date.now(), message: 'resized' });
  await vi.advanceTimersByTimeAsync(5000);
  await expect.element(log).toHaveTextContent(/ERROR no such key.*resized$/);

  // Fails once; after that the mock answers from the events again. Meanwhile the lines already
  // read must stay beside the error.
  ask.mockResolvedValueOnce({ success: false, error: 'Rate exceeded', code: 'ThrottlingException' });
  await vi.advanceTimersByTimeAsync(5000);
  await expect.element(page.getByText('Rate exceeded')).toBeVisible();
  await expect.element(log).toHaveTextContent(/resized$/);
  // The next reading has to come without any action by the user, and to take the error away.
  events.push({ id: '3', timestamp: Date.now(), message: 'resized again' });
  await vi.advanceTimersByTimeAsync(5000);
  await expect.element(log).toHaveTextContent(/resized again$/);
  await expect.element(page.getByText('Rate exceeded')).not.toBeInTheDocument();
});

test('new lines leave a page where the user has scrolled it to', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const add = (place: number) => ({ id: `${place}`, timestamp: Date.now(), message: `line ${place}` });
  // A hundred lines are more than the log's own height holds, so it scrolls within the page that
  // scrolls around it.
  const events = Array.from({ length: 100 }, (_, place) => add(place));
  answerLog(events);
  await render(
    inWindow(
      <div data-testid="page" style={{ height: 300, overflowY: 'auto' }}>
        <LambdaMonitor functionArn={functionArn} />
        <div style={{ height: 1000 }} />
      </div>,
    ),
  );
  await button('Live tail').click();
  const log = page.getByRole('log');
  await expect.element(log).toHaveTextContent(/line 99$/);
  // The filler of 1000 pixels below the monitor gives this 300 pixel high box enough to scroll.
  const around = page.getByTestId('page').element();
  around.scrollTop = 300;
  for (const place of [100, 101]) {
    events.push(add(place));
    await vi.advanceTimersByTimeAsync(5000);
    await expect.element(log).toHaveTextContent(new RegExp(`line ${place}$`));
    // The browser scrolls before it draws.
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    // Without the overflow-anchor style in LogEvents, the browser could move this box to make up
    // for added lines.
    expect(around.scrollTop).toBe(300);
  }
});

test('filters once Enter is pressed, and says why a log is empty or could not be read', async () => {
  const ask = answerLog([]);
  await render(inWindow(<LambdaMonitor functionArn={functionArn} />));
  await expect.element(page.getByText('No log events in this range.')).toBeVisible();

  ask.mockClear();
  const note = 'No logs yet. The log group is created on the first invocation.';
  // An answer can succeed and still have no events; its note is then shown in place of the general
  // text.
  ask.mockResolvedValue({ success: true, logGroupName: '', events: [], note });
  const filter = page.getByRole('searchbox', { name: 'Log filter pattern' });
  await filter.fill('ERROR');
  // Typing alone must not send a request; Enter does.
  expect(ask).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(note)).toBeVisible();
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ filterPattern: 'ERROR', region: 'eu-west-1' }));

  ask.mockResolvedValue({
    success: false,
    error: 'Invalid filter pattern',
    code: 'InvalidParameterException',
  });
  // Another period leads to another reading, which now gets the failure.
  await button('24 hours').click();
  await expect.element(page.getByText('Invalid filter pattern')).toBeVisible();
});

test('shows the figures of the alias that is called', async () => {
  answerLog([]);
  // The time is the same for all points, as the line is spaced by their order and not by time.
  const point = (v: number) => ({ t: 0, v });
  const ask = vi.fn<typeof api.lambdaBuilderGetFunctionMetrics>(async () => ({
    success: true,
    rangeHours: 24,
    periodSeconds: 900,
    series: {
      invocations: [point(0), point(1200)],
      errors: [point(3)],
      throttles: [],
      durationAvg: [],
      durationP99: [],
      concurrency: [point(0), point(0)],
    },
    totals: {
      invocations: 1200,
      errors: 3,
      errorRate: 0.0025,
      throttles: 0,
      durationAvgMs: 999.6,
      durationP99Ms: 1250,
      maxConcurrency: 0,
    },
  }));
  answerApi({ lambdaBuilderGetFunctionMetrics: ask });
  await render(inWindow(<LambdaMonitor functionArn={functionArn} />));
  await tab('Metrics').click();
  // Covers the rounding: a rate of 0.0025, 999.6 ms that stay in milliseconds, and 1250 ms that
  // become seconds.
  for (const text of ['1,200', 'Errors (0.3%)', '1000 ms', '1.25 s'])
    await expect.element(page.getByText(text, { exact: true })).toBeVisible();
  // Works just for figures with points, as an empty series shows "No data" and has no drawing.
  const lineOf = (label: string) =>
    page
      .getByRole('img', { name: `${label} trend` })
      .element()
      .querySelector('path')!
      .getAttribute('d');
  // The box is 240 by 40 with a margin of 1 at top and bottom: 0 lies at 40 - 0 - 1 = 39, and the
  // highest value, 1200, at 40 - 38 - 1 = 1.
  expect(lineOf('Invocations')).toBe('M0.0 39.0L240.0 1.0h0');
  // With nothing but zeros the highest value counts as 1, so there is no division by 0 and the
  // line lies flat at the bottom.
  expect(lineOf('Peak concurrency')).toBe('M0.0 39.0L240.0 39.0h0');
  await expectAccessible();
  await button('7d').click();
  // The 7 days are asked for as 168 hours, with the qualifier from the end of the ARN.
  await expect.poll(() => ask.mock.lastCall).toMatchObject([{ rangeHours: 168, qualifier: 'live' }]);
});
