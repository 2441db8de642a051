/*
 * Draws the bar that names the past moment, with the number of versions scanned, a badge if the
 * scan was cut short, and a spinner during a reading. It only shows what it is given.
 */
import type { HistoryScan } from '@corvane/bridge/history/timeTravel.ts';
import { History } from 'lucide-react';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Badge, Spinner } from '../../ui/index.ts';

interface Props {
  /** ISO text. */
  timestamp: string;
  /** What was read for the moment; missing until then. */
  scan: HistoryScan | undefined;
  /**
   * Independent of `scan`: on a refresh, the last count and the spinner can stand side by side.
   */
  isReading: boolean;
}

/** Says that what stands below it is past, and how far that was read. */
export function ShownMoment({ timestamp, scan, isReading }: Props) {
  // The status element is there even when empty, so that screen readers notice what appears in it.
  // This bar's `h-9` and the path's `h-10` add up to the `top-19` at which the headings in
  // `PastItems` stop.
  return (
    <div className="flex h-9 items-center gap-2 whitespace-nowrap rounded-t-[9px] bg-selected px-3">
      <History aria-hidden className="size-4 shrink-0 text-accent" />
      <span className="select-text">
        Snapshot at:{' '}
        <time dateTime={timestamp} title={timestamp} className="font-medium tabular-nums">
          {formatExactTime(timestamp)}
        </time>
      </span>
      <span role="status" className="flex min-w-0 items-center gap-2">
        {scan && <span className="truncate">· scanned {pluralizeCount(scan.totalScanned, 'version')}</span>}
        {scan?.truncated && <Badge variant="destructive">truncated — too many versions</Badge>}
        {isReading && (
          <>
            <Spinner />
            <span className="truncate">Reading the version history…</span>
          </>
        )}
      </span>
    </div>
  );
}
