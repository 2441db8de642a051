/*
 * Builds one folder sync object and hands it to three groups of request handlers, so that they
 * share its stores, engine and registry. The same object goes back to the caller.
 */
import type { RequestRegistry } from '@corvane/shell';
import { createFolderSync, type FolderSync } from '../folderSync.ts';
import type { FolderSyncServices } from '../services.ts';
import { registerConflictRequests } from './registerConflictRequests.ts';
import { registerProfileRequests } from './registerProfileRequests.ts';
import { registerRunRequests } from './registerRunRequests.ts';

/** Makes folder sync ready, and answers what the window asks about it. */
export function registerFolderSync(requests: RequestRegistry, services: FolderSyncServices): FolderSync {
  const sync = createFolderSync(services);
  registerProfileRequests(requests, sync);
  registerRunRequests(requests, sync);
  registerConflictRequests(requests, sync);
  return sync;
}
