/*
 * Keeps the list of an object's remembered links in component state. It is read once the hook is
 * enabled and again when the object changes; after that, `add` and `forget` change the list in
 * place without another read.
 */
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import { useEffect, useState } from 'react';
import { useToast } from '../../ui/index.ts';

/** What is remembered of an object's links, the newest first. */
export function useShares({ bucketName, key }: { bucketName: string; key: string }, enabled: boolean) {
  const { push } = useToast();
  const [shares, setShares] = useState<readonly ShareRecord[]>([]);

  useEffect(() => {
    if (!enabled) return;
    // Belongs to this run of the effect. The cleanup clears it, so a reply that comes after the
    // object has changed or the component has gone is dropped.
    let isWanted = true;
    const read = async () => {
      const reply = await api.sharesList({ bucketName, key });
      if (!isWanted || !reply.success) return;
      // A link may have been made meanwhile.
      setShares((made) => [
        ...made,
        ...reply.shares.filter(({ id }) => made.every((share) => share.id !== id)),
      ]);
    };
    read().catch((error) => console.error('[Objects] The share history could not be read:', error));
    return () => {
      isWanted = false;
    };
  }, [bucketName, key, enabled]);

  return {
    shares,
    // Put in front, which keeps the newest first.
    add: (share: ShareRecord) => setShares((before) => [share, ...before]),
    async forget(id: string) {
      const reply = await api.sharesForget({ id });
      // A refused request leaves the link in the list, and no toast claims otherwise.
      if (!reply.success) return;
      setShares((before) => before.filter((share) => share.id !== id));
      push({
        title: 'Removed from local history',
        message: 'The signed URL itself still works until its expiry.',
      });
    },
  };
}
