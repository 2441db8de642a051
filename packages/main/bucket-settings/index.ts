export { buildLifecycleFixPreview } from './lifecycle/fixes/buildLifecycleFixPreview.ts';
export { lifecycleFingerprint } from './lifecycle/fixes/canonicalForm.ts';
export { LifecycleFixError } from './lifecycle/fixes/lifecycleFixError.ts';
export { mergeLifecycleFix } from './lifecycle/fixes/mergeLifecycleFix.ts';
export { validateLifecycleFix } from './lifecycle/fixes/validateLifecycleFix.ts';
export { registerBucketSettings } from './registerBucketSettings.ts';
export { readVersioning } from './versions/readVersioning.ts';
export { restoreVersion } from './versions/restoreVersion.ts';
