import type { RequestRegistry } from '@corvane/shell';
import { registerPastVersions } from './past-versions/registerPastVersions.ts';
import { type RestoreServices, registerRestore } from './restore/registerRestore.ts';
import { registerTimeTravel } from './snapshot/registerTimeTravel.ts';

/** Answers the window's requests for the history of versioned buckets, and for the way back. */
export function registerHistory(requests: RequestRegistry, services: RestoreServices): void {
  registerTimeTravel(requests, services);
  registerRestore(requests, services);
  registerPastVersions(requests, services);
}
