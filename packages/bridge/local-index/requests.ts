/*
 * Joins the requests for the inventory index and private search into one object.
 */
import { inventoryEvents, inventoryRequests } from './inventory.ts';
import { privateSearchRequests } from './privateSearch.ts';

export const localIndexRequests = { ...inventoryRequests, ...privateSearchRequests };

export const localIndexEvents = { ...inventoryEvents };
