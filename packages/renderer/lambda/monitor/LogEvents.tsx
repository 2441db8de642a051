import type { LambdaLogEvent } from '@corvane/bridge/lambda/maintenance.ts';
import { memo } from 'react';
import { formatExactTime, formatTimeOfDay } from '../../text/formatDateTime.ts';
import { Spinner } from '../../ui/index.ts';
import { type FollowedLog, identityOf } from './followedLog.ts';

interface Props {
  /** Nothing while it is read. */
  log: FollowedLog | undefined;
  isLive: boolean;
}

/** The events of a log, the newest at its end, where it stays while more come. */
export function LogEvents({ log, isLive }: Props) {
  if (!log?.events.length)
    return (
      <div role="status" className={`${frame} grid h-32 place-items-center px-4 text-center text-muted`}>
        {log ? (log.note ?? 'No log events in this range.') : <Spinner />}
      </div>
    );
  return (
    // New lines are no reason for the browser to scroll what the log stands in.
    <div className="[overflow-anchor:none]">
      <div
        role="log"
        aria-label="Log events"
        aria-live={isLive ? 'polite' : 'off'}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        tabIndex={0}
        // Reversed, the browser itself keeps it scrolled to its end.
        className={`${frame} flex max-h-80 flex-col-reverse overflow-auto`}
      >
        <div className="select-text px-3 py-2 font-mono text-code">
          {log.events.map((event) => (
            <LogEvent key={identityOf(event)} event={event} />
          ))}
        </div>
      </div>
    </div>
  );
}

const frame = 'rounded-md border border-line bg-surface';

const errorPattern = /ERROR|Task timed out|Exception|Traceback/;

const LogEvent = memo(function LogEvent({ event: { timestamp, message } }: { event: LambdaLogEvent }) {
  return (
    <div
      className={`wrap-anywhere whitespace-pre-wrap pl-4 -indent-4 [contain-intrinsic-size:auto_1.25rem] [content-visibility:auto] ${
        errorPattern.test(message) ? 'text-danger' : ''
      }`}
    >
      <time className="text-muted" title={formatExactTime(new Date(timestamp).toISOString())}>
        {formatTimeOfDay(timestamp)}
      </time>{' '}
      {message.trimEnd()}
    </div>
  );
});
