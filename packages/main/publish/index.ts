/*
 * Sites of local folders, behind CloudFront. A preview (`planDeploy`) compares a folder with its bucket; `deploys` does what the user
 * has seen, and remembers in `publishRecords` what CloudFront may still have old copies of. `syncInvalidations` does the same for what
 * folder syncs change.
 */
export { PublishRecords } from './publishRecords.ts';
export { registerPublish } from './registerPublish.ts';
