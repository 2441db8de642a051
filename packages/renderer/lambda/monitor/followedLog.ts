import type { LambdaLogEvent } from '@corvane/bridge/lambda/maintenance.ts';
import { type ReadLogPage, readNewestEvents } from './readNewestEvents.ts';

/** What was read of a log. */
export interface FollowedLog {
  events: LambdaLogEvent[];
  /** Why there are none. */
  note?: string | undefined;
  /** When it was read last, in milliseconds. */
  readAt: number;
}

const mostEvents = 2000;
/** In milliseconds: how late an event may come to the log. */
const longestDelay = 60_000;

/** Reads the newest 500 events of the last minutes. */
export async function readLog(readPage: ReadLogPage, minutes: number): Promise<FollowedLog> {
  const readAt = Date.now();
  return { ...(await readNewestEvents(readPage, readAt - minutes * 60_000, 500)), readAt };
}

/** Adds what has come to a log since it was read. */
export async function readOn(readPage: ReadLogPage, log: FollowedLog): Promise<FollowedLog> {
  const readAt = Date.now();
  const { events, note } = await readNewestEvents(readPage, log.readAt - longestDelay, mostEvents);
  const known = new Set(log.events.map(identityOf));
  const later = events.filter((event) => !known.has(identityOf(event)));
  if (later.length === 0) return { ...log, note, readAt };
  const all = [...log.events, ...later].sort((a, b) => a.timestamp - b.timestamp);
  return { events: all.slice(-mostEvents), readAt };
}

/** Tells an event from all others. */
export function identityOf({ id, timestamp, message }: LambdaLogEvent): string {
  return id ?? `${timestamp}:${message}`;
}
