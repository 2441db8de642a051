import type { KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';

/** What came of a search for keys. */
export interface KeySearchOutcome {
  results: KeySearchHit[];
  /** The bucket was not read to its end, or the matches were not all counted. */
  truncated: boolean;
  /** How many keys match, where the source knows it. */
  totalMatched?: number | undefined;
  /** How many LIST requests the search took, when that is known. */
  listRequests?: number;
  /** The user has not accepted what the search costs: nothing was searched. */
  isDeclined?: true;
  error?: string;
}

/** How many results end a search. */
export const MAX_KEY_RESULTS = 50;

/** Finds keys by listing the whole bucket. Never fails: what went wrong is in the outcome. */
export async function searchLive(
  bucketName: string,
  pattern: string,
  signal: AbortSignal,
): Promise<KeySearchOutcome> {
  // It would go on through the whole bucket, and AWS bills each page.
  const end = () => void api.endSearchInBucket().catch(() => {});
  signal.addEventListener('abort', end);
  try {
    return await answerOf(api.searchInBucket({ bucketName, pattern, maxResults: MAX_KEY_RESULTS }));
  } catch (error) {
    return { results: [], truncated: false, error: messageOf(error, 'Search failed') };
  } finally {
    signal.removeEventListener('abort', end);
  }
}
