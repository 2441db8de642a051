export { changeDefaultEncryption, readDefaultEncryption } from './encryption/defaultEncryption.ts';
export { holdAwsClient } from './heldAwsClient.ts';
export type {
  LifecycleCandidateQuery,
  LifecycleIndex,
} from './lifecycle/cost-preview/lifecycleCandidates.ts';
export { buildLifecycleFixPreview } from './lifecycle/fixes/buildLifecycleFixPreview.ts';
export { lifecycleFingerprint } from './lifecycle/fixes/canonicalForm.ts';
export { LifecycleFixError } from './lifecycle/fixes/lifecycleFixError.ts';
export { mergeLifecycleFix } from './lifecycle/fixes/mergeLifecycleFix.ts';
export { validateLifecycleFix } from './lifecycle/fixes/validateLifecycleFix.ts';
export { haveSameRules } from './lifecycle/haveSameRules.ts';
export { readLifecycle } from './lifecycle/lifecycleConfiguration.ts';
export { replaceRules } from './lifecycle/replaceRules.ts';
export { locateBucket } from './locateBucket.ts';
export { areSameSettings } from './normalizeValue.ts';
export { editNotifications, readNotifications } from './notifications/notifications.ts';
export { isSame as isSameNotification } from './notifications/planChange.ts';
export { changeDefaultRetention, readObjectLock } from './object-lock/defaultRetention.ts';
export { registerBucketSettings } from './registerBucketSettings.ts';
export { askS3Control } from './s3-control/askS3Control.ts';
export { Dashboards } from './storage-lens/dashboards.ts';
export { readBucketTags, writeBucketTags } from './tags/bucketTags.ts';
export { readVersioning } from './versions/readVersioning.ts';
export { restoreVersion } from './versions/restoreVersion.ts';
