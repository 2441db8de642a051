/*
 * Merges two sources into one history: the records the `api` lists, and those added since this
 * hook was mounted. `add` changes only the second, while `forget` has to clear a record from both.
 */
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { useChange, useRead } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';

/** What is remembered of an object's links, the newest first. */
export function useShares({ bucketName, key }: ObjectAddress, enabled: boolean) {
  const { push } = useToast();
  const listing = useRead({
    key: ['shares', bucketName, key],
    request: () => api.sharesList({ bucketName, key }),
    isGlobal: true,
    enabled,
    staleTime: 0,
  });
  const forget = useChange({
    request: (share: Pick<ShareRecord, 'id'>) => api.sharesForget(share),
    // This has to stay the same key as the listing's above, since it names the read that
    // forgetting affects.
    touches: () => [['shares', bucketName, key]],
  });
  /** Shown at once, and also when the record of one could not be kept. */
  const [made, setMade] = useState<readonly ShareRecord[]>([]);
  const listed = listing.isSuccess ? listing.data.shares : [];

  // A new record may turn up in the listing too. It is then dropped there by its id, so it shows
  // once.
  return {
    shares: [...made, ...listed.filter(({ id }) => made.every((share) => share.id !== id))],
    add: (share: ShareRecord) => setMade((before) => [share, ...before]),
    async forget(id: string) {
      try {
        await forget({ id });
      } catch (error) {
        console.error('[Objects] The record of a link could not be forgotten:', error);
        return;
      }
      // Reached only after the `api` has forgotten the record. Without this step a link made in
      // this session would stay on show.
      setMade((before) => before.filter((share) => share.id !== id));
      push({
        title: 'Removed from local history',
        message: 'The signed URL itself still works until its expiry.',
      });
    },
  };
}
