import type { Browser } from './browser.ts';
import type { GoneHelper } from './goneHelper.ts';

/** Tells each time the process that draws the windows was gone: the browser starts another and says nothing. */
export function watchGpuProcess(
  browser: Pick<Browser, 'send' | 'ended'>,
  onGone: (process: GoneHelper) => void,
  every = 10_000,
): void {
  let current: number | undefined;
  const look = async () => {
    // Whoever cannot be asked any more has ended.
    const seen = await browser.send('SystemInfo.getProcessInfo').catch(() => undefined);
    if (!seen) return;
    const found = seen.processInfo.find(({ type }) => type === 'GPU')?.id;
    if (current !== undefined && found !== current) onGone({ type: 'GPU' });
    current = found;
  };
  const timer = setInterval(look, every);
  timer.unref();
  void browser.ended.then(() => clearInterval(timer));
}
