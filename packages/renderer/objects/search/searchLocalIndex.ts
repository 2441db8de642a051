import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { type KeySearchOutcome, MAX_KEY_RESULTS } from './searchLive.ts';

interface IndexSearch {
  bucketName: string;
  pattern: string;
  allowStale: boolean;
}

/**
 * Finds keys in the index on this computer; undefined when that does not answer for the bucket any more. Never fails: what went
 * wrong is in the outcome.
 */
export async function searchLocalIndex({
  bucketName: bucket,
  ...search
}: IndexSearch): Promise<KeySearchOutcome | undefined> {
  const reason = 'Local Index search failed';
  try {
    const request = api.inventorySearchKeys({ bucket, limit: MAX_KEY_RESULTS, ...search });
    const { indexed, results, totalMatched, countCapped = false } = await answerOf(request, reason);
    return indexed ? { results, totalMatched, truncated: countCapped } : undefined;
  } catch (error) {
    return { results: [], truncated: false, error: messageOf(error, reason) };
  }
}
