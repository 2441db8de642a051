import { inventoryEvents, inventoryRequests } from './inventory.ts';
import { privateSearchRequests } from './privateSearch.ts';
import { securityScanEvents, securityScanRequests } from './securityScan.ts';

export const localIndexRequests = { ...inventoryRequests, ...privateSearchRequests, ...securityScanRequests };

export const localIndexEvents = { ...inventoryEvents, ...securityScanEvents };
