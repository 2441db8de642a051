/*
 * Folders of this computer that keep their own copy in a bucket. `store` keeps the profiles and what is known of each synced
 * file. `scan` looks through a folder and finds what has changed, in a thread of its own; `plan` makes a plan of that. `run`
 * carries a plan out and is the one place where runs begin and end; what is done with a single file is in `steps`. `automatic`
 * begins runs without being asked: it watches folders, looks and listens for changes in buckets, and takes up work after a
 * sign-in or a sleep. `pull` brings what has changed in a bucket to its folder. `conflicts` does what the user decides about
 * files that changed on two sides, and `versions` brings earlier ones back. `requests` answers the window, and `policies` say
 * which places a profile may take. `registry` shows the profiles on the user's other computers.
 *
 * In `run`, the engine lets one run at a time work on a profile. A `PushRun` has a `PlanWork` do what is planned; its `RunRecord`
 * writes down what is done, and its `RunReport` tells the user.
 */
export { keepBothRelativePath } from './conflicts/keepBoth.ts';
export { registerFolderSync } from './requests/registerFolderSync.ts';
export type { SyncedChange, SyncStatusListener } from './services.ts';
