import type { Answer } from '../failure.ts';

/** Asks for one page of a listing, beginning where the page before has ended. */
export interface PageRequest {
  region: string;
  nextToken?: string | undefined;
}

/** Answers one page; `nextToken` is missing on the last. */
export type PageAnswer<Items extends object> = Answer<Items & { nextToken?: string | undefined }>;
