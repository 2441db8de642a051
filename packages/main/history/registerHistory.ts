import type { RequestRegistry } from '@corvane/shell';
import { registerPastVersions } from './past-versions/registerPastVersions.ts';
import { registerRestore } from './restore/registerRestore.ts';
import type { HistoryServices } from './services.ts';
import { registerTimeTravel } from './snapshot/registerTimeTravel.ts';

/** Answers the window's requests for the history of versioned buckets, and for the way back. */
export function registerHistory(requests: RequestRegistry, services: HistoryServices): void {
  registerTimeTravel(requests, services);
  registerRestore(requests, services);
  registerPastVersions(requests, services);
}
