import { appRequests } from './app/requests.ts';
import { connectionRequests } from './connections/requests.ts';
import type { Client } from './declare.ts';

/** Everything that the window can ask of the main process, by the names on `api`. */
export const requests = { ...appRequests, ...connectionRequests };

/** The page's global `api`, its only way to the main process. */
export interface Api extends Client<typeof requests> {}
