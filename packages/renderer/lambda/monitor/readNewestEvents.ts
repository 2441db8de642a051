import type { InputOf } from '@corvane/bridge/declare.ts';
import type { LambdaLogEvent, LambdaLogs, maintenanceRequests } from '@corvane/bridge/lambda/maintenance.ts';

type LogsAsked = InputOf<typeof maintenanceRequests.lambdaBuilderGetFunctionLogs>;

/** Reads a page of the events between two moments, both included, the oldest first. */
export type ReadLogPage = (
  asked: Pick<LogsAsked, 'startTime' | 'endTime' | 'nextToken' | 'limit'>,
) => Promise<Pick<LambdaLogs, 'events' | 'nextToken' | 'note'>>;

/** In milliseconds. Even within the shortest stretch, all pages are read. */
const firstStretch = 120_000;
const shortestStretch = 1000;

/**
 * Reads the newest events since a moment, in the order of their times. A log can only be read forwards, so it is asked for
 * one stretch of time before the other, from now on backwards.
 */
export async function readNewestEvents(
  readPage: ReadLogPage,
  since: number,
  wanted: number,
): Promise<{ events: LambdaLogEvent[]; note?: string | undefined }> {
  let events: LambdaLogEvent[] = [];
  let length = firstStretch;
  let begin = Date.now();
  // The newest stretch has no end, as the clock at AWS may be ahead.
  let endTime: number | undefined;
  while (begin > since && events.length < wanted) {
    const startTime = Math.max(since, begin - length);
    const most = length > shortestStretch ? wanted : Number.POSITIVE_INFINITY;
    const stretch = await readStretch(readPage, { startTime, endTime }, most);
    if (stretch === 'too much') {
      length = Math.max(shortestStretch, length / 8);
      continue;
    }
    if (stretch.note) return stretch;
    events = [...stretch.events, ...events];
    begin = startTime;
    endTime = startTime - 1;
    length *= 4;
  }
  return { events: events.sort((a, b) => a.timestamp - b.timestamp).slice(-wanted) };
}

/** Reads all pages of a stretch, unless it has more than is wanted: then a shorter one has enough. */
async function readStretch(
  readPage: ReadLogPage,
  range: Pick<LogsAsked, 'startTime' | 'endTime'>,
  most: number,
): Promise<Awaited<ReturnType<typeof readNewestEvents>> | 'too much'> {
  const events: LambdaLogEvent[] = [];
  let nextToken: string | undefined;
  do {
    const page = await readPage({ ...range, nextToken, limit: 1000 });
    if (page.note) return { events, note: page.note };
    events.push(...page.events);
    nextToken = page.nextToken;
    if (nextToken && events.length >= most) return 'too much';
  } while (nextToken);
  return { events };
}
