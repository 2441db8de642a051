export { registerShares } from './registerShares.ts';
export { buildShareRecord, ShareRegistry } from './shareRegistry.ts';
