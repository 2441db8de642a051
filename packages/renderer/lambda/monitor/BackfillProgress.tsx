/*
 * Draws the progress bar, a status sentence and the list of failures for one backfill. It keeps no
 * state: everything follows from the progress passed in, with the earlier count standing in for
 * the total until objects have been listed.
 */
import type { BackfillProgress as Told } from '@corvane/bridge/lambda/backfill.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Progress } from '../../ui/index.ts';

interface Props {
  progress: Told;
  /** How many objects there were, as long as the backfill has not listed them. */
  count: number | undefined;
}

/** How far a backfill is, or how it ended. */
export function BackfillProgress({ progress, count = 0 }: Props) {
  const { phase, invoked, failed, errors = [] } = progress;
  // The || also passes over a listed value of 0. With nothing listed and a count of 250, 40 sent
  // and 10 failed fill the bar to 20 percent. If both are 0, the bar stays at 0 instead of
  // dividing by zero.
  const total = progress.listed || count;
  return (
    <div className="grid gap-2">
      <Progress
        aria-label="Processed objects"
        value={total ? ((invoked + failed) / total) * 100 : 0}
        variant={phase === 'error' ? 'danger' : 'default'}
      />
      <p role="status" className={`tabular-nums ${phase === 'error' ? 'text-danger' : ''}`}>
        {describe(progress, total)}
      </p>
      {errors.length > 0 && (
        <ul
          aria-label="Failures"
          className="wrap-anywhere max-h-40 select-text overflow-auto rounded-md border border-line bg-surface px-3 py-2 text-xs"
        >
          {errors.map((error) => (
            <li key={error}>{error}</li>
          ))}
        </ul>
      )}
    </div>
  );
}

/**
 * Failures are mentioned only when there are some.
 */
function describe({ phase, listed = 0, invoked, failed, error }: Told, total: number): string {
  const sent = formatCount(invoked);
  switch (phase) {
    case 'listing':
      return `Listing objects… ${formatCount(listed)}`;
    case 'invoking':
      return `Sent ${sent} of ${formatCount(total)}${failed ? ` · ${formatCount(failed)} failed` : ''}`;
    case 'done':
      return `Done: ${sent} sent${failed ? `, ${formatCount(failed)} failed` : ''}. Check Logs for results.`;
    case 'cancelled':
      return `Stopped after ${sent} invocation(s).`;
    case 'error':
      // Objects sent before the error are reported too, since those invocations have already gone
      // out.
      return invoked ? `${error} ${sent} object(s) were sent before.` : `${error}`;
  }
}
