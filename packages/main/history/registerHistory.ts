import type { RequestRegistry } from '@corvane/shell';
import type { SignedIn } from '../connections/index.ts';
import { registerPastVersions } from './past-versions/registerPastVersions.ts';
import { registerRestore } from './restore/registerRestore.ts';
import { registerTimeTravel } from './snapshot/registerTimeTravel.ts';

/** Answers the window's requests for the history of versioned buckets, and for the way back. */
export function registerHistory(requests: RequestRegistry, services: SignedIn): void {
  registerTimeTravel(requests, services);
  registerRestore(requests, services);
  registerPastVersions(requests, services);
}
