/*
 * Builds the one object through which the page talks to the main process. Declared requests and
 * events become functions that call the door on their own channel. Deep links, download progress
 * and updates go through helpers that hold state between calls, made once for each `createApi`.
 * `start` puts the finished, frozen record on the global object.
 */
import { type Api, events, type GroupClients, groups, removals, requests } from '../api.ts';
import { deepLinkOpened } from '../app/deepLinks.ts';
import { updateEvents } from '../app/updates.ts';
import type { Client, Events, Requests, Subscriptions } from '../declare.ts';
import type { Door, Listener } from '../door.ts';
import { multiDownloadProgress } from '../transfers/multiDownload.ts';
import { createDeepLinkDelivery } from './deepLinkDelivery.ts';
import { channelMembers, pairedMembers, subscribe } from './subscriptions.ts';

declare global {
  /** The page's only way to the main process. */
  const api: Api;
}

/** Builds `api` and gives it to the page, before the page's own scripts run. */
export function start(door: Door): void {
  // `writable` and `configurable` default to false, so page scripts can neither replace nor delete
  // `api`; freezing alone would guard just its members.
  Object.defineProperty(globalThis, 'api', { value: createApi(door), enumerable: true });
}

/** Makes the members from their declarations. The page can change nothing of them. */
export function createApi(door: Door): Api {
  const deepLinks = createDeepLinkDelivery();
  // Listens from the start, so that a link that comes before the page subscribes is kept and
  // handed over later.
  door.on(deepLinkOpened.channel, (link: string) => deepLinks.receive(link));
  const multiDownload = pairedMembers(door, multiDownloadProgress);
  const updates = channelMembers(door, Object.values(updateEvents));

  const others = {
    distributionChannel: door.microsoftStore ? 'microsoft-store' : 'direct',
    getPathForFile: (file) => door.pathsForFiles([file])[0] ?? '',
    getPathsForFiles: (files) => door.pathsForFiles(files),
    ...(mapValues(groups, (group) => clientOf(group, door)) as GroupClients),
    ...mapValues(removals, ({ channel }) => {
      return (listener: Listener) => door.off(channel, listener);
    }),
    onMireloDeepLink: deepLinks.subscribe,
    onMultiDownloadProgress: multiDownload.on,
    offMultiDownloadProgress: multiDownload.off,
    onAutoUpdateEvent: updates.on,
    offAutoUpdateEvent: updates.off,
  } satisfies Partial<Api>;
  // On a duplicate name the later source wins: requests replace `others`, and events replace both.
  return frozen(
    Object.assign(emptyRecord(), others, clientOf(requests, door), subscriptionsOf(events, door)),
  );
}

/** Makes the members of one topic. */
export function clientOf<Topic extends Requests>(topic: Topic, door: Pick<Door, 'invoke'>): Client<Topic> {
  return mapValues(topic, ({ channel, pack }) => {
    // `pack` turns the page's arguments into what is sent, while the channel stays fixed by the
    // declaration.
    return (...args: never[]) => door.invoke(channel, pack(...args));
  }) as Client<Topic>;
}

function subscriptionsOf<Topic extends Events>(topic: Topic, door: Door): Subscriptions<Topic> {
  return mapValues(topic, (event) => {
    return (callback: (payload: unknown) => void) => subscribe(door, event, callback);
  }) as Subscriptions<Topic>;
}

function mapValues<Name extends string, From, To>(record: Record<Name, From>, change: (value: From) => To) {
  const changed = emptyRecord() as Record<Name, To>;
  for (const name in record) changed[name] = change(record[name]);
  return changed;
}

/** A record without a prototype: the browser fills it several times faster with hundreds of members. */
function emptyRecord(): object {
  return Object.create(null);
}

function frozen<Value extends object>(value: Value): Value {
  // `Object.freeze` reaches one level only, so the groups inside are frozen first. The functions
  // have no enumerable members, which ends the descent.
  for (const part of Object.values(value)) if (typeof part !== 'string') frozen(part);
  return Object.freeze(value);
}
