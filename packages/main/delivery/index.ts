export { type AskCloudFront, cloudFrontAsker } from './cloudfront/askCloudFront.ts';
export { bucketOrigin } from './cloudfront/bucketOrigin.ts';
export { requireDistributionId } from './cloudfront/distributions.ts';
export { createInvalidation } from './cloudfront/invalidations.ts';
export { permitted } from './cloudfront/permitted.ts';
export { registerDropZones } from './drop-zones/registerDropZones.ts';
export { registerCloudFront } from './registerCloudFront.ts';
export { registerShares } from './registerShares.ts';
export { buildShareRecord, ShareRegistry } from './shareRegistry.ts';
