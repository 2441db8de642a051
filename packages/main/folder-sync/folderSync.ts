/*
 * Builds the parts of folder sync and joins them into one object. The store comes first because
 * the others are given it, and its callbacks lead back to the events and the registry. The store,
 * events, engine and interrupted uploads are then shared with the automatic syncs, and a
 * `FolderSyncWork` over them is registered with the services.
 */
import { AutomaticSyncs } from './automatic/automaticSyncs.ts';
import { FolderSyncWork } from './automatic/folderSyncWork.ts';
import { InterruptedUploads } from './push/interruptedUploads.ts';
import { DeviceRegistry } from './registry/deviceRegistry.ts';
import { FolderSyncEngine } from './run/folderSyncEngine.ts';
import type { FolderSyncServices } from './services.ts';
import { openSyncStore, type SyncStore } from './store/syncStore.ts';
import { createSyncEvents, type SyncEvents } from './syncEvents.ts';
import { tellWaitingSyncs } from './tellWaitingSyncs.ts';

/** All parts of folder sync. */
export interface FolderSync {
  services: FolderSyncServices;
  store: SyncStore;
  events: SyncEvents;
  engine: FolderSyncEngine;
  interruptedUploads: InterruptedUploads;
  automatic: AutomaticSyncs;
  registry: DeviceRegistry;
}

/** Makes all parts ready. Those who sign in and out, and the end of the program, reach them from then on. */
export function createFolderSync(services: FolderSyncServices): FolderSync {
  const store = openSyncStore({
    userDataFolder: services.shell.userDataFolder,
    // `events` and `registry` are constants set further down. These callbacks may name them, but a
    // call before they are set would throw a ReferenceError.
    onError: (message) => events.error('__system__', message),
    onStatusChange: (profile) => registry.handleStatusChange(profile),
  });
  const registry = new DeviceRegistry(services, store);
  // `engine` is read when the callback runs, so it may be made after the events it needs itself.
  const events = createSyncEvents(services, store, () => tellWaitingSyncs({ services, store, engine }));
  const engine: FolderSyncEngine = new FolderSyncEngine(services, store, events);
  const interruptedUploads = new InterruptedUploads(services, store, events);
  const parts = { services, store, events, engine, interruptedUploads };
  const automatic = new AutomaticSyncs(parts);
  services.work.register(new FolderSyncWork(parts, automatic, registry));
  return { ...parts, automatic, registry };
}
