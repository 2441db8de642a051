import { onTestFinished, vi } from 'vitest';

/**
 * Lets time stand almost still in the running test, so that nothing leaves or is asked again by itself, however busy the
 * machine is. `vi.advanceTimersByTimeAsync` lets it pass.
 */
export function holdTime(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // Much is only put off to the next moment.
  const ticking = setInterval(() => vi.advanceTimersByTime(1), 5);
  onTestFinished(() => {
    clearInterval(ticking);
    // What is still put off would never happen once real time is back, and the next test may wait for it.
    vi.advanceTimersByTime(1);
    vi.useRealTimers();
  });
}
