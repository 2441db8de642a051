import type { SignedIn } from '../connections/index.ts';

/** What the history of objects needs of the program. */
export type HistoryServices = SignedIn;
