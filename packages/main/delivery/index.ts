export { registerBucketRoutes } from './bucket-routes/registerBucketRoutes.ts';
export { registerShares } from './registerShares.ts';
export { buildShareRecord, ShareRegistry } from './shareRegistry.ts';
