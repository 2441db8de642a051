import { formatCount } from '../../text/formatNumbers.ts';
import type { ToastRequest } from '../../ui/index.ts';

/** What the user is told after a run in which some objects failed; `title` is for one that has changed none. */
export function describeFailures(done: number, failed: number, title: string): ToastRequest {
  return {
    variant: 'error',
    title: done > 0 ? 'Partial success' : title,
    message: `${formatCount(done)} ok, ${formatCount(failed)} failed.`,
  };
}
