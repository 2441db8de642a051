import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['requesterPaysAcceptance', bucketName];

/** Whether the user accepts what a bucket's owner has requesters pay, until the sign-out. */
export function useChargeConsent(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getRequesterPaysAcceptance({ bucketName }),
    // The main process forgets it at times that the window does not know.
    gcTime: 0,
  });
}

/** Accepts the charges, or does not any longer. */
export function useSetChargeConsent() {
  return useChange({
    request: (consent: { bucketName: string; accepted: boolean }) => api.setRequesterPaysAcceptance(consent),
    ...useAnswerCache(keyOf),
  });
}
