import { type Api, requests } from '../api.ts';
import type { Requests } from '../declare.ts';
import type { Door } from '../door.ts';

/** Builds `api` and gives it to the page, before the page's own scripts run. */
export function start(door: Door): void {
  const api = clientOf(requests, door) as unknown as Api;
  Object.defineProperty(globalThis, 'api', { value: Object.freeze(api), enumerable: true });
}

function clientOf(topic: Requests, door: Door): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(topic).map(([name, { channel, pack }]) => [
      name,
      (...args: never[]) => door.invoke(channel, pack(...args)),
    ]),
  );
}
