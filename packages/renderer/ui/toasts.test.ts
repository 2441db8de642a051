/*
 * Drives the store of `createToasts` with fake timers, to the millisecond: when toasts start to
 * leave, when they are gone, which repeats are swallowed and how many stand at once. Each test
 * makes its own store through `start`, so no toasts pass from one to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createToasts, type ToastRequest } from './toasts.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const copied: ToastRequest = { title: 'Copied', message: 'reports/2026.csv' };

/** The titles of the shown toasts; those that leave stand in brackets. */
function start() {
  const { list, push, dismiss } = createToasts();
  const shown = () => list.getState().map(({ title, leaving }) => (leaving ? `(${title})` : title));
  const dismissFirst = () => dismiss(list.getState()[0]!.id);
  return { push, shown, dismissFirst };
}

test('a toast leaves by itself after its duration and is gone 180 ms later', () => {
  const { push, shown } = start();
  push(copied);
  push({ title: 'Brief', duration: 0 });
  // The steps add up to 0, 179, 180, 3999, 4000, 4179 and 4180 ms. "Brief" leaves at 0 and is gone
  // at 180; "Copied" leaves at 4000 and is gone at 4180.
  const timeline = [0, 179, 1, 3819, 1, 179, 1].map((ms) => {
    vi.advanceTimersByTime(ms);
    return shown().join(' ');
  });
  expect(timeline).toEqual([
    'Copied (Brief)',
    'Copied (Brief)',
    'Copied',
    'Copied',
    '(Copied)',
    '(Copied)',
    '',
  ]);
});

// A repeat has the same title, variant and message and comes less than 2000 ms later. "info"
// equals the default variant, while a lacking message counts as another one.
test.each([
  { repeat: copied, after: 1999, shown: 1 },
  { repeat: { ...copied, variant: 'info' as const }, after: 0, shown: 1 },
  { repeat: copied, after: 2000, shown: 2 },
  { repeat: { ...copied, variant: 'error' as const }, after: 0, shown: 2 },
  { repeat: { title: 'Copied' }, after: 0, shown: 2 },
])('after $after ms, $repeat makes $shown toasts', ({ repeat, after, shown }) => {
  const toasts = start();
  toasts.push(copied);
  vi.advanceTimersByTime(after);
  toasts.push(repeat);
  expect(toasts.shown()).toHaveLength(shown);
});

// The second toast comes at 180 ms. At 4080 the first one's timer has fired, at 4000, but its id
// matches nothing; the second would leave at 4180.
test('a closed toast may come again at once, and its old timer does nothing', () => {
  const { push, shown, dismissFirst } = start();
  push(copied);
  dismissFirst();
  vi.advanceTimersByTime(180);
  expect(shown()).toEqual([]);
  push(copied);
  vi.advanceTimersByTime(3900);
  expect(shown()).toEqual(['Copied']);
});

test('a fifth toast pushes out the first', () => {
  const { push, shown } = start();
  for (const title of ['1', '2', '3', '4', '5']) push({ title });
  expect(shown()).toEqual(['2', '3', '4', '5']);
  vi.advanceTimersByTime(4180);
  expect(shown()).toEqual([]);
});
