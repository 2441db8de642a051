import { maybeThrottle, ObjectFetcher } from '../../transfers/index.ts';
import type { SyncedFolder } from '../scan/syncedFolder.ts';
import { LocalPlaces } from './localPlaces.ts';
import type { RunScope } from './step.ts';

/** What steps share that write to a profile's folder. */
export interface PullScope extends RunScope, AsyncDisposable {
  root: SyncedFolder;
  places: LocalPlaces;
  fetcher: ObjectFetcher;
  /** Of the profile's downloads, in bytes per second; 0 is none. Each file keeps to it by itself. */
  limit: number;
}

/** Adds to a run's scope what is needed to bring files to its folder. */
export function createPullScope(scope: RunScope, root: SyncedFolder, signal: AbortSignal): PullScope {
  const { services, profile, client, folder } = scope;
  const { clients, network, transferJournal } = services;
  const limit = transferJournal.effectiveBandwidthLimit(profile.downloadBandwidthLimitBps);
  const fetcher = new ObjectFetcher({
    send: (command, options) => client.send(command, options),
    networkOptions: network.networkOptionsSnapshot({
      endpoint: clients.getEndpointConfig()?.endpoint,
      profileName: clients.getProfileName(),
    }),
    signal,
    longestOffline: Number.POSITIVE_INFINITY,
    ...(limit > 0 && { transformBody: (body) => maybeThrottle(body, limit) }),
  });
  return {
    ...scope,
    root,
    places: new LocalPlaces(profile, folder),
    fetcher,
    limit,
    [Symbol.asyncDispose]: () => fetcher.close(),
  };
}
