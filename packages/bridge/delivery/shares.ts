import { request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** What is remembered of a link that was made: never the link itself. */
export interface ShareRecord {
  id: string;
  bucketName: string;
  key: string;
  label?: string | undefined;
  /** ISO texts. */
  createdAt: string;
  expiresAt: string;
  accountIdentifier: string;
}

/** The record of shared links. */
export const shareRequests = {
  /** This account's shares, the newest first; of one bucket or object when given. */
  sharesList: request<
    { bucketName?: string; key?: string },
    { success: true; shares: ShareRecord[] } | Failure
  >('shares:list', 'reads'),
  /** Forgets the record; the link itself works until it expires. */
  sharesForget: request<{ id: string }, { success: true; forgotten: boolean } | Failure>(
    'shares:forget',
    'reads',
  ),
};
