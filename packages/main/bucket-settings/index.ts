export { registerBucketSettings } from './registerBucketSettings.ts';
