/*
 * Two places side by side. `local-folders` lets the window look into the user's folders, and no others. `comparison` lists both
 * places (`inventories`) and finds out what is equal in a folder and a bucket (`contents`); what could be done about the rest
 * waits in `lockedSyncPlans`. `sync` takes such a plan once the user has confirmed it, and brings files to the bucket or the
 * folder (`targets`). `copy` lets S3 copy between buckets, without a comparison.
 */
export { hashLocalFile, hashLocalFileMd5 } from './comparison/contents/hashLocalFile.ts';
export { listS3SyncInventory } from './comparison/inventories/listS3SyncInventory.ts';
export { scanLocalFolder } from './comparison/inventories/scanLocalFolder.ts';
export { ChosenFolders } from './local-folders/chosenFolders.ts';
export { LockedPlans } from './lockedSyncPlans.ts';
export { registerTwoPanes } from './registerTwoPanes.ts';
export { BucketTarget } from './sync/targets/bucketTarget.ts';
