import type { KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';

/** What came of a search for keys. */
export interface KeySearchOutcome {
  results: KeySearchHit[];
  /** The bucket was not read to its end. */
  truncated: boolean;
  /** How many LIST requests the search took, when that is known. */
  listRequests?: number;
  error?: string;
}

/** How many results end a search. */
export const MAX_KEY_RESULTS = 50;

/** Finds keys by listing the whole bucket. Never fails: what went wrong is in the outcome. */
export async function searchLive(bucketName: string, pattern: string): Promise<KeySearchOutcome> {
  try {
    return await answerOf(api.searchInBucket({ bucketName, pattern, maxResults: MAX_KEY_RESULTS }));
  } catch (error) {
    return { results: [], truncated: false, error: messageOf(error, 'Search failed') };
  }
}
