export { registerBucketRoutes } from './bucket-routes/registerBucketRoutes.ts';
export { registerDropZones } from './drop-zones/registerDropZones.ts';
export { registerShares } from './registerShares.ts';
export { buildShareRecord, ShareRegistry } from './shareRegistry.ts';
