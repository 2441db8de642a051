import type { RequestRegistry } from '@corvane/shell';
import type { FolderSyncServices } from '../services.ts';

/** Makes folder sync ready, and answers what the window asks about it. */
export function registerFolderSync(_requests: RequestRegistry, _services: FolderSyncServices): void {
  throw new Error('To be built');
}
