import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useCheck } from '../useCheck.ts';

/** Has a transfer checked before it is started. */
export function usePreflight(request: CrossProfileTransferRequest | undefined) {
  const { checked, error, isCanceled, ...check } = useCheck({
    key: 'crossProfilePreflight',
    input: request,
    // One that finds faults has been made all the same.
    request: async (input) => ({ result: await api.crossProfileTransferPreflight(input) }),
  });
  const result = checked?.answer.result;
  const problemOf = () => {
    if (isCanceled) return 'Preflight canceled. You can retry when the profiles and network are ready.';
    return error ? messageOf(error, 'Preflight could not be completed.') : undefined;
  };
  return {
    ...check,
    result,
    error: result?.error || problemOf(),
    /** What can be started now: the request, and what its check has found. */
    passed: checked && result?.success ? { request: intoFolder(checked.input, result), result } : undefined,
  };
}

function intoFolder(
  request: CrossProfileTransferRequest,
  { destinationPrefix: prefix }: CrossProfilePreflightResult,
): CrossProfileTransferRequest {
  return prefix ? { ...request, destination: { ...request.destination, prefix } } : request;
}
