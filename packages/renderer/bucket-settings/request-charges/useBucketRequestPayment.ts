import type { Payer } from '@corvane/bridge/bucket-settings/requestCharges.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketRequestPayment', bucketName];

/** Who pays for requests to a bucket. Only its owner may ask. */
export function useBucketRequestPayment(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getBucketRequestPayment({ bucketName }),
  });
}

/** Changes who pays, and shows what S3 has accepted: it may report the old payer for a while. */
export function usePutBucketRequestPayment() {
  const { touches, show } = useAnswerCache(keyOf);
  return useChange({
    async request(change: { bucketName: string; payer: Payer }) {
      const reply = await api.putBucketRequestPayment(change);
      // Whoever has accepted charges did so under other terms.
      if (reply.success)
        await api.setRequesterPaysAcceptance({ bucketName: change.bucketName, accepted: false });
      return reply;
    },
    reason: 'Could not update',
    touches,
    show: (answer, change) => show({ ...answer, payer: change.payer }, change),
  });
}
