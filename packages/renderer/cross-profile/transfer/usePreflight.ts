import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { hashKey } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '../../messageOf.ts';
import { useRead } from '../../requests/index.ts';

interface Asked {
  /** The very request that is checked, and its text. */
  request: CrossProfileTransferRequest;
  text: string;
  id: string;
  isCanceled: boolean;
}

/**
 * Has the main process check a transfer when it is asked to. What it answers holds for that request alone: any change drops
 * it, also while it is awaited.
 */
export function usePreflight(request: CrossProfileTransferRequest | undefined) {
  const text = hashKey([request]);
  const [asked, setAsked] = useState<Asked>();
  if (asked && asked.text !== text) setAsked(undefined);

  const reading = useRead({
    key: ['crossProfilePreflight', asked?.id],
    // One that finds faults has been made all the same.
    request: async () => ({ result: await api.crossProfileTransferPreflight(asked!.request) }),
    enabled: asked !== undefined && !asked.isCanceled,
    isGlobal: true,
    retries: 0,
    staleTime: Number.POSITIVE_INFINITY,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  const result = asked && !asked.isCanceled && reading.isSuccess ? reading.data.result : undefined;
  const problemOf = () => {
    if (asked?.isCanceled)
      return 'Preflight canceled. You can retry when the profiles and network are ready.';
    return asked && reading.error ? messageOf(reading.error, 'Preflight could not be completed.') : undefined;
  };
  return {
    result,
    error: result?.error || problemOf(),
    isChecking: asked !== undefined && !asked.isCanceled && reading.isFetching,
    /** What can be started now: the request, and what its check has found. */
    passed: asked && result?.success ? { request: asked.request, result } : undefined,
    run: () => request && setAsked({ request, text, id: crypto.randomUUID(), isCanceled: false }),
    cancel: () => setAsked((current) => current && { ...current, isCanceled: true }),
  };
}
