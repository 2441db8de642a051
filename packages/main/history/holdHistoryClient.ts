import { holdClient, type SignedIn } from '../connections/index.ts';

/** The client of who is signed in now, for one request about a bucket's history. */
export const holdHistoryClient = (services: SignedIn) =>
  holdClient(services, 'Connection changed while accessing bucket history. Retry with the current profile.');
