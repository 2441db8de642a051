export { registerDropZones } from './drop-zones/registerDropZones.ts';
export { registerCloudFront } from './registerCloudFront.ts';
export { registerShares } from './registerShares.ts';
export { buildShareRecord, ShareRegistry } from './shareRegistry.ts';
